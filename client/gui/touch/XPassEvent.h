#pragma once

#include "engine/objects/Event.h"
#include "engine/ui/EventHandlers.h"
#include "engine/ui/EventSystem.h"

/// Lets pointers through to what lies below, such as for an overlay that closes a pop-up when the player taps
/// beside it.
class XPassEvent : public Component,
                   public PointerClickHandler,
                   public PointerDownHandler,
                   public PointerUpHandler,
                   public BeginDragHandler,
                   public EndDragHandler,
                   public DragHandler
{
    REGISTERED(XPassEvent)

public:
    using CilckEvent = Event<>;

    /// After a click on it, whether there is anything below or not. The click gets there later in the frame.
    Ref<CilckEvent> onClick = New<CilckEvent>();
    bool isPreventClick =
        false;           ///< not when there is nothing below, or something marked with `XPreventClick`
    bool isAll = false;  ///< drags reach all scroll views that lay below when they began
    bool isAdpat = true; ///< keeps its size where the interface is scaled to the device

    /// Clicks reach everything below, and `onClick` is silent.
    bool AllPenetrate() const { return isAllPenetrate; }
    void setAllPenetrate(bool all) { isAllPenetrate = all; }
    /// Looks for a target beyond the blocked object too.
    bool penetrate() const { return isPenetrate; }
    void setPenetrate(bool penetrate) { isPenetrate = penetrate; }
    /// An object that never gets anything; 0 for none.
    void SetBlockInstanceID(int InstanceID) { m_blockInstanceID = InstanceID; }

    void OnPointerClick(PointerEvent& event) override;
    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnBeginDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;

    /// What lies under the pointer apart from the overlay and its own parts, front to back.
    static std::vector<Ref<SceneObject>> ObjectsBelow(const Component& overlay, const PointerEvent& event);

protected:
    void Start() override;
    void OnEnable() override;
    void OnDestroy() override;

private:
    SceneObject* FindTarget(const PointerEvent& event) const;
    void PassClick(PointerEvent& event);
    void PassDrag(PointerEvent& event, EventKind kind);

    struct Finger
    {
        Ref<SceneObject> firstHit;             ///< the object that was pressed
        std::vector<Ref<SceneObject>> dragged; ///< the scroll views that get its drag
    };
    std::map<int, Finger> m_fingers; ///< by the pointers' ids
    int m_blockInstanceID = 0;
    bool isAllPenetrate = false;
    bool isPenetrate = true;
    bool isDraging = false;
    bool m_HasPassEvent = false; ///< what lies below may pass the event back
    bool m_debug = false;        ///< writes down who gets a click
};
