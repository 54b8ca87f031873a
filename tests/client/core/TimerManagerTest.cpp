/*
 * Steps a clock by hand and compares the moments at which timer callbacks ran with a schedule
 * worked out beforehand. A callback appends the clock's quarter second or the frame number to a
 * vector of the test, which is read once the frames have passed. Because time moves only with
 * these steps, the order of adding, stepping, deleting and restarting decides the expected
 * numbers. Later tests change timers from inside callbacks, end their manager, restart them and
 * run them from scripts.
 */
#include "client/core/TimerManager.h"

#include "client/core/FDeltaFPS.h"
#include "engine/device/Device.h"
#include "tests/support/Fixture.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace
{
class TimerManagerTest : public FrameTest
{
protected:
    using Times = std::vector<int>;

    // A quarter of a second is exact in binary, so the sums carry no rounding error and the cast
    // to int in NoteTime cannot land one quarter too low.
    void Quarters(int count) { Steps(count, 0.25); }
    /// Notes the real time in quarters of a second.
    static TimerManager::Tick NoteTime(Times& times)
    {
        // The vector is held by reference, so it has to outlive every frame stepped while the
        // timer is still alive.
        return [&times] { times.push_back(static_cast<int>(Clock::realTime() * 4)); };
    }
    static TimerManager::Tick NoteFrame(Times& times)
    {
        return [&times] { times.push_back(static_cast<int>(Clock::frameCount())); };
    }
};

TEST_F(TimerManagerTest, TimersKeepTheirSchedule)
{
    struct Case
    {
        // Seconds for AddTimer, frames for AddFrame; the same holds for the delay.
        float interval;
        // Zero stands for no limit: with an interval of 2 s it fires at quarters 8 and 16 and
        // would go on.
        int count;
        float delay;
        Times expected;
        Times fired = {};
    };
    // A delay of 0 means that the first call waits one interval, while a negative or NAN delay is
    // due in the first frame. Calls are due at multiples of the interval and not counted from the
    // last call: 0.6 s gives 2.4, 4.8 and 7.2 quarters, thus frames 3, 5 and 8. An interval
    // shorter than a frame still gives one call a frame, and an infinite one a single call.
    Case byTime[] = {{1, 1, 0, {4}},
                     {0.5f, 3, 0, {2, 4, 6}},
                     {1, 2, 2.5f, {10, 14}},
                     {1, 2, -1, {1, 5}},
                     {2, 0, 0, {8, 16}},
                     {0.6f, 3, 0, {3, 5, 8}}, // none drifts
                     {0.1f, 4, 0, {1, 2, 3, 4}},
                     {0, 3, 0, {1, 2, 3}}, // one a frame, but as many as asked for
                     {NAN, 1, NAN, {1}},
                     {INFINITY, 0, 2, {8}},
                     {-1, 0, 4.5f, {18, 19, 20}}};
    // Unlike seconds, a delay of 0 frames is due at once: an interval of 2 runs in frame 1 for the
    // due frame 0, then in 2 and 4. Fractions are cut off, so 3.9 and 1.9 act as 3 and 1.
    Case byFrame[] = {{1, 1, 1, {1}},          {2, 3, 0, {1, 2, 4}},  {5, 0, 8, {8, 13, 18}},
                      {1.9f, 2, 3.9f, {3, 4}}, {INFINITY, 0, 2, {2}}, {1, 1, INFINITY, {}}};
    for (Case& timer : byTime)
        TimerManager::AddTimer(NoteTime(timer.fired), timer.interval, timer.count, timer.delay);
    for (Case& timer : byFrame)
        TimerManager::AddFrame(NoteFrame(timer.fired), timer.interval, timer.count, timer.delay);
    Quarters(20);
    for (const Case& timer : byTime)
        EXPECT_EQ(timer.fired, timer.expected) << timer.interval << "s " << timer.count << ' ' << timer.delay;
    for (const Case& timer : byFrame)
        EXPECT_EQ(timer.fired, timer.expected) << timer.interval << "f " << timer.count << ' ' << timer.delay;
}

TEST_F(TimerManagerTest, AHaltEndsBackgroundTimers)
{
    Times background, other;
    TimerManager::AddTimer(NoteTime(background), 1, 10);
    TimerManager::AddTimer(NoteTime(other), 1, 4, 0, false);
    Quarters(8);
    // One frame of 60 s takes the time from 2 s to 62 s, which is quarter 248. The calls missed in
    // between are not made up for: both timers run once in this frame. The one with the default
    // last argument then ends with 7 of its 10 calls left, the other makes its fourth call at 252.
    Step(60);
    Quarters(20);
    EXPECT_THAT(background, ElementsAre(4, 8, 248));
    EXPECT_THAT(other, ElementsAre(4, 8, 248, 252));
}

TEST_F(TimerManagerTest, CallbacksMayChangeTimers)
{
    Times kept, deleted, added;
    // Captured by reference, because the callback that deletes this timer is registered before its
    // id is known.
    std::int32_t second = 0;
    std::int32_t first = TimerManager::AddTimer(
        [&]
        {
            TimerManager::DelTimer(second);
            TimerManager::AddFrame(NoteTime(added), 1, 1, 0);
            throw std::runtime_error("a faulty script");
        },
        1, 2);
    // Due in the same frame as the first timer but after it, so the deletion has to take effect in
    // the middle of the round.
    second = TimerManager::AddTimer(NoteTime(deleted), 1, 0);
    TimerManager::AddTimer(NoteTime(kept), 1, 0);
    EXPECT_THAT((std::array{first, second}), ElementsAre(100, 101));
    std::int32_t waiting = TimerManager::AddTimer(NoteTime(deleted));
    TimerManager::DelTimer(waiting);
    // An id that no timer has is ignored, as is the second deletion of the same timer when the
    // first callback runs again.
    TimerManager::DelTimer(12345);

    Quarters(9);
    // One line for each of the two calls: a callback that throws keeps its remaining count, and
    // the timers after it still run.
    TakeLog("a faulty script");
    TakeLog("a faulty script");
    EXPECT_THAT(deleted, IsEmpty());
    EXPECT_THAT(kept, ElementsAre(4, 8));
    // A timer added during a round waits for the next frame even with a delay of 0, hence 5 and 9
    // and not 4 and 8.
    EXPECT_THAT(added, ElementsAre(5, 9));
    EXPECT_EQ(FDeltaFPS::Instance()->Fps, 4); // measured all the same
}

TEST_F(TimerManagerTest, TimersGoOnAfterAScriptHasEndedTheirManager)
{
    Times before, after;
    Lua("native.TimerManager.AddTimer(function() native.SceneObject.Find('TimerManager'):DestroyNow() end, "
        "1, 0)");
    // Due in the frame in which the script destroys the manager, but later in the round, so it is
    // dropped without a call.
    TimerManager::AddTimer(NoteTime(before), 1, 0);
    Quarters(6);
    // Adding a timer after the destruction has to bring up a working manager again; six quarters
    // leave room for one call at 1 s.
    TimerManager::AddTimer(NoteTime(after), 1, 0);
    Quarters(6);
    EXPECT_THAT(before, IsEmpty());
    EXPECT_EQ(after.size(), 1u);
}

TEST_F(TimerManagerTest, ARestartKeepsTheCount)
{
    Times times, endless;
    std::int32_t id = TimerManager::AddTimer(NoteTime(times), 1, 3);
    EXPECT_EQ(TimerManager::ResetStart(id), -1); // not running yet
    Quarters(10);
    // The restart at quarter 10 puts the next call one interval later, at 14. Two of the three
    // calls are already spent, so this is the last.
    EXPECT_EQ(TimerManager::ResetStart(id), id);
    Quarters(10);
    EXPECT_THAT(times, ElementsAre(4, 8, 14));

    // Nor does one that restarts itself live for ever.
    std::int32_t own = 0;
    // The callback restarts its own timer while it runs; the count of 2 still ends it, after which
    // its id is no longer found.
    own = TimerManager::AddTimer(
        [&]
        {
            endless.push_back(1);
            TimerManager::ResetStart(own);
        },
        0.5f, 2);
    Quarters(20);
    EXPECT_EQ(endless.size(), 2u);
    EXPECT_EQ(TimerManager::ResetStart(own), -1);
}

TEST_F(TimerManagerTest, ScriptsRunTimersAndRoutines)
{
    Lua(R"(
        local Timers, util = native.TimerManager, require "native.util"
        log = ""
        id = Timers.AddTimer(function() log = log .. "t" end, 0.5, 0)
        Timers.SetTimerName(id, "mine")
        Timers.SetTimerName(id, "")
        routine = Timers.AddCoroutine(util.routine(function(name)
            while true do log = log .. name coroutine.yield(native.Wait.Seconds(0.5)) end
        end, "r")))");
    // An empty name counts as a missing one: it is logged, and the name given before stays.
    TakeLog("TimerManager.SetTimerName name is null  id = 100");
    Quarters(5);
    // The routine writes before its first wait, so it leads; the timer first writes after half a
    // second.
    EXPECT_EQ(Lua("return log"), "rtrtr");
    EXPECT_EQ(Lua("return native.TimerManager().AllTimer[id].name"), "mine");
    Lua("native.TimerManager.DelCoroutine(routine) native.TimerManager.DelTimer(id)");
    Quarters(5);
    EXPECT_EQ(Lua("return log"), "rtrtr");
}

TEST_F(TimerManagerTest, NothingRunsOutsideTheGame)
{
    Device::facts.gameRunning = false;
    EXPECT_EQ(TimerManager::AddTimer([] {}), -1);
    EXPECT_EQ(TimerManager::AddCoroutine(nullptr), nullptr);
    TimerManager::DelCoroutine(nullptr);
}
} // namespace
