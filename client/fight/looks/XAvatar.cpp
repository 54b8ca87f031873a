#include "client/fight/looks/XAvatar.h"

#include "client/fight/looks/XAvatarPart.h"
#include "client/scene/sound/AudioManager.h"
#include "engine/objects/Register.h"

REGISTER_ENUM(XAvatar::LoadType)
{
    c.Value("AssetManagement", XAvatar::LoadType::AssetManagement);
    c.Value("Resources", XAvatar::LoadType::Resources);
}

REGISTER_ENUM(XAvatar::BoneEffQuality)
{
    c.Value("None", XAvatar::BoneEffQuality::None);
    c.Value("Low", XAvatar::BoneEffQuality::Low);
    c.Value("Mid", XAvatar::BoneEffQuality::Mid);
    c.Value("Hih", XAvatar::BoneEffQuality::Hih);
}

REGISTER(XAvatar, Component)
{
    using A = XAvatar;
    using S = const std::string&;
    using I = std::int32_t;
    c.Interface<EffectOwner>();
    c.Static<&A::main>("main");
    c.Static<&A::GLOBAL_BONE_EFFECT_QUALITY>("GLOBAL_BONE_EFFECT_QUALITY");
    c.Static<&XAvatarPartMaterialQuality::GLOBAL_AVATAR_QUALITY>("GLOBAL_AVATAR_QUALITY");
    c.Field<&A::loadType>("loadType");
    c.Field<&A::isUI>("isUI");
    c.Field<&A::entityType>("entityType");
    c.Field<&A::isRevGlobalQualityEff>("isRevGlobalQualityEff");
    c.Field<&A::materialAutoQuality>("materialAutoQuality");
    c.Field<&A::hairColor>("hairColor");
    c.Field<&A::m_CustomLightEnabled>("m_CustomLightEnabled");
    c.Field<&A::m_CustomLightColor>("m_CustomLightColor");
    c.Field<&A::m_CustomLigthDirction>("m_CustomLigthDirction");
    c.Field<&A::m_CustomLightEnabled>("customLightEnabled", Marks::Read);
    c.Field<&A::m_CustomLightColor>("customLightColor", Marks::Read);
    c.Field<&A::m_CustomLigthDirction>("customLigthDirction", Marks::Read);
    c.Callback<&A::onSkeletonChange>("onSkeletonChange");
    c.Callback<&A::onPreSkeletionChange>("onPreSkeletionChange");
    c.Callback<&A::onMeshChange>("onMeshChange");
    c.Callback<&A::onEffectChange>("onEffectChange");
    c.Property<&A::avatarParts>("avatarParts");
    c.Property<&A::boneEffQuality, &A::setBoneEffQuality>("boneEffQuality");
    c.Property<&A::isCastShadow, &A::setIsCastShadow>("isCastShadow");
    c.Property<&A::repShaderName>("repShaderName");
    c.Property<&A::extShaderName>("extShaderName");
    c.Property<[](A&) { return std::string(); }>("overlayShaderName"); // nothing sets one
    c.Property<&A::transform>("CacheTransform");
    c.Property<&A::isDestroyPending>("isDestory");
    c.Operation<Overload<I, S, S, I, S>(&A::AddPart)>("AddPart",
                                                      {std::string(), std::int64_t(-1), std::string()});
    c.Operation<Overload<I, SceneObject*, SceneObject*, I, S>(&A::AddPart)>(
        "AddPart", {nullptr, std::int64_t(-1), std::string()});
    c.Operation<&A::GetPart>("GetPart");
    c.Operation<&A::Clear>("Clear");
    c.Operation<&A::OnPreSkeletionChange>("OnPreSkeletionChange");
    c.Operation<&A::OnSkeletionChange>("OnSkeletionChange");
    c.Operation<&A::OnMeshChange>("OnMeshChange");
    c.Operation<[](A& avatar, XAvatarPart* part) { avatar.onEffectChange.Raise(part); }>("OnEffectChange");
    c.Operation<&A::SetHairColor>("SetHairColor");
    c.Operation<[](A&, float, float, float) {}>("Fade"); // fighters do not fade
    c.Operation<[](A& avatar, A::BoneEffQuality) { avatar.BoneEffectQualityChange(); }>(
        "BoneEffectQualityChange");
    c.Operation<&A::SetCustomLight>("SetCustomLight");
    c.Operation<&A::SetReplacementShader>("SetReplacementShader");
    c.Operation<&A::SetExtShaderName>("SetExtShaderName");
    c.Operation<&A::SetGrey>("SetGrey");
    c.Operation<&A::SetXray>("SetXray");
    c.Operation<&A::SetEffectVisible>("SetEffectVisible");
    c.Operation<[](A&, S name)
                {
                    if (!name.empty())
                        AudioManager::PlayTaskTalkAudio(name);
                }>("SetVoice");
}

// Lifetime

void XAvatar::OnCreate()
{
    QualityManager::onChange.Add(this, &XAvatar::OnGloableQuality);
    if (m_BoneEffQuality == BoneEffQuality::None) // scripts may have set it while the object was hidden
        ReadEffectQuality();
}

