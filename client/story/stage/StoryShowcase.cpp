/*
 * Dresses, animates and lights the characters on a story's timelines. Clips are registered under
 * the name of their timeline output, and the methods that take pName reach a character through
 * FindClip. ChangePart merges overlapping requests for one part of one character, while
 * SwapAnimation lets the newest request for a place win, as loads may finish out of order. Loaded
 * assets stay in m_loads until OnDestroy, which first puts the timelines' own animations back.
 * s_swapped is shared between showcases, because several may change the same timeline asset.
 */
#include "client/story/stage/StoryShowcase.h"

#include "client/story/stage/StoryScene.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

REGISTER(StoryShowcase::RotateCamera, Counted)
{
    using R = StoryShowcase::RotateCamera;
    c.Alias("XStoryAvatarChangeControl::RotateCamera");
    c.Alias("XStoryAvatarControl::RotateCamera");
    c.Field<&R::camera_temp>("camera_temp");
    c.Field<&R::lookPoint>("lookPoint");
    c.Field<&R::OrignalRotate>("OrignalRotate");
    c.Field<&R::rotateObj>("rotateObj");
    c.Field<&R::camOrignalPoint>("camOrignalPoint");
    c.Field<&R::CamTar>("CamTar");
    c.Field<&R::defaultFied>("defaultFied");
}

REGISTER(StoryShowcase, StoryControl)
{
    using S = StoryShowcase;
    c.Field<&S::avatarLight>("avatarLight");
    c.Field<&S::water>("water");
    c.Field<&S::moveTime>("moveTime");
    // The defaults stand for the arguments after type, so ChangePart(type, "", "body_01") changes
    // just the body of "player", without a bone or a callback.
    c.Operation<&S::ChangePart>("ChangePart", {"", "", "", "", -1, "", "player", "", nullptr});
    c.Operation<&S::GetAvatarPart>("GetAvatarPart", {"player", 0});
    c.Operation<&S::GetSklPart>("GetSklPart");
    c.Operation<&S::GetHeadLookController>("GetHeadLookController");
    c.Operation<&S::GetSpringManager>("GetSpringManager");
    c.Operation<&S::Skin_SetBodyColors>("Skin_SetBodyColors");
    c.Operation<&S::Skin_DisableBodyColors>("Skin_DisableBodyColors");
    c.Operation<&S::Skin_SetHairColor>("Skin_SetHairColor");
    c.Operation<&S::SetWeather>("SetWeather", {0, 0});
}

void StoryShowcase::RotateCamera::Remember()
{
    if (!camera_temp)
        return;
    OrignalRotate = camera_temp->transform()->localEulerAngles();
    defaultFied = camera_temp->fieldOfView;
}

void StoryShowcase::SetUp()
{
    orignalPos = transform()->localPosition();
    environment = GetComponent<XEnvironmentSetting>();
}

void StoryShowcase::OnDestroy()
{
    // If showcase B has changed a place after showcase A, the entry names B. A then leaves it
    // alone when it ends, and B restores the animation that was there before both.
    std::erase_if(s_swapped.stored(),
                  [this](const auto& swapped)
                  {
                      const auto& [place, animation] = swapped;
                      if (animation.by != this)
                          return false;
                      if (place)
                          place->clip = animation.before;
                      return true;
                  });
    m_changes.clear();
    // Given back last, when the places restored above no longer point to animations that m_loads
    // holds.
    m_loads.GiveBack();
}

void StoryShowcase::Update()
{
    if (!avatarLight)
        return;
    // The light stays off, and its direction, strength and colour go into the materials of the
    // dressed characters instead. This is repeated in each frame, so it follows changes of the
    // light and reaches characters dressed later.
    avatarLight->setEnabled(false);
    const Vector3 angles = avatarLight->transform()->eulerAngles();
    for (const auto& [name, clip] : controlClips)
        if (XStoryAvatarNew* avatar = clip ? clip->Avatar() : nullptr)
            avatar->Material_SetLightData(angles, avatarLight->intensity, avatarLight->color);
}

void StoryShowcase::RegisterClip(const TimelineOutput& output, const std::string& clipName)
{
    if (!dynamic_cast<const AvatarControlTrack*>(output.track.get()))
        return;
    for (const Ref<TimelineClip>& clip : output.track->clips)
        if (clip->displayName == clipName)
        {
            // An asset of another type is stored as null, so HasCharacter can be true while
            // FindClip returns null. A later output of the same name replaces the entry.
            controlClips[output.name] = dynamic_cast<AvatarControlClip*>(clip->asset.get());
            return;
        }
}

void StoryShowcase::RegisterClips(const TimelinePlayer& player, const std::string& trackName,
                                  const std::string& clipName)
{
    for (const TimelineOutput& output : player.GetOutputs())
        if (output.name == trackName)
            RegisterClip(output, clipName);
}

AvatarControlClip* StoryShowcase::FindClip(const std::string& pName) const
{
    const auto clip = controlClips.find(pName);
    return clip == controlClips.end() ? nullptr : clip->second.get();
}

