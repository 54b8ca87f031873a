// Quality of an entity's body: what the scripts request, reduced with the distance.

#include "client/avatar/parts/XAvatarPart.h"
#include "client/scene/quality/GlobalQualitySetting.h"
#include "client/world/entities/GMEntity.h"
#include "engine/animation/SpringManager.h"
#include "engine/objects/Register.h"

using namespace RirUdero;

namespace
{
using E = GMEntity;

template <auto Level>
auto Get(const GMEntity& entity)
{
    return entity.looks.*Level;
}

/// Stores a level, and calls `Apply` when it has changed.
template <auto Level, auto Apply>
void Set(GMEntity& entity, std::remove_cvref_t<decltype(std::declval<EntityLooks&>().*Level)> value)
{
    // The new value is stored even if there is no avatar yet, so a request made before the body
    // exists is kept; `Apply` then returns without effect. Setting the same value again causes no
    // update.
    if (std::exchange(entity.looks.*Level, value) != value)
        (entity.*Apply)();
}

template <auto Level, auto Apply>
void Look(ClassBuilder<GMEntity>& c, std::string_view name)
{
    c.Property<&Get<Level>, &Set<Level, Apply>>(name);
}
} // namespace

EXTEND(GMEntity)
{
    using L = EntityLooks;
    Look<&L::skin, &E::Skin_UpdateAvatarQuality>(c, "avatarSkinQualityLevel");
    Look<&L::material, &E::Skin_UpdateAvatarQuality>(c, "avatarMaterialQualityIndex");
    Look<&L::mountMaterial, &E::Skin_UpdateAvatarQuality>(c, "avatarMountMaterialQualityLevel");
    Look<&L::mountFur, &E::Skin_UpdateAvatarQuality>(c, "avatarMountFurQualityIndex");
    Look<&L::effect, &E::Skin_UpdateAvatarQuality>(c, "avatarEffectQualityIndex");
    Look<&L::shadow, &E::Skin_UpdateAvatarQuality>(c, "avatarShadowQualityIndex");
    Look<&L::fur, &E::Skin_UpdateFurMaterialQuality>(c, "avatarFurMaterialQualityIndex");
    Look<&L::hair, &E::Skin_UpdateHairMaterialQuality>(c, "avatarHairMaterialQualityIndex");
    Look<&L::effectCulling, &E::Skin_UpdateEffectQuality>(c, "avatarEffectQualityCullingIndex");
    Look<&L::effectCullingQuality, &E::Skin_UpdateEffectQuality>(c, "avatarEffectQualityCullingQuailty");
    Look<&L::shadowCulling, &E::Skin_UpdateShadowQuality>(c, "shadowCullingDistance");
    Look<&L::isShadowVisible, &E::Skin_UpdateShadowQuality>(c, "shadowVisible");
    Look<&L::culling, &E::Skin_UpdateAvatarCulling>(c, "avatarCullingIndex");
    Look<&L::animatorCulling, &E::Skin_UpdateAnimatorQuality>(c, "avatarAnimatorCullingIndex");
    Look<&L::spring, &E::Skin_UpdateSpringBoneQuality>(c, "avatarSpringBoneQualityIndex");
    c.Property<&E::springManager>("springManager");
    c.Operation<&E::Skin_SetDecorateQuality>("Skin_SetDecorateQuality");
    c.Operation<&E::Skin_UpdateAvatarQuality>("Skin_UpdateAvatarQuality");
    c.Operation<&E::Skin_UpdateAvatarCulling>("Skin_UpdateAvatarCulling");
}

SpringManager* GMEntity::springManager() const
{
    return m_springManager;
}

/// Returns the default for a level that is not set.
template <class Quality>
static Quality Or(std::int32_t level, Quality usual)
{
    return level == -1 ? usual : static_cast<Quality>(level);
}

// Applies the stored levels together with the updates that depend on the distance. The hair level
// is not among them, so Skin_CreateAvatar calls Skin_UpdateHairMaterialQuality itself.
void GMEntity::Skin_UpdateAvatarQuality()
{
    if (!m_mainAvatar)
        return;
    constexpr float c_ownFactor = 0.2f; // the player sees small parts of the own character, too
    m_mainAvatar->setSkinQuality(Or(looks.skin, XAvatar::SkinQuality::Normal));
    m_mainAvatar->setMaterialQuality(Or(looks.material, XAvatar::MaterialQuality::Normal));
    if (IsLocalPlayer())
        m_mainAvatar->setLodGroupFactor(c_ownFactor);
    Skin_UpdateEffectQuality();
    Skin_UpdateShadowQuality();
    Skin_UpdateSpringBoneQuality();
    Skin_UpdateFurMaterialQuality();
    m_mainAvatar->setMountMaterialQuality(Or(looks.mountMaterial, XAvatar::MaterialQuality::Normal));
    Skin_UpdateDecorateQuality(-1);
}

void GMEntity::Skin_UpdateFurMaterialQuality()
{
    if (m_mainAvatar)
        m_mainAvatar->setFurMaterialQuality(Or(looks.fur, XAvatar::MaterialQuality::Normal));
}

void GMEntity::Skin_UpdateHairMaterialQuality()
{
    if (m_mainAvatar)
        m_mainAvatar->setHairMaterialQuality(Or(looks.hair, XAvatar::MaterialQuality::Normal));
}

