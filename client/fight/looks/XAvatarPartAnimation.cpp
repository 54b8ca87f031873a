// A fighter's motions, and the effects that hang on its bones: one that is always there, and one for each action.

#include "client/assets/AssetUtility.h"
#include "client/assets/GopManager.h"
#include "client/core/EngineExtension.h"
#include "client/fight/looks/XAvatarPart.h"
#include "client/scene/quality/QualityCtrlUtilty.h"
#include "engine/animation/AnimationController.h"
#include "engine/animation/AskedNames.h"
#include "engine/io/Text.h"
#include "engine/objects/Register.h"
#include "engine/rendering/renderers/TrailRenderer.h"

using AssetManagement::AssetUtility;
using AssetManagement::HeldAsset;

EXTEND(XAvatarPart)
{
    using P = XAvatarPart;
    c.Field<&P::animatorControllerAssetName>("animatorControllerAssetName");
    c.Field<&P::fileName>("fileName");
    c.Property<&P::ationNames, &P::setAtionNames>("ationNames");
    c.Property<&P::animBoneEffRoot>("animBoneEffRoot");
    c.Property<&P::boneEffRoot>("boneEffRoot");
    c.Operation<&P::PlayAnim>("PlayAnim");
    c.Operation<&P::PlayAnimEffect>("PlayAnimEffect");
    c.Operation<&P::EffectQualityUpdate>("EffectQualityUpdate");
}

/// The text with a part of it replaced.
static std::string With(std::string text, std::string_view part, std::string_view other)
{
    // Only the first occurrence is replaced, and a text without the part comes back unchanged,
    // which LoadBoneEffect relies on to recognise names it can't use.
    if (const std::size_t at = text.find(part); at != text.npos)
        text.replace(at, part.size(), other);
    return text;
}

static std::string Motion(int number)
{
    return "motion_" + std::to_string(number);
}

// A wanted "x_tpose.prefab" gives "x" whatever fileName says. A wanted "x_skl.prefab" gives
// fileName if that is set, and otherwise "x".
std::string XAvatarPart::SkeletonName() const
{
    const std::string& wanted = m_Skeleton.wanted;
    if (wanted.find("_skl.prefab") == wanted.npos)
        return With(wanted, "_tpose.prefab", "");
    return fileName.empty() ? With(wanted, "_skl.prefab", "") : fileName;
}

// With the skeleton name "x", the action "idle" gives "x_idle.anim".
std::string XAvatarPart::ClipOf(const std::string& action) const
{
    return Format("{0}_{1}.anim", SkeletonName(), action);
}

// Animation

void XAvatarPart::setAtionNames(std::vector<std::string> names)
{
    // An equal list must not start the loading again, which could send the skeleton off screen
    // once more.
    if (names == m_ActionNames)
        return;
    m_ActionNames = std::move(names);
    SetUpAnimation();
}

void XAvatarPart::ShowTrails(bool shown) const
{
    if (m_Skeleton.object)
        m_Skeleton.object->ForEachInChildren<TrailRenderer>(true, [&](TrailRenderer& trail)
                                                            { trail.setEnabled(shown); });
}

// Needs the avatar, a present skeleton and action names, and does nothing until all are there. The
// controller component is added even when no controller asset is named.
void XAvatarPart::SetUpAnimation()
{
    if (m_Skeleton.wanted.empty() || m_ActionNames.empty() || !m_Skeleton.object || !m_XAvatar)
        return;
    EngineExtension::TryAddComponent<AnimationController>(*m_Skeleton.object);
    if (animatorControllerAssetName.empty())
        return;
    // A skeleton that continues the animation of the one it replaces stays in view. Any other is
    // moved far down, so that nobody sees it unposed before ComeBack.
    if (!m_before)
    {
        // While it is away its position is c_away, and storing that would lose the place to which
        // it has to return.
        if (!m_isAway) // scripts may have moved it as it came
            m_seenPlace = transformSkeleton()->localPosition();
        transformSkeleton()->setLocalPosition(c_away);
        m_isAway = true;
        ShowTrails(false);
    }
    m_animation.Run(LoadAnimation());
}

