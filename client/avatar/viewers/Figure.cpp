/*
 * Carries out what is asked of a character in the interface: its parts, colours, place, effect and
 * motion. MakeAvatar comes first, since the avatar's transform is the pivot on which the figure is
 * placed and turned. SetAvatarInfo then describes parts, and the avatar reports through two
 * callbacks when one completes or is uninstalled. AddAnimators collects a part's controllers in
 * m_Animators, and animation orders reach them from there by tag, through Tell or SetValue. Run
 * speed is shared state: it goes out again after a change of value, trigger or speed, to the parts
 * that runTag() names.
 */
#include "client/avatar/viewers/Figure.h"

#include "client/avatar/parts/EntityAvatarPartStatic.h"
#include "client/avatar/parts/XAvatarBodyPart.h"
#include "client/avatar/viewers/AvatarStage.h"
#include "client/core/EngineExtension.h"
#include "client/core/XUtility.h"
#include "engine/objects/Register.h"

using namespace XGUI;
using RirUdero::EntityAvatarPartStatic;
using RirUdero::PartAnimators;
using RirUdero::PartControllers;
using Matter = PartControllers::Matter;
using Skin = RirUdero::XAvatarPart::BodyPartSkinType;

// The strings are the names by which scripts reach the fields, so they have to stay as they are
// even if a member is renamed.
REGISTER_FOREIGN(AvatarPartInfo, "XGUI::XGUIAvatar::AvatarPartInfo")
{
    c.Field<&AvatarPartInfo::partType>("partType");
    c.Field<&AvatarPartInfo::attachPartType>("attachPartType");
    c.Field<&AvatarPartInfo::attachBoneName>("attachBoneName");
    c.Field<&AvatarPartInfo::sklAssetName>("sklAssetName");
    c.Field<&AvatarPartInfo::meshAssetName>("meshAssetName");
    c.Field<&AvatarPartInfo::faceAssetName>("faceAssetName");
    c.Field<&AvatarPartInfo::hairAssetName>("hairAssetName");
    c.Field<&AvatarPartInfo::handAssetName>("handAssetName");
    c.Field<&AvatarPartInfo::legAssetName>("legAssetName");
    c.Field<&AvatarPartInfo::armorAssetName>("armorAssetName");
    c.Field<&AvatarPartInfo::scale>("scale");
    c.Field<&AvatarPartInfo::animatorController>("animatorController");
    c.Field<&AvatarPartInfo::isStaticUI>("isStaticUI");
}

// One infinite or NaN component rejects the whole call, so the three stored vectors change
// together or not at all. The unset value of -999 is finite and passes, which is how a caller
// gives a place back to the figure's own choice.
void PlacedFigure::SetAvatarTransform(Vector3 pos, Vector3 rot, Vector3 scale)
{
    if (!IsFinite(pos) || !IsFinite(rot) || !IsFinite(scale))
        return;
    m_UIPosition = pos;
    m_UIRotation = rot;
    m_UIScale = scale;
    UpdateAvatarTransform();
}

Quaternion XGUI::LightBefore(const Camera& camera, Vector3 degrees)
{
    // The half turn flips x and z, and the minus below flips z back, so only x ends up mirrored.
    // Angles of zero give (0, 0, 1), the way the camera looks; (0, 90, 0) gives (1, 0, 0) at first
    // and (-1, 0, 0) in the end, towards the camera's left.
    const Vector3 seen = FromEuler(0, 180, 0) * (FromEuler(degrees) * c_forward);
    return LookRotation(camera.transform()->TransformDirection({seen.x, seen.y, -seen.z}));
}

// Until this has run, pivot() is null, and calls that need the avatar return without effect and
// without keeping what they were given.
void Figure::MakeAvatar(SceneObject& pivot, int layer)
{
    m_XAvatar = EngineExtension::TryAddComponent<XAvatar>(pivot);
    m_XAvatar->layer = layer;
    m_XAvatar->avatarType = XAvatar::AvatarType::UI;
    m_XAvatar->onPartComplete = Action<XAvatarPart*>(this, &Figure::OnPartComplete);
    m_XAvatar->onPartUninstall = Action<XAvatarPart*>(this, &Figure::OnPartUninstall);
}

// Parts of the character

