#include "client/assets/AssetUtility.h"
#include "client/assets/GopManager.h"
#include "client/assets/ObjectLoad.h"
#include "client/avatar/parts/EditorBuild.h"
#include "client/avatar/parts/XAvatarAnimationControllerPreview.h"
#include "client/avatar/parts/XAvatarAnimationExSplit.h"
#include "client/avatar/parts/XAvatarPart.h"
#include "client/core/EngineExtension.h"
#include "client/core/XLogger.h"
#include "engine/animation/AnimationController.h"

using namespace RirUdero;
using namespace AssetManagement;

// Names may change at every wait and in every callback, so each step asks whether its result is still wanted.

Ref<Routine> XAvatarPart::LoadAsset()
{
    std::string variant;
    if (m_Avatar && m_Avatar->Quality_GetAssetName(m_AssetName, variant) &&
        (!m_Avatar->Quality_IsDecorate(m_PartType) ||
         m_Avatar->Quality_IsDecorateQualityHighThenSkin(m_PartType)))
        setAssetName(variant);

    if (!m_AssetName.empty() && (m_AssetName != m_CurAssetName || !m_Transform))
        co_await LoadModel();
    if (!m_Transform)
        co_return;
    if (!m_AnimationAssetName.empty() && m_AnimationAssetName != m_CurAnimationAssetName)
        co_await LoadModelAnimaton();
    if (m_Transform)
        co_await LoadModelEffect(c_ownEffect, m_Transform->name(), "(Clone)", ".prefab");
    if (!m_IsReported)
        InvokePartComplete();
}

void XAvatarPart::InvokePartComplete()
{
    if (!m_Transform || !m_Avatar || !IsLoadComplete())
        return;
    m_IsReported = true;
    Material_RefreshMaterialPropertyBlock();
    m_Avatar->OnPartComplete(this);
}

Ref<Routine> XAvatarPart::LoadModel()
{
    const std::string name = m_AssetName;
    ObjectLoad load(this);
    load.Start({.name = name, .pool = GopManager::Avatar, .parent = m_Avatar->transform(), .atOnce = true},
               [this, name, &load](SceneObject* model)
               {
                   if (model)
                       return PlaceModel(model, name);
                   if (m_AssetName != name)
                       return;
                   XLogger::WARNING_Format(
                       "XAvatarPart.LoadModel load error name:{0} type:{1} m_AssetName:{2}  {3}",
                       avatarName(), m_PartType, name, load.error());
                   m_AssetName = m_CurAssetName; // the old model stays
               });
    while (load.isLoading())
        co_await NextFrame();
}

void XAvatarPart::PlaceModel(const Ref<SceneObject>& model, const std::string& name)
{
    if (m_AssetName == name)
        ClearModel();
    if (m_AssetName != name || !m_Avatar || !model)
        return ObjectLoad::GiveBack(model, GopManager::Avatar, name);
    m_Transform = model->transform();
    m_CurAssetName = name;
    model->tag = "Player";
    model->SetActive(true);
    AddBones(m_AllBone, *m_Transform);
    m_Transform->SetLocal(c_zero, c_identity, c_one);
    if (const SkinnedMeshRenderer* renderer = skinnedMeshRenderer())
        renderer->sceneObject()->setLayer(m_Avatar->drawnLayer());
    visible = visible && !m_Avatar->isHidden();
    model->SetActive(visible);
    UpdateParentConstraint();
    OnSkeletonComplete();
}

/// On the state machine that the authors are working on.
static void Preview(SceneObject& model)
{
    if (c_isEditorBuild)
        EngineExtension::TryAddComponent<XAvatarAnimationControllerPreview>(model)->Replace();
}

void XAvatarPart::OnSkeletonComplete()
{
    Preview(*m_Transform->sceneObject());
    UpdateChildren();
    if (m_AnimationAssetName.empty())
        InvokePartComplete();
}

/// Clips are put into the slots while it plays; others with the same controller must not see them come and go.
static Ref<OverrideController> OwnSlots(const OverrideController& shared)
{
    Ref<OverrideController> own = New<OverrideController>(shared.base());
    own->setName(shared.name());
    own->ApplyOverrides(shared.GetOverrides());
    return own;
}

