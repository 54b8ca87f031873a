#pragma once

#include "client/assets/HeldAsset.h"
#include "engine/animation/AnimationController.h"

namespace AssetManagement
{

/// Animation clips outside of a controller: loaded by name, then put into a slot of its override controller.
struct ClipSlot
{
    /// Null when it cannot be loaded; `error` has the reason after an attempt. An unknown name is logged.
    static Ref<Routine> Load(std::string clipName, std::string assetName, HeldAsset<AnimationClip>* clip,
                             std::string* error = nullptr);

    /// Replaces the clip called `clipName`; null clears the slot. False when the controller has no slots.
    static bool Put(const AnimationController& controller, std::string_view clipName, AnimationClip* clip);
};

} // namespace AssetManagement
