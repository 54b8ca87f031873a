#include "client/avatar/parts/XAvatarBodyPart.h"

#include "client/assets/AssetWanted.h"
#include "client/core/EngineExtension.h"
#include "engine/io/Text.h"
#include "engine/objects/Register.h"

using namespace RirUdero;

using Skin = XAvatarPart::BodyPartSkinType;

template <Skin skin>
static const std::string& NameOf(const XAvatarBodyPart& part)
{
    return part.SkinName(skin);
}

template <Skin skin>
static void SetName(XAvatarBodyPart& part, const std::string& name)
{
    part.SetSkinName(skin, name);
}

REGISTER(XAvatarBodyPart::PartInfo, Counted)
{
    c.Field<&XAvatarBodyPart::PartInfo::m_AssetName>("m_AssetName", Marks::ReadWrite);
    c.Field<&XAvatarBodyPart::PartInfo::curAssetName>("curAssetName", Marks::Read);
    c.Field<&XAvatarBodyPart::PartInfo::rawObject>("rawObject", Marks::Read);
    c.Field<&XAvatarBodyPart::PartInfo::renderName>("renderName", Marks::ReadWrite);
    c.Field<&XAvatarBodyPart::PartInfo::stype>("stype", Marks::Read);
}

REGISTER(XAvatarBodyPart::BodyBoneEffectInfo, Counted)
{
    using Info = XAvatarBodyPart::BodyBoneEffectInfo;
    c.Property<&Info::boneEffAssetName, &Info::setBoneEffAssetName>("boneEffAssetName");
    c.Property<&Info::boneEffectActive, &Info::setBoneEffectActive>("boneEffectActive");
    c.Field<&Info::stype>("stype", Marks::Read);
}

REGISTER(XAvatarBodyPart, XAvatarPart)
{
    c.Constructor<XAvatar*, std::int32_t>();
    c.Field<&XAvatarBodyPart::skinPartInofs>("skinPartInofs", Marks::Read);
    c.Field<&XAvatarBodyPart::renderName>("renderName", Marks::ReadWrite);
    c.Field<&XAvatarBodyPart::bodyBoneEffects>("bodyBoneEffects", Marks::ReadWrite);
    c.Field<&XAvatarBodyPart::isGuiPart>("isGuiPart", Marks::ReadWrite);
    c.Property<&NameOf<Skin::Body>, &SetName<Skin::Body>>("bodyAssetName");
    c.Property<&NameOf<Skin::Hair>, &SetName<Skin::Hair>>("hairAssetName");
    c.Property<&NameOf<Skin::Face>, &SetName<Skin::Face>>("faceAssetName");
    c.Property<&NameOf<Skin::Hand>, &SetName<Skin::Hand>>("handAssetName");
    c.Property<&NameOf<Skin::Leg>, &SetName<Skin::Leg>>("legAssetName");
    c.Property<&NameOf<Skin::Armor>, &SetName<Skin::Armor>>("armorAssetName");
}

XAvatarBodyPart::XAvatarBodyPart(XAvatar* xavatar, std::int32_t partType)
    : XAvatarPart(xavatar, partType)
    , renderName{"skin_body", "skin_hair", "skin_face", "skin_hand", "skin_leg", "skin_armor"}
{
    for (std::size_t i = 0; i < c_skins; ++i)
    {
        const auto stype = static_cast<Skin>(i);
        auto skin = New<PartInfo>();
        skin->stype = stype;
        skin->renderName = renderName[i];
        skinPartInofs.Add(stype, skin);
        auto effect = New<BodyBoneEffectInfo>();
        effect->bodyPart = this;
        effect->stype = stype;
        bodyBoneEffects.emplace(stype, effect);
    }
}

void XAvatarBodyPart::BodyBoneEffectInfo::setBoneEffAssetName(const std::string& name)
{
    if (wanted == name)
        return;
    wanted = name;
    if (bodyPart && name.empty())
        bodyPart->ClearModelEffect(static_cast<std::int32_t>(stype));
    else if (bodyPart)
        bodyPart->SetDirty();
}

void XAvatarBodyPart::BodyBoneEffectInfo::setBoneEffectActive(bool value)
{
    if (std::exchange(active, value) == value || !bodyPart)
        return;
    if (active)
        return bodyPart->SetDirty();
    wanted.clear();
    bodyPart->ClearModelEffect(static_cast<std::int32_t>(stype));
}

void XAvatarBodyPart::SetSkinName(Skin stype, const std::string& name)
{
    PartInfo& skin = SkinAt(stype);
    if (skin.m_AssetName == name)
        return;
    skin.m_AssetName = name;
    AssetManagement::FindsAsset(name); // logs a missing one
    const bool isModelComing = transform() && !assetName().empty() && assetName() != curAssetName();
    if (!name.empty())
        SetDirty();
    else if (!isModelComing) // else it goes with the old model
        ClearSkinByType(stype);
}

