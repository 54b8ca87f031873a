#include "client/avatar/parts/XAvatarPart.h"

#include "client/assets/AssetWanted.h"
#include "client/assets/GopManager.h"
#include "client/assets/ObjectLoad.h"
#include "client/avatar/parts/EntityRenderReplace.h"
#include "client/avatar/parts/XAvatarAnimationExSplit.h"
#include "client/core/EngineExtension.h"
#include "engine/animation/AnimationController.h"
#include "engine/objects/Register.h"

using namespace RirUdero;

using Skin = XAvatarPart::BodyPartSkinType;

template <Skin skin>
static SkinnedMeshRenderer* RendererOf(XAvatarPart& part)
{
    return part.partTypeToSkinnedMeshRenderer(skin);
}

template <Skin skin>
static void AddMaterials(XAvatarPart& part, InOut<XAvatarPart::Materials> list)
{
    part.GetMaterials(skin, list);
}

REGISTER_ENUM(XAvatarPart::BodyPartSkinType)
{
    c.Value("Body", Skin::Body);
    c.Value("Hair", Skin::Hair);
    c.Value("Face", Skin::Face);
    c.Value("Hand", Skin::Hand);
    c.Value("Leg", Skin::Leg);
    c.Value("Armor", Skin::Armor);
    c.Value("End", Skin::End);
}

// How it is drawn is registered in looks/.
REGISTER(XAvatarPart, Counted)
{
    c.Constructor<XAvatar*, std::int32_t>();
    c.Operation<&XAvatarPart::LoadAsset>("LoadAsset");
    c.Operation<&XAvatarPart::IsLoadComplete>("IsLoadComplete");
    c.Operation<&XAvatarPart::ClearModel>("ClearModel");
    c.Operation<&XAvatarPart::ClearModelEffect>("ClearModelEffect");
    c.Operation<&XAvatarPart::ClearAnimation>("ClearAnimation");
    c.Operation<&XAvatarPart::Clear>("Clear");
    c.Operation<&XAvatarPart::SetDirty>("SetDirty");
    c.Operation<&XAvatarPart::SetVisible>("SetVisible");
    c.Operation<&XAvatarPart::SetMaterial>("SetMaterial");
    c.Operation<&XAvatarPart::GetBone>("GetBone");
    c.Operation<&XAvatarPart::UpdateParentConstraint>("UpdateParentConstraint");
    c.Operation<&XAvatarPart::UpdateScale>("UpdateScale");
    c.Operation<&XAvatarPart::UpdateEffectConstraint>("UpdateEffectConstraint");
    c.Operation<&XAvatarPart::partTypeToSkinnedMeshRenderer>("partTypeToSkinnedMeshRenderer");
    c.Operation<&AddMaterials<Skin::Body>>("GetBodyMaterials");
    c.Operation<&AddMaterials<Skin::Hair>>("GetHairMaterials");
    c.Operation<&AddMaterials<Skin::Face>>("GetFaceMaterials");
    c.Operation<&AddMaterials<Skin::Hand>>("GetHandMaterials");
    c.Operation<&AddMaterials<Skin::Leg>>("GetLegMaterials");
    c.Operation<&AddMaterials<Skin::Armor>>("GetArmorMaterials");
    c.Operation<&XAvatarPart::Anim_SetFloat>("Anim_SetFloat");
    c.Operation<&XAvatarPart::Anim_SetTrigger>("Anim_SetTrigger");
    c.Operation<&XAvatarPart::Anim_SetInteger>("Anim_SetInteger");
    c.Operation<&XAvatarPart::InitReplaceRenderName>("InitReplaceRenderName");
    c.Operation<&XAvatarPart::SetReplaceRenderActive>("SetReplaceRenderActive");

    c.Property<&XAvatarPart::xavatar>("xavatar");
    c.Property<&XAvatarPart::partType>("partType");
    c.Property<&XAvatarPart::transform>("transform");
    c.Property<&XAvatarPart::allBone>("allBone");
    c.Property<&XAvatarPart::curAssetName>("curAssetName");
    c.Property<&XAvatarPart::curBoneEffAssetName>("curBoneEffAssetName");
    c.Property<&XAvatarPart::boneEffecTransform>("boneEffecTransform");
    c.Property<&XAvatarPart::boneEffectComponent>("boneEffectComponent");
    c.Property<&XAvatarPart::curAnimationAssetName>("curAnimationAssetName");
    c.Property<&XAvatarPart::aoc>("aoc");
    c.Property<&XAvatarPart::parentConstraint>("parentConstraint");
    c.Property<&XAvatarPart::scaleConstraint>("scaleConstraint");
    c.Property<&XAvatarPart::skinnedMeshRenderer>("skinnedMeshRenderer");
    c.Property<&RendererOf<Skin::Body>>("bodySkinnedMeshRenderer");
    c.Property<&RendererOf<Skin::Hair>>("hairSkinnedMeshRenderer");
    c.Property<&RendererOf<Skin::Face>>("faceSkinnedMeshRenderer");
    c.Property<&RendererOf<Skin::Hand>>("handSkinnedMeshRenderer");
    c.Property<&RendererOf<Skin::Leg>>("legSkinnedMeshRenderer");
    c.Property<&RendererOf<Skin::Armor>>("armorSkinnedMeshRenderer");

    c.Property<&XAvatarPart::assetName, &XAvatarPart::setAssetName>("assetName");
    c.Property<&XAvatarPart::boneEffAssetName, &XAvatarPart::setBoneEffAssetName>("boneEffAssetName");
    c.Property<&XAvatarPart::animationAssetName, &XAvatarPart::setAnimationAssetName>("animationAssetName");
    c.Property<&XAvatarPart::animationExName, &XAvatarPart::setAnimationExName>("animationExName");
    c.Property<&XAvatarPart::boneEffectActive, &XAvatarPart::setBoneEffectActive>("boneEffectActive");
    c.Property<&XAvatarPart::parentPartType, &XAvatarPart::setParentPartType>("parentPartType");
    c.Property<&XAvatarPart::parentBoneName, &XAvatarPart::setParentBoneName>("parentBoneName");
    c.Property<&XAvatarPart::scaleFactor, &XAvatarPart::setScaleFactor>("scaleFactor");
    c.Property<&XAvatarPart::isNeedShadow, &XAvatarPart::setIsNeedShadow>("isNeedShadow");
    c.Field<&XAvatarPart::isStaticUI>("isStaticUI", Marks::ReadWrite);
    c.Field<&XAvatarPart::visible>("visible", Marks::ReadWrite);
    c.Field<&XAvatarPart::isUsePartSkin>("isUsePartSkin", Marks::ReadWrite);
    // Written without what their properties do besides.
    c.Field<&XAvatarPart::m_ParentPartType>("m_ParentPartType", Marks::ReadWrite);
    c.Field<&XAvatarPart::m_ScaleFactor>("m_ScaleFactor", Marks::ReadWrite);
    c.Field<&XAvatarPart::m_ParentBoneName>("m_ParentBoneName", Marks::ReadWrite);
    c.Field<&XAvatarPart::m_isNeedShadow>("m_isNeedShadow", Marks::ReadWrite);
}

