// uses client/story
// One evaluation of a timeline of 20 tracks with 200 clips each, and a frame with six characters of 18 parts that are
// lit and turn their heads.

#include "bench/Measure.h"
#include "client/story/actors/XStoryAvatarBodyPart.h"
#include "client/story/tracks/AvatarControlTrack.h"
#include "client/story/tracks/XStoryActionTrack.h"
#include "client/story/tracks/XSTransformTweenTrack.h"
#include "engine/objects/Frame.h"
#include "engine/objects/Scene.h"

#include <cstdio>

using PartType = AvatarControlBehaviour::AvatarPartType;

namespace
{
// Sets two loads of the story player against a frame of a thirtieth of a second. LongStory fills
// 20 tracks with clips laid end to end, which a player on a manual clock steps through; Figure
// builds the one body that all 18 parts of six characters use, and a second player runs them in
// whole frames while light and heads turn. Before its timing each half checks that the work takes
// place, a tween that moved or a part that can turn its head, and main returns 1 if not.
constexpr double c_frame = 1.0 / 30;
constexpr int c_parts = 18, c_characters = 6;

Ref<TimelineClip> MakeClip(double start, double duration, Ref<ClipAsset> asset)
{
    auto clip = New<TimelineClip>();
    clip->start = start;
    clip->duration = duration;
    clip->asset = std::move(asset);
    return clip;
}

/// Half of the tracks tell the scripts' actions, half of them move something.
Ref<Timeline> LongStory(const Transform& from, const Transform& to)
{
    auto story = New<Timeline>();
    for (int i = 0; i < 20; ++i)
    {
        Ref<Track> track;
        // Odd tracks tell actions and even ones move things, ten of each. main relies on track 0
        // being one that moves.
        if (i % 2)
            track = New<XStoryActionTrack>();
        else
            track = New<XSTransformTweenTrack>();
        track->setName("track" + std::to_string(i));
        // A clip starts at each whole second and lasts one, so a track has a clip for any time
        // from 0 up to 200 and no two overlap.
        for (int at = 0; at < 200; ++at)
        {
            if (i % 2)
            {
                track->clips.push_back(MakeClip(at, 1, New<XStoryActionClip>()));
                continue;
            }
            auto move = New<XSTransformTweenClip>();
            move->startLocation.fallback = Ref(const_cast<Transform*>(&from));
            move->endLocation.fallback = Ref(const_cast<Transform*>(&to));
            track->clips.push_back(MakeClip(at, 1, move));
        }
        // These tracks are built in code, so the step that follows reading is called by hand,
        // after the clips are in.
        track->OnAfterRead();
        story->tracks.push_back(track);
    }
    return story;
}

Ref<SceneObject> Figure()
{
    Ref<SceneObject> figure = SceneObject::MakeTemplate("figure");
    const auto add = [](SceneObject* to, const std::string& name)
    {
        auto* child = Instantiate(SceneObject::MakeTemplate(name).get(), to->transform());
        // Sets the exact name, whatever the copy was called, since the parts below ask for their
        // bones by name.
        child->setName(name);
        child->transform()->setLocalPosition({0, 0.3f, 0});
        return child;
    };
    SceneObject* neck = add(figure.get(), "Bip001 Neck");
    add(neck, "Bip001 Head");
    for (const char* side : {"Bip001 L Clavicle", "Bip001 R Clavicle"})
        add(add(neck, side), "Arm");
    // More bones than the parts use: they hang on Bone1 to Bone17, and the rest just make the
    // skeleton larger.
    for (int i = 0; i < 60; ++i)
        add(figure.get(), "Bip001 Bone" + std::to_string(i));
    auto mesh = New<Mesh>();
    mesh->setVertices({{0, 0, 0}, {0, 2, 0}, {1, 0, 0}});
    mesh->setTriangles({0, 1, 2});
    auto* skin = add(figure.get(), "skin_body")->AddComponent<SkinnedMeshRenderer>();
    skin->setSharedMesh(mesh);
    skin->setSharedMaterials({New<Material>()});
    return figure;
}
} // namespace

