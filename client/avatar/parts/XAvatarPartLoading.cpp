/*
 * Brings a part from what is wanted to what is worn: its model, its animation controller and the
 * effect on its bones. LoadAsset polls HasLoaded once a frame, gathers the assets in one
 * HeldAssets, and then puts them on in a fixed order: model, controller, effect, skins. The model
 * must come first, since the rest is attached to its transform or named after it. For each asset a
 * wanted name stands beside a current one, and only a difference between them leads to a change.
 * Placing something calls out to the avatar, so wishes are compared again afterwards.
 */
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
#include "engine/assets/AssetPreparation.h"
#include "engine/objects/Clock.h"

using namespace RirUdero;
using namespace AssetManagement;

// Names may change at every wait and in every callback, so each step asks whether its result is still wanted.

Ref<Routine> XAvatarPart::LoadAsset()
{
    // What the first models are drawn with may take a moment, and a body would appear piece by piece.
    constexpr double c_patience = 1; // seconds
    const double start = Clock::unscaledTime();
    HeldAssets held;
    // The patience limits only the wait for AssetPreparation; assets that still load hold the
    // routine for as long as they take. If they are there after 0.2 seconds and preparation is not
    // ready, it goes on at the first frame after a full second.
    while (!HasLoaded(held) || (!AssetPreparation::IsReady() && Clock::unscaledTime() < start + c_patience))
        co_await NextFrame();

    // Worked out before PutOnModel, which overwrites both the transform and the current name.
    // Going from "a" to "b" is a replacement; a first model is not.
    const bool isReplaced = m_Transform && m_AssetName != m_CurAssetName;
    if (!m_Transform && m_Avatar)
        m_Avatar->OnFirstModel();
    // Read while the old model is still there. The new model and the new controller both continue
    // from this point, so a change of clothes does not restart the motion.
    const auto before = animator() ? animator()->progress() : AnimationController::Progress();
    PutOnModel(before);
    // True only for the first controller. A later change of controller skips this block and is
    // reported at the end, if at all.
    if (PutOnAnimation(held, before))
    {
        // Listeners hear of a first model one frame later. One that replaces another is seen at once as they want it.
        if (!isReplaced)
        {
            if (m_Avatar && IsLoadComplete())
            {
                Material_RefreshMaterialPropertyBlock();
                m_Avatar->Quality_OnPartComplete(this);
            }
            co_await NextFrame();
        }
        // The model may have gone during the frame of waiting; InvokePartComplete checks that
        // itself.
        InvokePartComplete();
    }
    // Checked anew, because those who were told of completion may have cleared the model.
    if (m_Transform)
        PutOnEffect(held, c_ownEffect, m_Transform->name());
    PutOnSkins(held);
    if (!m_IsReported)
        InvokePartComplete();
}

// Called again on each frame of the wait, so it works with the names as they are now, including
// those changed since the last call.
bool XAvatarPart::HasLoaded(HeldAssets& held)
{
    std::string variant;
    if (m_Avatar && m_Avatar->Quality_GetAssetName(m_AssetName, variant) &&
        (!m_Avatar->Quality_IsDecorate(m_PartType) ||
         m_Avatar->Quality_IsDecorateQualityHighThenSkin(m_PartType)))
        setAssetName(variant);

    // Without a model, present or wanted, nothing could carry an animation or effect, so the wait
    // ends even if those names are set.
    if (m_AssetName.empty() && !m_Transform)
        return true;
    const bool hasModel = Holds(held, m_AssetName, m_CurAssetName, ClassOf<SceneObject>(),
                                "XAvatarPart.LoadModel load error name:{0} type:{1} m_AssetName:{2}  {3}");
    // Asked before either result is looked at, so that a slow model does not put off the question
    // for its controller.
    const bool hasAnimation =
        Holds(held, m_AnimationAssetName, m_CurAnimationAssetName, ClassOf<OverrideController>(),
              "XAvatarPart.LoadModelAnimaton load error name:{0} type:{1} loadAssetName:{2}  {3}");
    if (!hasModel || !hasAnimation)
        return false;
    // The controller itself names a second one, which therefore can be asked for only when the
    // first is there.
    const HeldAsset<OverrideController> controller = held.Get<OverrideController>(m_AnimationAssetName);
    const std::string more = controller ? XAvatarAnimationExSplit::SecondOf(*controller) : std::string();
    const HeldAsset<SceneObject> model = held.Get<SceneObject>(m_AssetName);
    // The effect is named after the instance, which does not exist yet for a new model. "hero" is
    // therefore looked up as "hero(Clone)", the ending that EffectOf replaces.
    const std::string effect = m_Transform && m_AssetName == m_CurAssetName
                                   ? EffectOf(c_ownEffect, m_Transform->name())
                               : model ? EffectOf(c_ownEffect, model->name() + "(Clone)")
                                       : std::string();
    return (more.empty() || held.Has(more, ClassOf<OverrideController>())) &&
           (effect.empty() || held.Has(effect, ClassOf<SceneObject>()));
}

