/*
 * Carries the avatar's quality levels for skins, adornments, materials, fur, hair, effects and
 * shadows over to its parts, as asset names, shaders, keywords, detail groups and shadow casters.
 * A setter stores its level and calls a handler, and several handlers take a null part as a call
 * to go through the parts with ForParts. Quality_OnPartComplete brings a part that has just
 * arrived to the present levels, and Quality_OnPartUninstall takes its shadow casters away. Asset
 * names go through FindVariant, which falls back to the given name when the wanted variant does
 * not exist.
 */
#include "client/assets/AssetUtility.h"
#include "client/assets/XShader.h"
#include "client/avatar/parts/XAvatarBodyPart.h"
#include "client/avatar/shadows/XProjShadow.h"
#include "client/core/EngineExtension.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/rendering/renderers/DetailGroup.h"

using namespace RirUdero;
using AssetManagement::AssetUtility;

REGISTER_ENUM(XAvatar::SkinQuality)
{
    c.Value("Normal", XAvatar::SkinQuality::Normal);
    c.Value("Low", XAvatar::SkinQuality::Low);
    c.Value("High", XAvatar::SkinQuality::High);
}

REGISTER_ENUM(XAvatar::MaterialQuality)
{
    c.Value("Low", XAvatar::MaterialQuality::Low);
    c.Value("Normal", XAvatar::MaterialQuality::Normal);
}

REGISTER_ENUM(XAvatar::DecorateQuality)
{
    c.Value("Invalid", XAvatar::DecorateQuality::Invalid);
    c.Value("Low", XAvatar::DecorateQuality::Low);
    c.Value("Normal", XAvatar::DecorateQuality::Normal);
}

REGISTER_ENUM(XAvatar::EffectQuality)
{
    c.Value("None", XAvatar::EffectQuality::None);
    c.Value("Low", XAvatar::EffectQuality::Low);
    c.Value("Mid", XAvatar::EffectQuality::Mid);
    c.Value("High", XAvatar::EffectQuality::High);
}

REGISTER_ENUM(XAvatar::ShadowQuality)
{
    c.Value("None", XAvatar::ShadowQuality::None);
    c.Value("Low", XAvatar::ShadowQuality::Low);
    c.Value("Mid", XAvatar::ShadowQuality::Mid);
    c.Value("High", XAvatar::ShadowQuality::High);
}

REGISTER(XAvatar::DecorateQualityInfo)
{
    c.Field<&XAvatar::DecorateQualityInfo::partType>("partType");
    c.Field<&XAvatar::DecorateQualityInfo::canHide>("canHide");
    c.Field<&XAvatar::DecorateQualityInfo::cullingGroupIndex>("cullingGroupIndex");
}