XAvatarPart::XAvatarPart(XAvatar* xavatar, std::int32_t partType) : m_Avatar(xavatar), m_PartType(partType) {}

XAvatarPart::~XAvatarPart() = default;

const std::string& XAvatarPart::avatarName() const
{
    static const std::string c_none;
    return m_Avatar ? m_Avatar->name() : c_none;
}

// Requested assets. A missing one is logged here, with the script's line.

void XAvatarPart::SetDirty()
{
    if (m_Avatar)
        m_Avatar->SetPartDirty(m_PartType);
}

void XAvatarPart::setAssetName(const std::string& name)
{
    if (m_AssetName == name)
        return ExpectNextModel(); // it may be on its way out
    m_AssetName = name;
    m_IsReported = false;
    ExpectNextModel();
    AssetManagement::FindsAsset(m_AssetName);
    if (!m_AssetName.empty())
        return SetDirty();
    ++m_TakenOff;
    ClearModel();
}

void XAvatarPart::setAnimationAssetName(const std::string& name)
{
    if (m_AnimationAssetName == name)
        return;
    m_AnimationAssetName = name;
    AssetManagement::FindsAsset(name);
    if (m_AnimationAssetName.empty())
        ClearAnimation();
    else
        SetDirty();
}

void XAvatarPart::setAnimationExName(const std::string& name)
{
    if (m_AnimationExName == name) // none yet differs from the empty one, which asks for the plain clips
        return;
    m_AnimationExName = name;
    constexpr std::string_view c_pose = "tpose(Clone)";
    std::string controller = m_Transform ? m_Transform->name() : std::string();
    const std::size_t at = controller.find(c_pose);
    if (at == std::string::npos)
        return;
    controller.replace(at, c_pose.size(),
                       name.empty() ? "oc.overrideController" : "oc_" + name + ".overrideController");
    m_AnimationAssetName = controller;
    SetDirty();
}

