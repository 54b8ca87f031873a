/*
 * Plays one asset or clip on a scene object and can be reset for the next use. `Play` sets the
 * source up through `Begin`; a cached clip then starts at once, while another is loaded first and
 * starts in `OnClipLoaded`. Both ways end in `PlayInternal`, which applies the delay and any pause
 * requested during the load. The owner polls `IsEnd` and calls `Release`, which must come before
 * the sound is reused, because a remembered asset name makes `Play` treat the same asset as still
 * playing.
 */
#include "client/scene/sound/XAudioObject.h"

#include "client/assets/AssetUtility.h"
#include "client/core/EngineExtension.h"
#include "engine/animation/Constraint.h"
#include "engine/objects/Register.h"

using AssetManagement::AssetInternalLoader;
using AssetManagement::AssetUtility;
using AssetManagement::HeldAsset;

REGISTER(XAudioObject, Counted)
{
    c.Static<&XAudioObject::spatialBlend>("spatialBlend");
    c.Static<&XAudioObject::minDistance>("minDistance");
    c.Static<&XAudioObject::maxDistance>("maxDistance");
    c.Static<&XAudioObject::logarithmic>("logarithmic");
    c.Field<&XAudioObject::playId>("playId", Marks::ReadWrite);
    c.Field<&XAudioObject::delay>("delay", Marks::ReadWrite);
    c.Field<&XAudioObject::parentConstraint>("parentConstraint", Marks::ReadWrite);
    c.Field<&XAudioObject::attachingEntityCguid>("attachingEntityCguid", Marks::ReadWrite);
    c.Property<&XAudioObject::gameObject>("gameObject");
    c.Property<&XAudioObject::transform>("transform");
    c.Property<&XAudioObject::audioSource>("audioSource");
    // Gives scripts no value instead of an empty name.
    c.Property<[](const XAudioObject& self) {
        return self.m_assetName.empty() ? std::nullopt : std::optional(self.m_assetName);
    }>("assetName");
    c.Property<&XAudioObject::volume, &XAudioObject::setVolume>("volume");
    c.Property<&XAudioObject::audioMixerGroup, &XAudioObject::setAudioMixerGroup>("audioMixerGroup");
    c.Operation<&XAudioObject::Init>("Init");
    c.Operation<Overload<const std::string&, float, float>(&XAudioObject::Play)>("Play");
    c.Operation<Overload<AudioClip&, float, float>(&XAudioObject::Play)>("Play");
    c.Operation<&XAudioObject::Set3DPosition>("Set3DPosition");
    c.Operation<&XAudioObject::Set3DAttachTrans>("Set3DAttachTrans");
    // Accepts null, which the method itself can't take as it expects a reference.
    c.Operation<[](XAudioObject& self, WorldEntity* entity)
                {
                    if (entity)
                        self.Set3DAttachEntity(*entity);
                }>("Set3DAttachEntity");
    c.Operation<&XAudioObject::IsEnd>("IsEnd");
    c.Operation<&XAudioObject::IsActive>("IsActive");
    c.Operation<&XAudioObject::Pause>("Pause");
    c.Operation<&XAudioObject::UnPause>("UnPause");
    c.Operation<&XAudioObject::Release>("Release");
}

void XAudioObject::Init(SceneObject& object)
{
    m_object = &object;
    m_source = EngineExtension::TryAddComponent<AudioSource>(object);
}

AudioSource& XAudioObject::Source() const
{
    // The source is missing before `Init` and after the loss of the scene object.
    if (!m_source)
        throw std::logic_error("The sound \"" + m_assetName + "\" has no scene object any more");
    return *m_source;
}

void XAudioObject::Begin(const std::string& name, float volume, float delay)
{
    // Otherwise the clip of an earlier load could start in place of the new sound.
    StopLoading();
    isPause = false;
    // Incremented before use: the counter starts at 1, so the first sound gets 2.
    playId = ++s_guid;
    this->delay = delay;
    Source().setName(name);
    m_source->volume = volume;
    // Heard without a position until `Set3DPosition` raises the blend, so a sound has to be placed
    // after it is started.
    m_source->spatialBlend = 0;
}

void XAudioObject::Play(const std::string& assetName, float volume, float delay)
{
    setVolume(volume);
    // Only the volume is updated then; the play id, the delay and a load in progress stay as they
    // are.
    if (assetName == m_assetName)
        return;
    Begin(assetName, volume, delay);
    m_assetName = assetName;
    LoadAudioClip(assetName);
}

void XAudioObject::Play(AudioClip& clip, float volume, float delay)
{
    Begin(clip.name(), volume, delay);
    PlayInternal(&clip);
}

