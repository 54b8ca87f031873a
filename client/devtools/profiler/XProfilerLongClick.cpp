/*
 * A press starts a routine that first waits and then raises the callback frame after frame, until
 * the pointer that began it is released. Both handlers share the running routine and the id of its
 * pointer.
 */
#include "client/devtools/profiler/XProfilerLongClick.h"

#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/ui/PointerEvent.h"

REGISTER(XProfilerLongClick, Component)
{
    c.Field<&XProfilerLongClick::triggerTime>("triggerTime");
    c.Callback<&XProfilerLongClick::onLongFrameTrigger>("onLongFrameTrigger");
}

void XProfilerLongClick::OnPointerDown(PointerEvent& event)
{
    if (m_press && !m_press->done()) // another finger or button holds it
        return;
    m_pointer = event.pointerId;
    m_press = StartRoutine(TimeCoroutine());
}

void XProfilerLongClick::OnPointerUp(PointerEvent& event)
{
    // The release of another pointer leaves the press running. The member is already empty when
    // the routine is stopped.
    if (m_press && event.pointerId == m_pointer)
        StopRoutine(std::exchange(m_press, nullptr));
}

Ref<Routine> XProfilerLongClick::TimeCoroutine()
{
    // Taken before the wait, so that listeners get the start of the press and not the moment it
    // became long.
    const auto start = static_cast<float>(Clock::gameTime());
    co_await Seconds(triggerTime);
    for (;;)
    {
        co_await NextFrame();
        onLongFrameTrigger.Raise(start);
    }
}
