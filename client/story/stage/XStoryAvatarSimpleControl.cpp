/*
 * Lets a timeline switch between dialogues by muting groups of tracks. During the base class's
 * SetUp, Register sorts the groups by name into dialogues and careers and mutes them. NextTalk and
 * BreakTalk then share SwitchTalk, which exchanges the audible group and stops the timeline, and
 * afterwards play it or move it to its end. The number of the current dialogue is kept, so asking
 * for the same one again does nothing.
 */
#include "client/story/stage/XStoryAvatarSimpleControl.h"

#include "engine/animation/TimelinePlayer.h"
#include "engine/objects/Register.h"

REGISTER(XStoryAvatarSimpleControl, XTimelineAvatarSimpleControl)
{
    using T = XStoryAvatarSimpleControl;
    c.Operation<&T::ResumePlayableDirector>("ResumePlayableDirector");
    c.Operation<&T::NextTalk>("NextTalk");
    c.Operation<&T::BreakTalk>("BreakTalk");
}

void XStoryAvatarSimpleControl::Register(Track& track)
{
    const auto is = [&](std::string_view part) { return track.name().find(part) != std::string::npos; };
    // "talk" is looked for first, so a group whose name has both words counts as a dialogue.
    Groups* groups = is("talk") ? &talkAsset : is("career") ? &anotherpart : nullptr;
    if (!groups)
        return XTimelineAvatarSimpleControl::Register(track);
    if (auto* group = dynamic_cast<GroupTrack*>(&track))
        SetGroup(groups->try_emplace(track.name(), group).first->second, true, {});
}

bool XStoryAvatarSimpleControl::TakeClip(const TimelineClip& clip)
{
    if (clip.displayName != "hjsz")
        return XTimelineAvatarSimpleControl::TakeClip(clip);
    controlClip2 = dynamic_cast<AvatarControlClip*>(clip.asset.get());
    return true;
}

void XStoryAvatarSimpleControl::Wear(const StoryPartRequest& part)
{
    XTimelineAvatarSimpleControl::Wear(part);
    if (!controlClip2)
        return;
    // Only the face is filled in; the second character gets no other model from this request.
    const auto face = New<AvatarControlClip::AvatarPartInfo>();
    face->facePrefab = part.faceAssetPrefab;
    controlClip2->RepalceParts(*face, playableDirector);
}

void XStoryAvatarSimpleControl::ResumePlayableDirector()
{
    if (playableDirector)
        playableDirector->Resume();
}

GroupTrack* XStoryAvatarSimpleControl::Talk(std::int32_t index) const
{
    // Number 3 looks for "talk3". At first the current number is 0, and if there is no "talk0"
    // SetGroup ignores the null.
    const auto group = talkAsset.find("talk" + std::to_string(index));
    return group == talkAsset.end() ? nullptr : group->second.get();
}

void XStoryAvatarSimpleControl::SwitchTalk(std::int32_t index, const std::string& career)
{
    // The old dialogue is muted with an empty career, which silences all its variants; the new one
    // opens only the variant of the given career.
    SetGroup(Talk(oldIndex), true, {});
    SetGroup(Talk(index), false, career);
    oldIndex = index; // first, since stopping notifies the scripts, which may start the next dialogue
    if (playableDirector)
        playableDirector->Stop();
}

void XStoryAvatarSimpleControl::NextTalk(std::int32_t index, const std::string& career)
{
    if (index == oldIndex)
        return;
    SwitchTalk(index, career);
    // If a script switched again while being notified of the stop, the number differs and that
    // inner call has already done its part.
    if (playableDirector && oldIndex == index)
        playableDirector->Play();
}

void XStoryAvatarSimpleControl::BreakTalk(const std::string& career)
{
    // The count serves as the last number, so dialogues must be numbered from 1 without gaps:
    // "talk1" to "talk4" give 4.
    const auto last = static_cast<std::int32_t>(talkAsset.size());
    if (last == oldIndex)
        return;
    SwitchTalk(last, career);
    if (playableDirector && oldIndex == last)
        playableDirector->setTime(playableDirector->duration());
}