bool XAvatarPart::Holds(HeldAssets& held, std::string& wanted, const std::string& current, const Class& kind,
                        std::string_view warning) const
{
    // Ends after one fallback at most. With "b" wanted and "a" worn, a failed "b" is logged and
    // "a" becomes the wish; "a" then ends the loop even if it has an error too. With nothing worn
    // the wish becomes empty, which counts as loaded.
    while (!wanted.empty())
    {
        if (!held.Has(wanted, kind))
            return false;
        const std::string* error = held.ErrorOf(wanted);
        if (!error || wanted == current)
            break;
        XLogger::WARNING_Format(warning, avatarName(), m_PartType, wanted, *error);
        wanted = current;
    }
    return true;
}

void XAvatarPart::InvokePartComplete()
{
    if (!m_Transform || !m_Avatar || !IsLoadComplete())
        return;
    // Set before the avatar is told, so that whatever its listeners do to the flag is not
    // overwritten here.
    m_IsReported = true;
    Material_RefreshMaterialPropertyBlock();
    m_Avatar->OnPartComplete(this);
}

void XAvatarPart::PutOnModel(const AnimationController::Progress& before)
{
    // A copy, not a reference: PlaceModel compares it with m_AssetName to notice that the wish has
    // changed meanwhile.
    const std::string name = m_AssetName;
    if (name.empty() || !m_Avatar || (name == m_CurAssetName && m_Transform))
        return;
    // If no instance comes, the old model stays, as it is cleared only in PlaceModel.
    if (SceneObject* model = ObjectLoad::Take(
            {.name = name, .pool = GopManager::Avatar, .parent = m_Avatar->transform(), .atOnce = true}))
        PlaceModel(model, name, before);
}

