#pragma once

#include "client/avatar/parts/Character.h"
#include "client/core/QualityManager.h"
#include "client/scene/quality/EffectAgent.h"
#include "engine/objects/Component.h"
#include "engine/objects/State.h"
#include "engine/objects/Transform.h"

class XAvatarPart;

/// A fighter's character: parts by number, each with a skeleton, a mesh or both, that may hang on bones of others. 1 is
/// the body, 2 the hair.
class XAvatar : public Component, public Character<XAvatarPart>, public EffectOwner
{
    REGISTERED(XAvatar)

public:
    enum class LoadType : std::int32_t
    {
        AssetManagement = 0,
        Resources = 1 ///< built into the package
    };
    enum class BoneEffQuality : std::int32_t
    {
        None = 0,
        Low = 1,
        Mid = 2,
        Hih = 3
    };

    static inline State<Ref<XAvatar>> main; ///< the player's own
    // The settings that count for characters in place of the general one.
    static inline State<std::string> GLOBAL_BONE_EFFECT_QUALITY{"GLOBAL_BONE_EFFECT_QUALITY"};

    XAvatar() : Character(true) {}

    LoadType loadType = LoadType::AssetManagement;
    std::int32_t entityType = 0;
    bool isRevGlobalQualityEff = true; ///< its effects follow the quality settings
    bool materialAutoQuality = false;  ///< and so do its materials
    std::string hairColor;             ///< for the next hair; hex digits
    // Applied with the next change of the materials.
    bool m_CustomLightEnabled = false;
    Color m_CustomLightColor{1};
    Vector3 m_CustomLigthDirction{0, -1, 0};

    Action<XAvatarPart*> onEffectChange;
    Action<XAvatarPart*> onLoadFailed;

    XAvatarPart* AddPart(std::int32_t type, const std::string& skeleton, const std::string& mesh,
                         std::int32_t attachPartType, const std::string& attachBoneName);
    /// Uses existing objects.
    XAvatarPart* AddPart(std::int32_t type, SceneObject* skeleton, SceneObject* mesh,
                         std::int32_t attachPartType, const std::string& attachBoneName);
    void UpdateBones();
    /// Restores the looks of a new character with the same parts.
    void ResetLook();

    BoneEffQuality boneEffQuality() const { return m_BoneEffQuality; }
    void setBoneEffQuality(BoneEffQuality quality);
    void BoneEffectQualityChange();
    void SetEffectVisible(bool visible);
    void SetCustomLight(bool enabled, Vector3 dir, Color color);
    /// Replaces all its shaders; empty restores their own.
    void SetReplacementShader(const std::string& shaderName);
    /// Ending that is added to their names.
    void SetExtShaderName(const std::string& extName);
    void SetGrey(bool value);
    void SetXray(bool value);
    void SetYinYang(bool value);
    /// Applied to the next hair.
    void SetHairColor(const std::string& color) { hairColor = color; }
    const std::string& repShaderName() const { return m_RepShaderName; }
    const std::string& extShaderName() const { return m_ExtShaderName; }

    // Called by the parts.
    void OnSkeletionChange(XAvatarPart& target);
    void OnMeshChange(XAvatarPart& target);

    Look effectLook() const override
    {
        return {static_cast<std::int32_t>(m_BoneEffQuality), entityType, isUI};
    }

protected:
    void OnCreate() override;
    void OnDestroy() override;

private:
    void ReadEffectQuality();
    void OnGloableQuality(QualityManager::QualityLevel last, QualityManager::QualityLevel cur);

    BoneEffQuality m_BoneEffQuality = BoneEffQuality::None;
    std::string m_RepShaderName;
    std::string m_ExtShaderName;
};

ENUMERATION(XAvatar::LoadType)
ENUMERATION(XAvatar::BoneEffQuality)