int main()
{
    Scenes::Create("Stage");
    Transform* from = SceneObject::Make("from")->transform();
    Transform* to = SceneObject::Make("to")->transform();
    to->setPosition({5, 0, 0});
    auto* player = SceneObject::Make("player")->AddComponent<TimelinePlayer>();
    player->clock = TimelineClock::Manual;
    player->setTimeline(LongStory(*from, *to));
    for (const auto& track : player->timeline()->tracks)
        player->SetBinding(track.get(), Ref<Object>(SceneObject::Make("moved")));
    player->Play();
    // Halfway through the clip that starts at 20. Advancing by 0 then evaluates that moment
    // without moving on, and the object should be on its way from x = 0 to 5.
    player->setTime(20.5);
    player->Advance(0);
    const auto* moved = static_cast<SceneObject*>(player->GetBinding(player->timeline()->tracks[0].get()));
    if (moved->transform()->position().x < 1)
        return std::puts("  nothing moved"), 1;
    const auto evaluate = [&]
    {
        player->Advance(c_frame);
        // Starts over in the last second, so that the timing does not run past the end at 200,
        // where no clip is left to evaluate.
        if (player->time() > 199)
            player->setTime(0);
    };
    const double evaluation = SecondsFor(evaluate);
    std::printf("  %.3f ms an evaluation\n", evaluation * 1000);
    // A result of 1 means a hundredth of a frame, about 0.33 ms. An evaluation of 0.2 ms gives
    // 0.0002 * 30 * 100 = 0.6.
    Report("20 tracks of 200 clips, against a hundredth of a frame", evaluation / c_frame * 100, 1);
    // Keeps the long story out of the frames measured below.
    player->Stop();

    const Ref<SceneObject> figure = Figure();
    std::vector<Ref<AvatarControlClip>> clips;
    auto stage = New<Timeline>();
    SceneObject* cast = SceneObject::Make("cast");
    for (int i = 0; i < c_characters; ++i)
    {
        const std::string name = "hero" + std::to_string(i);
        SceneObject::Make(name, cast->transform())->transform()->setPosition({i, 0, 0});
        auto& clip = clips.emplace_back(New<AvatarControlClip>());
        // The same name as the object just made under the cast, by which the clip refers to its
        // character.
        clip->parentPath = name;
        for (int part = 0; part < c_parts; ++part)
        {
            auto info = New<AvatarControlClip::AvatarPartInfo>();
            info->ptype = static_cast<PartType>(part);
            info->attType = PartType::Body;
            // Part 0 names no bone; part 5 goes to "Bip001 Bone5".
            info->attBoneName = part ? "Bip001 Bone" + std::to_string(part) : "";
            info->sklPrefab = figure;
            clip->parts.push_back(info);
        }
        auto track = New<AvatarControlTrack>();
        // Long enough that the characters stay for the whole measurement.
        track->clips = {MakeClip(0, 1e6, clip)};
        stage->tracks.push_back(track);
    }
    auto* director = cast->AddComponent<TimelinePlayer>();
    director->setTimeline(stage);
    // Has to come before the loop, which already reaches into the avatars and their first parts.
    director->Play();
    for (const auto& clip : clips)
    {
        clip->AddHeadLock();
        auto* look = clip->Avatar()->GetPart(0)->transform()->GetComponent<HeadLookController>();
        if (!look)
            return std::puts("  nobody turns a head"), 1;
        look->lookTarget = to;
        look->SetCanLock(true);
        look->setEnabled(true);
    }
    float angle = 0;
    const auto frame = [&]
    {
        // The angle grows with each character, six degrees a frame, so no call repeats the light
        // of the one before.
        for (const auto& clip : clips)
            clip->Avatar()->Material_SetLightData({30, angle += 1, 0}, 2, c_white);
        Frame::Run(c_frame);
    };
    // Two seconds of story go by before the timing, so that the start of the characters and their
    // heads is not measured.
    for (int i = 0; i < 60; ++i)
        frame();
    const double seconds = SecondsFor(frame);
    std::printf("  %.2f ms a frame\n", seconds * 1000);
    // Here 1 means a tenth of a frame, about 3.3 ms. A frame of 2 ms gives 0.002 * 30 * 10 = 0.6.
    Report("six characters of 18 parts, against a tenth of a frame", seconds / c_frame * 10, 1);
    ReportAllocations("a frame of them", AllocationsOf(frame));
    return Verdict();
}
