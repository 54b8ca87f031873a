#include "client/core/TimerManager.h"

#include "client/core/FDeltaFPS.h"
#include "client/core/ObjectPool.h"
#include "client/core/PersistentObject.h"
#include "client/core/XLogger.h"
#include "engine/device/Device.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/objects/ScriptLine.h"

REGISTER_ENUM(TimerManager::Timer::TimerType)
{
    c.Value("NORM", TimerManager::Timer::TimerType::NORM);
    c.Value("FRAME", TimerManager::Timer::TimerType::FRAME);
}

REGISTER(TimerManager::Timer, Counted)
{
    c.Field<&Timer::name>("name");
    c.Property<&Timer::tid>("tid");
    c.Property<&Timer::delay>("delay");
    c.Property<&Timer::interval>("interval");
    c.Property<&Timer::isDestory>("isDestory");
    c.Property<&Timer::durationCount>("durationCount");
    c.Property<&Timer::type>("type");
}

REGISTER(TimerManager, Component)
{
    c.Operation<&TimerManager::AddTimer>("AddTimer", {1.0, std::int64_t(1), 0.0, true});
    c.Operation<&TimerManager::AddFrame>("AddFrame", {1.0, std::int64_t(1), 1.0, true});
    c.Operation<&TimerManager::DelTimer>("DelTimer");
    c.Operation<&TimerManager::SetTimerName>("SetTimerName");
    c.Operation<&TimerManager::ResetStart>("ResetStart");
    c.Operation<&TimerManager::AddCoroutine>("AddCoroutine");
    c.Operation<&TimerManager::DelCoroutine>("DelCoroutine");
    c.Property<&TimerManager::AllTimer>("AllTimer");
}

namespace
{
constexpr std::int32_t c_lastId = 99; ///< before the first timer
constexpr double c_halt = 1;          ///< seconds; no frame of a running game takes as long

State<double> s_lastUpdate = 0.0; ///< real time
State<bool> s_wasAway = false;    ///< since the update before

/// Whole frames. An infinite number, which scripts may ask for, stays one that no game reaches.
std::int64_t Frames(float count)
{
    constexpr float c_never = 1e15f;
    return static_cast<std::int64_t>(std::clamp(count, 0.0f, c_never));
}
} // namespace

State<std::int32_t> TimerManager::Timer::s_tid = c_lastId;

TimerManager::Timer* TimerManager::Timer::SetData(TimerType type, Tick tick, float interval, float delay,
                                                  std::int32_t durationCount, bool runback)
{
    m_Tick = std::move(tick);
    m_TType = type;
    // A script's 0/0 has no place in the order of the plan, and would lose other timers with it.
    delay = std::isnan(delay) ? 0 : delay;
    m_Delay = delay;
    m_Interval = std::isnan(interval) ? 0 : std::max(interval, 0.0f);
    m_DurationCount = durationCount;
    m_NextFrame = Clock::frameCount() + Frames(delay);
    m_StartTime = Clock::realTime();
    m_NextTime = m_StartTime + (delay == 0 ? m_Interval : delay);
    m_IsDestory = false;
    m_RunBackground = runback;
    return this;
}

void TimerManager::Timer::ResetStart()
{
    SetData(m_TType, m_Tick, m_Interval, m_Delay, m_DurationCount, m_RunBackground);
}

double TimerManager::Timer::next() const
{
    return m_TType == TimerType::FRAME ? static_cast<double>(m_NextFrame) : m_NextTime;
}

bool TimerManager::Timer::hasRunOut() const
{
    if (m_DurationCount <= 0)
        return false;
    if (m_CurrentCount >= m_DurationCount)
        return true;
    // Slow frames put firings off, but lose none. Only a halt of the game may outlast them all.
    double length = static_cast<double>(m_Interval) * m_DurationCount + m_Delay;
    return m_TType == TimerType::NORM && m_RunBackground && s_wasAway &&
           Clock::realTime() >= m_StartTime + length;
}

void TimerManager::Timer::Update()
{
    if (m_TType == TimerType::FRAME)
    {
        if (Clock::frameCount() < m_NextFrame)
            return;
        m_NextFrame += Frames(m_Interval);
    }
    else
    {
        double now = Clock::realTime();
        if (now < m_NextTime)
            return;
        m_NextTime += m_Interval;
        if (m_NextTime <= now)
            m_NextTime = now + m_Interval;
    }
    ++m_CurrentCount;
    try
    {
        OnTick();
    }
    catch (const std::exception& error)
    {
        ReportCallbackError(std::runtime_error(
            Format("TimerManager::Update() id = {0} name = {1} {2}", m_Tid, name, error.what())));
    }
    m_IsDestory = hasRunOut();
}