void XAvatar::OnDestroy()
{
    QualityManager::onChange.Remove(this, &XAvatar::OnGloableQuality);
    Clear();
}

// Parts

XAvatarPart* XAvatar::AddPart(std::int32_t type, const std::string& skeleton, const std::string& mesh,
                              std::int32_t attachPartType, const std::string& attachBoneName)
{
    if (!GetPart(type))
        m_AvatarParts.Add(type, New<XAvatarPart>(this, type, attachPartType, attachBoneName));
    const Ref<XAvatarPart> part = GetPart(type);
    part->SetAssets(skeleton, mesh);
    return GetPart(type); // a listener may have cleared all
}

XAvatarPart* XAvatar::AddPart(std::int32_t type, SceneObject* skeleton, SceneObject* mesh,
                              std::int32_t attachPartType, const std::string& attachBoneName)
{
    if (XAvatarPart* there = GetPart(type))
        return there;
    const Ref<XAvatarPart> part = New<XAvatarPart>(this, type, attachPartType, attachBoneName);
    m_AvatarParts.Add(type, part);
    part->UseObjects(skeleton, mesh);
    return GetPart(type);
}

void XAvatar::UpdateBones()
{
    ForParts([](XAvatarPart& part) { part.UpdateBones(); });
}

void XAvatar::OnSkeletionChange(XAvatarPart& target)
{
    if (target.transformSkeleton())
        target.transformSkeleton()->sceneObject()->setLayer(sceneObject()->layer());
    Character::OnSkeletionChange(target);
}

void XAvatar::OnMeshChange(XAvatarPart& target)
{
    if (target.partType() == XAvatarPart::c_body) // what hangs on it has waited for it
        ForAttached(target, [](XAvatarPart& part) { part.UpdateBones(); });
    if (target.transformMesh())
        target.transformMesh()->sceneObject()->setLayer(sceneObject()->layer());
    Character::OnMeshChange(target);
    if (target.partType() == XAvatarPart::c_hair && !hairColor.empty())
        target.ChangeHairColor(hairColor);
}

// Quality and materials of all parts

void XAvatar::ReadEffectQuality()
{
    using Level = QualityManager::QualityLevel;
    Level level = QualityManager::GetCustomQuality(GLOBAL_BONE_EFFECT_QUALITY, Level::Invalid);
    if (level == Level::Invalid)
        level = QualityManager::currentLevel();
    setBoneEffQuality(level >= Level::High     ? BoneEffQuality::Hih
                      : level == Level::Middle ? BoneEffQuality::Mid
                      : level == Level::Low    ? BoneEffQuality::Low
                                               : BoneEffQuality::None);
}

void XAvatar::OnGloableQuality(QualityManager::QualityLevel, QualityManager::QualityLevel)
{
    if (isRevGlobalQualityEff)
        ReadEffectQuality();
    ForParts([](XAvatarPart& part) { part.MaterialQualityUpdate(); });
}

void XAvatar::ResetLook()
{
    transform()->SetLocal(c_zero, c_identity, c_one);
    isUI = m_CustomLightEnabled = materialAutoQuality = false;
    isRevGlobalQualityEff = true;
    onEffectChange = nullptr; // the others are its owner's
    m_RepShaderName.clear();
    m_ExtShaderName.clear();
    hairColor.clear();
    setIsCastShadow(true);
    ReadEffectQuality();
    ForParts([](XAvatarPart& part) { part.ResetLook(); });
}

void XAvatar::setBoneEffQuality(BoneEffQuality quality)
{
    if (std::exchange(m_BoneEffQuality, quality) != quality)
        BoneEffectQualityChange();
}

void XAvatar::BoneEffectQualityChange()
{
    ForParts([](XAvatarPart& part) { part.EffectQualityUpdate(); });
}

void XAvatar::SetEffectVisible(bool visible)
{
    if (!visible)
        setBoneEffQuality(BoneEffQuality::None);
    else if (m_BoneEffQuality == BoneEffQuality::None)
        ReadEffectQuality();
}

void XAvatar::SetCustomLight(bool enabled, Vector3 dir, Color color)
{
    m_CustomLightEnabled = enabled;
    m_CustomLigthDirction = dir;
    m_CustomLightColor = color;
    ForParts([&](XAvatarPart& part) { part.UpdateMaterialLight(enabled, dir, color); });
}

void XAvatar::SetReplacementShader(const std::string& shaderName)
{
    if (std::exchange(m_RepShaderName, shaderName) != shaderName)
        ForParts([](XAvatarPart& part) { part.UpdateMaterialShader(); });
}

void XAvatar::SetExtShaderName(const std::string& extName)
{
    if (std::exchange(m_ExtShaderName, extName) != extName)
        ForParts([](XAvatarPart& part) { part.UpdateMaterialShader(); });
}

void XAvatar::SetGrey(bool value)
{
    SetReplacementShader(value ? "X_Shader/C_Charactar/Grey" : "");
}

void XAvatar::SetYinYang(bool value)
{
    SetReplacementShader(value ? "X_Shader/C_Charactar/YinYang" : "");
}

void XAvatar::SetXray(bool value)
{
    SetExtShaderName(value ? XMaterialComponent::c_xray : "");
}
