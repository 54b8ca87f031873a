/*
 * Dresses the main character of a timeline, plays the timeline and reports its end. SetUp goes
 * through the root tracks, and the virtual Register and TakeClip pick out the clip that dresses;
 * derived classes extend both. Scripts then collect requests with GetPart and start ChangePart,
 * which loads them one after another and passes each to Wear. A counter makes an older run give
 * way to a newer one, which also inherits its callbacks. Update watches the time and raises the
 * finish callback.
 */
#include "client/story/stage/XTimelineAvatarSimpleControl.h"

#include "client/story/stage/StoryScene.h"
#include "engine/animation/TimelinePlayer.h"
#include "engine/objects/Layers.h"
#include "engine/objects/Register.h"
#include "engine/rendering/light/Light.h"

REGISTER(XTimelineAvatarSimpleControl, StoryControl)
{
    using T = XTimelineAvatarSimpleControl;
    c.Field<&T::parts>("parts", Marks::ReadWrite);
    c.Field<&T::m_camera>("m_camera");
    c.Callback<&T::onPlayableFinish>("onPlayableFinish");
    c.Operation<&T::GetPart>("GetPart", {"", "", "", "", -1, "", ""});
    c.Operation<&T::StartChangePart>("StartChangePart", {nullptr});
    c.Operation<&T::ChangePart>("ChangePart", {nullptr, "player"});
    c.Operation<&T::StartPlayableDirector>("StartPlayableDirector");
    c.Operation<&T::SetPlayableTime>("SetPlayableTime");
    c.Operation<&T::isPlayFinish>("isPlayFinish");
    c.Operation<&T::GetAvatarPart>("GetAvatarPart");
    c.Operation<&T::SetGroup>("SetGroup", {""});
    c.Operation<&T::SetOtherPart>("SetOtherPart");
    c.Operation<&T::Skin_SetBodyColors>("Skin_SetBodyColors");
    c.Operation<&T::Skin_DisableBodyColors>("Skin_DisableBodyColors");
    c.Operation<&T::Skin_SetHairColor>("Skin_SetHairColor");
    c.Operation<&T::SetCamera>("SetCamera");
}

static bool Contains(const std::string& text, std::string_view part)
{
    return text.find(part) != std::string::npos;
}

void XTimelineAvatarSimpleControl::SetUp()
{
    SetCamera();
    playableDirector = GetComponent<TimelinePlayer>();
    if (!playableDirector || !playableDirector->timeline())
        return;
    // Others that show the timeline mute other tracks.
    if (playableDirector->state() == TimelineState::Stopped)
        playableDirector->setTimeline(playableDirector->timeline()->CopyTracks());
    // Comes after the copying, so that the groups and clips remembered here belong to the timeline
    // that is now set; muting shared tracks would reach its other users.
    for (const Ref<Track>& track : playableDirector->timeline()->tracks)
        if (track)
            Register(*track);
}

void XTimelineAvatarSimpleControl::OnDestroy()
{
    m_loads.GiveBack();
}

void XTimelineAvatarSimpleControl::Register(Track& track)
{
    if (!Contains(track.name(), "player"))
        return;
    // Goes one level deep: a group inside this group is not an avatar track, so SearchClips passes
    // over it.
    if (const auto* group = dynamic_cast<const GroupTrack*>(&track))
        for (const Ref<Track>& child : group->tracks)
            SearchClips(*child);
    else
        SearchClips(track);
}

// A match ends the search of this track only. If several tracks have a matching clip, the last one
// found is kept.
void XTimelineAvatarSimpleControl::SearchClips(const Track& track)
{
    if (dynamic_cast<const AvatarControlTrack*>(&track))
        for (const Ref<TimelineClip>& clip : track.clips)
            if (TakeClip(*clip))
                return;
}

bool XTimelineAvatarSimpleControl::TakeClip(const TimelineClip& clip)
{
    if (clip.displayName != "player")
        return false;
    controlClip = dynamic_cast<AvatarControlClip*>(clip.asset.get());
    return true;
}

void XTimelineAvatarSimpleControl::SetCamera()
{
    if (!XSInterface::gameInterface)
        return;
    for (const Ref<Camera>& camera : m_camera)
    {
        if (!camera)
            continue;
        StoryScene::SetUpCamera(*camera,
                                {"EtTrigger", "GMEntityLayer", "ShadowsCast", "Entity", "UI", "FightEffect"});
        // Scripts can call this again after SetUp, and the check keeps a camera from getting a
        // second light.
        if (camera->GetComponent<Light>())
            continue;
        auto* light = camera->AddComponent<Light>();
        light->type = LightType::Directional;
        // The light reaches only the layer that AvatarControlBehaviour::UpdateAvatar puts a
        // dressed character on.
        light->cullingMask = Layers::Bit(Layers::Find("UIModel"));
    }
}