EXTEND(XAvatar)
{
    using Quality = XAvatar::DecorateQuality;
    c.Field<&XAvatar::skinDecorateQualitys>("skinDecorateQualitys", Marks::ReadWrite);
    c.Field<&XAvatar::useLightCameraDir>("useLightCameraDir", Marks::ReadWrite);
    c.Field<&XAvatar::FurShaderName>("FurShaderName", Marks::ReadWrite);
    c.Field<&XAvatar::FurShaderName_Low>("FurShaderName_Low", Marks::ReadWrite);
    c.Field<&XAvatar::HairName>("HairName", Marks::ReadWrite);
    c.Field<&XAvatar::HairName_Low>("HairName_Low", Marks::ReadWrite);
    c.Property<&XAvatar::skinQuality, &XAvatar::setSkinQuality>("skinQuality");
    c.Property<&XAvatar::mountMaterialQuality, &XAvatar::setMountMaterialQuality>("mountMaterialQuality");
    c.Property<&XAvatar::materialQuality, &XAvatar::setMaterialQuality>("materialQuality");
    c.Property<&XAvatar::lodGroupFactor, &XAvatar::setLodGroupFactor>("lodGroupFactor");
    c.Property<&XAvatar::furMaterialQuality, &XAvatar::setFurMaterialQuality>("furMaterialQuality");
    c.Property<&XAvatar::hairMaterialQuality, &XAvatar::setHairMaterialQuality>("hairMaterialQuality");
    c.Property<&XAvatar::effectQuality, &XAvatar::setEffectQuality>("effectQuality");
    c.Property<&XAvatar::shadowQuality, &XAvatar::setShadowQuality>("shadowQuality");
    c.Operation<&XAvatar::GetSkinDecorateQuality>("GetSkinDecorateQuality");
    c.Operation<&XAvatar::SetSkinDecorateQuality>("SetSkinDecorateQuality");
    c.Operation<&XAvatar::Quality_GetAssetName>("Quality_GetAssetName");
    c.Operation<Overload<const std::string&, std::string&, Quality>(&XAvatar::Quality_GetDecorateAssetName)>(
        "Quality_GetDecorateAssetName");
    c.Operation<Overload<const std::string&, std::int32_t, std::string&>(
        &XAvatar::Quality_GetDecorateAssetName)>("Quality_GetDecorateAssetName");
    c.Operation<&XAvatar::Quality_GetDecorateQuality>("Quality_GetDecorateQuality");
    c.Operation<&XAvatar::Quality_IsDecorate>("Quality_IsDecorate");
    c.Operation<&XAvatar::Quality_IsDecorateQualityHighThenSkin>("Quality_IsDecorateQualityHighThenSkin");
    c.Operation<&XAvatar::Quality_OnDecorateQualityChange>("Quality_OnDecorateQualityChange");
    c.Operation<&XAvatar::Quality_OnPartShadowQuality>("Quality_OnPartShadowQuality");
    c.Operation<&XAvatar::Quality_OnSkinQualityChange>("Quality_OnSkinQualityChange");
    c.Operation<&XAvatar::Quality_OnMountQualityChange>("Quality_OnMountQualityChange");
    c.Operation<&XAvatar::Quality_OnFurMaterialQualityChange>("Quality_OnFurMaterialQualityChange");
    c.Operation<&XAvatar::Quality_OnHairMaterialQualityChange>("Quality_OnHairMaterialQualityChange");
    c.Operation<&XAvatar::Quality_OnEffectQualityChange>("Quality_OnEffectQualityChange");
    c.Operation<&XAvatar::Quality_SetFurQuality>("Quality_SetFurQuality");
    c.Operation<&XAvatar::Material_SetFurQuality>("Material_SetFurQuality");
    c.Operation<&XAvatar::Material_SetUseFur>("Material_SetUseFur");
    c.Operation<&XAvatar::Material_SetHairQuality>("Material_SetHairQuality");
}

namespace
{
using Skin = XAvatarPart::BodyPartSkinType;

constexpr const char* c_low = "_low.prefab";
constexpr const char* c_high = "_high.prefab";
// Also the tail of the two endings above, so FindVariant tests those first: replacing ".prefab" in
// "a_low.prefab" would give "a_low_high.prefab".
constexpr const char* c_normal = ".prefab";

void ReplaceAll(std::string& text, std::string_view from, std::string_view to)
{
    // The search goes on behind the inserted text, which may contain `from` itself. For ".prefab"
    // to "_low.prefab" in "wing.prefab" the hit is at 4 and the next search starts at 15, the end;
    // starting at 4 again would never finish.
    for (std::size_t at = text.find(from); at != std::string::npos; at = text.find(from, at + to.size()))
        text.replace(at, from.size(), to);
}

/// The asset's variant with that ending if there is one, else the name itself. False for the latter.
bool FindVariant(const std::string& name, const char* ending, std::string& result)
{
    // An empty name gives an empty result and still true, so callers that must not set an empty
    // name check for it beforehand.
    result = name;
    if (name.empty())
        return true;
    const bool isLow = name.find(c_low) != std::string::npos;
    // With TryGetLowAssetName set, a low name stays as it is, whichever ending is asked for.
    if (isLow && AssetUtility::TryGetLowAssetName)
        return false;
    // Asked for "_low.prefab", both "body_high.prefab" and "body.prefab" become "body_low.prefab".
    // A name that already has the wanted ending comes out unchanged and so counts as no variant.
    ReplaceAll(result, isLow ? c_low : name.find(c_high) != std::string::npos ? c_high : c_normal, ending);
    if (result != name && !AssetUtility::Contains(result))
        result = name;
    return result != name;
}

/// Materials that are drawn with one of the two shaders get the one for the level.
void SwitchShader(const XAvatarPart::Materials& materials, std::int32_t level, const std::string& full,
                  const std::string& plain)
{
    // Level 0 picks the plain shader, any other level the full one. Both names are accepted as the
    // present shader, so the switch works in either direction. Materials with a third shader are
    // left alone, and one whose wanted shader is not found keeps what it has.
    for (const Ref<Material>& material : materials)
        if (const Shader* now = material ? material->shader() : nullptr;
            now && (now->name() == full || now->name() == plain))
            if (Shader* wanted = XShader::GetShader(level ? full : plain))
                material->setShader(wanted);
}
} // namespace

