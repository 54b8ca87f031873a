/*
 * Plays sounds through named groups and controls the volumes of the mixer behind them, all on one
 * persistent object. `Init` loads the mixer and fills the map of mixer groups; `AddGroup` needs
 * that map, and the play methods need the groups that it made, so the calls come in this order.
 * Volumes are mixer parameters, addressed by name and set at once or by a fade. All names share a
 * single fade, tracked by `s_fade`, `s_fadingName` and `tweenInt`. Saved volumes are kept in the
 * local cache, apart from the mixer.
 */
#include "client/scene/sound/AudioManager.h"

#include "client/assets/AssetUtility.h"
#include "client/core/LocalCacheUtility.h"
#include "client/core/PersistentObject.h"
#include "client/core/XLogger.h"
#include "client/gui/controls/XButtonMusic.h"
#include "client/scene/sound/AudioPool.h"
#include "client/scene/sound/XAudioGroup.h"
#include "engine/media/AudioListener.h"
#include "engine/objects/AtStart.h"
#include "engine/objects/Register.h"
#include "engine/objects/ScriptLine.h"
#include "engine/tweening/Tweens.h"

using AssetManagement::AssetInternalLoader;
using AssetManagement::AssetUtility;
using AssetManagement::HeldAsset;

REGISTER(AudioManager, Component)
{
    c.Static<&AudioManager::isInitSuccessful>("isInitSuccessful");
    c.Static<&AudioManager::tweenInt>("tweenInt");
    // Scripts may replace the pool. After setting null, the next read makes a new one.
    c.Property<&AudioManager::audioPool, [](Ref<AudioPool> pool) { s_AudioPool = std::move(pool); }>(
        "s_AudioPool");
    c.Constant("SaveKey", std::string(AudioManager::SaveKey));
    c.Property<&AudioManager::followTarget, &AudioManager::setFollowTarget>("followTarget");
    c.Operation<&AudioManager::OnCreate>("OnCreate");
    c.Operation<&AudioManager::Init>("Init");
    c.Operation<&AudioManager::AddGroup>("AddGroup");
    c.Operation<&AudioManager::GetGroup>("GetGroup");
    c.Operation<&AudioManager::GetMixerGroup>("GetMixerGroup");
    c.Operation<&AudioManager::PlayGUIAudio>("PlayGUIAudio");
    c.Operation<&AudioManager::PlayTaskTalkAudio>("PlayTaskTalkAudio");
    c.Operation<&AudioManager::SetVolume>("SetVolume");
    c.Operation<&AudioManager::GetVolume>("GetVolume");
    c.Operation<&AudioManager::GetSaveVolume>("GetSaveVolume");
    c.Operation<&AudioManager::SetTweenVolume>("SetTweenVolume");
    c.Operation<&AudioManager::Follow>("Follow");
}

// The buttons play their sounds through this function pointer.
static const AtStart s_buttonsSound = [] { XGUI::XButtonMusic::s_PlaySound = &AudioManager::PlayGUIAudio; };

State<Ref<AudioPool>> AudioManager::s_AudioPool;

AudioManager& AudioManager::Instance()
{
    if (!s_AudioManager)
        s_AudioManager = MakePersistentObject("AudioManager")->AddComponent<AudioManager>();
    return *s_AudioManager;
}

AudioPool* AudioManager::audioPool()
{
    if (!s_AudioPool)
        s_AudioPool = New<AudioPool>();
    return s_AudioPool;
}

// Makes the listener and the parent for idle sounds as children, so they stay with the manager's
// object. The listener serves as the sign that both exist.
void AudioManager::OnCreate()
{
    if (m_AudioListener) // a script may call it again
        return;
    m_AudioListener = SceneObject::Make("AudioListener", transform())->AddComponent<AudioListener>();
    m_idleSounds = SceneObject::Make("AudioPool", transform())->transform();
}

Ref<Routine> AudioManager::Init()
{
    // Makes the manager before the wait, so that it exists even when the mixer cannot be loaded.
    Instance();
    Ref<AssetInternalLoader> loader = AssetUtility::LoadAsset<AudioMixer>("VIradAudioMixer.mixer");
    if (!loader)
        co_return;
    loader->Update();
    co_await loader;
    // On failure `isInitSuccessful` is not set and no mixer groups are added, so `AddGroup` finds
    // none to connect to.
    if (auto mixer = HeldAsset<AudioMixer>::Of(*loader))
        Instance().TakeMixer(std::move(mixer));
    else
        XLogger::ERROR_Format("AudioManager::Start loaded AudioMixer {0} ", loader->Error());
}

void AudioManager::TakeMixer(HeldAsset<AudioMixer> mixer)
{
    m_AudioMixer = std::move(mixer);
    isInitSuccessful = true;
    // `emplace` keeps the present entry, so of several groups with one name the first is used and
    // the others are only logged.
    for (const Ref<MixerGroup>& group : m_AudioMixer->Find("Master"))
        if (!m_AudioMixerGroupMap.emplace(group->name(), group).second)
            XLogger::ERROR_Format("AudioManager::Start m_AudioMixerGroupMap exist key={0} ", group->name());
}