void Figure::SetAvatarInfo(const AvatarPartInfo& info)
{
    if (!m_XAvatar)
        return;
    const Ref<XAvatarPart> part = m_XAvatar->AddPart(info.partType);
    // The skin names count for a body alone; for other kinds of part they are ignored.
    if (auto* body = dynamic_cast<RirUdero::XAvatarBodyPart*>(part.get()))
    {
        body->isGuiPart = true;
        body->SetSkinName(Skin::Body, info.meshAssetName);
        body->SetSkinName(Skin::Hair, info.hairAssetName);
        body->SetSkinName(Skin::Face, info.faceAssetName);
        body->SetSkinName(Skin::Hand, info.handAssetName);
        body->SetSkinName(Skin::Leg, info.legAssetName);
        body->SetSkinName(Skin::Armor, info.armorAssetName);
    }
    part->setAssetName(info.sklAssetName);
    // Has to be worked out before the three setters below, which overwrite the old values that it
    // compares with.
    const bool isElsewhere = part->parentPartType() != info.attachPartType ||
                             part->parentBoneName() != info.attachBoneName ||
                             part->isStaticUI != info.isStaticUI;
    part->setParentPartType(info.attachPartType);
    part->setParentBoneName(info.attachBoneName);
    part->isStaticUI = info.isStaticUI;
    // Example: a part keeps its model but moves to another bone. The wanted name was set above and
    // equals the current one, so no load follows and the part is hung again here. With a new model
    // name this is skipped.
    if (isElsewhere && part->assetName() == part->curAssetName()) // no other model will come and hang there
    {
        part->UpdateParentConstraint();
        PinIfStatic(*part);
    }
    if (!info.animatorController.empty())
        part->setAnimationAssetName(info.animatorController);
}

void Figure::SetMulityColors(std::uint32_t colorNum1, std::uint32_t colorNum2, std::uint32_t colorNum3)
{
    if (m_XAvatar)
        m_XAvatar->Material_SetMulityColors(XUtility::ColorOf(colorNum1), XUtility::ColorOf(colorNum2),
                                            XUtility::ColorOf(colorNum3));
}

void Figure::SetHairColor(std::uint32_t colorNum)
{
    if (m_XAvatar)
        m_XAvatar->Material_SetHairColor(XUtility::ColorOf(colorNum));
}

void Figure::SetSaturation(std::int32_t saturation, std::int32_t part)
{
    if (m_XAvatar)
        m_XAvatar->Material_SetSaturation(saturation, part);
}

void Figure::SetFresnel(bool isOn, std::uint32_t fresnelColor, float fresnelPower, float fresnelWidth)
{
    if (m_XAvatar)
        m_XAvatar->Material_SetFresnel(isOn, XUtility::ColorOf(fresnelColor), fresnelPower, fresnelWidth);
}

void Figure::setEffectPrefab(const std::string& name)
{
    // Without a pivot the name is not stored either, so the same name can be set again with
    // success once there is an avatar.
    if (m_EffectPrefab == name || !pivot())
        return;
    m_EffectPrefab = name;
    m_EffectLoader = EngineExtension::TryAddComponent<PrefabLoader>(*pivot()->sceneObject());
    m_EffectLoader->setAssetName(name);
}

void Figure::ClearEffect()
{
    // Forgetting the name lets the same prefab be set again; otherwise setEffectPrefab would take
    // it for unchanged and return. The loader itself stays for the next effect.
    m_EffectPrefab.clear();
    if (!m_EffectLoader)
        return;
    m_EffectLoader->setAssetName({});
    m_EffectLoader->Clear();
}

void Figure::PinIfStatic(XAvatarPart& part)
{
    if (!part.transform())
        return;
    // Works in both directions: a part that is no longer static loses the pin it may have from an
    // earlier call.
    if (!part.isStaticUI)
        return DestroyNow(part.transform()->GetComponent<EntityAvatarPartStatic>());
    auto* pin = EngineExtension::TryAddComponent<EntityAvatarPartStatic>(*part.transform()->sceneObject());
    pin->frame = pivot()->parent(); // where the character stands; drags turn only the pivot
    pin->SetStatic(true);
}

void Figure::ClearFigure()
{
    if (m_XAvatar)
        m_XAvatar->Clear();
}

void Figure::ScalePart(std::int32_t partType, Vector3 scale)
{
    XAvatarPart* part = m_XAvatar ? m_XAvatar->GetPart(partType) : nullptr;
    if (!part || !part->transform() || !IsFinite(scale))
        return;
    // The factor is stored even when the transform is left alone below, as for a part that follows
    // a bone.
    part->setScaleFactor(scale);
    // The bone that places the character may have a scale, which is not meant to count.
    const Vector3 placed = pivot()->localScale();
    // Dividing by the pivot's scale cancels it: for a wanted scale of 2 under a pivot of 0.5 the
    // part gets 4, and 4 * 0.5 shows as 2. A zero on any axis of the pivot would divide by zero,
    // so the local scale is then left as it is.
    const bool followsBone = part->scaleConstraint() && part->GetParentBone();
    if (!followsBone && placed.x != 0 && placed.y != 0 && placed.z != 0)
        part->transform()->setLocalScale(scale / placed);
}

// Position and scale