// The position of a group is the index of its level in skinDecorateQualitys, and the flag beside
// each type tells whether level Invalid may hide it. A type may stand in two groups with different
// flags: Invalid for group 0 hides the cloak, while for group 1 it hides the wings and leaves the
// cloak.
XAvatar::XAvatar()
    : DecoratePartTypes{{{waistType, true},
                         {braceletType, true},
                         {horcruxType, true},
                         {soul, true},
                         {cloakType, true},
                         {ornamentType, true},
                         {FootFormation, true},
                         {SoulWeapon, true},
                         {Tail, true},
                         {DeityDivelWing, true}},
                        {{wingsType, true},
                         {cloakType, false},
                         {ornamentType, false},
                         {bodyType, false},
                         {mountType, false},
                         {body2Type, false}},
                        {{mountType, false}, {wingsType, true}}}
{
}

// Also takes null: materials and shadows are then refreshed through ForParts, and the lasting
// effects are skipped.
void XAvatar::Quality_OnPartComplete(XAvatarPart* part)
{
    Quality_OnMaterialQualityChange(part);
    // New materials come with the full shaders.
    const std::int32_t type = part ? part->partType() : -1;
    if (m_FurMaterialQuality != MaterialQuality::Normal && (type == bodyType || type == mountType))
        Material_SetFurQualityIntenel(part, static_cast<std::int32_t>(m_FurMaterialQuality));
    if (m_HairMaterialQuality != MaterialQuality::Normal && type == bodyType)
        Quality_OnHairMaterialQualityChange();
    // With a part given, the flag passed here decides alone, so isNeedShadow has to be asked
    // before the call.
    Quality_OnShadowQualityChange(part, part && !part->isNeedShadow());
    for (const auto& [kind, effect] : m_lasting)
        if (part)
            effect(*part);
}

void XAvatar::Quality_OnPartUninstall(XAvatarPart* part)
{
    // Removal is forced, whatever isNeedShadow says, so that the renderers of a part that goes do
    // not stay entered as casters.
    Quality_OnShadowQualityChange(part, true);
}

// Asset variants by quality

bool XAvatar::Quality_GetAssetName(const std::string& assetName, std::string& result) const
{
    return FindVariant(assetName,
                       m_SkinQuality == SkinQuality::High  ? c_high
                       : m_SkinQuality == SkinQuality::Low ? c_low
                                                           : c_normal,
                       result);
}

void XAvatar::setSkinQuality(SkinQuality quality)
{
    if (std::exchange(m_SkinQuality, quality) != quality)
        Quality_OnSkinQualityChange();
}

void XAvatar::Quality_OnSkinQualityChange()
{
    std::string variant;
    if (const Ref<XAvatarBodyPart> body = bodyPart())
        for (Skin skin : {Skin::Body, Skin::Face})
            if (!body->SkinName(skin).empty() && Quality_GetAssetName(body->SkinName(skin), variant))
                body->SetSkinName(skin, variant);
    XAvatarPart* mount = GetPart(mountType);
    if (mount && !mount->assetName().empty() && Quality_GetAssetName(mount->assetName(), variant))
        mount->setAssetName(variant);
    // Without a mount this is null, and the refresh goes through the parts instead of one.
    Quality_OnMaterialQualityChange(mount);
}

