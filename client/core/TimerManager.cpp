#include "client/core/TimerManager.h"

#include "client/core/XLogger.h"
#include "client/gui/FDeltaFPS.h"
#include "engine/device/Device.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/objects/Scene.h"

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

std::int32_t TimerManager::Timer::s_tid = 99;
TimerManager::Timers TimerManager::s_AllTimer;
TimerManager::Timers TimerManager::s_AddAwait;
TimerManager::Timers TimerManager::s_RemoveAwait;
Ref<TimerManager> TimerManager::s_TimerManager;

TimerManager::Timer* TimerManager::Timer::SetData(TimerType type, Tick tick, float interval, float delay,
                                                  std::int32_t durationCount, bool runback)
{
    m_Tick = std::move(tick);
    m_TType = type;
    m_Delay = delay;
    m_Interval = std::max(interval, 0.0f);
    m_DurationCount = durationCount;
    m_NextFrame = Clock::frameCount() + static_cast<std::int64_t>(std::max(delay, 0.0f));
    m_StartTime = Clock::realTime();
    m_NextTime = m_StartTime + (delay == 0 ? m_Interval : delay);
    m_IsDestory = false;
    m_RunBackground = runback;
    return this;
}

void TimerManager::Timer::ResetStart()
{
    SetData(m_TType, std::move(m_Tick), m_Interval, m_Delay, m_DurationCount, m_RunBackground);
}

void TimerManager::Timer::Update()
{
    bool fires;
    double now = 0;
    if (m_TType == TimerType::FRAME)
    {
        fires = Clock::frameCount() >= m_NextFrame;
        if (fires)
            m_NextFrame += static_cast<std::int64_t>(m_Interval);
    }
    else
    {
        now = Clock::realTime();
        fires = now >= m_NextTime;
        if (fires)
            m_NextTime = now + m_Interval;
    }
    if (!fires)
        return;

    ++m_CurrentCount;
    double scheduleEnd = m_StartTime + static_cast<double>(m_Interval) * m_DurationCount + m_Delay;
    // Decided before the callback, which may restart the timer or throw.
    bool last = m_DurationCount > 0 && (m_CurrentCount >= m_DurationCount ||
                                        (m_TType == TimerType::NORM && m_RunBackground && now >= scheduleEnd));
    m_IsDestory = last;
    OnTick();
}

bool TimerManager::Create()
{
    if (s_TimerManager)
        return true;
    if (!Device::facts.gameRunning)
        return false;
    SceneObject* object = SceneObject::Make("TimerManager");
    object->hidden = true;
    Scenes::Persist(object);
    s_TimerManager = object->AddComponent<TimerManager>();
    return true;
}

std::int32_t TimerManager::Add(Timer::TimerType type, Tick tick, float interval, std::int32_t durationCount,
                               float delay, bool runback)
{
    if (!Create())
        return -1;
    Ref<Timer> timer = New<Timer>();
    timer->SetData(type, std::move(tick), interval, delay, durationCount, runback);
    s_AddAwait.emplace(timer->m_Tid, timer);
    return timer->m_Tid;
}

std::int32_t TimerManager::AddTimer(Tick tick, float interval, std::int32_t durationCount, float delay, bool runback)
{
    return Add(Timer::TimerType::NORM, std::move(tick), interval, durationCount, delay, runback);
}

std::int32_t TimerManager::AddFrame(Tick tick, float interval, std::int32_t durationCount, float delay, bool runback)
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
    running->second->ResetStart();
    return id;
}

Ref<Routine> TimerManager::AddCoroutine(Ref<Routine> routine)
{
    return Create() ? s_TimerManager->StartRoutine(std::move(routine)) : nullptr;
}

void TimerManager::DelCoroutine(const Ref<Routine>& routine)
{
    if (Create())
        s_TimerManager->StopRoutine(routine);
}

void TimerManager::Update()
{
    s_AllTimer.merge(s_AddAwait);
    s_AddAwait.clear();
    for (auto& [id, timer] : s_RemoveAwait)
    {
        timer->Clear();
        s_AllTimer.erase(id);
    }
    s_RemoveAwait.clear();

    // Callbacks add to and delete from the two queues only, so the running timers stay as they are.
    for (auto& [id, timer] : s_AllTimer)
    {
        if (timer->m_IsDestory || (!s_RemoveAwait.empty() && s_RemoveAwait.contains(id)))
            continue;
        try
        {
            timer->Update();
        }
        catch (const std::exception& error)
        {
            XLogger::ERROR_Format("TimerManager::Update() id = {0} name = {1} {2}", id, timer->name, error.what());
        }
        if (timer->m_IsDestory)
            s_RemoveAwait.emplace(id, timer);
    }
    FDeltaFPS::Instance()->UpdateEx(static_cast<float>(Clock::deltaTime()));
}

void TimerManager::OnDestroy()
{
    for (auto& [id, timer] : s_AllTimer)
        timer->Clear();
    s_AllTimer.clear();
}
