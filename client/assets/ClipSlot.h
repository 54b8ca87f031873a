#pragma once

#include "client/assets/HeldAsset.h"
#include "engine/animation/AnimationController.h"

namespace AssetManagement
{

/// Clips that are not shipped inside a controller: loaded by name, then put into the slot of its override controller.
struct ClipSlot
{
    /// None when it cannot be loaded; `error` says why once the load was tried. A name without an asset is logged.
    static Ref<Routine> Load(std::string clipName, std::string assetName, HeldAsset<AnimationClip>* clip,
                             std::string* error = nullptr);

    /// In place of the clip called `clipName`; none empties the slot. False when the controller has no slots at all.
    static bool Put(const AnimationController& controller, std::string_view clipName, AnimationClip* clip);
};

} // namespace AssetManagement
