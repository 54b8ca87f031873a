#pragma once

#include "client/assets/HeldAsset.h"
#include "client/core/DictionaryExt.h"
#include "client/core/LatestRequest.h"
#include "engine/animation/AnimationController.h"

namespace RirUdero
{

/// Clip load that waits in the queue.
struct loadClipInfo
{
    Ref<AnimationController> animator;
    std::string clipName; ///< name of the slot
    std::string assetName;
    Action<> action;             ///< called when the clip is in its slot
    bool isNotClearLoad = false; ///< stays when the queue is replaced
    bool isCache = false;
    std::int32_t number = 0; ///< differs for a later request for the same slot

    REGISTERED_VALUE(loadClipInfo)
};

/// Clip that was put into a slot, and is held until it is removed.
struct cacheLoadClip
{
    Ref<AnimationController> animator;
    std::string clipName;
    AssetManagement::HeldAsset<AnimationClip> clip;

    REGISTERED_VALUE(cacheLoadClip)
};

/// Clips that an entity's controllers lack: those that are loading, and those in their slots.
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