void XAvatarPart::setBoneEffAssetName(const std::string& name)
{
    if (m_BoneEffect.wanted == name)
        return;
    m_BoneEffect.wanted = name;
    if (name.empty())
        ClearModelEffect(c_ownEffect);
    else
        SetDirty();
}

void XAvatarPart::setBoneEffectActive(bool active)
{
    if (std::exchange(m_BoneEffect.active, active) == active)
        return;
    if (active)
        return SetDirty();
    m_BoneEffect.wanted.clear();
    RemoveModelEffect(c_ownEffect);
}

bool XAvatarPart::IsLoadComplete() const
{
    const auto isThere = [](const std::string& wanted, const std::string& current)
    { return wanted.empty() || wanted == current; };
    return isThere(m_AssetName, m_CurAssetName) && isThere(m_BoneEffect.wanted, m_BoneEffect.current) &&
           isThere(m_AnimationAssetName, m_CurAnimationAssetName);
}

// Visibility of the models

SkinnedMeshRenderer* XAvatarPart::skinnedMeshRenderer()
{
    Ref<SkinnedMeshRenderer>& main = m_Renderers[0];
    if (!m_Transform || (main && main->enabled() && !(m_rpCom && m_rpCom->IsReplaced(*main->transform()))))
        return main;
    auto* shown = m_Transform->sceneObject()->GetComponentInChildren<SkinnedMeshRenderer>();
    if (!shown) // the model itself is hidden just then
        m_Transform->sceneObject()->ForEachInChildren<SkinnedMeshRenderer>(
            true,
            [&](SkinnedMeshRenderer& renderer)
            {
                if (!shown && renderer.enabled() && !(m_rpCom && m_rpCom->IsReplaced(*renderer.transform())))
                    shown = &renderer;
            });
    if (shown)
        main = shown;
    return main;
}

SkinnedMeshRenderer* XAvatarPart::partTypeToSkinnedMeshRenderer(Skin slot) const
{
    const auto at = static_cast<std::size_t>(slot);
    return at < c_skins ? m_Renderers[at].get() : nullptr;
}

SkinnedMeshRenderer* XAvatarPart::RendererAt(Skin slot)
{
    return slot == Skin::Body ? skinnedMeshRenderer() : partTypeToSkinnedMeshRenderer(slot);
}

void XAvatarPart::GetMaterials(Skin slot, Materials& list)
{
    SkinnedMeshRenderer* renderer = RendererAt(slot);
    if (!renderer)
        return;
    const Materials& own = MaterialsOf(*renderer);
    list.insert(list.end(), own.begin(), own.end());
}

void XAvatarPart::SetVisible(bool value)
{
    if (value)
        StopLeaving();
    visible = value;
    isHiddenForQuality = isHiddenForQuality && !value;
    OnVisible();
}

void XAvatarPart::OnVisible()
{
    ShowObject(m_Transform, visible);
    ShowObject(m_BoneEffect.transform, visible);
}

void XAvatarPart::FollowCamera() const
{
    for (const Transform* root : {m_Transform.get(), m_BoneEffect.transform.get()})
        if (root && m_Avatar && m_Avatar->isTooNear())
            ActiveOverride::Set(*root->sceneObject(), *m_Avatar, false);
        else if (root && m_Avatar)
            ActiveOverride::Release(*root->sceneObject(), *m_Avatar);
}

void XAvatarPart::ShowObject(Transform* root, bool shown)
{
    if (root && m_Avatar && shown)
        m_Avatar->entrance().Admit(*root->sceneObject());
    EngineExtension::SetActive(root, shown);
}

AnimationController* XAvatarPart::animator() const
{
    return m_Transform ? m_Transform->GetComponent<AnimationController>() : nullptr;
}

void XAvatarPart::Anim_SetFloat(std::int32_t id, float value)
{
    if (AnimationController* own = animator())
        own->Set(id, value);
}

void XAvatarPart::Anim_SetTrigger(std::int32_t id)
{
    if (AnimationController* own = animator())
        own->Set(id, 1);
}

void XAvatarPart::Anim_SetInteger(std::int32_t id, std::int32_t value)
{
    if (AnimationController* own = animator())
        own->Set(id, value);
}

void XAvatarPart::InitReplaceRenderName(const std::string& src, const std::string& target)
{
    m_rpCom = EntityRenderReplace::Get(m_Transform);
    if (m_rpCom)
        m_rpCom->InitRenderName(src, target);
}