// Returns null for an unknown mixer group or a name that is taken, and throws for a class that is
// no sound group. All checks come before the object is made, so a refused call leaves nothing in
// the scene.
XAudioGroup* AudioManager::AddGroup(const std::string& groupName, const std::string& mixerGroupName,
                                    const Class& groupType, bool isMulti, bool isOnly)
{
    MixerGroup* mixerGroup = GetMixerGroup(mixerGroupName);
    if (!mixerGroup)
    {
        XLogger::WARNING_Format("AudioManager::AddAudioGroup  AudioMixerGroup not exist name={0}  type={1}",
                                mixerGroupName, groupType.name());
        return nullptr;
    }
    if (GetGroup(groupName))
    {
        XLogger::WARNING_Format(
            "AudioManager::AddAudioGroup  m_XAudioGroups already exist name={0}  type={1}", groupName,
            groupType.name());
        return nullptr;
    }
    if (!groupType.Is(ClassOf<XAudioGroup>()))
        throw std::invalid_argument(std::string(groupType.name()) + " is no kind of XAudioGroup");
    AudioManager& manager = Instance();
    // The object bears the name of the class, so several may be called the same; `GetGroup`
    // searches by `groupName` instead.
    SceneObject* object = SceneObject::Make(std::string(groupType.name()), manager.transform());
    auto* group = static_cast<XAudioGroup*>(object->AddComponent(groupType));
    group->isMulti = isMulti;
    group->isOnly = isOnly;
    group->audioMixerGroup = mixerGroup;
    manager.m_XAudioGroups[groupName] = group;
    return group;
}

XAudioGroup* AudioManager::GetGroup(const std::string& groupName)
{
    const auto& groups = Instance().m_XAudioGroups;
    auto at = groups.find(groupName);
    return at == groups.end() ? nullptr : at->second.get();
}

// Returns null for every name until the mixer is loaded.
MixerGroup* AudioManager::GetMixerGroup(const std::string& mixerGroupName)
{
    const auto& groups = Instance().m_AudioMixerGroupMap;
    auto at = groups.find(mixerGroupName);
    return at == groups.end() ? nullptr : at->second.get();
}

/// One of the groups that scripts make before anything is heard there.
static XAudioGroup* GroupForSounds(const std::string& name)
{
    XAudioGroup* group = AudioManager::GetGroup(name);
    if (!group)
        ScriptLine::Warn("Nothing is heard without the sound group \"" + name + '"');
    return group;
}

// Without its group the sound is skipped with a warning, so a click cannot fail because of it.
void AudioManager::PlayGUIAudio(const std::string& assetName, float volume)
{
    if (XAudioGroup* group = GroupForSounds("Effect_GUIOther"))
        group->PlayAudio(assetName, volume, 0);
}

void AudioManager::PlayTaskTalkAudio(const std::string& assetName)
{
    if (XAudioGroup* group = GroupForSounds("Effect_Track"))
        group->PlayAudio(assetName, 1, 0);
}

void AudioManager::SetVolume(const std::string& name, float volume, bool isSave)
{
    // A running fade of the same volume would overwrite the new value at its next step. A fade of
    // another volume goes on.
    if (s_fade && s_fade->running() && s_fadingName == name)
    {
        s_fade->Kill();
        tweenInt = 0;
    }
    Instance().SetParameter(name, volume);
    if (isSave) // in the end, since there may be no room for it
        LocalCacheUtility::SaveFloat(Format(SaveKey, name), volume);
}

// Does nothing before the mixer is loaded, without a warning. A volume that is set then can still
// be saved, but is not applied later by this method.
void AudioManager::SetParameter(const std::string& name, float volume)
{
    if (AudioMixer* mixer = m_AudioMixer; mixer && !mixer->SetParameter(name, volume))
        ScriptLine::Warn("The sound mixer has no volume \"" + name + '"');
}

float AudioManager::GetVolume(const std::string& name)
{
    // This value is returned as it is while there is no mixer, so callers can tell it from a
    // volume that was read.
    float volume = -999;
    if (AudioMixer* mixer = Instance().m_AudioMixer)
        mixer->GetParameter(name, volume);
    return volume;
}

float AudioManager::GetSaveVolume(const std::string& name)
{
    // Reads the key that `SetVolume` and `SetTweenVolume` write. The mixer is neither asked nor
    // changed.
    return LocalCacheUtility::GetFloat(Format(SaveKey, name));
}

// Only one fade runs at a time, whatever its name. If a fade of one volume takes 2 seconds and a
// call for another comes after 1, that call is dropped whole: it neither changes nor saves
// anything.
void AudioManager::SetTweenVolume(const std::string& name, float volume, float duration, bool isSave)
{
    // A fade that was stopped from outside may leave `tweenInt` at 1. Asking the fade itself keeps
    // that from blocking all later ones.
    const bool isKilled = s_fade && !s_fade->running(); // as at the launcher's end
    if (tweenInt == 1 && !isKilled)
        return;
    tweenInt = 1;
    s_fadingName = name;
    // The functions hold their own copy of the name, because they are called long after this
    // method has returned.
    s_fade = Tweens::Number(
        &Instance(), [name] { return static_cast<double>(GetVolume(name)); },
        [name](double value) { Instance().SetParameter(name, static_cast<float>(value)); }, volume, duration);
    s_fade->onComplete = [] { tweenInt = 0; };
    // Saves the target at once and not the steps, so the stored volume is the final one even if
    // the fade is stopped early.
    if (isSave)
        LocalCacheUtility::SaveFloat(Format(SaveKey, name), volume);
}

void AudioManager::Follow(Transform* trans)
{
    Instance().setFollowTarget(trans);
}

void AudioManager::LateUpdate()
{
    // Only the position is copied, not the rotation. Without a target the listener stays where it
    // was last.
    if (m_followTarget && m_AudioListener)
        m_AudioListener->transform()->setPosition(m_followTarget->position());
}