void XAvatarBodyPart::ClearUnwantedSkins()
{
    for (const Skin stype : skinPartInofs.mList)
        if (const PartInfo& skin = SkinAt(stype); skin.m_AssetName.empty() && !skin.curAssetName.empty())
            ClearSkinByType(stype);
}

bool XAvatarBodyPart::IsLoadComplete() const
{
    for (const Skin stype : skinPartInofs.mList)
        if (const PartInfo& skin = SkinAt(stype);
            !skin.m_AssetName.empty() && skin.m_AssetName != skin.curAssetName)
            return false;
    return XAvatarPart::IsLoadComplete();
}

XAvatarPart::BoneEffect* XAvatarBodyPart::EffectAt(std::int32_t slot)
{
    if (slot == c_ownEffect)
        return XAvatarPart::EffectAt(slot);
    const auto at = bodyBoneEffects.find(static_cast<Skin>(slot));
    return at == bodyBoneEffects.end() ? nullptr : at->second.get();
}

void XAvatarBodyPart::ClearModelEffect(std::int32_t partType)
{
    RemoveModelEffect(partType);
    if (partType == c_ownEffect)
        for (const Skin stype : skinPartInofs.mList)
            RemoveModelEffect(static_cast<std::int32_t>(stype));
}

void XAvatarBodyPart::ClearModel()
{
    Material_ModelFadeIn("skin_body", true, true);
    ClearUnwantedSkins();
    XAvatarPart::ClearModel();
}

void XAvatarBodyPart::Clear()
{
    XAvatarPart::Clear();
    m_SkinVisible = false;
    for (const Skin stype : skinPartInofs.mList)
    {
        SkinAt(stype).m_AssetName.clear();
        ClearSkinByType(stype);
        if (BoneEffect* effect = EffectAt(static_cast<std::int32_t>(stype)))
            effect->active = true;
    }
}

void XAvatarBodyPart::ClearSkinByType(Skin stype)
{
    const auto slot = static_cast<std::size_t>(stype);
    if (slot >= c_skins)
        return;
    PartInfo& skin = SkinAt(stype);
    if (Transform* shown = transform() ? transform()->Find(skin.renderName) : nullptr)
        shown->sceneObject()->SetActive(false);
    if (skin.rawObject)
    {
        ClearBlock(stype, true);
        skin.rawObject = nullptr;
    }
    skin.curAssetName.clear();
    skin.isOwn = false;
    skin.skeleton = nullptr;
    RemoveModelEffect(static_cast<std::int32_t>(stype));
    m_Renderers[slot] = nullptr;
}

void XAvatarBodyPart::OnSkeletonComplete()
{
    for (const Skin stype : skinPartInofs.mList)
    {
        PartInfo& skin = SkinAt(stype);
        const Transform* shown = transform()->Find(skin.renderName);
        auto* shape = shown ? shown->GetComponent<SkinnedMeshRenderer>() : nullptr;
        skin.isOwn = skin.m_AssetName.empty() && shape && shape->sharedMesh();
        if (skin.isOwn)
            m_Renderers.at(static_cast<std::size_t>(stype)) = shape;
    }
    SkinVisible(false);
    XAvatarPart::OnSkeletonComplete();
}

void XAvatarBodyPart::OnVisible()
{
    ShowSkins();
    XAvatarPart::OnVisible();
}

void XAvatarBodyPart::ShowSkins()
{
    if (!SkinName(Skin::Body).empty())
        SkinVisible(m_SkinVisible && visible);
}

void XAvatarBodyPart::SkinVisible(bool value)
{
    if (!transform())
        return;
    for (const Skin stype : skinPartInofs.mList)
        if (const PartInfo& skin = SkinAt(stype); !skin.isOwn)
            if (Transform* shown = transform()->Find(skin.renderName))
                shown->sceneObject()->SetActive(value && skin.rawObject);
}

void XAvatarBodyPart::SkinEffectVisible(bool value)
{
    for (const auto& [stype, effect] : bodyBoneEffects)
        if (effect && effect->component)
            effect->component->setVisible(value);
}

void XAvatarBodyPart::UpdateEffectConstraint(std::int32_t partType)
{
    XAvatarPart::UpdateEffectConstraint(partType);
    const EnumValue* slot = ClassOf<Skin>().FindValue(static_cast<std::int64_t>(partType));
    BoneEffect* effect = partType == c_ownEffect ? nullptr : EffectAt(partType);
    if (slot && effect)
        AttachModelEffect(*effect, false, Format("身体部件：{0}", slot->name));
}

void XAvatarBodyPart::SetEffectQuality(XAvatar::EffectQuality quality)
{
    XAvatarPart::SetEffectQuality(quality);
    for (const auto& [stype, effect] : bodyBoneEffects)
        if (effect && effect->component)
            effect->component->setQuality(quality);
}
