/*
 * Binds a page's parts before its first refresh, then asks a wall clock counter in each Update
 * whether the next refresh is due.
 */
#include "client/devtools/profiler/ProfilerPage.h"

bool SecondsSince::Reach(std::int64_t seconds)
{
    constexpr std::int64_t c_ticksPerSecond = 10'000'000;
    const std::int64_t now = Clock::utcTicks();
    m_LastTime = std::min(m_LastTime, now); // the clock may be set back
    // With 6 asked for, a gap of 59 seconds passes, while 65 counts as 5 and waits one second
    // more.
    if ((now - m_LastTime) / c_ticksPerSecond % 60 < seconds)
        return false;
    m_LastTime = now;
    return true;
}

void ProfilerPage::Start()
{
    Bind();
    Refresh();
}

void ProfilerPage::Update()
{
    constexpr std::int64_t c_secondsBetween = 6;
    if (m_refreshed.Reach(c_secondsBetween))
        Refresh();
}
