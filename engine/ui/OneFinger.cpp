/*
 * Decides which finger's events reach a component. `Follows` turns away a second finger while the
 * first still holds its object, and notes what it missed; `TakeMissed` hands that over once the
 * first has let go.
 */
#include "engine/ui/OneFinger.h"

bool OneFinger::Follows(EventKind kind, PointerEvent& event)
{
    const Ref<SceneObject>& held = kind == EventKind::PointerDown ? event.pressed : event.dragged;
    switch (kind)
    {
    case EventKind::PointerDown:
    case EventKind::BeginDrag:
    case EventKind::Drag:
        if (!held) // one that a script made
            return true;
        if (m_finger != &event && isHeld())
        {
            // The same kind again means that the waiting finger was lifted and pressed anew, so
            // the notes of its earlier press are dropped.
            const bool isNextPress = std::ranges::find(m_missed, kind) != m_missed.end();
            if (std::exchange(m_waiting, &event) != &event || isNextPress)
                m_missed.clear();
            if (kind != EventKind::Drag)
                m_missed.push_back(kind);
            return false;
        }
        if (m_waiting == &event)
            m_waiting = nullptr;
        m_finger = &event;
        m_held = held;
        m_pressTime = event.pressTime();
        return true;
    case EventKind::PointerUp:
    case EventKind::EndDrag:
        return m_waiting != &event;
    default:
        return true;
    }
}

// Has to be called before `Follows` accepts the finger, because that clears `m_waiting` and this
// would then return nothing.
std::vector<EventKind> OneFinger::TakeMissed(const PointerEvent& event)
{
    if (m_waiting != &event || isHeld())
        return {};
    m_waiting = nullptr;
    return std::exchange(m_missed, {});
}
