// uses client/world
// A frame of the world with bodies, name plates and shadows: 500 entities, of which the server moves 200, over a floor of
// 100,000 triangles. And what sorted name plates, zones and effects on bones add to it.

#include "bench/Hills.h"
#include "bench/Measure.h"
#include "bench/Wardrobe.h"
#include "client/avatar/parts/XAvatarBodyPart.h"
#include "client/world/displays/EntityHUDObject.h"
#include "client/world/effects/PEffectManager.h"
#include "client/world/entities/GMEntityManager.h"
#include "client/world/presence/GMEntityZoneComponet.h"
#include "engine/io/Text.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Frame.h"

#include <cstdio>

using namespace RirUdero;
using M = GMEntityManager;

namespace
{
/// Who is near is ranked a few times a second: at most one of these frames takes that along.
std::int64_t LeastAllocationsOf(const std::function<void()>& work)
{
    return std::min({AllocationsOf(work), AllocationsOf(work), AllocationsOf(work)});
}

constexpr double c_frame = 1.0 / 30;

/// All clocks go by frames: plates load, and people are ranked, after so much real time.
void RunFrameOf(double seconds)
{
    // The sum is kept across calls, so real time only goes forward, by as much as the frames claim
    // and however fast the machine is. It is set before the frame, which therefore sees the new
    // time.
    static double s_realTime = 0;
    Clock::SetRealTime(s_realTime += seconds);
    Frame::Run(seconds);
}

void RunFrame()
{
    RunFrameOf(c_frame);
}

GMEntity& AddPerson(int i)
{
    GMEntity& entity = *M::CreateEntity(2);
    // Rows of 25 people, 4 apart: x runs from -50 to 46 and z from -40 to 36. Number 27 stands at
    // x = -42 and z = -36.
    entity.SetPosition(float(i % 25) * 4 - 50, 11, float(i / 25) * 4 - 40);
    entity.moveSpeed = 3;
    entity.WaitCreate();
    entity.Skin_SetAvatarPart(0, "man_tpose.prefab", "skin0.prefab", "skin2.prefab", "skin1.prefab", {}, {},
                              {}, 255, {}, true);
    entity.looks.shadow = 2;
    entity.Skin_UpdateAvatarQuality();
    return entity;
}

/// The server sends them on their way, a second's walk at a time.
void SendOn(const std::vector<Ref<GMEntity>>& entities, float way)
{
    for (const Ref<GMEntity>& entity : entities)
    {
        const Vector3 at = entity->localPosition();
        // The height goes last here, after x and z.
        entity->movement.Move_SyncSrvPoint(at.x + way, at.z, at.y);
    }
}

/// What somebody adds to a frame, as a share of it.
void ReportShare(std::string_view what, double seconds, double limit)
{
    seconds = std::max(seconds, 0.0); // within the noise
    std::printf("  %.0f us a frame\n", seconds * 1e6);
    // The limit is a share of 33.3 ms: 0.05 allows 1.67 ms a frame.
    Report(what, seconds / c_frame, limit);
}

void SortPlates()
{
    constexpr double c_pause = 0.6; // plates are sorted at most twice a second
    // The flag is reached through its registered name, which must stay the same for this to work.
    // It is static, so it is set without an object.
    const Property& due = *ClassOf<M>().FindProperty("sortDir");
    const auto sort = [&]
    {
        bool isDue = true;
        due.set(nullptr, &isDue);
        RunFrameOf(c_pause);
    };
    M::sortAll = true;
    sort();
    // Frames of the same length, but without the flag being set, so that the difference is the
    // sorting and not the longer step.
    const double without = SecondsFor([] { RunFrameOf(c_pause); });
    ReportShare("name plates that are sorted in each frame", SecondsFor(sort) - without, 0.05);
    ReportAllocations("sorting name plates", LeastAllocationsOf(sort));
}

void WatchZones(const std::vector<Ref<GMEntity>>& entities)
{
    // Taken before there are zones. Each of these measurements has its own baseline, so what an
    // earlier one leaves behind is in both of its numbers.
    const double without = SecondsFor(RunFrame);
    GMEntityZoneComponet::tickFrameCount = 1;
    // Twenty columns 5 apart and ten rows 8 apart cover the ground on which the people stand: zone
    // 45 is at x = -25 and z = -24.
    for (int i = 0; i < 200; ++i)
        GMEntityZoneComponet::AddArea(ToText(i), 1, float(i % 20) * 5 - 50, 10, float(i / 20) * 8 - 40, 6, 20,
                                      6, 30, {});
    for (int i = 0; i < 50; ++i)
        entities[std::size_t(i)]->Zone_SetAreaActived(true);
    RunFrame();
    const auto isWithin = [](const Ref<GMEntity>& entity) { return entity->Zone_IsContainsType(1); };
    std::printf("  %d entities within a zone\n", int(std::ranges::count_if(entities, isWithin)));
    ReportShare("50 entities among 200 zones", SecondsFor(RunFrame) - without, 0.03);
    ReportAllocations("looking at zones", LeastAllocationsOf(RunFrame));
    // Otherwise the zones would still be looked at while the effects are measured.
    GMEntityZoneComponet::Clear();
}

void FollowBones(const std::vector<Ref<GMEntity>>& entities)
{
    PEffectManager::Initialize();
    const Ref<SceneObject> sparks = Wardrobe::Template("sparks");
    // The bones are numbered 0, 20, 40 and 60. They have to be in the template before effects are
    // played from it.
    for (int i = 0; i < 4; ++i)
        Wardrobe::Add(sparks, Format("Bip001 Bone{0}_boneeff", i * 20));
    // The manager already runs at this point, so its own cost is not put down to the effects.
    const double without = SecondsFor(RunFrame);
    int shown = 0;
    for (const Ref<GMEntity>& entity : entities)
    {
        PEffect* effect = PEffectManager::PlayEffect("sparks.prefab", entity->entityId());
        effect->isBoneEffect = true;
        shown += effect->Loader_IsComplete();
    }
    // Ten frames pass before the timing, so that the start of the effects is not part of it.
    for (int i = 0; i < 10; ++i)
        RunFrame();
    std::printf("  %d effects\n", shown);
    ReportShare("effects that follow four bones each", SecondsFor(RunFrame) - without, 0.05);
    ReportAllocations("following bones", LeastAllocationsOf(RunFrame));
}
} // namespace

