#include "engine/objects/Frame.h"

#include "engine/io/Threads.h"
#include "engine/objects/Lifetime.h"
#include "engine/objects/Log.h"
#include "engine/objects/Scene.h"
#include "engine/objects/Scheduler.h"
#include "engine/objects/StepLists.h"

namespace
{
/// Steps join before main runs, so the table must exist at first use.
std::vector<std::function<void()>>& StepsOf(Phase phase)
{
    static std::vector<std::function<void()>> s_steps[static_cast<int>(Phase::Reset) + 1];
    return s_steps[static_cast<int>(phase)];
}

double s_fixedTime = 0; ///< game time covered by fixed steps
} // namespace

void Frame::Add(Phase phase, std::function<void()> step)
{
    StepsOf(phase).push_back(std::move(step));
}

void Frame::RunPhase(Phase phase)
{
    for (const auto& step : StepsOf(phase))
        Log::Guard(step);
}

void Frame::RunFixedSteps()
{
    while (Clock::HasCome(s_fixedTime + Clock::fixedStep()))
    {
        s_fixedTime += Clock::fixedStep();
        Clock::s_inFixedStep = true;
        StepLists::RunFixedUpdate();
        RunPhase(Phase::Physics);
        RunPhase(Phase::FixedEnd);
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
    now.smoothDelta = now.frame == 1 ? now.gameDelta : now.smoothDelta * 0.8 + now.gameDelta * 0.2;

    RunPhase(Phase::Input);
    RunPhase(Phase::Resize);
    MainThread::RunPosted();
    Scenes::AdvanceOperations();
    StepLists::RunStart();

    RunFixedSteps();

    RunPhase(Phase::Pointer);
    StepLists::RunUpdate();
    Scheduler::RunFrame();
    RunPhase(Phase::Tweens);

    RunPhase(Phase::Timelines);
    RunPhase(Phase::Animation);
    RunPhase(Phase::Constraints);

    StepLists::RunLateUpdate();

    RunPhase(Phase::Aim);
    RunPhase(Phase::Culling);
    RunPhase(Phase::Layout);
    RunPhase(Phase::Render);

    Scheduler::RunFrameEnd();
    RunPhase(Phase::Finish);
    Lifetime::RunPending();
}

void Frame::Reset()
{
    Scenes::CloseAll();
    RunPhase(Phase::Reset);
    Scheduler::Clear();
    MainThread::DropPosted();
    Lifetime::Clear();
    Clock::s_now = {};
    Clock::s_timeScale = 1;
    Clock::s_fixedStep = 0.02;
    Clock::s_targetFrameRate = -1;
    s_fixedTime = 0;
}