void Figure::setUiSpeciallyBoneName(const std::string& name)
{
    // Only a changed name moves the pivot. setUiBoneName merely stores its name, and UpdatePivot
    // here does nothing while that one is empty, so the plain bone is best named first.
    if (std::exchange(m_UISpeciallyBoneName, name) != name)
        UpdatePivot();
}

void Figure::UpdatePivot()
{
    if (!m_UIBoneName.empty())
        PlacePivot(iscombination);
}

// Looks for the special bone, then the plain one, and copies its local pose to the pivot. With no
// body or neither bone, the pivot returns to the origin, unturned and at scale 1. For a bone
// scaled 1.2 the pivot gets 1.2, or 1 if unitScale is set.
void Figure::PlacePivot(bool unitScale)
{
    if (!pivot())
        return;
    const XAvatarPart* body = m_XAvatar->GetPart(0);
    const Transform* bone = body ? body->GetBone(m_UISpeciallyBoneName) : nullptr;
    if (body && !bone)
        bone = body->GetBone(m_UIBoneName);
    if (bone)
        pivot()->SetLocal(bone->localPosition(), bone->localRotation(),
                          unitScale ? c_one : bone->localScale());
    else
        pivot()->SetLocal(c_zero, c_identity, c_one);
}

// Call it after MakeAvatar: before that the pivot is null, and drags would have nothing to turn. A
// null object leaves the former drag target in place.
void Figure::SetDragTarget(Transform* ts)
{
    if (!ts)
        return;
    m_XTouchRotTarget = EngineExtension::TryAddComponent<XTouchRotTarget>(*ts->sceneObject());
    m_XTouchRotTarget->target = pivot();
}

// Animation

bool Figure::AddAnimators(XAvatarPart& part, bool withChildren)
{
    if (!part.transform() || !XAvatar::IsTagged(part.partType(), -1))
        return false;
    const SceneObject& model = *part.transform()->sceneObject();
    auto found = New<PartAnimators>();
    if (withChildren)
        found = PartAnimators::Of(model);
    else if (auto* own = model.GetComponent<AnimationController>())
        found->animators.emplace_back(own);
    // Returning here leaves whatever m_Animators already holds for this part type.
    if (found->animators.empty())
        return false;
    for (const Ref<AnimationController>& animator : found->animators)
    {
        animator->cullingMode = AnimationCulling::AlwaysAnimate;
        animator->setEnabled(true);
        animator->writeDefaults = true;
    }
    m_Animators.Set(part.partType(), found);
    return true;
}

void Figure::OnPartUninstall(XAvatarPart* part)
{
    // The leaving part's controllers go first, so that Stand no longer addresses them.
    m_Animators.Remove(part->partType());
    Stand();
}

void Figure::Stand()
{
    // Speaks to the controllers directly instead of through Tell, and leaves runTag() as it was.
    m_Animators.ForEach(1, [](AnimationController& animator) { animator.Set(PartControllers::c_move, 0); });
    RefreshRunSpeed();
}

void Figure::CatchUp(const XAvatarPart& part)
{
    // Belongs after AddAnimators for the same part, which is what puts its controllers into
    // m_Animators.
    m_Animators.CatchUp(m_XAvatar, part.partType());
}

// An order may be carried out later, when its part arrives and catches up. Callers therefore
// capture names and numbers by value; a reference to an argument would dangle by then.
template <class F>
void Figure::Tell(std::int32_t tag, Matter matter, std::int32_t detail, F order)
{
    m_Animators.Tell(m_XAvatar, tag, matter, detail, std::move(order));
}

void Figure::MakeQueues(Action<std::int32_t> onStep)
{
    const PartAnimators* body = m_Animators.GetPart(XAvatar::bodyType);
    if (!body)
        return;
    for (const Ref<AnimationController>& animator : body->animators)
    {
        if (!animator)
            continue;
        auto* queue = EngineExtension::TryAddComponent<XGUIAvatarAnimationQueue>(*animator->sceneObject());
        queue->animation = animator;
        // The exchange empties onStep, so of three controllers the first that is not null gets the
        // callback and the other two get an empty one. Each step is thus reported once.
        queue->queueAction = std::exchange(onStep, {});
    }
}

XGUIAvatarAnimationQueue* Figure::QueueFor(AnimationController& animator)
{
    return animator.GetComponent<XGUIAvatarAnimationQueue>();
}

// Parameters are taken by value because the routine outlives the call that starts it. Both
// references are checked again after each wait, as the avatar or the queue may be gone by then.
static Ref<Routine> PlayWhenSeen(Ref<RirUdero::XAvatar> avatar, Ref<XGUIAvatarAnimationQueue> queue,
                                 std::string str)
{
    while (avatar && avatar->entrance().isUnderWay())
        co_await NextFrame();
    if (queue)
        queue->PlayAnimation(str);
}

