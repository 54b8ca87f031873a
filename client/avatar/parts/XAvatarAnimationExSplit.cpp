/*
 * Adds the clips of a second override controller to the one that an animator uses. LoadAnimction
 * drops any earlier request, then takes the second controller at once if it is already held, or
 * loads it and continues in OnComplete. Both ways end in Apply, which writes into the animator's
 * present controller.
 */
#include "client/avatar/parts/XAvatarAnimationExSplit.h"

#include "client/assets/AssetUtility.h"
#include "client/core/XLogger.h"
#include "engine/animation/AnimationController.h"
#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"

using namespace AssetManagement;

REGISTER(XAvatarAnimationExSplit, Component) {}

std::string XAvatarAnimationExSplit::SecondOf(const ControllerAsset& controller)
{
    // For a controller named "A" this looks for "A_ex.overrideController"; the empty result tells
    // LoadAnimction that there is nothing to add.
    const std::string name = controller.name() + "_ex.overrideController";
    return AssetUtility::Contains(name) ? name : std::string();
}

void XAvatarAnimationExSplit::LoadAnimction()
{
    Clear(); // the controller has new slots
    const auto* animator = GetComponent<AnimationController>();
    if (!animator)
        return;
    if (!animator->controller())
        return XLogger::WARNING("XAvatarAnimationExSplit.LoadAnimction runtimeAnimatorController null");
    const std::string name = SecondOf(*animator->controller());
    if (name.empty())
        return;
    m_AnimatorOverrideController = HeldAsset<OverrideController>::Find(name);
    if (m_AnimatorOverrideController)
        return Apply();
    m_AssetInternalLoader = AssetUtility::LoadAsset<OverrideController>(name);
    if (m_AssetInternalLoader)
        m_AssetInternalLoader->onComplete.Add(this, &XAvatarAnimationExSplit::OnComplete);
}

void XAvatarAnimationExSplit::OnComplete(AssetInternalLoader* loader)
{
    m_AssetInternalLoader = nullptr;
    m_AnimatorOverrideController = HeldAsset<OverrideController>::Of(*loader);
    Apply();
}

void XAvatarAnimationExSplit::Apply()
{
    // Looked up again, since the asset may arrive well after the request. Without an asset or an
    // override controller to write to, nothing changes.
    const auto* animator = GetComponent<AnimationController>();
    auto* controller = animator ? dynamic_cast<OverrideController*>(animator->controller()) : nullptr;
    if (!m_AnimatorOverrideController || !controller)
        return;
    for (const ClipOverride& slot : m_AnimatorOverrideController->GetOverrides())
        if (slot.base && slot.clip)
            controller->SetClip(slot.base->name(), slot.clip);
}

void XAvatarAnimationExSplit::Clear()
{
    // Without unsubscribing, a load that has been replaced could still call OnComplete and put its
    // clips on a newer controller.
    if (const Ref<AssetInternalLoader> loader = std::exchange(m_AssetInternalLoader, nullptr))
        loader->onComplete.Remove(this, &XAvatarAnimationExSplit::OnComplete);
    m_AnimatorOverrideController = nullptr;
}
