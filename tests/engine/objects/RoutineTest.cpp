/*
 * Checks in which frame and in which order routines go on. A Worker appends each step to its log
 * together with the frame count, so one string shows both. The fixture makes a worker and takes
 * frame 1; Run then starts a routine, steps on and empties the log, so the frame numbers a test
 * expects depend on how many frames its earlier calls used up. Later tests cover nesting,
 * stopping, hosts that go away, errors and delayed calls by name.
 */
#include "engine/objects/Register.h"
#include "tests/support/Fixture.h"

namespace
{
/// Pending for so many looks at it.
class Countdown : public Waitable
{
public:
    explicit Countdown(int looks) : m_looks(looks) {}
    // True means still pending, so the look that finds the count used up ends the wait. With 2 the
    // looks give true, true, false: the third one ends it. With 0 the first does.
    bool Advance() override { return --m_looks >= 0; }

private:
    int m_looks;
};

class Worker : public Component
{
    REGISTERED(Worker)

public:
    std::string log;

    void Note(const std::string& what) { log += what + std::to_string(Clock::frameCount()) + " "; }
    void Ring() { Note("ring"); }

    // The parameters come by value because the coroutine keeps them across its wait; a reference
    // to a caller's temporary string would dangle by the time of the second note.
    Ref<Routine> Waits(std::string name, Wait wait)
    {
        Note(name);
        co_await wait;
        Note(name);
    }
    Ref<Routine> Outer(Ref<Routine> inner)
    {
        Note("outer");
        co_await inner;
        Note("outer");
    }
    Ref<Routine> Sudden()
    {
        Note("sudden");
        // Without this keyword the function would not be a coroutine, though it waits for nothing.
        co_return;
    }
    Ref<Routine> Fails()
    {
        // Waiting a frame first makes the error arise when the routine is resumed, not inside the
        // call that starts it.
        co_await NextFrame();
        throw std::runtime_error("lost the tool");
    }
    Ref<Routine> StopsAll()
    {
        Note("stop");
        // This routine is among those it stops, so it is not resumed after the wait below and
        // "never" stays out of the log.
        StopAllRoutines();
        co_await NextFrame();
        Note("never");
    }
};

REGISTER(Worker, Component)
{
    // Invoke looks the method up by this name; a name that is not registered only leads to a
    // message in the log.
    c.Operation<&Worker::Ring>("Ring");
}
} // namespace

class RoutineTest : public FrameTest
{
protected:
    void SetUp() override
    {
        FrameTest::SetUp();
        worker = SceneObject::Make("worker")->AddComponent<Worker>();
        Step(); // frame 1
    }
    // Takes the log with it, so each result holds only what was noted since the last one. With the
    // default of 8 frames, successive calls in a test start in frames 1, 9, 17 and so on.
    std::string Run(Ref<Routine> routine, int frames = 8)
    {
        worker->StartRoutine(std::move(routine));
        Steps(frames);
        return std::exchange(worker->log, {});
    }
    Worker* worker = nullptr;
};

TEST_F(RoutineTest, WaitsEndInTheirFrame)
{
    // Started between frames 1 and 2, with frames of 0.02 s.
    EXPECT_EQ(Run(worker->Waits("a", NextFrame())), "a1 a2 ");
    // 0.1 s are five frames of 0.02 s, hence from 9 to 14.
    EXPECT_EQ(Run(worker->Waits("a", Seconds(0.1))), "a9 a14 ");
    // A wait of no time still costs a frame.
    EXPECT_EQ(Run(worker->Waits("a", Seconds(0))), "a17 a18 ");
    // Frame 25 is already over when the routine starts, so the next end to come is that of frame
    // 26.
    EXPECT_EQ(Run(worker->Waits("a", EndOfFrame())), "a25 a26 ");
    EXPECT_EQ(Run(worker->Waits("a", {Wait::Done, 0, New<Countdown>(0)})), "a33 a34 ");
    // The looks happen in frames 42, 43 and 44, and the third ends the wait.
    EXPECT_EQ(Run(worker->Waits("a", {Wait::Done, 0, New<Countdown>(2)})), "a41 a44 ");
}

