#pragma once

#include "engine/objects/Type.h"

#include <atomic>
#include <chrono>

/// Times of the frame. They stay constant within a frame, except the real time since the start.
class Clock
{
public:
    REGISTERED_VALUE(Clock)

    static std::int64_t frameCount() { return s_now.frame; } ///< from 1
    static double gameTime() { return s_now.game; }
    /// Whether a moment has come, in game time by default. Tolerates rounding errors.
    static bool HasCome(double moment) { return HasCome(moment, s_now.game); }
    static bool HasCome(double moment, double now) { return moment <= now + 1e-6; }
    static double deltaTime() { return s_inFixedStep ? s_fixedStep : s_now.gameDelta; }
    static double unscaledTime() { return s_now.unscaled; }
    static double unscaledDeltaTime() { return s_now.unscaledDelta; }
    static double smoothDeltaTime() { return s_now.smoothDelta; }
    /// Seconds since the program started; continues while it is paused.
    static double realTime();
    /// 100 ns ticks since the first day of year 1, in local time.
    static std::int64_t localTicks();
    /// 100 ns ticks since the first day of year 1, in UTC.
    static std::int64_t utcTicks();

    /// Local time as a time point, for code that formats times.
    static std::chrono::system_clock::time_point wallTime();

    static double timeScale();
    /// Between 0 and 100.
    static void setTimeScale(double scale);
    /// Value that `setTimeScale` was given last, whatever overrides it.
    static double ownTimeScale();
    /// Changes it for a time, whatever `setTimeScale` says meanwhile, except 0. The latest owner still there counts.
    static void OverrideTimeScale(Counted& owner, double scale);
    static void ReleaseTimeScale(const Counted& owner);
    static double fixedStep() { return s_fixedStep; }
    /// At least a tenth of a millisecond, which a frame could not keep up with otherwise.
    static void setFixedStep(double seconds);
    /// Maximum frames per second of a window's loop; -1 for no limit.
    static int targetFrameRate() { return s_targetFrameRate; }
    static void setTargetFrameRate(int rate) { s_targetFrameRate = rate; }

    /// For tests: replaces real and wall time; negative for the system's time again.
    static void SetRealTime(double seconds) { s_realTime = seconds; }
    static void SetUtcTicks(std::int64_t ticks) { s_utcTicks = ticks; }

private:
    friend class Frame;

    struct Now
    {
        std::int64_t frame = 0;
        double game = 0, gameDelta = 0;
        double unscaled = 0, unscaledDelta = 0;
        double smoothDelta = 0;
    };

    static Now s_now;
    static double s_fixedStep;
    static bool s_inFixedStep;
    static int s_targetFrameRate;
    static std::atomic<double> s_realTime; ///< log lines of any thread read the two
    static std::atomic<std::int64_t> s_utcTicks;
};
