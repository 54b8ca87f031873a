#pragma once

#include "client/assets/HeldAsset.h"
#include "client/scene/world/WorldEntity.h"
#include "engine/media/AudioSource.h"
#include "engine/objects/State.h"

class ParentConstraint;

/// One sound that plays, with a scene object of its own. It is used again and again: a group takes it from the audio
/// manager's pool and gives it back.
class XAudioObject : public Counted
{
    REGISTERED(XAudioObject)

public:
    static inline State<int> s_guid = 1; ///< the last play id given out

    // How sounds with a place in the world fade; read whenever one is placed.
    static inline State<float> spatialBlend = 1;
    static inline State<float> minDistance = 4;
    static inline State<float> maxDistance = 20;
    static inline State<RollOff> logarithmic = RollOff::Logarithmic;

    int playId = 0;
    float delay = 0; ///< seconds before it is heard
    Ref<ParentConstraint> parentConstraint;
    int attachingEntityCguid = -1; ///< the world entity that it follows

    SceneObject* gameObject() const { return m_object; }
    Transform* transform() const { return m_object ? m_object->transform() : nullptr; }
    AudioSource* audioSource() const { return m_source; }
    const std::string& assetName() const { return m_assetName; } ///< empty for a clip that was given
    float volume() const { return Source().volume; }
    void setVolume(float volume) { Source().volume = volume; }
    MixerGroup* audioMixerGroup() const { return Source().group; }
    void setAudioMixerGroup(Ref<MixerGroup> group) { Source().group = std::move(group); }

    void Init(SceneObject& object);
    /// Plays the asset once it is loaded. The one that it plays already just goes on.
    void Play(const std::string& assetName, float volume, float delay);
    /// With the caller's reference to the clip, should the asset cache count them.
    void Play(AudioClip& clip, float volume, float delay);
    void Set3DPosition(Vector3 position);
    void Set3DAttachTrans(Transform* trans);
    void Set3DAttachEntity(WorldEntity& entity);
    /// Has played to its end, could not be loaded, or has lost its scene object.
    bool IsEnd() const;
    bool IsActive() const;
    void Pause();
    void UnPause();
    /// Ends the sound and gives its clip back.
    void Release();

private:
    /// An error when someone has destroyed its scene object.
    AudioSource& Source() const;
    void Begin(const std::string& name, float volume, float delay);
    void LoadAudioClip(const std::string& assetName);
    void OnClipLoaded(AssetManagement::AssetInternalLoader* loader);
    void PlayInternal(AssetManagement::HeldAsset<AudioClip> clip);
    void StopLoading();
    void GiveBackClip();

    Ref<SceneObject> m_object;
    Ref<AudioSource> m_source;
    AssetManagement::HeldAsset<AudioClip> m_clip; ///< that the source plays
    std::string m_assetName;
    Ref<AssetManagement::AssetInternalLoader> m_loader; ///< that brings the clip
    bool isLoadError = false;
    bool isPause = false;
};
