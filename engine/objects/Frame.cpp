/*
 * Runs a frame as a fixed sequence of phase steps, component steps, scheduled work and the ending
 * of destroyed objects. Add fills the table of steps, and Run advances the clock before it calls
 * them, because the fixed steps depend on the new game time. They catch up with it through
 * s_fixedTime, which Reset sets back together with the clock.
 */
#include "engine/objects/Frame.h"

#include "engine/io/Threads.h"
#include "engine/objects/Lifetime.h"
#include "engine/objects/Log.h"
#include "engine/objects/Scene.h"
#include "engine/objects/Scheduler.h"
#include "engine/objects/State.h"
#include "engine/objects/StepLists.h"

namespace
{
using Step = std::function<void()>;

struct Steps
{
    // Indexed by phase and sized by Reset, so each phase that runs in a frame must stand before
    // Reset in the enumeration.
    std::array<Step, static_cast<std::size_t>(Phase::Reset)> inFrame;
    std::vector<Step> atReset;
};

/// They join before main runs, so the table must exist at first use.
Steps& TheSteps()
{
    static Steps s_steps;
    return s_steps;
}

double s_fixedTime = 0; ///< game time covered by fixed steps
} // namespace

void Frame::Add(Phase phase, Step step)
{
    if (phase == Phase::Reset)
        return TheSteps().atReset.push_back(std::move(step));
    Step& place = TheSteps().inFrame[static_cast<std::size_t>(phase)];
    if (place)
        throw std::logic_error("Two steps in one phase of the frame: give the second a phase of its own");
    place = std::move(step);
}

void Frame::RunPhase(Phase phase)
{
    // A phase to which no step was added is passed over.
    if (const Step& step = TheSteps().inFrame[static_cast<std::size_t>(phase)])
        Log::Guard(step);
}

void Frame::RunFixedSteps()
{
    // With a step of 0.02, 0.10 covered and game time at 0.15, two steps run up to 0.14; the
    // remaining 0.01 waits for a later frame.
    while (Clock::HasCome(s_fixedTime + Clock::fixedStep()))
    {
        s_fixedTime += Clock::fixedStep();
        Clock::s_inFixedStep = true;
        StepLists::RunFixedUpdate();
        RunPhase(Phase::Physics3D);
        RunPhase(Phase::Physics2D);
        RunPhase(Phase::Animators);
        Clock::s_inFixedStep = false;
    }
}

void Frame::Run(double delta)
{
    Clock::Now& now = Clock::s_now;
    ++now.frame;
    now.unscaledDelta = delta;
    now.gameDelta = delta * Clock::timeScale();
    now.unscaled += now.unscaledDelta;
    now.game += now.gameDelta;
    // Moving average: 0.02 so far and a new delta of 0.03 give 0.016 + 0.006 = 0.022. The first
    // frame has nothing before it and takes its delta as it is.
    now.smoothDelta = now.frame == 1 ? now.gameDelta : now.smoothDelta * 0.8 + now.gameDelta * 0.2;

    RunPhase(Phase::Devices);
    RunPhase(Phase::Media);
    RunPhase(Phase::Drawing);
    RunPhase(Phase::Resize);
    MainThread::RunPosted();
    Scenes::AdvanceOperations();
    StepLists::RunStart();

    RunFixedSteps();

    RunPhase(Phase::Pointer);
    StepLists::RunUpdate();
    Scheduler::RunFrame();

    RunPhase(Phase::Fades);
    RunPhase(Phase::Tweens);
    RunPhase(Phase::Timelines);
    RunPhase(Phase::Animation);
    RunPhase(Phase::Constraints);

    StepLists::RunLateUpdate();
    Lifetime::RunPending(); // what the frame's code has destroyed is drawn no more

    RunPhase(Phase::Followers);
    RunPhase(Phase::Cameras);
    RunPhase(Phase::SpatialSound);
    RunPhase(Phase::Pictures);
    RunPhase(Phase::Culling);
    RunPhase(Phase::Layout);
    RunPhase(Phase::Render);

    Scheduler::RunFrameEnd();
    RunPhase(Phase::TimelineEnds);
    RunPhase(Phase::Quit);
    Lifetime::RunLastPending();
}

void Frame::Reset()
{
    Scenes::CloseAll();
    for (const Step& step : TheSteps().atReset)
        Log::Guard(step);
    Scheduler::Clear();
    detail::StateLink::ResetAll(); // what ended before may still have written to them
    MainThread::DropPosted();
    Lifetime::Clear();
    Clock::s_now = {};
    Clock::s_fixedStep = 0.02;
    Clock::s_targetFrameRate = -1;
    // If this kept a value such as 60, no fixed step would run until the restarted game time had
    // passed it.
    s_fixedTime = 0;
}
