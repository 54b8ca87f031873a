/*
 * Counts whole seconds down in the label with a chain of single timers. SetTime shows the full
 * time and starts the first, and each Tick shows what is left and starts the next one until
 * nothing is. Disabling or destroying the button ends the chain and clears onTimeFinish, which
 * must then be set again.
 */
#include "client/gui/controls/XButtonTime.h"

#include "client/core/TimerManager.h"
#include "engine/io/Text.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

using namespace XGUI;

REGISTER(XButtonTime, XButton)
{
    c.Field<&XButtonTime::m_AutoClick>("m_AutoClick");
    c.Callback<&XButtonTime::onTimeFinish>("onTimeFinish");
    c.Property<&XButtonTime::formatStr>("formatStr");
    c.Property<&XButtonTime::timeCount>("timeCount");
    c.Operation<&XButtonTime::SetTime>("SetTime");
    c.Operation<&XButtonTime::ClearTimer>("ClearTimer");
}

static constexpr double c_hair = 1e-3; ///< tolerance for timers that fire early

void XButtonTime::SetTime(const std::string& format, int time)
{
    ClearTimer();
    m_formatStr = format;
    m_timeCount = time;
    ShowLeft(time);
    m_begin = Clock::realTime();
    WaitForSecond();
}

void XButtonTime::WaitForSecond()
{
    // Each second is counted from the start, so that delays do not add up.
    const double passed = Clock::realTime() - m_begin;
    // At 2.3 s the wait is 0.7 s, up to the third second. If a timer fires early, at 2.9995 s, the
    // tolerance makes that second count as over, and the wait is 1.0005 s instead of 0.0005 s.
    m_TimeId = TimerManager::AddTimer({this, &XButtonTime::Tick},
                                      static_cast<float>(std::floor(passed + c_hair) + 1 - passed), 1);
}

void XButtonTime::ClearTimer()
{
    if (m_TimeId != -1)
        TimerManager::DelTimer(std::exchange(m_TimeId, -1));
}

void XButtonTime::ShowLeft(int left)
{
    setLabel(Format(m_formatStr, std::max(left, 0)));
}

void XButtonTime::Tick()
{
    // This timer has fired, so its id is dropped before listeners can call ClearTimer or SetTime.
    m_TimeId = -1;
    const int left = m_timeCount - static_cast<int>(Clock::realTime() - m_begin + c_hair);
    ShowLeft(left);
    if (left > 0)
        return WaitForSecond();
    if (onTimeFinish)
        onTimeFinish.Raise();
    else if (m_AutoClick && onClick)
        onClick->Invoke();
}

void XButtonTime::OnDisable()
{
    XButton::OnDisable();
    ClearTimer();
    onTimeFinish.Clear();
}

void XButtonTime::OnDestroy()
{
    XButton::OnDestroy();
    ClearTimer();
    onTimeFinish.Clear();
}
