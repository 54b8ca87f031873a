/*
 * Loads an animation clip into a holder of the caller and, as a separate step, puts a clip into an
 * override controller. No controller changes until Put is called.
 */
#include "client/assets/ClipSlot.h"

#include "client/assets/AssetUtility.h"
#include "client/core/XLogger.h"
#include "engine/animation/OverrideController.h"

using namespace AssetManagement;

Ref<Routine> ClipSlot::Load(std::string clipName, std::string assetName, HeldAsset<AnimationClip>* clip,
                            std::string* error)
{
    *clip = nullptr;
    // Neither warning writes to `error`; the clip just stays null.
    if (assetName.empty())
        XLogger::WARNING_Format(
            "XAvatarPart.LoadAnimatonClip loadAssetName IsNullOrEmpty clipName:{0},assetName:{1}", clipName,
            assetName);
    else if (!AssetUtility::Contains(assetName))
        XLogger::WARNING_Format("XAvatarPart.LoadAnimatonClip load error name:{0}  loadAssetName:{1}{2}",
                                clipName, assetName, " 资源不存在");
    else
        co_await clip->Load(assetName, error);
}

bool ClipSlot::Put(const AnimationController& controller, std::string_view clipName, AnimationClip* clip)
{
    auto* slots = dynamic_cast<OverrideController*>(controller.controller());
    // Null, another kind of controller and one without overrides all end here, before anything is
    // changed.
    if (!slots || slots->overridesCount() == 0)
        return false;
    slots->SetClip(clipName, clip);
    return true;
}
