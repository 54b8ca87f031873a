#pragma once

#include "engine/rendering/effects/PostProcessLayer.h"
#include "engine/rendering/effects/PostProcessVolume.h"

/// Post-processing of one object: its layer, and volumes by key.
class PostProcessHandle : public Counted
{
    REGISTERED(PostProcessHandle)

public:
    PostProcessHandle() = default;
    explicit PostProcessHandle(Ref<SceneObject> target);

    Ref<SceneObject> gameObject;
    std::unordered_map<std::string, Ref<PostProcessVolume>> volumeMap;
    std::string keyPrefix = "key_"; ///< key prefix of volumes without a key
    std::int32_t selfAddCounter = 0;

    PostProcessLayer* layer() const { return m_layer; }

    /// Returns false once the object was destroyed. Recreates a missing layer.
    bool IsValid();
    /// Sets the layers whose volumes are used.
    void SetVolumeLayer(const std::vector<std::string>& layerNames);

    bool TryGetVolume(const std::string& key, Ref<PostProcessVolume>& volume) const;
    /// Returns the volume of that key, or a new one without a profile. Null once the object was destroyed.
    PostProcessVolume* AddVolume(std::string key, bool isGlobal, std::int32_t priority);
    void RemoveVolume(const std::string& key);
    void Dispose();

private:
    Ref<PostProcessLayer> m_layer;
};

/// Handles of all cameras with post-processing, and their shaders.
class PostProcessUtility
{
public:
    REGISTERED_VALUE(PostProcessUtility)

    static std::unordered_map<std::int32_t, Ref<PostProcessHandle>>& handleMap(); ///< by object id
    static PostProcessResources* postProcessResources();
    static void setPostProcessResources(Ref<PostProcessResources> resources);

    /// Sets the shaders of all present and later handles. Ignores null.
    static void Init(Ref<PostProcessResources> resources);

    /// Returns the object's handle, or a new one.
    static PostProcessHandle* ApplyPPVToCamera(SceneObject* object);
    /// Returns null without a usable handle.
    static PostProcessHandle* TryGetPostProcessHandle(SceneObject* object);
    static void RemovePostProcessHandle(SceneObject* object);
};
