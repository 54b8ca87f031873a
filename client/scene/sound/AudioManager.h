#pragma once

#include "client/assets/HeldAsset.h"
#include "engine/media/AudioMixer.h"
#include "engine/objects/SceneObject.h"
#include "engine/objects/State.h"
#include "engine/tweening/Tween.h"

class AudioListener;
class AudioPool;
class XAudioGroup;

/// Owns the game's sound output: the mixer, the groups that sounds play in, and the one listener. It is made at the
/// first use. Names of volumes are those of the mixer's parameters, and so are their values.
class AudioManager : public Component
{
    REGISTERED(AudioManager)

public:
    static constexpr const char* SaveKey = "AudioManager.SetVolume.{0}"; ///< of a saved volume
    static inline State<bool> isInitSuccessful = false;                  ///< the mixer has loaded
    static inline State<int> tweenInt = 0;                               ///< 1 while a volume fades

    static AudioManager& Instance();
    static AudioPool* audioPool();

    /// Loads the mixer. The caller runs it once.
    static Ref<Routine> Init();

    /// Adds a group of that kind. None, with a warning, when its name is taken or there is no such mixer group.
    static XAudioGroup* AddGroup(const std::string& groupName, const std::string& mixerGroupName,
                                 const Class& groupType, bool isMulti, bool isOnly);
    // None for an unknown name.
    static XAudioGroup* GetGroup(const std::string& groupName);
    static MixerGroup* GetMixerGroup(const std::string& mixerGroupName);

    /// In the group "Effect_GUIOther", once the scripts have added it.
    static void PlayGUIAudio(const std::string& assetName, float volume);
    /// In the group "Effect_Track".
    static void PlayTaskTalkAudio(const std::string& assetName);

    /// Ends a fade of that volume.
    static void SetVolume(const std::string& name, float volume, bool isSave);
    static float GetVolume(const std::string& name); ///< -999 for an unknown name
    /// 0 when none was saved. Nobody sets saved volumes but the scripts.
    static float GetSaveVolume(const std::string& name);
    /// Does nothing at all while another one fades.
    static void SetTweenVolume(const std::string& name, float volume, float duration, bool isSave);

    /// What the listener stands at; none leaves it where it is.
    static void Follow(Transform* trans);
    Transform* followTarget() const { return m_followTarget; }
    void setFollowTarget(Ref<Transform> target) { m_followTarget = std::move(target); }

    Transform* idleSounds() const { return m_idleSounds; }

protected:
    void OnCreate() override;
    void LateUpdate() override;

private:
    void TakeMixer(AssetManagement::HeldAsset<AudioMixer> mixer);
    void SetParameter(const std::string& name, float volume);

    static inline State<Ref<AudioManager>> s_AudioManager;
    static State<Ref<AudioPool>> s_AudioPool;
    static inline State<Ref<Tween>> s_fade;
    static inline State<std::string> s_fadingName; ///< of the volume that it changes

    AssetManagement::HeldAsset<AudioMixer> m_AudioMixer; ///< none until it has loaded
    std::unordered_map<std::string, Ref<MixerGroup>> m_AudioMixerGroupMap;
    std::unordered_map<std::string, Ref<XAudioGroup>> m_XAudioGroups;
    Ref<AudioListener> m_AudioListener;
    Ref<Transform> m_followTarget;
    Ref<Transform> m_idleSounds;
};
