#pragma once

#include "engine/rendering/effects/PostProcessLayer.h"
#include "engine/rendering/effects/PostProcessVolume.h"

/// The post-processing of one object: its layer, and volumes that are known by keys.
class PostProcessHandle : public Counted
{
    REGISTERED(PostProcessHandle)

public:
    PostProcessHandle() = default;
    explicit PostProcessHandle(Ref<SceneObject> target);

    Ref<SceneObject> gameObject;
    std::unordered_map<std::string, Ref<PostProcessVolume>> volumeMap;
    std::string keyPrefix = "key_"; ///< of volumes without a key of their own
    std::int32_t selfAddCounter = 0;

    PostProcessLayer* layer() const { return m_layer; }

    /// False once the object is gone. A layer that was lost is made anew.
    bool IsValid();
    /// Which layers' volumes count.
    void SetVolumeLayer(const std::vector<std::string>& layerNames);

    bool TryGetVolume(const std::string& key, Ref<PostProcessVolume>& volume) const;
    /// The one of that key, or a new one without a profile. None once the object is gone.
    PostProcessVolume* AddVolume(std::string key, bool isGlobal, std::int32_t priority);
    void RemoveVolume(const std::string& key);
    void Dispose();

private:
    Ref<PostProcessLayer> m_layer;
};

/// The handles of all cameras that have post-processing, and the shaders that it uses.
class PostProcessUtility
{
public:
    REGISTERED_VALUE(PostProcessUtility)

    static std::unordered_map<std::int32_t, Ref<PostProcessHandle>>& handleMap(); ///< by object id
    static PostProcessResources* postProcessResources();
    static void setPostProcessResources(Ref<PostProcessResources> resources);

    /// Gives the shaders to all that are there and to those to come. None changes nothing.
    static void Init(Ref<PostProcessResources> resources);

    /// The object's handle, or a new one.
    static PostProcessHandle* ApplyPPVToCamera(SceneObject* object);
    /// None when there is none that works.
    static PostProcessHandle* TryGetPostProcessHandle(SceneObject* object);
    static void RemovePostProcessHandle(SceneObject* object);
};
