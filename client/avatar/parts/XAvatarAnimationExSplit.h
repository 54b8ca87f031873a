#pragma once

#include "client/assets/HeldAsset.h"
#include "engine/animation/OverrideController.h"

/// Sits on a model whose animations travel in two assets: puts the clips of the second into the model's controller.
class XAvatarAnimationExSplit : public Component
{
    REGISTERED(XAvatarAnimationExSplit)

public:
    /// Name of the second asset, which is called after the controller. Empty for most models, which have none.
    static std::string SecondOf(const ControllerAsset& controller);
    /// Within the call if the second asset is loaded already.
    void LoadAnimction();
    void Clear();

protected:
    void OnCreate() override { LoadAnimction(); }

private:
    void OnComplete(AssetManagement::AssetInternalLoader* loader);
    void Apply();

    AssetManagement::HeldAsset<OverrideController> m_AnimatorOverrideController;
    Ref<AssetManagement::AssetInternalLoader> m_AssetInternalLoader;
};