void GMEntity::Skin_UpdateEffectQuality()
{
    if (!m_mainAvatar || looks.effect == -1)
        return;
    constexpr auto c_low = static_cast<std::int32_t>(XAvatar::EffectQuality::Low);
    std::int32_t quality = looks.effect;
    // The limit names the first lod that is reduced. With a request of 3, a limit of 2 and a
    // reduced quality of 1, lod 1 keeps 3 and lod 2 gives 1; a request that equals Low drops to 0
    // instead.
    if (looks.effectCulling != -1 && m_cullingLod >= looks.effectCulling &&
        quality >= looks.effectCullingQuality)
        quality = quality == c_low ? 0 : looks.effectCullingQuality;
    m_mainAvatar->setEffectQuality(static_cast<XAvatar::EffectQuality>(quality));
}

void GMEntity::Skin_UpdateShadowQuality()
{
    if (!m_mainAvatar)
        return;
    std::int32_t quality = looks.shadow;
    // Hidden entities get 0 even if no level is set. Beyond the limit, levels of 1 and more shrink
    // to 1: with shadowCulling at 2, a level of 3 stays 3 at lod 2 and becomes 1 at lod 3.
    if (m_visibleTag != 0 || !looks.isShadowVisible)
        quality = 0;
    else if (looks.shadowCulling < m_cullingLod)
        quality = quality >= 1 ? 1 : 0;
    if (quality != -1)
        m_mainAvatar->setShadowQuality(static_cast<XAvatar::ShadowQuality>(quality));
}

void GMEntity::Skin_UpdateSpringBoneQuality()
{
    if (!m_mainAvatar || looks.spring == -1)
        return;
    // The component is looked up only while no pointer is held, so the pointer has to be reset
    // when the body's model goes; Skin_OnMainAvatarPartUninstall does that.
    if (const SceneObject* body = m_springManager ? nullptr : ModelOf(-1, true))
        m_springManager = body->GetComponent<SpringManager>();
    if (m_springManager)
        m_springManager->setEnabled(false);
}

// Adornments, in three groups

void GMEntity::Skin_SetDecorateQuality(std::int32_t type1, std::int32_t type2, std::int32_t type3,
                                       bool isUpdate)
{
    // -1 leaves a group as it is, so (3, -1, -1) changes the first group alone. The array needs an
    // entry for each element of looks.decorate, as the loop runs over that size.
    const std::int32_t types[] = {type1, type2, type3};
    for (std::size_t i = 0; i < looks.decorate.size(); ++i)
        if (types[i] != -1 && std::exchange(looks.decorate[i], types[i]) != types[i])
            looks.isDecorateChanged = true;
    if (isUpdate)
        Skin_UpdateDecorateQuality(-1);
}

void GMEntity::Skin_UpdateDecorateQuality(std::int32_t updateTypeId)
{
    // The avatar is tested first, so that without one the mark survives until Skin_CreateAvatar
    // brings the update.
    if (!m_mainAvatar || !std::exchange(looks.isDecorateChanged, false))
        return;
    // updateTypeId counts the groups from 1, while the avatar's index starts at 0. A limit of 2
    // gives Normal up to lod 2 and Invalid from lod 3 on.
    for (std::int32_t group = 0; group < std::ssize(looks.decorate); ++group)
        if (const std::int32_t last = looks.decorate[group];
            last != -1 && (updateTypeId == -1 || updateTypeId == group + 1))
            m_mainAvatar->SetSkinDecorateQuality(m_cullingLod <= last ? XAvatar::DecorateQuality::Normal
                                                                      : XAvatar::DecorateQuality::Invalid,
                                                 group);
}

// Distance

void GMEntity::Skin_UpdateAvatarCulling()
{
    // The setting names the first hidden lod: at 3, lod 2 is within the distance and lod 3 is not.
    // -1 leaves the Distance tag untouched.
    const std::int32_t from = m_mainAvatar ? GlobalQualitySetting::GetQuality(looks.culling) : -1;
    if (from != -1)
        SetVisible(EntityVisibleTag::Distance, m_cullingLod < from);
}

void GMEntity::Skin_UpdateAnimatorQuality()
{
    if (!m_mainAvatar)
        return;
    // Unlike the limit in Skin_UpdateAvatarCulling, this is the last lod with mode 0; -1 means
    // that there is no limit.
    const std::int32_t last = GlobalQualitySetting::GetQuality(looks.animatorCulling);
    Anim_SetUpdateMode(last != -1 && m_cullingLod > last ? 1 : 0, -1);
}

// The updates called from here read m_cullingLod and not the parameter, so the caller has to store
// the new lod before the call.
void GMEntity::Skin_OnXCullingDistance(std::int32_t lod, std::int32_t lodBefore)
{
    // True when the step passes a limit in either direction: for a limit of 2, the steps from 2 to
    // 3 and from 3 to 2 count, the one from 1 to 2 does not.
    const auto isCrossed = [=](std::int32_t last) { return (lodBefore <= last) != (lod <= last); };
    for (std::int32_t group = 0; group < std::ssize(looks.decorate); ++group)
        if (isCrossed(looks.decorate[group]))
        {
            // The mark is set by hand, since the stored limit is the same as before and
            // Skin_UpdateDecorateQuality would return at once.
            looks.isDecorateChanged = true;
            Skin_UpdateDecorateQuality(group + 1);
        }
    if (isCrossed(looks.shadowCulling))
        Skin_UpdateShadowQuality();
    if (const std::int32_t last = GlobalQualitySetting::GetQuality(looks.animatorCulling);
        last != -1 && isCrossed(last))
        Skin_UpdateAnimatorQuality();
    // The limits of these two name the first reduced lod, which isCrossed would notice one lod too
    // late, so both updates run on each call.
    Skin_UpdateAvatarCulling();
    Skin_UpdateEffectQuality();
}
