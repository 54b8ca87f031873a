// uses client/scene
// A frame of the world camera among many colliders, with its wall check and its look for what is in between.

#include "bench/Measure.h"
#include "client/scene/camera/MMOCamera.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Frame.h"
#include "engine/objects/Random.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/Physics.h"

// Leads a camera rig round a circle among 500 random boxes and measures its step in two ways.
// First it counts the allocations of 100 steps, each in a frame of its own; then it stops the
// clock at a chosen frame count and sets the steps against bare sphere casts along the same lines
// of sight. The rig is updated by hand, so a step can be timed with or without a frame around it.
int main()
{
    Random::Seed(1);
    for (int i = 0; i < 500; ++i)
    {
        auto* box = SceneObject::Make(i % 10 ? "thing" : "wall_cameraHitSign")->AddComponent<BoxCollider>();
        box->setSize(Vector3(Random::Range(1.f, 6.f)));
        box->transform()->setPosition(
            {Random::Range(-60.f, 60.f), Random::Range(0.f, 6.f), Random::Range(-60.f, 60.f)});
    }
    MMOCamera& rig = *MMOCamera::CreateCamera();
    // Leaves UpdateFunc to the lambdas below, so frames and steps differ by just that call.
    rig.internalCallUpdate = false;
    rig.m_Target = SceneObject::Make("target")->transform();
    rig.m_TailFollow = rig.m_AutoLookAttackTarget = rig.m_AutoOptimizeAttackTargetView = true;
    rig.m_AttackTarget = SceneObject::Make("opponent")->transform();
    rig.SetControllValuesImmediately(20, 0, 8);

    float walked = 0;
    auto walk = [&]
    {
        // Dividing by the radius of 40 turns the distance into an angle, so each step moves the
        // target 0.1 units along the circle.
        walked += 0.1f;
        rig.m_Target->setPosition({40 * std::sin(walked / 40), 1, 40 * std::cos(walked / 40)});
        rig.m_AttackTarget->setPosition(rig.m_Target->position() +
                                        Vector3(10, 0, 0)); // 2 units more distance
        rig.SimpleControll(1, 0, 0);
    };
    // Frames cost the same on both sides, and the clock decides when walls are looked for.
    auto frames = [&]
    {
        for (int i = 0; i < 100; ++i)
        {
            Frame::Run(0.02);
            walk();
        }
    };
    auto steps = [&]
    {
        for (int i = 0; i < 100; ++i)
        {
            Frame::Run(0.02);
            walk();
            rig.UpdateFunc(0.02f, 0);
        }
    };
    // An unmeasured round, so that first-time allocations are not counted.
    steps();
    ReportAllocations("100 steps of the world camera among 500 colliders", AllocationsOf(steps));

    // No frame runs inside checks, so the count stays at a multiple of five for all its steps.
    while (Clock::frameCount() % 5 != 0)
        Frame::Run(0.02);
    std::vector<Ray> looks;
    auto checks = [&]
    {
        // Each round starts at the same place and so passes the spots whose rays were recorded.
        walked = 0;
        for (int i = 0; i < 100; ++i)
        {
            walk();
            rig.UpdateFunc(0.02f, 0);
            if (looks.size() < 100)
                looks.push_back({rig.Pivot()->position(), -rig.Pivot()->forward()});
        }
    };
    // Has to come before casts, which would otherwise find no rays.
    checks();
    RaycastHit room[3];
    auto casts = [&]
    {
        for (const Ray& look : looks)
            Physics::SphereCastInto(room, look.origin, rig.m_SphereCastRadius, look.direction, 10);
    };
    Report("a step with its wall check, against the bare cast", Ratio(checks, casts), 1.5);
    // The times are for 100 steps, so seconds become microseconds a step by 1e6 / 100 = 1e4.
    std::printf("  (%.2f microseconds a step with the check, %.2f a frame on top of the others)\n",
                SecondsFor(checks) * 1e4, (SecondsFor(steps) - SecondsFor(frames)) * 1e4);
    Frame::Reset();
    return Verdict();
}
