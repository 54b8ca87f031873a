#pragma once

#include "client/avatar/parts/Bones.h"
#include "client/avatar/parts/XAvatar.h"

namespace RirUdero
{

/// Effects that follow single bones of a character: hangs each child named "<bone>_boneeff" on that bone, and shows of
/// what is in them as much as the quality allows.
class XAvatarBoneEffect : public Component
{
    REGISTERED(XAvatarBoneEffect)

public:
    using EffectQuality = XAvatar::EffectQuality;

    void AttachBone(const BoneMap& bones, std::int32_t layer);
    /// The children come home.
    void UnAttachBone();

    bool Visible() const { return m_Visible; }
    void setVisible(bool visible);
    EffectQuality quality() const { return m_Quality; }
    void setQuality(EffectQuality quality);
    /// By the name of the bone; empty before the first attachment.
    const BoneMap& BoneEffects() const { return m_BoneEffects; }

    bool isUI = false; ///< shows what is hidden in scenes
    std::string sourceName;

private:
    struct EffectInfo
    {
        std::int32_t layer;
        Ref<SceneObject> go;
    };

    void InitBones();
    void OnQualityChange();

    BoneMap m_BoneEffects;
    std::vector<EffectInfo> m_QualityCtrls;
    EffectQuality m_Quality = EffectQuality::None;
    bool m_Visible = false;
    bool m_IsInitialised = false;
};

/// What scripts do with the effects of one bone. Nothing happens when it has none.
class XAvatarBoneEffectUtilities
{
public:
    REGISTERED_VALUE(XAvatarBoneEffectUtilities)

    static Transform* GetBoneEff(XAvatarBoneEffect* effectComp, const std::string& boneName);
    static void AnimationProperty_Active(XAvatarBoneEffect* effectComp, const std::string& boneName,
                                         bool enable);
    static void AnimationProperty_Play(XAvatarBoneEffect* effectComp, const std::string& boneName,
                                       bool ViaActive, bool forceTop);
    static void ParticleProperty_Play(XAvatarBoneEffect* effectComp, const std::string& boneName);
    static void ParticleProperty_Loop(XAvatarBoneEffect* effectComp, const std::string& boneName,
                                      bool enable);
};

} // namespace RirUdero
