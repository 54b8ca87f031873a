/*
 * Keeps a numbered set of timelines and plays, stops or replays them for scripts. SetUp turns the
 * list of objects into a map from list position to player, and the calls that take a number or a
 * bit mask look players up there, so they find nothing before SetUp has run. Starting one timeline
 * alone also stops the others and makes the cameras show the characters' layer. Disabling leaves a
 * flag behind, and the next enabling uses it to show again the timelines that have no graph.
 */
#include "client/story/stage/XStoryAvatarControl.h"

#include "engine/objects/Register.h"

REGISTER(XStoryAvatarControl, StoryShowcase)
{
    using T = XStoryAvatarControl;
    c.Field<&T::preview>("preview");
    c.Field<&T::needEvaluate>("needEvaluate");
    c.Field<&T::mainCamera>("mainCamera");
    c.Field<&T::avatarRoot>("avatarRoot");
    c.Field<&T::avatarDirectorObjs>("avatarDirectorObjs");
    c.Field<&T::rotateCamera>("rotateCamera");
    c.Operation<&T::PlayStory>("PlayStory");
    c.Operation<&T::StopStory>("StopStory");
    c.Operation<&T::ReEndStory>("ReEndStory");
    c.Operation<&T::PlayOnlyStory>("PlayOnlyStory");
    c.Operation<&T::StopOnlyStory>("StopOnlyStory");
    c.Operation<&T::ReEndOnlyStory>("ReEndOnlyStory");
    c.Operation<[](T&, std::int32_t, bool) {}>("SwitchStory"); // nothing to switch
    c.Operation<&T::OperateStoryGroup>("OperateStoryGroup");
    c.Operation<&T::PlayStoryAbortOther>("PlayStoryAbortOther");
    c.Operation<&T::EvaluatePlayable>("EvaluatePlayable");
    c.Operation<&T::SetCameraRenderMask>("SetCameraRenderMask");
    c.Operation<&T::PlayCameraYoyo>("PlayCameraYoyo");
    c.Operation<&T::ControlWeapon>("ControlWeapon");
    c.Operation<&T::GetControlClipAvatar>("GetControlClipAvatar");
    c.Operation<&T::SetAnimationClip>("SetAnimationClip", {nullptr});
    c.Operation<&T::SetRimLight>("Skin_SetPowerAndWidth");
}

void XStoryAvatarControl::SetUp()
{
    StoryShowcase::SetUp();
    if (rotateCamera)
        rotateCamera->Remember();
    // Entries without an object or a player leave a gap instead of moving the later ones up: a
    // list of A, null, B gives the keys 0 and 2.
    for (std::size_t i = 0; i < avatarDirectorObjs.size(); ++i)
    {
        auto* player =
            avatarDirectorObjs[i] ? avatarDirectorObjs[i]->GetComponent<TimelinePlayer>() : nullptr;
        if (!player)
            continue;
        playableDirectorMap[static_cast<std::int32_t>(i)] = player;
        for (const TimelineOutput& output : player->GetOutputs())
            if (output.name.find("player") != std::string::npos)
                RegisterClip(output, "player");
    }
}

void XStoryAvatarControl::OnEnable()
{
    // The flag is cleared before the evaluation, so one disabling leads to one evaluation.
    if (std::exchange(needEvaluate, false))
        EvaluatePlayable();
}

void XStoryAvatarControl::OnDisable()
{
    needEvaluate = true;
    StopAllRoutines();
}

// Gives null for a gap or an unknown number, which PlayStory, StopStory and ReEndStory ignore.
TimelinePlayer* XStoryAvatarControl::Find(std::int32_t index) const
{
    const auto player = playableDirectorMap.find(index);
    return player == playableDirectorMap.end() ? nullptr : player->second.get();
}

void XStoryAvatarControl::PlayStory(TimelinePlayer* player)
{
    if (!player)
        return;
    // Both times are zero before the rebuild, since StopStory leaves a timeline at its end.
    player->initialTime = 0;
    player->setTime(0);
    player->Rebuild();
    player->Play();
}

void XStoryAvatarControl::StopStory(TimelinePlayer* player)
{
    if (!player)
        return;
    // A looping timeline would run on from its end into the next round, so it is stopped too;
    // others are only moved to the end.
    if (player->wrap == TimelineWrap::Loop)
        player->Stop();
    player->setTime(player->duration());
}

void XStoryAvatarControl::ReEndStory(TimelinePlayer* player)
{
    if (!player)
        return;
    // A timeline of 4 seconds goes on from 3.5.
    player->setTime(player->duration() - 0.5);
    player->Play();
}

void XStoryAvatarControl::OperateStoryGroup(std::int32_t bit, bool isPlay)
{
    // A mask of 5 (binary 101) takes timelines 0 and 2, and -1 takes them all. Only the low five
    // bits of the number count, so 32 shares the bit of 0. The unsigned cast makes the shift of a
    // negative mask fill with zeros.
    for (const auto& [index, player] : playableDirectorMap)
        if (static_cast<std::uint32_t>(bit) >> (index & 31) & 1)
        {
            if (isPlay)
                PlayStory(player);
            else
                StopStory(player);
        }
}

void XStoryAvatarControl::PlayStoryAbortOther(std::int32_t index)
{
    // Checked first, so that an unknown number leaves the running timelines alone instead of
    // stopping them all.
    if (!playableDirectorMap.contains(index))
        return;
    SetCameraRenderMask(true);
    for (const auto& [number, player] : playableDirectorMap)
        if (number == index)
            PlayStory(player);
        else
            StopStory(player);
}

void XStoryAvatarControl::EvaluatePlayable()
{
    for (const auto& [index, player] : playableDirectorMap)
        if (player && !player->graph())
            player->EvaluateLater();
}

void XStoryAvatarControl::SetCameraRenderMask(bool isRender) const
{
    constexpr int c_layer = 1 << 9;
    for (Camera* camera : {mainCamera.get(), rotateCamera ? rotateCamera->camera_temp.get() : nullptr})
        if (camera)
        {
            // Only this one bit changes: a mask of 1 becomes 513 and goes back to 1.
            const int mask = camera->cullingMask.beneath();
            camera->cullingMask = isRender ? mask | c_layer : mask & ~c_layer;
        }
}

void XStoryAvatarControl::SetAnimationClip(const std::string& name, const Action<>& callback)
{
    if (playableDirectorMap.empty())
        return;
    // Without any timelines the call has no effect, but when there are some and position 0 is a
    // gap, it throws. The callback is not called in either case.
    TimelinePlayer* first = Find(0);
    if (!first)
        throw std::invalid_argument("there is no timeline 0 to play " + name);
    SwapAnimation(*first, name, callback);
}
