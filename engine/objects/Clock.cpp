/*
 * Supplies the times that scripts and the engine read, and the scale of game time. Frame times are
 * plain values in `s_now`, whereas real and UTC time are taken from the system at each call unless
 * a replacement is set. Local ticks are derived from the UTC ticks, so a replacement reaches them
 * too.
 */
#include "engine/objects/Clock.h"

#include "engine/io/LocalTime.h"
#include "engine/objects/Overridable.h"
#include "engine/objects/Register.h"
#include "engine/objects/State.h"

#include <algorithm>
#include <chrono>
#include <ctime>

Clock::Now Clock::s_now;
double Clock::s_fixedStep = 0.02;
bool Clock::s_inFixedStep = false;
int Clock::s_targetFrameRate = -1;
std::atomic<double> Clock::s_realTime = -1;
std::atomic<std::int64_t> Clock::s_utcTicks = -1;

REGISTER(Clock)
{
    c.Property<&Clock::frameCount>("frameCount");
    c.Property<&Clock::gameTime>("time");
    c.Property<&Clock::deltaTime>("deltaTime");
    c.Property<&Clock::unscaledTime>("unscaledTime");
    c.Property<&Clock::unscaledDeltaTime>("unscaledDeltaTime");
    c.Property<&Clock::smoothDeltaTime>("smoothDeltaTime");
    c.Property<&Clock::realTime>("realtimeSinceStartup");
    c.Property<&Clock::ownTimeScale, &Clock::setTimeScale>("timeScale");
    c.Property<&Clock::fixedStep, &Clock::setFixedStep>("fixedDeltaTime");
    c.Property<&Clock::targetFrameRate, &Clock::setTargetFrameRate>("targetFrameRate");
    c.Property<&Clock::localTicks>("localTicks");
    c.Property<&Clock::utcTicks>("utcTicks");
}

namespace
{
constexpr std::int64_t c_ticksPerSecond = 10'000'000;
/// From the first day of year 1 to that of 1970.
constexpr std::int64_t c_unixEpochTicks = 621'355'968'000'000'000;
// A steady clock, so that setting the system's date cannot make the real time jump.
const auto c_start = std::chrono::steady_clock::now();

State<Overridable<double>> s_timeScale = 1.0;

double ValidScale(double scale)
{
    // A scale of 250 becomes 100. Negative values become 0, and so does NaN, which fails the
    // comparison.
    return scale > 0 ? std::min(scale, 100.0) : 0;
}
} // namespace

double Clock::realTime()
{
    // Read once into a local, since another thread may change it between the test and the return.
    if (double set = s_realTime; set >= 0)
        return set;
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - c_start).count();
}

std::int64_t Clock::utcTicks()
{
    if (std::int64_t set = s_utcTicks; set >= 0)
        return set;
    using Ticks = std::chrono::duration<std::int64_t, std::ratio<1, c_ticksPerSecond>>;
    auto now = std::chrono::system_clock::now().time_since_epoch();
    // One second after the start of 1970 gives 621'355'968'010'000'000.
    return c_unixEpochTicks + std::chrono::duration_cast<Ticks>(now).count();
}

std::chrono::system_clock::time_point Clock::wallTime()
{
    using Ticks = std::chrono::duration<std::int64_t, std::ratio<1, c_ticksPerSecond>>;
    auto sinceEpoch =
        std::chrono::duration_cast<std::chrono::system_clock::duration>(Ticks(utcTicks() - c_unixEpochTicks));
    return std::chrono::system_clock::time_point(sinceEpoch);
}

std::int64_t Clock::localTicks()
{
    std::int64_t utc = utcTicks();
    std::time_t seconds = (utc - c_unixEpochTicks) / c_ticksPerSecond;
    // The offset is the one in force at that moment, in seconds east of UTC: two hours are 7200 s
    // and add 72'000'000'000 ticks.
    return utc + LocalTime(seconds).tm_gmtoff * c_ticksPerSecond;
}

double Clock::timeScale()
{
    // An own scale of 0 beats any override, so a paused game stays paused: own 0 with an override
    // of 0.5 gives 0, own 1 gives 0.5.
    return s_timeScale.beneath() > 0 ? s_timeScale.Get() : 0;
}

void Clock::setTimeScale(double scale)
{
    s_timeScale = ValidScale(scale);
}

double Clock::ownTimeScale()
{
    return s_timeScale.beneath();
}

void Clock::OverrideTimeScale(Counted& owner, double scale)
{
    s_timeScale.Set(owner, ValidScale(scale));
}

void Clock::ReleaseTimeScale(const Counted& owner)
{
    s_timeScale.Release(owner);
}

void Clock::setFixedStep(double seconds)
{
    // Zero, negative values and NaN leave the old step in place.
    if (seconds > 0)
        s_fixedStep = std::max(seconds, 0.0001);
}
