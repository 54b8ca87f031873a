#pragma once

#include "client/assets/HeldAsset.h"
#include "engine/animation/AnimationController.h"

// What an entity notes of clips that are loaded into the slots of its controllers.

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

/// A recording of an animation: how it is begun, and where it is shown.
struct GMEntityBake
{
    std::int32_t trigger = 0;
    std::int32_t integer = 0;
    std::int32_t integerValue = 0;
    std::string checkClipExist;
    std::int32_t tag = -1;
    Action<float> recorderDone;
    bool isPlaying = false;
    bool isRecord = false; ///< there is one
    float currentTime = 0;
    Ref<Routine> recording;
};

} // namespace RirUdero
