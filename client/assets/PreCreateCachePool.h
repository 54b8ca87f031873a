#pragma once

#include "client/assets/HeldAsset.h"
#include "engine/objects/State.h"

#include <deque>

/// Keeps copies of a template ready, made one by one, so that a view can take one without making it in that
/// frame. Pools live as long as the program.
class PreCreateCachePool : public Component
{
    REGISTERED(PreCreateCachePool)

public:
    std::string assetName;
    std::int32_t maxCount = 0;     ///< copies wanted; never more than 500
    std::int32_t currentCount = 0; ///< copies that waited at the last step

    /// There is one pool for a name: a known one changes nothing.
    static void CreateCachePool(const std::string& assetName, std::int32_t maxCount);
    /// The copy that has waited longest, for the caller to place and to keep. Null when the pool is empty.
    static SceneObject* TryGetGameObject(const std::string& assetName);

protected:
    void Start() override;
    void Update() override;

private:
    void LoadDone(AssetManagement::AssetInternalLoader* loader);

    AssetManagement::HeldAsset<SceneObject> m_RawGameObject; ///< the template, once it has come
    std::deque<Ref<SceneObject>> m_InstanceGameobjets;

    static inline State<std::unordered_map<std::string, Ref<PreCreateCachePool>>> s_pools;
    static inline State<Ref<SceneObject>> s_rootGameObject;
};