void XAvatarPart::SetReplaceRenderActive(std::int32_t index)
{
    if (!m_rpCom)
        return;
    m_rpCom->SetRenderActive(index);
    if (index != 0 && m_Avatar && skinnedMeshRenderer())
        m_Avatar->Quality_OnPartShadowQuality(this, false);
}

// Attachment to a bone

Transform* XAvatarPart::GetParentBone() const
{
    const XAvatarPart* parent =
        m_ParentPartType == -1 || !m_Avatar ? nullptr : m_Avatar->GetPart(m_ParentPartType);
    return parent && !m_ParentBoneName.empty() ? parent->GetBone(m_ParentBoneName) : nullptr;
}

void XAvatarPart::UpdateParentConstraint()
{
    if (!m_Transform)
        return;
    Transform* bone = GetParentBone();
    UpdateScale(bone);
    m_ParentConstraint = EngineExtension::TryAddComponent<ParentConstraint>(*m_Transform->sceneObject());
    m_ParentConstraint->SetTarget(bone);
    if (!bone)
        m_Transform->SetLocal(c_zero, c_identity, m_Transform->localScale());
}

void XAvatarPart::UpdateScale(Transform* parentBone)
{
    if (!m_Transform)
        return;
    // Weapons take on the size of the hand.
    if (m_PartType == 4 || m_PartType == 5)
    {
        m_ScaleConstraint = EngineExtension::TryAddComponent<ScaleConstraint>(*m_Transform->sceneObject());
        m_ScaleConstraint->scaleOffset = m_ScaleFactor;
        m_ScaleConstraint->SetTarget(parentBone);
        if (parentBone)
            return;
    }
    m_Transform->setLocalScale(m_ScaleFactor);
}

void XAvatarPart::setScaleFactor(Vector3 scale)
{
    if (!IsFinite(scale) || NearlyEqual(scale, m_ScaleFactor))
        return;
    m_ScaleFactor = scale;
    UpdateScale(GetParentBone());
}

void XAvatarPart::UpdateChildren()
{
    if (!m_Avatar || m_PartType == -1)
        return;
    const XAvatar::Parts& parts = m_Avatar->avatarParts();
    for (std::size_t i = 0; i < parts.size(); ++i)
        if (const Ref<XAvatarPart> part = parts.GetValue(static_cast<int>(i));
            part->m_ParentPartType == m_PartType)
            part->UpdateParentConstraint();
}

// Clearing the part

void XAvatarPart::ClearAnimation()
{
    m_CurAnimationAssetName.clear();
    m_Aoc = nullptr;
    m_Slots = nullptr;
}

void XAvatarPart::ClearModelEffect(std::int32_t)
{
    RemoveModelEffect(c_ownEffect);
}

void XAvatarPart::ClearModel()
{
    // Whoever hears that it goes may ask for it again.
    if (!m_Transform || std::exchange(m_IsClearing, true))
        return;
    ClearModelEffect(-1);
    ClearAnimation();
    m_AllBone.clear();
    UpdateChildren();
    m_ParentConstraint = nullptr;
    m_ScaleConstraint = nullptr;
    if (m_Avatar)
        m_Avatar->OnPartUninstall(this);
    m_rpCom = nullptr;
    Material_OnClear();
    m_Renderers = {};
    m_BoneEffect.wanted.clear();
    m_IsReported = false;
    ShowObject(m_Transform, false);
    if (const Ref<Transform> model = std::exchange(m_Transform, nullptr))
        AssetManagement::ObjectLoad::GiveBack(model->sceneObject(), GopManager::Avatar,
                                              std::exchange(m_CurAssetName, {}));
    m_CurAssetName.clear();
    m_IsClearing = false;
}

void XAvatarPart::Clear()
{
    visible = true;
    isHiddenForQuality = false;
    m_ScaleFactor = c_one;
    m_BoneEffect.active = m_isNeedShadow = true;
    ++m_TakenOff;
    m_AssetName.clear();
    ClearModel();
    ClearAnimation();
    m_AnimationExName.reset();
    for (std::string* name : {&m_AssetName, &m_CurAssetName, &m_AnimationAssetName, &m_BoneEffect.wanted,
                              &m_BoneEffect.current, &m_ParentBoneName})
        name->clear();
    m_ParentPartType = -1;
    if (XAvatarAnimationExSplit* split = std::exchange(m_AvatarAnimationExSplit, nullptr))
        split->Clear();
    Material_OnClear();
    if (m_Avatar && XAvatar::s_placeholderEnds)
        XAvatar::s_placeholderEnds(m_Avatar->instanceId());
}
