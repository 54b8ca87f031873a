#pragma once

#include "client/assets/HeldAsset.h"
#include "client/scene/world/WorldEntity.h"
#include "engine/media/AudioSource.h"
#include "engine/objects/State.h"

class ParentConstraint;

/// Sound that plays, with a scene object of its own. Sounds are reused: groups take them from the audio manager's pool
/// and return them.
class XAudioObject : public Counted
{
    REGISTERED(XAudioObject)

public:
    static inline State<int> s_guid = 1; ///< last play id

    // Distance fading of sounds with a position; read whenever a sound is placed
    static inline State<float> spatialBlend = 1;
    static inline State<float> minDistance = 4;
    static inline State<float> maxDistance = 20;
    static inline State<RollOff> logarithmic = RollOff::Logarithmic;

    int playId = 0;
    float delay = 0; ///< seconds before it is heard
    Ref<ParentConstraint> parentConstraint;
    int attachingEntityCguid = -1; ///< id of the world entity that the sound follows

    SceneObject* gameObject() const { return m_object; }
    Transform* transform() const { return m_object ? m_object->transform() : nullptr; }
    AudioSource* audioSource() const { return m_source; }
    const std::string& assetName() const { return m_assetName; } ///< empty when a clip was passed
    float volume() const { return Source().volume; }
    void setVolume(float volume) { Source().volume = volume; }
    MixerGroup* audioMixerGroup() const { return Source().group; }
    void setAudioMixerGroup(Ref<MixerGroup> group) { Source().group = std::move(group); }

    void Init(SceneObject& object);
    /// Loads and plays the asset. Continues if the asset plays already.
    void Play(const std::string& assetName, float volume, float delay);
    /// Plays a clip, with the caller's reference to it if the asset cache counts references.
    void Play(AudioClip& clip, float volume, float delay);
    void Set3DPosition(Vector3 position);
    void Set3DAttachTrans(Transform* trans);
    void Set3DAttachEntity(WorldEntity& entity);
    /// Returns true after the clip's end, a failed load, or the loss of the scene object.
    bool IsEnd() const;
    bool IsActive() const;
    void Pause();
    void UnPause();
    /// Ends the sound, and releases the clip.
    void Release();

private:
    /// Logs an error when the scene object was destroyed.
    AudioSource& Source() const;
    void Begin(const std::string& name, float volume, float delay);
    void LoadAudioClip(const std::string& assetName);
    void OnClipLoaded(AssetManagement::AssetInternalLoader* loader);
    void PlayInternal(AssetManagement::HeldAsset<AudioClip> clip);
    void StopLoading();
    void GiveBackClip();

    Ref<SceneObject> m_object;
    Ref<AudioSource> m_source;
    AssetManagement::HeldAsset<AudioClip> m_clip; ///< clip of the source
    std::string m_assetName;
    Ref<AssetManagement::AssetInternalLoader> m_loader; ///< loads the clip
    bool isLoadError = false;
    bool isPause = false;
};
