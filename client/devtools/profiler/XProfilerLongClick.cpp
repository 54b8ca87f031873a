#include "client/devtools/profiler/XProfilerLongClick.h"

#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

REGISTER(XProfilerLongClick, Component)
{
    c.Field<&XProfilerLongClick::triggerTime>("triggerTime");
    c.Callback<&XProfilerLongClick::onLongFrameTrigger>("onLongFrameTrigger");
}

void XProfilerLongClick::OnPointerDown(PointerEvent&)
{
    m_press = StartRoutine(TimeCoroutine());
}

void XProfilerLongClick::OnPointerUp(PointerEvent&)
{
    if (m_press)
        StopRoutine(std::exchange(m_press, nullptr));
}

Ref<Routine> XProfilerLongClick::TimeCoroutine()
{
    const auto start = static_cast<float>(Clock::gameTime());
    co_await Seconds(triggerTime);
    for (;;)
    {
        co_await NextFrame();
        onLongFrameTrigger.Raise(start);
    }
}