void XAvatarPart::PlaceModel(const Ref<SceneObject>& model, const std::string& name,
                             const AnimationController::Progress& before)
{
    if (m_AssetName == name)
        ClearModel();
    // Asked again, since the wish may have changed during ClearModel. An instance that is not
    // wanted goes back to its pool instead of staying under the avatar.
    if (m_AssetName != name || !m_Avatar || !model)
        return ObjectLoad::GiveBack(model, GopManager::Avatar, name);
    m_Transform = model->transform();
    m_CurAssetName = name;
    model->tag = "Player";
    model->SetActive(true);
    if (animator())
        animator()->Continue(before);
    // Must precede OnSkeletonComplete, where the parts that hang on this one look for their bones.
    AddBones(m_AllBone, *m_Transform);
    m_Transform->SetLocal(c_zero, c_identity, c_one);
    if (const SkinnedMeshRenderer* renderer = skinnedMeshRenderer())
        renderer->sceneObject()->setLayer(m_Avatar->drawnLayer());
    // Only ever turns the part off: a hidden avatar hides the new model, but a shown one does not
    // bring back a part that was hidden itself.
    visible = visible && !m_Avatar->isHidden();
    ShowObject(m_Transform, visible);
    FollowCamera();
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
    // When a controller is wanted, the report is left to LoadAsset, so that listeners find the
    // animation in place.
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

bool XAvatarPart::PutOnAnimation(const HeldAssets& held, const AnimationController::Progress& before)
{
    if (!m_Transform || m_AnimationAssetName == m_CurAnimationAssetName)
        return false;
    HeldAsset<OverrideController> controller = held.Get<OverrideController>(m_AnimationAssetName);
    if (!controller) // asked for by someone who heard of the model
        return false;
    // Must be read before m_Aoc is filled, as its emptiness is what marks the first controller.
    const bool isFirst = !m_Aoc;
    m_CurAnimationAssetName = m_AnimationAssetName;
    m_Aoc = std::move(controller);
    m_Slots = OwnSlots(*m_Aoc);
    SceneObject& model = *m_Transform->sceneObject();
    EngineExtension::TryAddComponent<AnimationController>(model)->setController(m_Slots);
    if (!animator()->initialised()) // the model is hidden, and can be told what to play
        animator()->Rebind();
    // The new controller would otherwise begin at its start; this takes up the progress saved
    // before the model was changed.
    animator()->Continue(before);
    Preview(model);
    m_AvatarAnimationExSplit = EngineExtension::TryAddComponent<XAvatarAnimationExSplit>(model);
    m_AvatarAnimationExSplit->LoadAnimction();
    return isFirst;
}

// Swaps the ending of the wearer's name for that of an effect: "hero(Clone)" gives
// "hero_BoneEffs.prefab", and the skin "coat_skin.prefab" gives "coat_BoneEffs.prefab". A name
// without the ending has no effect.
std::string XAvatarPart::EffectOf(std::int32_t slot, const std::string& wearer)
{
    const BoneEffect* effect = EffectAt(slot);
    const std::string_view ending = slot == c_ownEffect ? "(Clone)" : "_skin";
    const std::size_t at = wearer.find(ending);
    if (!effect || !effect->active || at == std::string::npos)
        return {};
    const auto find = [&](std::string_view variant)
    {
        std::string name = wearer;
        name.replace(at, ending.size(), variant);
        if (slot == c_ownEffect) // a skin is known by its file
            name += ".prefab";
        // Only names that exist as assets are given, so a wearer without an effect is not waited
        // for.
        return AssetUtility::Contains(name) ? name : std::string();
    };
    // The low variant goes first if low assets are preferred; where there is none, the normal one
    // serves.
    const std::string low = AssetUtility::TryGetLowAssetName ? find("_BoneEffs_Low") : std::string();
    return low.empty() ? find("_BoneEffs") : low;
}

void XAvatarPart::PutOnEffect(HeldAssets& held, std::int32_t slot, const std::string& wearer)
{
    BoneEffect* effect = EffectAt(slot);
    if (!effect)
        return;
    // Worked out anew, as the wearer may have changed since HasLoaded asked. If the new effect is
    // not loaded, the call gives up without waiting.
    effect->wanted = EffectOf(slot, wearer);
    if (!Holds(held, effect->wanted, effect->current, ClassOf<SceneObject>(),
               "XAvatarPart.LoadModelEffect load error name:{0} type:{1} m_AssetName:{2}  {3}") ||
        effect->wanted.empty() || (effect->current == effect->wanted && effect->transform))
        return;
    const std::string name = effect->wanted;
    if (SceneObject* instance = ObjectLoad::Take({.name = name,
                                                  .pool = GopManager::AvatarEffect,
                                                  .parent = m_Avatar->transform(),
                                                  .atOnce = true}))
        PlaceModelEffect(slot, instance, name);
}

void XAvatarPart::PlaceModelEffect(std::int32_t slot, const Ref<SceneObject>& instance,
                                   const std::string& name)
{
    // Asked twice: first so that an outdated instance does not cost the present effect its place,
    // then because RemoveModelEffect tells the avatar, whose listeners may change the wish.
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
    ShowObject(effect.transform, visible);
    FollowCamera();
    UpdateEffectConstraint(slot == c_ownEffect ? m_PartType : slot);
    m_Avatar->OnPartParticle(this, true);
}

void XAvatarPart::RemoveModelEffect(std::int32_t slot)
{
    BoneEffect* effect = EffectAt(slot);
    // The flag stops a second removal that a listener starts from within the notice below, while
    // the transform is still set.
    if (!effect || !effect->transform || std::exchange(effect->isLeaving, true))
        return;
    if (m_Avatar) // who is told may still look at it
        m_Avatar->OnPartParticle(this, false);
    effect->isLeaving = false;
    // The fields are emptied before the object goes back, so that nobody finds an effect here that
    // already lies in the pool.
    const Ref<Transform> root = std::exchange(effect->transform, nullptr);
    const std::string name = std::exchange(effect->current, {});
    if (!root)
        return;
    if (XAvatarBoneEffect* component = std::exchange(effect->component, nullptr))
        component->UnAttachBone();
    ShowObject(root, false);
    ObjectLoad::GiveBack(root->sceneObject(), GopManager::AvatarEffect, name);
}

void XAvatarPart::AttachModelEffect(BoneEffect& effect, bool shown, const std::string& source)
{
    if (!effect.transform || !m_Avatar)
        return;
    effect.component = EngineExtension::TryAddComponent<XAvatarBoneEffect>(*effect.transform->sceneObject());
    effect.component->isUI = m_Avatar->isUI();
    // Without bones the component is still made, but it is attached only by a later call.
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
    // An effect that comes later needs no reminder: AttachModelEffect takes the quality from the
    // avatar.
    if (m_BoneEffect.component)
        m_BoneEffect.component->setQuality(quality);
}
