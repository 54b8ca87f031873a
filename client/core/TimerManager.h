#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/Component.h"
#include "engine/objects/State.h"

#include <set>

/// Timers by real time or by frames, and coroutines of plain classes and
/// scripts. Timers added during a frame start in the next one; deleted ones never fire again.
class TimerManager : public Component
{
    REGISTERED(TimerManager)

public:
    using Tick = Action<>;

    class Timer : public Counted
    {
        REGISTERED(Timer)

    public:
        enum class TimerType : std::int32_t
        {
            NORM = 0, ///< by real time
            FRAME = 1
        };

        std::string name;

        std::int32_t tid() const { return m_Tid; }
        float delay() const { return m_Delay; }
        float interval() const { return m_Interval; }
        bool isDestory() const { return m_IsDestory; }
        std::int32_t durationCount() const { return m_DurationCount; }
        TimerType type() const { return m_TType; }

        Timer* SetData(TimerType type, Tick tick, float interval, float delay, std::int32_t durationCount,
                       bool runback);
        void ResetStart();
        /// Fires if it is due. Exceptions of the callback are logged.
        void Update();
        void OnTick() { m_Tick(); }
        void Clear() { m_Tick.Clear(); }

    private:
        friend class TimerManager;

        static State<std::int32_t> s_tid;

        /// Frame or real time of the next firing.
        double next() const;
        bool hasRunOut() const;

        const std::int32_t m_Tid = ++s_tid;
        std::int32_t m_CurrentCount = 0; ///< continues after a restart
        std::int64_t m_NextFrame = -1;
        double m_NextTime = -1;
        double m_StartTime = 0;
        float m_Delay = 0;
        float m_Interval = 0;
        std::int32_t m_DurationCount = 0; ///< number of firings; 0 or less for no limit
        bool m_IsDestory = false;
        bool m_RunBackground = false; ///< also ends when the time for all its firings has passed
        Tick m_Tick;
        TimerType m_TType = TimerType::NORM;
        double m_planned = 0; ///< key in the manager's plan
    };

    /// Starts a timer with seconds between firings; 0 firings for no limit. Returns its id, -1 on failure.
    static std::int32_t AddTimer(Tick tick, float interval = 1, std::int32_t durationCount = 1,
                                 float delay = 0, bool runback = true);
    /// Starts a timer that counts frames.
    static std::int32_t AddFrame(Tick tick, float interval = 1, std::int32_t durationCount = 1,
                                 float delay = 1, bool runback = true);
    static void DelTimer(std::int32_t id);
    static void SetTimerName(std::int32_t id, const std::string& name);
    /// Restarts a running timer; -1 for an unknown id.
    static std::int32_t ResetStart(std::int32_t id);

    static Ref<Routine> AddCoroutine(Ref<Routine> routine);
    static void DelCoroutine(const Ref<Routine>& routine);

    using Timers = std::unordered_map<std::int32_t, Ref<Timer>>;
    const Timers& AllTimer() const { return s_AllTimer; }

protected:
    void Update() override;
    void OnDestroy() override;

private:
    /// Timers by the time of their next firing, so that a frame only checks those that are due.
    using Plan = std::set<std::pair<double, std::int32_t>>;

    static bool Create();
    static std::int32_t Add(Timer::TimerType type, Tick tick, float interval, std::int32_t durationCount,
                            float delay, bool runback);
    static void Enter(Timer& timer);
    static void Leave(Timer& timer);
    static void FireDue(Timer::TimerType type, double now);

    static inline State<Timers> s_AllTimer;
    static inline State<Timers> s_AddAwait;
    static inline State<Timers> s_RemoveAwait;
    static inline State<Ref<TimerManager>> s_TimerManager;
    static inline State<std::array<Plan, 2>> s_plans; ///< by type
};

ENUMERATION(TimerManager::Timer::TimerType)