Ref<Routine> XAvatarPart::LoadModelAnimaton()
{
    const std::string name = m_AnimationAssetName;
    const bool isFirst = !m_Aoc;
    HeldAsset<OverrideController> controller;
    std::string error;
    co_await controller.Load(name, &error);
    if (m_AnimationAssetName != name || !m_Transform)
        co_return;
    if (!controller)
    {
        XLogger::WARNING_Format(
            "XAvatarPart.LoadModelAnimaton load error name:{0} type:{1} loadAssetName:{2}  {3}", avatarName(),
            m_PartType, name, error);
        m_AnimationAssetName = m_CurAnimationAssetName; // the old one stays
        co_return;
    }
    m_CurAnimationAssetName = name;
    m_Aoc = controller;
    m_Slots = OwnSlots(*m_Aoc);
    SceneObject& model = *m_Transform->sceneObject();
    EngineExtension::TryAddComponent<AnimationController>(model)->setController(m_Slots);
    Preview(model);
    m_AvatarAnimationExSplit = EngineExtension::TryAddComponent<XAvatarAnimationExSplit>(model);
    m_AvatarAnimationExSplit->LoadAnimction();
    co_await NextFrame(); // the first pose
    if (isFirst)
        InvokePartComplete();
}

Ref<Routine> XAvatarPart::LoadModelEffect(std::int32_t slot, std::string name, std::string_view ending,
                                          std::string_view extension)
{
    BoneEffect* effect = EffectAt(slot);
    if (!effect)
        co_return;
    effect->wanted.clear();
    const std::size_t at = name.find(ending);
    if (!effect->active || at == std::string::npos)
        co_return;
    const auto nameWith = [&](std::string_view variant)
    { return std::string(name).replace(at, ending.size(), std::string(variant).append(extension)); };
    std::string effectName = nameWith("_BoneEffs_Low");
    if (!AssetUtility::TryGetLowAssetName || !AssetUtility::Contains(effectName))
        effectName = nameWith("_BoneEffs");
    if (!AssetUtility::Contains(effectName))
        co_return;
    effect->wanted = effectName;
    if (effect->current == effectName && effect->transform)
        co_return;

    ObjectLoad load(this);
    load.Start({.name = effectName,
                .pool = GopManager::AvatarEffect,
                .parent = m_Avatar->transform(),
                .atOnce = true},
               [this, slot, effectName, &load](SceneObject* instance)
               {
                   if (instance)
                       return PlaceModelEffect(slot, instance, effectName);
                   XLogger::WARNING_Format(
                       "XAvatarPart.LoadModelEffect load error name:{0} type:{1} m_AssetName:{2}  {3}",
                       avatarName(), m_PartType, effectName, load.error());
                   if (BoneEffect* failed = EffectAt(slot); failed && failed->wanted == effectName)
                       failed->wanted = failed->current; // the old one stays
               });
    while (load.isLoading())
        co_await NextFrame();
}

void XAvatarPart::PlaceModelEffect(std::int32_t slot, const Ref<SceneObject>& instance,
                                   const std::string& name)
{
    const auto isWanted = [&]
    {
        const BoneEffect* effect = EffectAt(slot);
        return m_Avatar && m_Transform && instance && effect && effect->wanted == name;
    };
    if (isWanted())
        RemoveModelEffect(slot);
    if (!isWanted())
        return ObjectLoad::GiveBack(instance, GopManager::AvatarEffect, name);
    BoneEffect& effect = *EffectAt(slot);
    effect.transform = instance->transform();
    effect.current = name;
    instance->SetActive(visible);
    UpdateEffectConstraint(slot == c_ownEffect ? m_PartType : slot);
    m_Avatar->OnPartParticle(this, true);
}

void XAvatarPart::RemoveModelEffect(std::int32_t slot)
{
    BoneEffect* effect = EffectAt(slot);
    const Ref<Transform> root = effect ? std::exchange(effect->transform, nullptr) : nullptr;
    if (!root)
        return;
    const std::string name = std::exchange(effect->current, {});
    if (XAvatarBoneEffect* component = std::exchange(effect->component, nullptr))
        component->UnAttachBone();
    ObjectLoad::GiveBack(root->sceneObject(), GopManager::AvatarEffect, name);
    if (m_Avatar)
        m_Avatar->OnPartParticle(this, false);
}

void XAvatarPart::AttachModelEffect(BoneEffect& effect, bool shown, const std::string& source)
{
    if (!effect.transform || !m_Avatar)
        return;
    effect.component = EngineExtension::TryAddComponent<XAvatarBoneEffect>(*effect.transform->sceneObject());
    effect.component->isUI = m_Avatar->isUI();
    if (m_AllBone.empty())
        return;
    effect.component->setVisible(shown);
    effect.component->AttachBone(m_AllBone, m_Avatar->sceneObject()->layer());
    effect.component->setQuality(m_Avatar->effectQuality());
    effect.component->sourceName = source;
}

void XAvatarPart::UpdateEffectConstraint(std::int32_t partType)
{
    AttachModelEffect(m_BoneEffect, true, Format("Avatar部件：{0}", partType));
}

void XAvatarPart::SetEffectQuality(XAvatar::EffectQuality quality)
{
    if (m_BoneEffect.component)
        m_BoneEffect.component->setQuality(quality);
}