// Checks once a frame until the controller, the clips and the mesh are there, then puts on
// everything together. The assets are held until PutOnArrived has returned.
Ref<Routine> XAvatarPart::LoadMotionsAhead()
{
    AssetManagement::HeldAssets held;
    for (bool hasAll = false; !hasAll;)
    {
        hasAll = animatorControllerAssetName.empty() ||
                 held.Has(animatorControllerAssetName, ClassOf<ControllerAsset>());
        // Clips that don't exist are passed over, so they can't hold up the skeleton. Has stands
        // before hasAll so that each clip is asked for in the same pass, even when an earlier one
        // isn't ready.
        for (const std::string& action : m_ActionNames)
            if (const std::string clip = ClipOf(action); AssetUtility::Contains(clip))
                hasAll = held.Has(clip, ClassOf<AnimationClip>()) && hasAll;
        hasAll = hasAll && !m_Mesh.load.isLoading();
        if (!hasAll)
            co_await NextFrame();
    }
    PutOnArrived(true);
}

void XAvatarPart::ComeBack()
{
    // Must come before PlayAnim below, which would otherwise only store the motion again.
    m_isAway = false;
    if (!m_Skeleton.object)
        return;
    // If something else has moved the skeleton in the meantime, its new place is kept.
    if (transformSkeleton()->localPosition() == c_away)
        transformSkeleton()->setLocalPosition(m_seenPlace);
    ShowTrails(true);
    // The stored name is emptied before the call, because PlayAnim stores it anew if there is
    // still no controller to play it.
    if (!m_awaitedMotion.empty())
        PlayAnim(std::exchange(m_awaitedMotion, {}));
}

// Collects the controller and clips in locals and hands them to the members only after the new
// controller is in use. Each wait can outlast the skeleton, so its presence is tested again
// afterwards.
Ref<Routine> XAvatarPart::LoadAnimation()
{
    constexpr float c_settleSeconds = 3; // before loose parts swing
    HeldAsset<ControllerAsset> base;
    co_await base.Load(animatorControllerAssetName);
    if (!base)
    {
        ComeBack(); // stiff, but there
        co_return;
    }
    const Ref<OverrideController> slots = New<OverrideController>(Ref<ControllerAsset>(base.get()));
    const std::string skeleton = SkeletonName();
    // A copy, because setAtionNames can replace the member during one of the waits below.
    const std::vector<std::string> actions = m_ActionNames;
    std::vector<HeldAsset<AnimationClip>> clips;
    m_AnimNameEffectDic.clear();
    for (std::size_t i = 0; i < actions.size() && i < static_cast<std::size_t>(slots->overridesCount()); ++i)
    {
        const std::string asset = ClipOf(actions[i]);
        if (!AssetUtility::Contains(asset))
            continue;
        HeldAsset<AnimationClip> clip;
        co_await clip.Load(asset);
        if (!clip)
            continue;
        // Slots are numbered by the clips that loaded, not by action. If the second of three
        // actions has no clip, the first becomes "motion_1" and the third "motion_2".
        clips.push_back(clip);
        const std::string motion = Motion(static_cast<int>(clips.size()));
        slots->SetClip(motion, clip.get());
        // Without an entry in m_AnimNameEffectDic, PlayAnimEffect just turns off the effect of the
        // motion before.
        if (m_XAvatar->boneEffQuality() == XAvatar::BoneEffQuality::None)
            continue;
        const std::string effect = skeleton + "_tpose_BoneEffs_" + actions[i] + ".prefab";
        m_AnimNameEffectDic[motion] = effect;
        LoadActionEffect(effect);
    }
    if (!m_Skeleton.object)
        co_return;
    // The old ones are given back once nothing plays them any more.
    auto* controller = EngineExtension::TryAddComponent<AnimationController>(*m_Skeleton.object);
    controller->setController(slots);
    controller->Rebind(); // now, since it may be hidden
    // Takes up the old skeleton's progress, which needs the new controller to be set already.
    if (m_before)
        controller->Continue(*m_before);
    m_AnimatorController = std::move(base);
    // Counted before the move below empties the list. "step" thus gets the number of clips that
    // loaded, which may be less than that of the actions.
    const int count = static_cast<int>(clips.size());
    m_clips = std::move(clips);
    static const int s_step = AskedNames::Own("step");
    controller->Set(s_step, count);
    // A continued animation needs the effect of the state it is in, a new one that of the first
    // slot.
    PlayAnimEffect(m_before ? controller->GetState().name : Motion(1));
    // Gives the animation a frame to pose the skeleton before it comes into view.
    co_await NextFrame();
    ComeBack();
    co_await Seconds(c_settleSeconds);
    DynamicBoneEnabled(true);
}

