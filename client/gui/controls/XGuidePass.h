#pragma once

#include "engine/objects/State.h"
#include "engine/ui/EventHandlers.h"
#include "engine/ui/EventSystem.h"

/// Lets presses and clicks through a tutorial's overlay to the controls below.
class XGuidePass : public Component,
                   public PointerClickHandler,
                   public PointerDownHandler,
                   public PointerUpHandler,
                   public DragHandler
{
    REGISTERED(XGuidePass)

public:
    std::int32_t passCount = 1; ///< so many controls get them

    /// An object that never gets anything; 0 for none.
    void SetBlockInstanceID(int InstanceID) { m_blockInstanceID = InstanceID; }

    void OnPointerClick(PointerEvent& event) override;
    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnDrag(PointerEvent&) override {} ///< or what lies above would get it

private:
    using Objects = std::vector<Ref<SceneObject>>;

    Objects FindTargets(const PointerEvent& event) const;
    /// Those of its press; what lies there now when nobody has told of one.
    Objects TargetsOf(const PointerEvent& event) const;
    static void EndFeedback(const Objects& targets, PointerEvent& event);
    void PassEvent(const Objects& targets, PointerEvent& event, EventKind kind) const;

    std::map<int, Objects> hitObjs; ///< of the presses under way, by the pointers' ids
    int m_blockInstanceID = 0;
    bool m_debug = false; ///< writes down who gets an event

    /// A control below may have one too. It has been counted among the targets with what lies below it, which must
    /// not get the event twice.
    static inline State<bool> s_hasPassEvent = false;
};
