#pragma once

#include "engine/ui/EventSystem.h"

/// Base of components that follow one finger at a time: the first one that presses or drags them. Others
/// have to wait until it is lifted, and take over with their next movement.
class OneFinger
{
public:
    virtual ~OneFinger() = default;

    /// Whether the component takes an event, given the finger that it follows. Asked before each call.
    bool Follows(EventKind kind, PointerEvent& event);
    /// Events that a waiting finger has missed, once it takes over.
    std::vector<EventKind> TakeMissed(const PointerEvent& event);

private:
    bool isHeld() const
    {
        return m_finger && m_held && m_finger->pressTime() == m_pressTime &&
               (m_finger->dragged == m_held || m_finger->pressed == m_held);
    }

    Ref<PointerEvent> m_finger;
    Ref<SceneObject> m_held; ///< by that finger then; it may have let go and taken something else since
    double m_pressTime = 0;  ///< of that press; the next one may hold the same object, but not this component
    Ref<PointerEvent> m_waiting;
    std::vector<EventKind> m_missed;
};