void XAvatarPart::ClearBoneAnimation()
{
    // First of all, so that a running LoadAnimation can't fill the members again after they are
    // cleared.
    m_animation.Drop();
    m_isAway = false;
    m_clips.clear();
    m_AnimatorController = nullptr;
}

// Keeps the name if nothing can play it yet, and ComeBack plays it later. Only the last such
// request survives.
void XAvatarPart::PlayAnim(const std::string& stateName)
{
    auto* controller = m_Skeleton.object ? m_Skeleton.object->GetComponent<AnimationController>() : nullptr;
    if (m_isAway || !controller || !controller->controller())
    {
        m_awaitedMotion = stateName;
        return;
    }
    // The effect restarts only when the state changes, whereas Play is called in either case.
    if (!controller->GetState().IsName(stateName))
        PlayAnimEffect(stateName);
    controller->Play(stateName);
}

// Effects of actions

void XAvatarPart::LoadActionEffect(const std::string& name)
{
    if (!AssetUtility::Contains(name))
        return;
    // An entry exists from the request on, so an effect that is still loading isn't requested
    // twice.
    std::unique_ptr<BoneEffect>& effect = m_AnimBoneEffect[name];
    if (effect)
        return;
    // The callback below holds a plain pointer to the effect, which stays valid because the map
    // owns it through a unique_ptr. ClearAnimBoneEffect drops the load before it destroys the
    // effect.
    effect = std::make_unique<BoneEffect>(this);
    effect->wanted = effect->done = name;
    Load(*effect, GopManager::AvatarEffect,
         [this, effect = effect.get()](SceneObject* object)
         {
             if (!object)
                 return;
             effect->object = object;
             Transform& root = *object->transform();
             root.SetLocal(c_zero, c_identity, c_one);
             object->SetActive(true);
             m_AnimBoneEffRoot = &root;
             EngineExtension::SetLayer(root, m_XAvatar->sceneObject()->layer(), true);
             struct Variant
             {
                 const char* ending;
                 XAvatar::BoneEffQuality from;
             };
             constexpr Variant c_variants[] = {{"eff_High", XAvatar::BoneEffQuality::Hih},
                                               {"eff_Mid", XAvatar::BoneEffQuality::Mid},
                                               {"eff_Low", XAvatar::BoneEffQuality::Low}};
             // Nodes stay hidden until PlayAnimEffect shows them. Their details are chosen here by
             // quality: at Mid, "eff_Mid" is on. Details with none of the three endings are left
             // as they are.
             for (Transform* node : root.children())
             {
                 node->sceneObject()->SetActive(false);
                 for (Transform* detail : node->children())
                     for (const Variant& variant : c_variants)
                         if (detail->name().ends_with(variant.ending))
                             detail->sceneObject()->SetActive(m_XAvatar->boneEffQuality() >= variant.from);
             }
             // Comes after the loop, which needs the nodes as children of the root, since hanging
             // them on bones takes them away from there.
             effect->nodes = HangOnBones(root, allBones(), XAvatarPart::root());
             m_XAvatar->onEffectChange.Raise(this);
         });
}

// Switches from the nodes of the last motion to those of this one. A motion without an entry only
// turns the old ones off.
void XAvatarPart::PlayAnimEffect(const std::string& animName)
{
    const auto name = m_AnimNameEffectDic.find(animName);
    const auto effect =
        name == m_AnimNameEffectDic.end() ? m_AnimBoneEffect.end() : m_AnimBoneEffect.find(name->second);
    // The motion has an effect name, but no such effect was requested because the asset doesn't
    // exist. The present effect then stays on.
    if (name != m_AnimNameEffectDic.end() && effect == m_AnimBoneEffect.end())
        return;
    for (const Ref<Transform>& node : m_CurBoneEffect)
        if (node)
            node->sceneObject()->SetActive(false);
    m_CurBoneEffect =
        effect == m_AnimBoneEffect.end() ? std::vector<Ref<Transform>>() : effect->second->nodes;
    for (const Ref<Transform>& node : m_CurBoneEffect)
        if (node)
        {
            node->sceneObject()->SetActive(false); // restarts its particles
            node->sceneObject()->SetActive(true);
        }
}