bool TimerManager::Create()
{
    if (!s_TimerManager && Device::facts.gameRunning)
        s_TimerManager = MakePersistentObject("TimerManager")->AddComponent<TimerManager>();
    return s_TimerManager != nullptr;
}

void TimerManager::Enter(Timer& timer)
{
    timer.m_planned = timer.next();
    s_plans[static_cast<int>(timer.m_TType)].emplace(timer.m_planned, timer.m_Tid);
}

void TimerManager::Leave(Timer& timer)
{
    s_plans[static_cast<int>(timer.m_TType)].erase({timer.m_planned, timer.m_Tid});
}

std::int32_t TimerManager::Add(Timer::TimerType type, Tick tick, float interval, std::int32_t durationCount,
                               float delay, bool runback)
{
    if (!Create())
        return -1;
    if (!tick)
        ScriptLine::Warn("The timer got nil in place of a function");
    Ref<Timer> timer = New<Timer>();
    timer->SetData(type, std::move(tick), interval, delay, durationCount, runback);
    s_AddAwait.emplace(timer->m_Tid, timer);
    return timer->m_Tid;
}

std::int32_t TimerManager::AddTimer(Tick tick, float interval, std::int32_t durationCount, float delay,
                                    bool runback)
{
    return Add(Timer::TimerType::NORM, std::move(tick), interval, durationCount, delay, runback);
}

std::int32_t TimerManager::AddFrame(Tick tick, float interval, std::int32_t durationCount, float delay,
                                    bool runback)
{
    return Add(Timer::TimerType::FRAME, std::move(tick), interval, durationCount, delay, runback);
}

void TimerManager::DelTimer(std::int32_t id)
{
    if (auto running = s_AllTimer.find(id); running != s_AllTimer.end())
        s_RemoveAwait.emplace(*running);
    else
        s_AddAwait.erase(id);
}

void TimerManager::SetTimerName(std::int32_t id, const std::string& name)
{
    if (name.empty())
        return XLogger::WARNING_Format("TimerManager.SetTimerName name is null  id = {0}", id);
    for (const Timers* timers : {&s_AllTimer, &s_AddAwait})
        if (auto found = timers->find(id); found != timers->end())
        {
            found->second->name = name;
            return;
        }
}

std::int32_t TimerManager::ResetStart(std::int32_t id)
{
    auto running = s_AllTimer.find(id);
    if (running == s_AllTimer.end())
        return -1;
    Leave(*running->second);
    running->second->ResetStart();
    Enter(*running->second);
    return id;
}

Ref<Routine> TimerManager::AddCoroutine(Ref<Routine> routine)
{
    if (!routine)
        ScriptLine::ReportMisspelt("TimerManager.AddCoroutine got nil in place of a routine");
    return Create() ? s_TimerManager->StartRoutine(std::move(routine)) : nullptr;
}

void TimerManager::DelCoroutine(const Ref<Routine>& routine)
{
    if (Create())
        s_TimerManager->StopRoutine(routine);
}

void TimerManager::FireDue(Timer::TimerType type, double now)
{
    const Plan& plan = s_plans[static_cast<int>(type)];
    if (plan.empty() || plan.begin()->first > now)
        return;
    // Taken out first: a callback may restart timers, and none fires twice in a frame.
    PooledList<Ref<Timer>> due;
    for (auto at = plan.begin(); at != plan.end() && at->first <= now; ++at)
        due->push_back(s_AllTimer.at(at->second));
    for (const Ref<Timer>& timer : *due)
    {
        if (s_RemoveAwait.contains(timer->m_Tid))
            continue;
        timer->Update();
        if (!s_AllTimer.contains(timer->m_Tid))
            return; // the callback has ended the manager, and all timers with it
        Leave(*timer);
        Enter(*timer);
        if (timer->m_IsDestory)
            s_RemoveAwait.emplace(timer->m_Tid, timer);
    }
}

void TimerManager::Update()
{
    for (auto& [id, timer] : s_AddAwait)
        Enter(*timer);
    s_AllTimer.merge(s_AddAwait);
    for (auto& [id, timer] : s_RemoveAwait)
    {
        Leave(*timer);
        timer->Clear();
        s_AllTimer.erase(id);
    }
    s_RemoveAwait.clear();

    const double now = Clock::realTime();
    s_wasAway = now - std::exchange(s_lastUpdate.stored(), now) >= c_halt;
    FireDue(Timer::TimerType::NORM, now);
    FireDue(Timer::TimerType::FRAME, static_cast<double>(Clock::frameCount()));
    FDeltaFPS::Instance()->UpdateEx(static_cast<float>(Clock::deltaTime()));
}

void TimerManager::OnDestroy()
{
    for (auto& [id, timer] : s_AllTimer)
        timer->Clear();
    s_AllTimer.clear();
    s_plans = {};
}