// The flag is held by reference across the wait, so the caller's variable has to outlive the
// routine.
static Ref<Routine> TellAtTheEnd(bool& isTold)
{
    co_await EndOfFrame();
    isTold = true;
}

TEST_F(RoutineTest, WhatWaitsForTheFramesEndGetsThere)
{
    bool isTold = false;
    const Ref<SceneObject> whole = worker->sceneObject();
    SceneObject::Make("part", whole->transform())->AddComponent<Worker>()->StartRoutine(TellAtTheEnd(isTold));
    // Takes effect during the step below, and the end of the frame must reach the part's routine
    // before its object goes.
    Destroy(whole);
    Step();
    EXPECT_TRUE(isTold) << "though its object was destroyed in the same frame";
    EXPECT_FALSE(whole);
}

TEST_F(RoutineTest, ANestedOneGoesStraightOnWhenItEnds)
{
    // Nothing here has to wait, so all three notes fall into the call that starts the outer one.
    EXPECT_EQ(Run(worker->Outer(worker->Sudden())), "outer1 sudden1 outer1 ");
    EXPECT_EQ(Run(worker->Outer(worker->Waits("in", NextFrame()))), "outer9 in9 in10 outer10 ");

    // One that runs already may have several who wait for it; one that has ended costs a frame.
    Ref<Routine> shared = worker->Waits("in", Seconds(0.04));
    // Started on its own first, so the two outer ones join a routine that is under way instead of
    // starting it. Both go on in frame 19, right after it ends.
    worker->StartRoutine(shared);
    worker->StartRoutine(worker->Outer(shared));
    EXPECT_EQ(Run(worker->Outer(shared)), "in17 outer17 outer17 in19 outer19 outer19 ");
    EXPECT_EQ(Run(worker->Outer(shared)), "outer25 outer26 ");
}

// Each level waits for the one below, so the deepest ends first and the levels are pushed in
// rising order: 0, 1, 2. Both references must stay valid until the routine has ended or been
// stopped.
static Ref<Routine> Descend(int levels, int& begun, std::vector<int>& ended)
{
    ++begun;
    if (levels > 0)
        co_await Descend(levels - 1, begun, ended);
    ended.push_back(levels);
}

TEST_F(RoutineTest, ManyThatWaitForEachOtherTakeSomeFrames)
{
    int begun = 0;
    std::vector<int> ended;
    worker->StartRoutine(Descend(50, begun, ended));
    EXPECT_EQ(ended.size(), 51u) << "all in the call that starts them";
    ended.clear();
    // A chain this long is spread over several frames instead of being run through in one call; 25
    // are enough for its 1001 levels.
    worker->StartRoutine(Descend(1000, begun, ended));
    Steps(25);
    EXPECT_EQ(ended.size(), 1001u);
    EXPECT_TRUE(std::ranges::is_sorted(ended));

    // As a script may do that asks again by waiting for itself anew.
    begun = 0;
    const Ref<Routine> endless = Descend(std::numeric_limits<int>::max(), begun, ended);
    worker->StartRoutine(endless);
    // The chain has no end within reach, so this loop only finishes because each step returns
    // after a limited number of levels.
    while (begun < 1000)
        Step();
    // Has to happen before the test returns, as the routines refer to its local variables.
    worker->StopRoutine(endless);
    EXPECT_TRUE(endless->done());
}

TEST_F(RoutineTest, StoppingEndsWhatItStarted)
{
    Ref<Routine> outer = worker->Outer(worker->Waits("in", NextFrame()));
    worker->StartRoutine(outer);
    Ref<Routine> named = worker->Waits("named", NextFrame());
    named->name = "Blink";
    worker->StartRoutine(named);
    // Stopping the outer one must also end the nested one that it waits for, otherwise "in" would
    // be noted a second time.
    worker->StopRoutine(outer);
    worker->StopRoutine("Blink");
    Steps(3);
    EXPECT_EQ(worker->log, "outer1 in1 named1 ");
    EXPECT_TRUE(outer->done() && named->done());

    worker->log.clear();
    worker->StartRoutine(worker->Waits("other", NextFrame()));
    EXPECT_EQ(Run(worker->StopsAll()), "other4 stop4 ");
}