bool XAvatar::Quality_GetDecorateAssetName(const std::string& assetName, std::string& result,
                                           DecorateQuality quality) const
{
    // Adornments have no high level: at Normal, "wing_high.prefab" turns into "wing.prefab" if
    // that exists.
    if (quality != DecorateQuality::Invalid)
        return FindVariant(assetName, quality == DecorateQuality::Low ? c_low : c_normal, result);
    result = assetName;
    return assetName.empty();
}

bool XAvatar::Quality_GetDecorateAssetName(const std::string& assetName, std::int32_t partType,
                                           std::string& result)
{
    result = assetName;
    DecorateQuality quality;
    return Quality_GetDecorateQuality(partType, quality) &&
           Quality_GetDecorateAssetName(assetName, result, quality);
}

// Quality of adornments

const XAvatar::DecorateQualityInfo* XAvatar::DecorateInfo(std::int32_t partType)
{
    // Built on first use, for lookups by type. try_emplace keeps the first entry, so a type in two
    // groups goes by the earlier one: wingsType stands in groups 1 and 2 and gets 1, cloakType in
    // 0 and 1 and gets 0.
    if (partType2DQualityInfoMap.empty())
        for (std::size_t group = 0; group < DecoratePartTypes.size(); ++group)
            for (DecorateQualityInfo info : DecoratePartTypes[group])
            {
                info.cullingGroupIndex = static_cast<std::int32_t>(group);
                partType2DQualityInfoMap.try_emplace(info.partType, info);
            }
    const auto at = partType2DQualityInfoMap.find(partType);
    return at == partType2DQualityInfoMap.end() ? nullptr : &at->second;
}

XAvatar::DecorateQuality XAvatar::GetSkinDecorateQuality(std::int32_t cullingGroupIndex) const
{
    // The list is a writable field, so its length may differ from the number of groups. An index
    // without an entry gives Normal and a warning.
    if (cullingGroupIndex >= 0 && static_cast<std::size_t>(cullingGroupIndex) < skinDecorateQualitys.size())
        return skinDecorateQualitys[static_cast<std::size_t>(cullingGroupIndex)];
    Log::Warning("尝试获取一个不存在的SkinDecorateQuality");
    return DecorateQuality::Normal;
}

const XAvatar::DecorateGroup* XAvatar::GetDecoratePartType(std::int32_t cullingGroupIndex) const
{
    if (cullingGroupIndex >= 0 && static_cast<std::size_t>(cullingGroupIndex) < DecoratePartTypes.size())
        return &DecoratePartTypes[static_cast<std::size_t>(cullingGroupIndex)];
    Log::Warning("尝试获取一个不存在的SkinDecorateQuality");
    return nullptr;
}

void XAvatar::SetSkinDecorateQuality(DecorateQuality quality, std::int32_t cullingGroupIndex)
{
    if (cullingGroupIndex < 0 || static_cast<std::size_t>(cullingGroupIndex) >= skinDecorateQualitys.size())
        return Log::Warning("尝试设置一个不存在的SkinDecorateQuality");
    skinDecorateQualitys[static_cast<std::size_t>(cullingGroupIndex)] = quality;
    // Runs even when the level is the same as before; -1 as the type covers the whole group.
    Quality_OnDecorateQualityChange(cullingGroupIndex, -1);
}

bool XAvatar::Quality_GetDecorateQuality(std::int32_t partType, DecorateQuality& quality)
{
    const DecorateQualityInfo* info = DecorateInfo(partType);
    // The level is filled in also for a type that is no adornment, as Normal; only the return
    // value tells the two cases apart.
    quality = info ? GetSkinDecorateQuality(info->cullingGroupIndex) : DecorateQuality::Normal;
    return info;
}

bool XAvatar::Quality_IsDecorate(std::int32_t partType)
{
    return DecorateInfo(partType);
}

bool XAvatar::Quality_IsDecorateQualityHighThenSkin(std::int32_t partType)
{
    DecorateQuality quality;
    return Quality_GetDecorateQuality(partType, quality) && quality == DecorateQuality::Normal &&
           m_SkinQuality == SkinQuality::Low;
}

