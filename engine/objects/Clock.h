#pragma once

#include "engine/objects/Type.h"

#include <algorithm>
#include <atomic>
#include <chrono>

/// The frame's times. They stay the same within a frame, but for real time since the start.
class Clock
{
public:
    REGISTERED_VALUE(Clock)

    static std::int64_t frameCount() { return s_now.frame; } ///< from 1
    static double gameTime() { return s_now.game; }
    /// Whether a moment has come, in game time unless told. Rounded numbers fall short of it by a hair.
    static bool HasCome(double moment) { return HasCome(moment, s_now.game); }
    static bool HasCome(double moment, double now) { return moment <= now + 1e-6; }
    static double deltaTime() { return s_inFixedStep ? s_fixedStep : s_now.gameDelta; }
    static double unscaledTime() { return s_now.unscaled; }
    static double unscaledDeltaTime() { return s_now.unscaledDelta; }
    static double smoothDeltaTime() { return s_now.smoothDelta; }
    /// Seconds since the program started; runs on while it is paused.
    static double realTime();
    /// 100 ns ticks since the first day of year 1, in local time.
    static std::int64_t localTicks();
    /// The same in UTC.
    static std::int64_t utcTicks();

    /// The same moment for code that formats times.
    static std::chrono::system_clock::time_point wallTime();

    static double timeScale() { return s_timeScale; }
    /// From 0 to 100.
    static void setTimeScale(double scale) { s_timeScale = scale > 0 ? std::min(scale, 100.0) : 0; }
    static double fixedStep() { return s_fixedStep; }
    /// Not below a tenth of a millisecond, which a frame could not keep up with.
    static void setFixedStep(double seconds);
    static bool inFixedStep() { return s_inFixedStep; }
    /// Frames a second that a window's loop is held to; -1 for none.
    static int targetFrameRate() { return s_targetFrameRate; }
    static void setTargetFrameRate(int rate) { s_targetFrameRate = rate; }

    /// Where a test puts real and wall time in its own hands; negative gives them back to the system.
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
    static double s_timeScale;
    static double s_fixedStep;
    static bool s_inFixedStep;
    static int s_targetFrameRate;
    static std::atomic<double> s_realTime; ///< log lines of any thread read the two
    static std::atomic<std::int64_t> s_utcTicks;
};
