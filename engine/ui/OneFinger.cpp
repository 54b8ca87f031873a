#include "engine/ui/OneFinger.h"

bool OneFinger::Follows(EventKind kind, PointerEvent& event)
{
    switch (kind)
    {
    case EventKind::PointerDown:
    case EventKind::BeginDrag:
    case EventKind::Drag:
        if (!event.dragged) // one that a script made
            return true;
        if (m_finger != &event && isHeld())
        {
            if (std::exchange(m_waiting, &event) != &event)
                m_missed.clear();
            if (kind != EventKind::Drag)
                m_missed.push_back(kind);
            return false;
        }
        if (m_waiting == &event)
            m_waiting = nullptr;
        m_finger = &event;
        m_dragged = event.dragged;
        return true;
    case EventKind::PointerUp:
    case EventKind::EndDrag:
        return m_waiting != &event;
    default:
        return true;
    }
}

std::vector<EventKind> OneFinger::TakeMissed(const PointerEvent& event)
{
    if (m_waiting != &event || isHeld())
        return {};
    m_waiting = nullptr;
    return std::exchange(m_missed, {});
}