int main()
{
    const auto templates = Wardrobe::Make();
    const Ref<SceneObject> plate = Wardrobe::Template("plate");
    MakeHills(224);
    M::Initialize();
    M::headHudContainer = Ref(SceneObject::Make("plates")->transform());

    std::vector<Ref<GMEntity>> all, moved;
    for (int i = 0; i < 500; ++i)
    {
        all.emplace_back(&AddPerson(i));
        if (i < 300)
            M::HUD_CreateHeadHUDObject(0, all.back()->entityId(), "plate.prefab", 0, 0, false);
        // Two of every five, which makes the 200 that the server moves.
        if (i % 5 < 2)
            moved.push_back(all.back());
    }
    int turn = 0;
    const auto frame = [&]
    {
        // Once in 30 frames, a second, they are sent on: by 3 at frame 30, back by 3 at frame 60,
        // and so on, so they never leave the floor.
        if (++turn % 30 == 0)
            SendOn(moved, turn / 30 % 2 ? 3 : -3);
        RunFrame();
    };
    // These are 40 seconds on the clock, in which bodies and plates can load before anything is
    // measured.
    for (int i = 0; i < 1200; ++i)
        frame();
    const Vector3 before = moved[0]->localPosition();
    // Frame 1,200 has just sent them off by 3, and at a speed of 3 that takes a second. So these
    // frames hold nearly the whole walk, and a distance below 1 means that they stand still.
    for (int i = 0; i < 31; ++i)
        frame();
    if (glm::distance(before, moved[0]->localPosition()) < 1)
        return std::puts("  nobody moved"), 1;
    const auto isDressed = [](const Ref<GMEntity>& entity)
    { return entity->mainAvatar()->bodyPart()->IsLoadComplete(); };
    const auto isNamed = [](const Ref<EntityHUDObject>& head) { return head->viewGameObject() != nullptr; };
    std::printf("  %d bodies, %d name plates\n", int(std::ranges::count_if(all, isDressed)),
                int(std::ranges::count_if(M::allHUDObject(), isNamed)));
    const double seconds = SecondsFor(frame);
    std::printf("  %.2f ms a frame\n", seconds * 1000);
    Report("500 entities, against a tenth of a frame", seconds / c_frame * 10, 1);
    // The message and its first frame come before the count. RunFrame sends no further ones, and
    // the walk of 30 frames is still under way while allocations are counted.
    SendOn(moved, 3);
    RunFrame();
    ReportAllocations("a frame between two messages", LeastAllocationsOf(RunFrame));

    // Two seconds let the last walk end, so that it does not blur the small differences measured
    // next.
    for (int i = 0; i < 60; ++i)
        RunFrame();
    SortPlates();
    WatchZones(all);
    FollowBones(all);
    return Verdict();
}
