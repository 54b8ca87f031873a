#pragma once

#include "engine/ui/EventSystem.h"

/// Mixed into components that follow one finger at a time. The first one that presses or drags them keeps them. Others
/// have to wait until it is lifted, and take over with their next movement.
class OneFinger
{
public:
    virtual ~OneFinger() = default;

    /// Whether an event is for this component, given who holds it. The event system asks before it calls.
    bool Follows(EventKind kind, PointerEvent& event);
    /// What a finger that had to wait has missed, once it need not wait any longer.
    std::vector<EventKind> TakeMissed(const PointerEvent& event);

private:
    bool isHeld() const
    {
        return m_finger && m_held && (m_finger->dragged == m_held || m_finger->pressed == m_held);
    }

    Ref<PointerEvent> m_finger;
    Ref<SceneObject> m_held; ///< by that finger then; it may have let go and taken something else since
    Ref<PointerEvent> m_waiting;
    std::vector<EventKind> m_missed;
};