// A partType of 0 or more limits the change to that type, a negative one takes the whole group. An
// unknown group ends with the warning from GetDecoratePartType.
void XAvatar::Quality_OnDecorateQualityChange(std::int32_t cullingGroupIndex, std::int32_t partType)
{
    if (const DecorateGroup* group = GetDecoratePartType(cullingGroupIndex))
        Quality_OnDecorateQualityChangeFunc(*group, GetSkinDecorateQuality(cullingGroupIndex), partType);
}

void XAvatar::Quality_OnDecorateQualityChangeFunc(const DecorateGroup& decoratePartTypes,
                                                  DecorateQuality quality, std::int32_t partType)
{
    for (const DecorateQualityInfo& info : decoratePartTypes)
    {
        const Ref<XAvatarPart> part = GetPart(info.partType);
        if ((partType >= 0 && partType != info.partType) || !part || part->assetName().empty())
            continue;
        // Invalid hides the part where its entry allows that and leaves its asset name as it is.
        if (quality == DecorateQuality::Invalid)
        {
            Quality_DODecorateVisible(info, false);
            continue;
        }
        std::string variant, skinVariant;
        const bool differs = Quality_GetDecorateAssetName(part->assetName(), variant, quality);
        Quality_DODecorateVisible(info.partType, true);
        // The skin level has the last word on a changed name: at adornment level Normal and skin
        // level Low, "wing_high.prefab" becomes "wing.prefab" and then "wing_low.prefab", if both
        // exist. A name that the adornment level leaves unchanged is not set again.
        if (differs)
            part->setAssetName(Quality_GetAssetName(variant, skinVariant) ? skinVariant : variant);
    }
}

void XAvatar::Quality_DODecorateVisible(std::int32_t partType, bool enable)
{
    // Only what its quality has hidden comes back: others fade and hide parts for reasons of their own.
    XAvatarPart* part = GetPart(partType);
    // There is work only when mark and wish are equal: true and true is a hidden part to show,
    // false and false an unmarked one to hide. A part that is already invisible for another reason
    // is not marked, so a later call to show does not bring it out.
    if (!part || part->isHiddenForQuality != enable || (!enable && !part->visible))
        return;
    // While m_isHidden is set, showing starts no fade and only clears the mark, so the part does
    // not appear on a hidden avatar.
    if (!enable || !m_isHidden)
        Material_SetFade(enable ? 1.0f : 0.0f, 0.6f, 0, partType, false, false);
    part->isHiddenForQuality = !enable;
}

void XAvatar::Quality_DODecorateVisible(const DecorateQualityInfo& info, bool enable)
{
    if (enable || info.canHide)
        Quality_DODecorateVisible(info.partType, enable);
}

// Material quality

void XAvatar::setMaterialQuality(MaterialQuality quality)
{
    if (std::exchange(m_MaterialQuality, quality) != quality)
        Quality_OnMaterialQualityChange(nullptr);
}

void XAvatar::setMountMaterialQuality(MaterialQuality quality)
{
    if (std::exchange(m_MountMaterialQuality, quality) != quality)
        Quality_OnMountQualityChange();
}

void XAvatar::Quality_OnMountQualityChange()
{
    // Goes straight to the function that ignores null: Quality_OnMaterialQualityChange would take
    // a missing mount as a call for the other parts.
    Quality_PartMaterialQualityChange(GetPart(mountType));
}

XAvatar::MaterialQuality XAvatar::Quality_GetMaterialQualityByPart(std::int32_t partType) const
{
    return partType == mountType ? m_MountMaterialQuality : m_MaterialQuality;
}

void XAvatar::Quality_OnMaterialQualityChange(XAvatarPart* part)
{
    if (part)
        Quality_PartMaterialQualityChange(part);
    else
        ForParts(-1, [&](XAvatarPart& each) { Quality_PartMaterialQualityChange(&each); });
}