/// Off the bones and back below their root, as the pool had them.
static void TakeOff(std::vector<Ref<Transform>>& nodes, SceneObject* root)
{
    // The list is emptied as it is read, so a second call does nothing. Nodes that are already
    // gone are skipped.
    for (const Ref<Transform>& node : std::exchange(nodes, {}))
        if (node && root)
            EngineExtension::SetParentEx(*node, root->transform());
}

void XAvatarPart::ClearAnimBoneEffect()
{
    m_CurBoneEffect.clear();
    m_AnimNameEffectDic.clear();
    for (const auto& [name, effect] : std::exchange(m_AnimBoneEffect, {}))
    {
        // The load is dropped first, so its callback can't run for a destroyed effect. The nodes
        // go back below their root before the object is handed over, or they would stay behind on
        // the bones.
        effect->load.Drop();
        TakeOff(effect->nodes, effect->object);
        Drop(*effect, GopManager::AvatarEffect);
    }
    m_AnimBoneEffRoot = nullptr;
}

// Permanent effect of the part

void XAvatarPart::LoadBoneEffect(const SceneObject& model)
{
    if (!m_XAvatar || m_XAvatar->boneEffQuality() == XAvatar::BoneEffQuality::None)
        return;
    // A model "x(Clone)" leads to "x_BoneEffs.prefab". A name without "(Clone)" stays as it is and
    // fails the test for ".prefab" below.
    const std::string name = With(model.name(), "(Clone)", "_BoneEffs.prefab");
    // The same effect is loaded or on its way already.
    if (name == m_BoneEff.wanted)
        return;
    ClearBoneEffect();
    // Built-in avatars skip the lookup. By now the old effect is gone, so a model without an
    // effect ends up with none.
    if (!name.ends_with(".prefab") ||
        (m_XAvatar->loadType != XAvatar::LoadType::Resources && !AssetUtility::Contains(name)))
        return;
    m_BoneEff.wanted = name;
    Load(m_BoneEff, GopManager::AvatarEffect,
         [this, name](SceneObject* object)
         {
             if (!object)
                 return;
             m_BoneEff.object = object;
             m_BoneEff.done = name;
             Transform& root = *object->transform();
             root.SetLocal(c_zero, c_identity, c_one);
             object->SetActive(true);
             EngineExtension::SetLayer(root, m_XAvatar->sceneObject()->layer(), true);
             QualityCtrlUtilty::AvatarEffectQualityCtrl(m_XAvatar, object, true);
             HangBoneEffect();
             m_XAvatar->onEffectChange.Raise(this);
         });
}

void XAvatarPart::HangBoneEffect()
{
    if (!m_BoneEff.object)
        return;
    // Nodes from an earlier call return to the root first, so this can be repeated when the bones
    // change.
    TakeOffBones();
    ShowTrails(false); // trails would draw the path to the bone
    m_BoneEff.nodes = HangOnBones(*m_BoneEff.object->transform(), allBones(), root());
    // While the skeleton is off screen the trails stay off, and ComeBack turns them on.
    ShowTrails(!m_isAway);
}

void XAvatarPart::TakeOffBones()
{
    TakeOff(m_BoneEff.nodes, m_BoneEff.object);
}

void XAvatarPart::ClearBoneEffect()
{
    m_BoneEff.load.Drop();
    TakeOffBones();
    Drop(m_BoneEff, GopManager::AvatarEffect);
    // LoadBoneEffect compares with this name and would refuse to load the same effect again if it
    // stayed.
    m_BoneEff.wanted.clear();
}

// Adjusts the mesh's own effects, then removes, loads or adjusts the permanent one. Raising the
// quality from None loads it anew, named after the mesh or, without one, the skeleton.
void XAvatarPart::EffectQualityUpdate()
{
    if (!m_XAvatar)
        return;
    if (m_Mesh.object)
        QualityCtrlUtilty::AvatarEffectQualityCtrl(m_XAvatar, m_Mesh.object, false);
    if (m_XAvatar->boneEffQuality() == XAvatar::BoneEffQuality::None)
        return ClearBoneEffect();
    if (!m_BoneEff.object)
    {
        if (const Ref<SceneObject>& model = m_Mesh.object ? m_Mesh.object : m_Skeleton.object)
            LoadBoneEffect(*model);
    }
    else
        QualityCtrlUtilty::AvatarEffectQualityCtrl(m_XAvatar, m_BoneEff.object, true);
}
