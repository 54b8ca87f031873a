// uses engine/tweening

#include "bench/Measure.h"
#include "engine/objects/Frame.h"
#include "engine/objects/Scene.h"
#include "engine/tweening/Tweens.h"

namespace
{
/// Seconds that it takes to end a tween by its target, among so many.
double KillEach(int count)
{
    double best = INFINITY;
    for (int round = 0; round < 5; ++round)
    {
        std::vector<SceneObject*> things;
        // A duration of 1e6 seconds keeps the tweens from ending by themselves before they are
        // killed.
        for (int i = 0; i < count; ++i)
            Tweens::Scale(*things.emplace_back(SceneObject::Make())->transform(), {2, 2, 2}, 1e6f);
        const auto start = std::chrono::steady_clock::now();
        // Each thing has exactly one tween, so any result but 1 stops the run rather than passing
        // off a failed search as a quick one.
        for (SceneObject* thing : things)
            if (Tweens::Kill(thing) != 1)
                throw std::logic_error("A tween was not found by its target");
        const std::chrono::duration<double> taken = std::chrono::steady_clock::now() - start;
        best = std::min(best, taken.count() / count);
        Frame::Run(0.02);
    }
    return best;
}
} // namespace

int main()
{
    double number = 0;
    // Four tweens for each of 250 things make the 1,000. The short one would be over after five
    // frames of 0.02 seconds, hence its loops.
    for (int i = 0; i < 250; ++i)
    {
        Transform& thing = *SceneObject::Make()->transform();
        Tweens::LocalPosition(thing, {1, 2, 3}, 1e6f);
        Tweens::Scale(thing, {2, 2, 2}, 0.1f)->loops = -1;
        Tweens::LocalRotation(thing, {0, 90, 0}, 1e6f);
        Tweens::Number(
            nullptr, [&] { return number; }, [&](double value) { number = value; }, 100, 1e6f);
    }
    // What new tweens do in their first frames stays out of the count.
    Frame::Run(0.02);
    Frame::Run(0.02);
    ReportAllocations("a frame of 1,000 running tweens", AllocationsOf([] { Frame::Run(0.02); }));
    std::printf("  %.1f us\n", SecondsFor([] { Frame::Run(0.02); }) * 1e6);
    // Both are times per tween: a search through all tweens would give about 10 here, a direct
    // lookup about 1.
    Report("ending one of 20,000 tweens by its target, beside one of 2,000", KillEach(20000) / KillEach(2000),
           2.5);
    return Verdict();
}