void Figure::PlayQueue(const std::string& str, std::int32_t tag)
{
    Tell(tag, Matter::Motion, 0,
         [this, str](AnimationController& animator)
         {
             // The avatar runs the routine, so it must be active and enabled. If it is not, or the
             // controller has no queue because MakeQueues has not run, the text is dropped for
             // that controller.
             const bool isSeen = m_XAvatar && m_XAvatar->isActiveAndEnabled();
             if (XGUIAvatarAnimationQueue* queue = isSeen ? QueueFor(animator) : nullptr)
                 m_XAvatar->StartRoutine(PlayWhenSeen(m_XAvatar, queue, str));
         });
}

void Figure::setRunAnimationSpeed(float speed)
{
    // The finite test comes first, so NaN or infinity never replaces the stored speed.
    if (std::isfinite(speed) && std::exchange(m_RunAnimationSpeed, speed) != speed)
        RefreshRunSpeed();
}

void Figure::Anim_PlayRun(std::int32_t tag)
{
    // Set before the order, because SetValue ends by sending the run speed to the parts that
    // runTag() names.
    runTag() = tag;
    Anim_SetInteger(PartControllers::c_move, 1, tag);
}

void Figure::Anim_PlayRunAdd(std::int32_t tag)
{
    runTag() = tag;
    Anim_SetInteger(PartControllers::c_move, 2, tag);
}

void Figure::Anim_StandRunBlendIndex(float stand, float run)
{
    m_StandBlendTreeIdx = stand;
    m_RunBlendTreeIdx = run;
    Anim_PlayStand(1);
}

void Figure::Anim_SetTrigger(std::int32_t id, std::int32_t tag)
{
    Tell(tag, Matter::Motion, 0, [id](AnimationController& animator) { animator.Set(id, 1); });
    RefreshRunSpeed();
}

// The common path for bool, integer and float values. A double holds each of them exactly, with
// true as 1 and false as 0.
void Figure::SetValue(std::int32_t id, double value, std::int32_t tag)
{
    m_Animators.SetValue(m_XAvatar, tag, id, value, m_RunAnimationSpeed);
    RefreshRunSpeed();
}

void Figure::Anim_SetBool(std::int32_t id, bool value, std::int32_t tag)
{
    Anim_SetInteger(id, value, tag);
}

void Figure::Anim_SetFloat(std::int32_t id, float value, std::int32_t tag)
{
    SetValue(id, value, tag);
}

void Figure::Anim_SetInteger(std::int32_t id, std::int32_t value, std::int32_t tag)
{
    SetValue(id, value, tag);
}

void Figure::Anim_SetTriggerInteger(std::int32_t trigger, std::int32_t integer, std::int32_t integerValue,
                                    std::int32_t tag)
{
    Anim_SetTrigger(trigger, tag);
    Anim_SetInteger(integer, integerValue, tag);
}

// Despite its name, `integer` is the id of the parameter that takes floatValue. The trigger is
// sent before the value.
void Figure::Anim_SetTriggerFloat(std::int32_t trigger, std::int32_t integer, float floatValue,
                                  std::int32_t tag)
{
    Anim_SetTrigger(trigger, tag);
    Anim_SetFloat(integer, floatValue, tag);
}

void Figure::Anim_SetSpeed(float speed, std::int32_t tag)
{
    m_Animators.SetSpeed(m_XAvatar, tag, speed);
}

void Figure::Anim_SetUpdateMode(AnimationClock mode, std::int32_t tag)
{
    Tell(tag, Matter::Clock, 0, [mode](AnimationController& animator) { animator.updateMode = mode; });
}

void Figure::Anim_PlayAnim(const std::string& name, std::int32_t tag)
{
    if (!name.empty())
        Tell(tag, Matter::Motion, 0, [name](AnimationController& animator) { animator.Play(name); });
}

void Figure::Anim_SetAnimationController(const std::string& assetName, std::int32_t partType)
{
    // Reaches only a part that the avatar already has; for others the name is dropped, so
    // SetAvatarInfo has to come first.
    if (XAvatarPart* part = m_XAvatar ? m_XAvatar->GetPart(partType) : nullptr)
        part->setAnimationAssetName(assetName);
}

void Figure::Anim_SetAnimationControllerEx(const std::string& exName, std::int32_t partType)
{
    if (XAvatarPart* part = m_XAvatar ? m_XAvatar->GetPart(partType) : nullptr)
        part->setAnimationExName(exName);
}

// An empty result can also mean that there is no avatar or no such part.
std::string Figure::Anim_GetAnimationController(std::int32_t partType) const
{
    const XAvatarPart* part = m_XAvatar ? m_XAvatar->GetPart(partType) : nullptr;
    return part ? part->animationAssetName() : std::string();
}

// The bool has no influence on the result.
AnimationController* Figure::Anim_GetAnimator(std::int32_t partType, bool) const
{
    return m_Animators.Get(partType, 0);
}
