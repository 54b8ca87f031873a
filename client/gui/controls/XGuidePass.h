#pragma once

#include "engine/objects/State.h"
#include "engine/ui/EventHandlers.h"
#include "engine/ui/EventSystem.h"

/// Passes presses and clicks through a tutorial's overlay to the controls below it.
class XGuidePass : public Component,
                   public PointerClickHandler,
                   public PointerDownHandler,
                   public PointerUpHandler,
                   public DragHandler
{
    REGISTERED(XGuidePass)

public:
    std::int32_t passCount = 1; ///< number of controls that receive them

    /// Excludes an object by its instance id; 0 for none.
    void SetBlockInstanceID(int InstanceID) { m_blockInstanceID = InstanceID; }

    void OnPointerClick(PointerEvent& event) override;
    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnDrag(PointerEvent&) override {} ///< required, so that objects above do not take the drag

private:
    using Objects = std::vector<Ref<SceneObject>>;

    Objects FindTargets(const PointerEvent& event) const;
    /// Targets found at the press; those under the pointer now when there was no press.
    Objects TargetsOf(const PointerEvent& event) const;
    static void EndFeedback(const Objects& targets, PointerEvent& event);
    void PassEvent(const Objects& targets, PointerEvent& event, EventKind kind) const;

    std::map<int, Objects> hitObjs; ///< by pointer id, while pressed
    int m_blockInstanceID = 0;
    bool m_debug = false; ///< logs the receivers of events

    /// True while an event is passed on. Controls below may have this component, too; what lies below those is
    /// already among the targets.
    static inline State<bool> s_hasPassEvent = false;
};