XStoryAvatarNew* StoryShowcase::GetControlClipAvatar(const std::string& pName) const
{
    const AvatarControlClip* clip = FindClip(pName);
    return clip ? clip->Avatar() : nullptr;
}

XStoryAvatarPartNew* StoryShowcase::GetAvatarPart(const std::string& pName, std::int32_t idx) const
{
    const XStoryAvatarNew* avatar = GetControlClipAvatar(pName);
    return avatar ? avatar->GetPart(idx) : nullptr;
}

Transform* StoryShowcase::GetSklPart(const std::string& pName, const std::string& bone) const
{
    const XStoryAvatarPartNew* body = GetAvatarPart(pName, XStoryAvatarNew::c_body);
    return body ? body->GetBone(bone) : nullptr;
}

XStoryAvatarPartNew* StoryShowcase::FindBody(const std::string& pName) const
{
    // An override of FindClip may throw for an unknown name, so the map is asked first and the
    // getters built on this return null instead.
    const AvatarControlClip* clip = controlClips.contains(pName) ? FindClip(pName) : nullptr;
    if (clip && !clip->m_control())
        Log::Info("controlClip.m_control == null");
    return clip && clip->Avatar() ? clip->Avatar()->GetPart(XStoryAvatarNew::c_body) : nullptr;
}

HeadLookController* StoryShowcase::GetHeadLookController(const std::string& pName) const
{
    const XStoryAvatarPartNew* body = FindBody(pName);
    // The controller is requested at its first use, so the field is read again afterwards.
    if (body && !body->headLookController)
        FindClip(pName)->AddHeadLock();
    return body ? body->headLookController.get() : nullptr;
}

SpringManager* StoryShowcase::GetSpringManager(const std::string& pName) const
{
    const XStoryAvatarPartNew* body = FindBody(pName);
    return body ? body->springManager.get() : nullptr;
}

void StoryShowcase::ControlWeapon(bool shown, const std::string& pName) const
{
    using Type = AvatarControlBehaviour::AvatarPartType;
    for (const Type weapon : {Type::RWeapon, Type::LWeapon})
        if (XStoryAvatarPartNew* part = GetAvatarPart(pName, static_cast<std::int32_t>(weapon)))
            part->ShowPart(shown);
}

void StoryShowcase::ChangePart(std::int32_t type, const std::string& skeleton, const std::string& body,
                               const std::string& face, const std::string& hair, std::int32_t attachPartType,
                               const std::string& attachBoneName, const std::string& pName,
                               const std::string& boneEffect, const Action<>& callback)
{
    const Ref<AvatarControlClip> clip = FindClip(pName);
    if (!clip)
        return;
    // "body_01.prefab" is looked up as "body_01", while the request keeps the name as it was
    // passed. The parameter is a copy that can be cut.
    const auto known = [&](std::string name) -> SceneObject*
    {
        constexpr std::string_view c_ending = ".prefab";
        for (std::size_t at = name.find(c_ending); at != std::string::npos; at = name.find(c_ending))
            name.erase(at, c_ending.size());
        return clip->GetPrefab(name, type);
    };
    // The new request includes the assets that are still loading, or the earlier ones would be worn over them.
    const std::pair key(pName, type);
    Change& change = m_changes[key];
    // If body "b1" still loads when hair "h1" is requested, the new request carries both, and its
    // end raises both callbacks. With no load running, what is left of an earlier request is
    // dropped.
    if (!change.load.isRunning())
        change = {};
    m_part = change.wanted;
    m_part.ptype = type;
    m_part.attType = attachPartType;
    m_part.attBoneName = attachBoneName;
    for (const auto& [name, prefab, wanted] :
         {std::tuple(&StoryPartRequest::assetName, &StoryPartRequest::assetPrefab, &skeleton),
          {&StoryPartRequest::bodyAssetName, &StoryPartRequest::bodyAssetPrefab, &body},
          {&StoryPartRequest::faceAssetName, &StoryPartRequest::faceAssetPrefab, &face},
          {&StoryPartRequest::hairAssetName, &StoryPartRequest::hairAssetPrefab, &hair},
          {&StoryPartRequest::boneEffectName, &StoryPartRequest::boneEffectAssetPrefab, &boneEffect}})
    {
        // An empty name means no change, so a name taken over from the pending request stays in
        // force.
        if (wanted->empty())
            continue;
        m_part.*name = *wanted;
        // A known prefab fills its slot before the load, so StoryLoads does not count it as newly
        // taken. Null leaves the slot to the load.
        m_part.*prefab = known(*wanted);
    }
    change.wanted = m_part;
    change.onDone.Add(callback);
    const Ref<Routine> load = m_loads.Load(
        m_part,
        [this, clip, key](StoryPartRequest& served)
        {
            m_part = served;
            Change& done = m_changes[key];
            // Emptied before the callbacks run, because one of them may call ChangePart for the
            // same part. That call must not merge with the request just served, nor may a callback
            // be raised twice.
            done.wanted = {};
            const Action<> told = std::exchange(done.onDone, {});
            // The clip may have been destroyed during the load. The callbacks are raised in that
            // case too.
            if (clip)
                Log::Guard([&] { clip->ChangePart(*New<AvatarControlClip::AvatarPartInfo>(served)); });
            told.Raise();
        });
    if (load)
        change.load.Run(load);
}