void XAudioObject::LoadAudioClip(const std::string& assetName)
{
    // A cached clip starts within this call, so no loader or callback is involved.
    if (auto cached = HeldAsset<AudioClip>::Find(assetName))
        return PlayInternal(std::move(cached));
    m_loader = AssetUtility::LoadAsset<AudioClip>(assetName);
    if (m_loader)
        m_loader->onComplete.Add(this, &XAudioObject::OnClipLoaded);
}

void XAudioObject::OnClipLoaded(AssetInternalLoader* loader)
{
    // By now it may play something else, or wait for another load.
    if (loader != m_loader)
        return;
    m_loader = nullptr;
    if (auto clip = HeldAsset<AudioClip>::Of(*loader))
        PlayInternal(std::move(clip));
    else
        isLoadError = true;
}

void XAudioObject::StopLoading()
{
    if (m_loader)
        m_loader->onComplete.Remove(this, &XAudioObject::OnClipLoaded);
    m_loader = nullptr;
    // An old failure would make the next sound count as ended at once.
    isLoadError = false;
}

void XAudioObject::PlayInternal(HeldAsset<AudioClip> clip)
{
    AudioSource& source = Source();
    // The source switches to the new clip before the assignment below gives up the old one, so it
    // doesn't hold a clip that was released.
    source.setClip(clip.get());
    m_clip = std::move(clip);
    // Negative delays count as 0.
    source.Play(std::max(delay, 0.0f));
    if (isPause) // during the load
        source.Pause();
}

void XAudioObject::GiveBackClip()
{
    // Detached first, for the same reason as in `PlayInternal`. Needs a source, which `Release`
    // checks before the call.
    m_source->setClip(nullptr);
    m_clip = nullptr;
}

void XAudioObject::Set3DPosition(Vector3 position)
{
    Source().transform()->setPosition(position);
    m_source->rollOff = logarithmic;
    m_source->spatialBlend = spatialBlend;
    m_source->minDistance = minDistance;
    m_source->maxDistance = maxDistance;
}

void XAudioObject::Set3DAttachTrans(Transform* trans)
{
    if (!trans || !transform())
        return;
    // The constraint makes the sound's object follow the target.
    parentConstraint = EngineExtension::TryAddComponent<ParentConstraint>(*m_object);
    parentConstraint->active = true;
    if (parentConstraint->sourceCount() == 0)
        parentConstraint->AddSource({.transform = trans});
    else
    {
        // Replaces the target in slot 0 and keeps that entry's other settings. A second source
        // would make the object follow a mix of both.
        ConstraintSource source = parentConstraint->GetSource(0);
        source.transform = trans;
        parentConstraint->SetSource(0, source);
    }
    // Moves the sound to its target at once and turns on the distance fading.
    Set3DPosition(trans->position());
}

void XAudioObject::Set3DAttachEntity(WorldEntity& entity)
{
    // Lets `RemoveAuidoByCguid` find the sound.
    attachingEntityCguid = entity.cguid();
    Set3DAttachTrans(entity.transform());
}

bool XAudioObject::IsEnd() const
{
    // While a clip loads, the source is silent but has no clip yet, so the sound doesn't count as
    // ended. A paused one doesn't either.
    return isLoadError || !m_source || (!m_source->playing() && m_source->clip() && !isPause);
}

bool XAudioObject::IsActive() const
{
    // False in one case only: the source is playing but has no clip.
    return !m_source || !m_source->playing() || m_source->clip();
}

void XAudioObject::Pause()
{
    // Needs a counted clip or a load in progress; otherwise the call is ignored.
    if (!m_source || (!m_clip.isCounted() && !m_loader))
        return;
    // Remembered for `IsEnd`, and for `PlayInternal` if the clip is still loading.
    isPause = true;
    m_source->Pause();
}

void XAudioObject::UnPause()
{
    if (!m_source || (!m_clip.isCounted() && !m_loader))
        return;
    isPause = false;
    m_source->Resume();
}

void XAudioObject::Release()
{
    StopLoading();
    if (parentConstraint)
        DestroyNow(parentConstraint);
    parentConstraint = nullptr;
    // Lets the next `Play` start the same asset from the beginning.
    m_assetName.clear();
    attachingEntityCguid = -1;
    isPause = false;
    delay = 0;
    if (!m_source)
        return;
    // From here on the source is reset, so that the next user doesn't inherit the loop flag,
    // roll-off or mixer group.
    GiveBackClip();
    m_source->rollOff = RollOff::Logarithmic;
    m_source->loop = false;
    m_source->group = nullptr;
}
