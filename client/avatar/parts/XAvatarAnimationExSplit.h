#pragma once

#include "client/assets/HeldAsset.h"
#include "engine/animation/OverrideController.h"

/// Sits on a model whose animations travel in two assets: puts the clips of the second into the model's controller.
class XAvatarAnimationExSplit : public Component
{
    REGISTERED(XAvatarAnimationExSplit)

public:
    /// The second asset is called after the controller. Most models have none.
    void LoadAnimction();
    void Clear();

protected:
    void OnCreate() override { LoadAnimction(); }

private:
    void OnComplete(AssetManagement::AssetInternalLoader* loader);

    AssetManagement::HeldAsset<OverrideController> m_AnimatorOverrideController;
    Ref<AssetManagement::AssetInternalLoader> m_AssetInternalLoader;
};
