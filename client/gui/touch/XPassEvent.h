#pragma once

#include "engine/objects/Event.h"
#include "engine/ui/EventHandlers.h"
#include "engine/ui/EventSystem.h"

/// Passes pointer events to the elements below it. For overlays that close a pop-up when the player taps next to it.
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

    /// Raised by each click on it. The elements below get the click later in the same frame.
    Ref<CilckEvent> onClick = New<CilckEvent>();
    bool isPreventClick =
        false;           ///< ignores clicks with no element below, or with one that has an `XPreventClick`
    bool isAll = false;  ///< passes drags to all scroll views below the start of the drag
    bool isAdpat = true; ///< keeps its size where the user interface is scaled to the device

    /// Whether clicks go to all elements below. `onClick` is not raised then.
    bool AllPenetrate() const { return isAllPenetrate; }
    void setAllPenetrate(bool all) { isAllPenetrate = all; }
    /// Whether the search continues below the excluded object.
    bool penetrate() const { return isPenetrate; }
    void setPenetrate(bool penetrate) { isPenetrate = penetrate; }
    /// Excludes an object by its instance id; 0 for none.
    void SetBlockInstanceID(int InstanceID) { m_blockInstanceID = InstanceID; }

    void OnPointerClick(PointerEvent& event) override;
    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnBeginDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;

    /// Elements under the pointer except the overlay and its children, front to back.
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
        Ref<SceneObject> firstHit;             ///< pressed object
        std::vector<Ref<SceneObject>> dragged; ///< scroll views that get the drag
    };
    std::map<int, Finger> m_fingers; ///< by pointer id
    int m_blockInstanceID = 0;
    bool isAllPenetrate = false;
    bool isPenetrate = true;
    bool isDraging = false;
    bool m_HasPassEvent = false; ///< prevents that an element below passes the event back
    bool m_debug = false;        ///< logs the receivers of clicks
};