void XAvatar::Quality_PartMaterialQualityChange(XAvatarPart* part)
{
    static const PropertyId c_lightCameraDir("_LightCameraDir"), c_lowQuality("_QUALITY_LOW"),
        c_highQuality("_QUALITY_HIGH");
    if (!part)
        return;
    // Arriving parts pass through here, so a new model gets its detail group without a call of its
    // own. False leaves a group that already matches untouched.
    Quality_PartLodQualityChange(part, false);
    const PooledList<Ref<Material>> materials;
    // Hair is left out; its level works through the shader, in Material_SetHairQuality.
    for (Skin skin : {Skin::Body, Skin::Hand, Skin::Leg, Skin::Armor, Skin::Face})
        part->GetMaterials(skin, *materials);
    const bool isLow = Quality_GetMaterialQualityByPart(part->partType()) == MaterialQuality::Low;
    for (const Ref<Material>& material : *materials)
    {
        if (!material)
            continue;
        if (material->HasProperty(c_lightCameraDir))
            material->SetInt(c_lightCameraDir, useLightCameraDir);
        // The two keywords exclude each other, so switching one on goes with switching the other
        // off. Low gives "_QUALITY_LOW", any other level "_QUALITY_HIGH".
        material->EnableKeyword(isLow ? c_lowQuality : c_highQuality);
        material->DisableKeyword(isLow ? c_highQuality : c_lowQuality);
    }
}

void XAvatar::setLodGroupFactor(float factor)
{
    // The rebuild is needed because the threshold contains the factor: with unchanged renderers
    // the group would otherwise keep its old threshold.
    if (std::exchange(m_LodGroupFactor, factor) != factor)
        ForParts(-1, [&](XAvatarPart& part) { Quality_PartLodQualityChange(&part, true); });
}

void XAvatar::Quality_PartLodQualityChange(XAvatarPart* part, bool rebuild)
{
    if (!part || !part->transform())
        return;
    SceneObject& model = *part->transform()->sceneObject();
    auto* group = model.GetComponent<DetailGroup>();
    if (isUI())
    {
        if (group)
            group->setEnabled(false);
        return;
    }
    const PooledList<Ref<Renderer>> renderers;
    for (Skin skin : {Skin::Body, Skin::Hair, Skin::Face, Skin::Hand, Skin::Leg, Skin::Armor})
        if (SkinnedMeshRenderer* renderer = part->partTypeToSkinnedMeshRenderer(skin))
            renderers->emplace_back(renderer);
    // A skin that joined later would be drawn alone from afar.
    if (!group || rebuild || group->renderers != *renderers)
    {
        const std::int32_t type = part->partType();
        const bool isLarge = type == bodyType || type == body2Type || type == mountType;
        group = EngineExtension::TryAddComponent<DetailGroup>(model);
        // Large parts get half the threshold of the others: at factor 1.5 a body has 0.15 and a
        // waist piece 0.3.
        group->threshold = (isLarge ? 0.1f : 0.2f) * m_LodGroupFactor;
        group->renderers = *renderers;
        group->RecalculateBounds();
    }
    // A factor of exactly -1 switches the group off. Its threshold is negative then, and the
    // rebuild on the next change of factor replaces it.
    group->setEnabled(m_LodGroupFactor != -1);
}

void XAvatar::setFurMaterialQuality(MaterialQuality quality)
{
    // Applied without a check for change, unlike the hair level, so setting the same level again
    // still goes over shaders and values.
    m_FurMaterialQuality = quality;
    Quality_OnFurMaterialQualityChange();
}

void XAvatar::Quality_OnFurMaterialQualityChange()
{
    Material_SetFurQuality(static_cast<std::int32_t>(m_FurMaterialQuality));
}

void XAvatar::Quality_SetFurQuality()
{
    Material_SetUseFur(static_cast<std::int32_t>(m_FurMaterialQuality));
}

// Shader and "_UseFur" change together: level 0 gives FurShaderName_Low and 0, level 1 gives
// FurShaderName and 1. The value is written to the part's property block, so the refresh has to
// follow it.
void XAvatar::Material_SetFurQualityIntenel(XAvatarPart* part, std::int32_t level)
{
    if (!part)
        return;
    const PooledList<Ref<Material>> materials;
    part->GetMaterials(Skin::Body, *materials);
    SwitchShader(*materials, level, FurShaderName, FurShaderName_Low);
    part->PartTypeToMaterialPropertyBlock(Skin::Body)->SetFloat("_UseFur", static_cast<float>(level));
    part->Material_RefreshMaterialPropertyBlock();
}