TEST_F(RoutineTest, EndsWithItsHostButNotWhileThatIsDisabled)
{
    auto start = [&] { return Ref<Routine>(worker->StartRoutine(worker->Waits("a", Seconds(0.05)))); };
    Ref<Routine> routine = start();
    // Disabling the component leaves its routine running: 0.05 s are reached with the third frame
    // of 0.02 s, hence a4.
    worker->setEnabled(false);
    Steps(4);
    EXPECT_EQ(std::exchange(worker->log, {}), "a1 a4 ");

    routine = start();
    // An inactive object, unlike a disabled component, ends its routines within the call and
    // refuses new ones: start() then gives an empty reference.
    worker->sceneObject()->SetActive(false);
    EXPECT_TRUE(routine->done());
    EXPECT_FALSE(start());
    EXPECT_EQ(TakeLog("inactive"), "Cannot start a routine on \"worker\", which is inactive");

    worker->sceneObject()->SetActive(true);
    routine = start();
    DestroyNow(worker);
    EXPECT_TRUE(routine->done());
}

TEST_F(RoutineTest, OneThatRunsOnAnotherHostEndsWithItsOwnObject)
{
    auto* host = SceneObject::Make("host")->AddComponent<Worker>();
    Ref<Routine> routine = worker->Waits("a", Seconds(0.05));
    host->StartRoutine(routine);
    // The routine runs on host but its body writes to the log of worker, so it has to end with the
    // worker's object.
    DestroyNow(worker->sceneObject());
    Steps(5);
    EXPECT_TRUE(routine->done());
}

TEST_F(RoutineTest, WhatARoutineWaitsForEndsWithItsOwnersObject)
{
    auto* host = SceneObject::Make("host")->AddComponent<Worker>();
    const Ref<SceneObject> object = SceneObject::Make("object");
    auto* owner = object->AddComponent<Worker>();
    // The outer routine belongs to owner and the nested one to host, which survives. Had the
    // nested one gone on, it would note "nested6" within the ten steps.
    host->StartRoutine(owner->Outer(host->Waits("nested", Seconds(0.1))));
    DestroyNow(object);
    Steps(10);
    EXPECT_EQ(host->log, "nested1 ") << "its callbacks may use the owner";
}

TEST_F(RoutineTest, AnErrorEndsItAndItsWaiterGoesOn)
{
    // The error comes up in frame 2, and the waiter goes on in that same frame as if the routine
    // had ended normally.
    EXPECT_EQ(Run(worker->Outer(worker->Fails())), "outer1 outer2 ");
    TakeLog("lost the tool");
}

TEST_F(RoutineTest, DelayedCallsRunByName)
{
    worker->Invoke("Ring", 0.04f);
    // First after 0.1 s, then every 0.04 s: from frame 1 that gives frames 6, 8 and 10, while the
    // single call above gives frame 3.
    worker->Invoke("Ring", 0.1f, 0.04f);
    worker->sceneObject()->SetActive(false); // they do not mind
    Steps(9);
    EXPECT_EQ(std::exchange(worker->log, {}), "ring3 ring6 ring8 ring10 ");
    EXPECT_TRUE(worker->IsInvoking("Ring"));
    worker->CancelInvoke("Ring");
    EXPECT_FALSE(worker->IsInvoking("Ring"));

    // With time standing still the first of these calls never falls due. The second counts
    // unscaled time and rings two frames on, in frame 12.
    Clock::setTimeScale(0);
    worker->Invoke("Ring", 0.02f);
    worker->Invoke("Ring", 0.04f, 0, true); // counts unscaled time
    worker->Invoke("Missing", 0.02f, 0, true);
    Steps(4);
    EXPECT_EQ(worker->log, "ring12 ");
    TakeLog("No operation Missing to call on Worker");
    // Without a name it cancels all calls, including the one still held up by the stopped time.
    worker->CancelInvoke();
    EXPECT_FALSE(worker->IsInvoking("Ring"));
}
