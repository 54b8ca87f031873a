// uses engine/tweening

#include "bench/Measure.h"
#include "engine/objects/Frame.h"
#include "engine/objects/Scene.h"
#include "engine/tweening/Tweens.h"

int main()
{
    double number = 0;
    for (int i = 0; i < 250; ++i)
    {
        Transform& thing = *SceneObject::Make()->transform();
        Tweens::LocalPosition(thing, {1, 2, 3}, 1e6f);
        Tweens::Scale(thing, {2, 2, 2}, 0.1f)->loops = -1;
        Tweens::LocalRotation(thing, {0, 90, 0}, 1e6f);
        Tweens::Number(
            nullptr, [&] { return number; }, [&](double value) { number = value; }, 100, 1e6f);
    }
    Frame::Run(0.02);
    Frame::Run(0.02);
    ReportAllocations("a frame of 1,000 running tweens", AllocationsOf([] { Frame::Run(0.02); }));
    std::printf("  %.1f us\n", SecondsFor([] { Frame::Run(0.02); }) * 1e6);
    return Verdict();
}