void XAvatar::Material_SetFurQuality(std::int32_t level)
{
    Material_SetFurQualityIntenel(GetPart(bodyType), level);
    Material_SetFurQualityIntenel(GetPart(mountType), level);
}

void XAvatar::Material_SetUseFur(std::int32_t level)
{
    for (std::int32_t type : {bodyType.stored(), mountType.stored()})
        if (XAvatarPart* part = GetPart(type))
        {
            part->PartTypeToMaterialPropertyBlock(Skin::Body)->SetFloat("_UseFur", static_cast<float>(level));
            part->Material_RefreshMaterialPropertyBlock();
        }
}

void XAvatar::setHairMaterialQuality(MaterialQuality quality)
{
    if (std::exchange(m_HairMaterialQuality, quality) != quality)
        Quality_OnHairMaterialQualityChange();
}

void XAvatar::Quality_OnHairMaterialQualityChange()
{
    Material_SetHairQuality(static_cast<std::int32_t>(m_HairMaterialQuality));
}

// Works on the hair materials of the body alone. Without a body nothing happens, and
// Quality_OnPartComplete applies a level other than Normal once the body arrives.
void XAvatar::Material_SetHairQuality(std::int32_t level)
{
    XAvatarPart* body = GetPart(bodyType);
    if (!body)
        return;
    const PooledList<Ref<Material>> materials;
    body->GetMaterials(Skin::Hair, *materials);
    SwitchShader(*materials, level, HairName, HairName_Low);
}

void XAvatar::setEffectQuality(EffectQuality quality)
{
    if (std::exchange(m_EffectQuality, quality) != quality)
        Quality_OnEffectQualityChange();
}

void XAvatar::Quality_OnEffectQualityChange()
{
    ForParts(-1, [&](XAvatarPart& part) { part.SetEffectQuality(m_EffectQuality); });
}

// Shadow quality

void XAvatar::setShadowQuality(ShadowQuality quality)
{
    if (std::exchange(m_ShadowQuality, quality) != quality)
        Quality_OnShadowQualityChange(nullptr, false);
}

void XAvatar::Quality_OnShadowQualityChange(XAvatarPart* part, bool isRemove)
{
    // For a single part the caller's flag is taken as it is; only the walk over the parts asks
    // isNeedShadow.
    if (part)
        Quality_OnPartShadowQuality(part, isRemove);
    else
        ForParts(-1, [&](XAvatarPart& each)
                 { Quality_OnPartShadowQuality(&each, isRemove || !each.isNeedShadow()); });
}

void XAvatar::Quality_OnPartShadowQuality(XAvatarPart* part, bool isRemove)
{
    // Level None turns each call into a removal.
    isRemove = isRemove || m_ShadowQuality == ShadowQuality::None;
    // Removal goes to the shadow that XProjShadow::Made gives, adding to the one from
    // GetProjShadow; null from either ends the call.
    XProjShadow* shadow = !part ? nullptr : isRemove ? XProjShadow::Made(isUI()) : GetProjShadow();
    if (!shadow)
        return;
    // A blob under the character, or its own shape.
    const std::int32_t level = m_ShadowQuality == ShadowQuality::Low ? 1 : 2;
    // When adding, Low gives level 1, Mid and High give 2. Renderers that the part lacks are null
    // and skipped. Adding and removing go over the same three, so what was entered is also what
    // gets taken out.
    for (SkinnedMeshRenderer* renderer :
         {part->skinnedMeshRenderer(), part->partTypeToSkinnedMeshRenderer(Skin::Face),
          part->partTypeToSkinnedMeshRenderer(Skin::Hair)})
    {
        if (renderer && isRemove)
            shadow->RemoveCast(instanceId(), renderer);
        else if (renderer)
            shadow->AddCast(instanceId(), renderer, level, transform());
    }
}

void XAvatar::SetPartShadowVisible(XAvatarPart* part, bool hide)
{
    if (!part)
        return;
    // The flag is stored before the refresh and outlasts it, so a later change of the shadow level
    // respects it. Showing at level None adds no caster until the level changes.
    part->setIsNeedShadow(!hide);
    Quality_OnShadowQualityChange(part, hide);
}
