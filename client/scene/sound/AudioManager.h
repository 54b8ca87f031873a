#pragma once

#include "client/assets/HeldAsset.h"
#include "engine/media/AudioMixer.h"
#include "engine/objects/SceneObject.h"
#include "engine/objects/State.h"
#include "engine/tweening/Tween.h"

class AudioListener;
class AudioPool;
class XAudioGroup;

/// Owns the game's sound output: the mixer, the sound groups and the only listener. Created on first use. Volumes are
/// parameters of the mixer, with their names and values.
class AudioManager : public Component
{
    REGISTERED(AudioManager)

public:
    static constexpr const char* SaveKey = "AudioManager.SetVolume.{0}"; ///< key of a saved volume
    static inline State<bool> isInitSuccessful = false;                  ///< the mixer has loaded
    static inline State<int> tweenInt = 0;                               ///< 1 while a volume fades

    static AudioManager& Instance();
    static AudioPool* audioPool();

    /// Loads the mixer. Must be run once.
    static Ref<Routine> Init();

    /// Adds a group of that type. Returns null, with a warning, when the name is taken or the mixer has no such group.
    static XAudioGroup* AddGroup(const std::string& groupName, const std::string& mixerGroupName,
                                 const Class& groupType, bool isMulti, bool isOnly);
    // Null for an unknown name
    static XAudioGroup* GetGroup(const std::string& groupName);
    static MixerGroup* GetMixerGroup(const std::string& mixerGroupName);

    /// Plays in the group "Effect_GUIOther", which the scripts must have added.
    static void PlayGUIAudio(const std::string& assetName, float volume);
    /// Plays in the group "Effect_Track".
    static void PlayTaskTalkAudio(const std::string& assetName);

    /// Stops a fade of that volume.
    static void SetVolume(const std::string& name, float volume, bool isSave);
    static float GetVolume(const std::string& name); ///< -999 for an unknown name
    /// Returns 0 when no volume was saved. Only the scripts apply saved volumes.
    static float GetSaveVolume(const std::string& name);
    /// Ignored while another volume fades.
    static void SetTweenVolume(const std::string& name, float volume, float duration, bool isSave);

    /// Sets the transform that the listener follows; null leaves the listener where it is.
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
    static inline State<std::string> s_fadingName; ///< name of the fading volume

    AssetManagement::HeldAsset<AudioMixer> m_AudioMixer; ///< null until loaded
    std::unordered_map<std::string, Ref<MixerGroup>> m_AudioMixerGroupMap;
    std::unordered_map<std::string, Ref<XAudioGroup>> m_XAudioGroups;
    Ref<AudioListener> m_AudioListener;
    Ref<Transform> m_followTarget;
    Ref<Transform> m_idleSounds;
};