void StoryShowcase::SwapAnimation(TimelinePlayer& player, const std::string& name, const Action<>& callback)
{
    if (!XSInterface::gameInterface)
        return;
    const auto play = [player = Ref(&player), callback]
    {
        if (player)
            player->Play();
        callback();
    };
    for (const TimelineOutput& output : player.GetOutputs())
    {
        if (output.name != "playerAnim" || !dynamic_cast<const AnimationTrack*>(output.track.get()))
            continue;
        // This is a copy, because play and the callback run inside the loop and may change the
        // track's clips.
        for (const Ref<TimelineClip>& clip : std::vector(output.track->clips))
        {
            const Ref<AnimationClipAsset> place = dynamic_cast<AnimationClipAsset*>(clip->asset.get());
            if (!place)
                continue;
            // Recorded even when the animation is already in place. If "run" still loads and
            // "idle", which is there, is requested, the late "run" no longer matches and is given
            // back.
            m_wantedClips[place->id()] = name;
            if (place->clip && place->clip->name() == name)
            {
                play();
                continue;
            }
            XSInterface::gameInterface->LoadAsset(
                name + ".anim",
                [self = Ref(this), place, name, play, callback](Object* loaded)
                {
                    // self turns false once the showcase is destroyed, and the cast rejects null
                    // or another kind of asset. Neither case may touch the timeline, and an asset
                    // that did arrive is handed back below.
                    const bool isThere = self && dynamic_cast<AnimationClip*>(loaded);
                    if (isThere && self->m_wantedClips[place->id()] == name)
                    {
                        self->PutAnimation(place, loaded);
                        return play();
                    }
                    if (loaded)
                        XSInterface::gameInterface->DestroyAsset(loaded);
                    if (isThere) // a later one has overtaken it
                        callback();
                });
        }
    }
}

/// The timeline may be shown again elsewhere: it gets its own animation back when the last one that changed it ends.
void StoryShowcase::PutAnimation(const Ref<AnimationClipAsset>& place, Object* loaded)
{
    m_loads.Keep(loaded);
    // An existing entry keeps its first animation: going from "idle" to "run" to "jump" leaves
    // before at "idle". "run" would not do, as it is given back when its showcase ends.
    const auto [swapped, isNew] = s_swapped.try_emplace(place);
    if (isNew)
        swapped->second.before = place->clip;
    swapped->second.by = this;
    // SwapAnimation has already checked the type with a dynamic_cast.
    place->clip = static_cast<AnimationClip*>(loaded);
}

void StoryShowcase::Enlarge(bool near, const std::string& pName)
{
    MoveTo(near ? targetPos : orignalPos);
    if (water)
        water->SetActive(!near);
    ControlWeapon(!near, pName);
}

static Color ToColor(std::uint32_t color)
{
    // Callers must make sure that gameInterface exists before they convert a colour.
    return XSInterface::gameInterface->GetUintToColor(color);
}

void StoryShowcase::Skin_SetBodyColors(const std::string& pName, std::uint32_t color1, std::uint32_t color2,
                                       std::uint32_t color3) const
{
    XStoryAvatarNew* avatar = GetControlClipAvatar(pName);
    if (avatar && XSInterface::gameInterface)
        avatar->Material_SetMulityColors(ToColor(color1), ToColor(color2), ToColor(color3));
}

void StoryShowcase::Skin_DisableBodyColors(const std::string& pName) const
{
    if (XStoryAvatarNew* avatar = GetControlClipAvatar(pName))
        avatar->Material_DisableMulityColors();
}

void StoryShowcase::Skin_SetHairColor(const std::string& pName, std::uint32_t color) const
{
    XStoryAvatarNew* avatar = GetControlClipAvatar(pName);
    if (avatar && XSInterface::gameInterface)
        avatar->Material_SetHairColor(ToColor(color));
}

void StoryShowcase::SetRimLight(const std::string& pName, std::uint32_t color, float power, float width) const
{
    XStoryAvatarNew* avatar = GetControlClipAvatar(pName);
    if (avatar && XSInterface::gameInterface)
        avatar->Material_SetFresnel(ToColor(color), power, width);
}

void StoryShowcase::SetWeather(std::int32_t pdayandNightType, std::int32_t pweatherType) const
{
    // SetUp looks for the environment on this object, and without one the call has no effect.
    // Callers pass the numbers of the two enums, the time of day before the weather.
    if (!environment)
        return;
    environment->weatherType = static_cast<XEnvironmentSetting::WeatherType>(pweatherType);
    environment->dayandNightType = static_cast<XEnvironmentSetting::DayandNightType>(pdayandNightType);
}