void XTimelineAvatarSimpleControl::GetPart(std::int32_t type, const std::string& skeleton,
                                           const std::string& body, const std::string& face,
                                           const std::string& hair, std::int32_t attachPartType,
                                           const std::string& attachBoneName, const std::string& boneEffect)
{
    // The clip decides which types exist, so requests made before SetUp has found it are dropped.
    if (!controlClip || !controlClip->ContainPartType(type))
        return;
    // Requests add up, and ChangePart goes through the whole list each time. Two of the same type
    // are worn in order, the later one last.
    const Ref<StoryPartRequest>& part = parts.emplace_back(New<StoryPartRequest>());
    part->ptype = type;
    part->attType = attachPartType;
    part->attBoneName = attachBoneName;
    part->assetName = skeleton;
    part->bodyAssetName = body;
    part->faceAssetName = face;
    part->hairAssetName = hair;
    part->boneEffectName = boneEffect;
}

void XTimelineAvatarSimpleControl::StartChangePart(const Action<>& callback)
{
    StartRoutine(ChangePart(callback, "player"));
}

// The callback is taken by value because the routine lives on after its caller has returned.
Ref<Routine> XTimelineAvatarSimpleControl::ChangePart(Action<> callback, std::string)
{
    // If run 1 is loading when run 2 starts, the counter becomes 2; run 1 sees the difference when
    // it resumes and leaves. Its callback is already in the shared list, which run 2 raises.
    const int wish = ++m_wishes;
    m_onDressed.Add(callback);
    if (!controlClip)
        co_await NextFrame();
    // Counts by index, and holds its own reference to the request, because scripts may change the
    // list while the routine waits; an iterator could become invalid.
    for (std::size_t i = 0; i < parts.size(); ++i)
    {
        const Ref<StoryPartRequest> request = parts[i];
        if (!request)
            continue;
        const Ref<Routine> load = m_loads.Load(*request,
                                               [this, request, wish](StoryPartRequest& served)
                                               {
                                                   // A load can finish after a newer run has begun, and
                                                   // its result must not be worn then.
                                                   if (wish != m_wishes)
                                                       return;
                                                   request->TakeTemplates(served);
                                                   Wear(*request);
                                               });
        if (load)
            co_await load;
        if (wish != m_wishes) // a later request has taken over the callbacks
            co_return;
    }
    // The list is emptied before the callbacks run, so one that starts another change is added to
    // a fresh list and not lost.
    const Action<> told = std::exchange(m_onDressed, {});
    told.Raise();
}

void XTimelineAvatarSimpleControl::Wear(const StoryPartRequest& part)
{
    if (controlClip)
        controlClip->RepalceParts(*New<AvatarControlClip::AvatarPartInfo>(part), playableDirector);
}

void XTimelineAvatarSimpleControl::StartPlayableDirector()
{
    if (playableDirector)
        playableDirector->Play();
}

void XTimelineAvatarSimpleControl::SetPlayableTime(float pTime)
{
    if (playableDirector)
        playableDirector->setTime(pTime);
}

bool XTimelineAvatarSimpleControl::isPlayFinish() const
{
    // False without a player, so the finish callback then keeps waiting.
    return playableDirector && playableDirector->time() >= playableDirector->duration();
}

XStoryAvatarPartNew* XTimelineAvatarSimpleControl::GetAvatarPart(std::int32_t index) const
{
    const XStoryAvatarNew* avatar = Avatar();
    return avatar ? avatar->GetPart(index) : nullptr;
}

void XTimelineAvatarSimpleControl::Update()
{
    // Moving the time to the end by hand counts as finishing too.
    if (!onPlayableFinish || !isPlayFinish())
        return;
    const Action<> told = std::exchange(onPlayableFinish, {}); // the callback may set another one
    told();
}

void XTimelineAvatarSimpleControl::SetGroup(GroupTrack* group, bool isMute, const std::string& career)
{
    if (!group)
        return;
    // Plain tracks are set directly. For the career "career2", a nested group "career1" keeps its
    // state, while "career2" and a group without "career" in its name change. The nested call
    // passes no career, so everything below an accepted group changes with it.
    for (const Ref<Track>& track : group->tracks)
        if (auto* inner = dynamic_cast<GroupTrack*>(track.get()); !inner)
            track->muted = isMute;
        else if (career.empty() || !Contains(inner->name(), "career") || inner->name() == career)
            SetGroup(inner, isMute, {});
}

void XTimelineAvatarSimpleControl::SetOtherPart(const std::string& pName)
{
    // This class puts no groups in the map; a derived Register does. Unknown names are ignored.
    if (const auto group = anotherpart.find(pName); group != anotherpart.end())
        for (const Ref<Track>& track : group->second->tracks)
            track->muted = false;
}

void XTimelineAvatarSimpleControl::Skin_SetBodyColors(std::uint32_t color1, std::uint32_t color2,
                                                      std::uint32_t color3)
{
    // The colours are not stored, so a call before the character exists has no later effect.
    if (XSInterface::gameInterface && Avatar())
        Avatar()->Material_SetMulityColors(XSInterface::gameInterface->GetUintToColor(color1),
                                           XSInterface::gameInterface->GetUintToColor(color2),
                                           XSInterface::gameInterface->GetUintToColor(color3));
}

void XTimelineAvatarSimpleControl::Skin_DisableBodyColors()
{
    if (Avatar())
        Avatar()->Material_DisableMulityColors();
}

void XTimelineAvatarSimpleControl::Skin_SetHairColor(std::uint32_t color)
{
    if (XSInterface::gameInterface && Avatar())
        Avatar()->Material_SetHairColor(XSInterface::gameInterface->GetUintToColor(color));
}
