#pragma once

#include "client/assets/HeldAsset.h"
#include "client/core/DictionaryExt.h"
#include "client/core/LatestRequest.h"
#include "engine/animation/AnimationController.h"

namespace RirUdero
{

/// A load that waits for its turn.
struct loadClipInfo
{
    Ref<AnimationController> animator;
    std::string clipName; ///< the slot
    std::string assetName;
    Action<> action;             ///< once the clip is in place
    bool isNotClearLoad = false; ///< survives a new queue
    bool isCache = false;
    std::int32_t number = 0; ///< tells a later request for the same slot

    REGISTERED_VALUE(loadClipInfo)
};

/// A clip that was put into a slot, held until it is taken out again.
struct cacheLoadClip
{
    Ref<AnimationController> animator;
    std::string clipName;
    AssetManagement::HeldAsset<AnimationClip> clip;

    REGISTERED_VALUE(cacheLoadClip)
};

/// The clips that an entity's controllers lack, on their way and in their slots.
struct ClipLoads
{
protected:
    using Clips = std::vector<cacheLoadClip>;

    std::string curLoadClipName, curLoadClipAssetName;
    std::string curLoadQueueClipName, curLoadQueueClipAssetName;
    LatestRequest m_clipCheck, m_clipLoad, m_queueRunner;
    DictionaryExt<std::string, loadClipInfo> loadClipInfoQueue;
    Clips cacheLoadClipArray, cacheLoadQueueClipArray, notCacheLoadClipArray;
};

} // namespace RirUdero
