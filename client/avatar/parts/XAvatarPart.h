#pragma once

#include "client/assets/HeldAssets.h"
#include "client/avatar/parts/Bones.h"
#include "client/avatar/parts/XAvatar.h"
#include "client/avatar/parts/XAvatarBoneEffect.h"
#include "engine/animation/AnimationController.h"
#include "engine/animation/Constraint.h"
#include "engine/animation/OverrideController.h"
#include "engine/rendering/materials/PropertyBlock.h"

class XAvatarAnimationExSplit;

namespace RirUdero
{

class EntityRenderReplace;
class XAvatarPartMaterialAnimation;

/// One piece of a character: a model that may hang on a bone of another part, with its animation and its bone effect.
/// Setters say what it is to wear, and the avatar has it load that; until then it shows what it has.
class XAvatarPart : public Counted
{
    REGISTERED(XAvatarPart)

public:
    /// The skins of a body. Other parts have one renderer, the body's.
    enum class BodyPartSkinType : std::int32_t
    {
        Body = 0,
        Hair = 1,
        Face = 2,
        Hand = 3,
        Leg = 4,
        Armor = 5,
        End = 6
    };
    static constexpr std::size_t c_skins = 6;
    using Materials = std::vector<Ref<Material>>;

    /// Made by its avatar.
    XAvatarPart(XAvatar* xavatar, std::int32_t partType);
    ~XAvatarPart() override;

    /// Brings everything up to what is wanted. Until all of that is loaded, the part stays as it is; then it changes
    /// within one frame.
    Ref<Routine> LoadAsset();
    /// All that is wanted is there. What cannot be loaded is not wanted any more.
    virtual bool IsLoadComplete() const;
    /// Gives the model back; its name stays wanted.
    virtual void ClearModel();
    /// Of a body, the effect of one skin, or all for -1.
    virtual void ClearModelEffect(std::int32_t partType);
    /// As it was made.
    virtual void Clear();
    void ClearAnimation();
    /// Counts the models that it was to have no more, whether they had come or not.
    std::int32_t takenOff() const { return m_TakenOff; }

    XAvatar* xavatar() const { return m_Avatar; }
    std::int32_t partType() const { return m_PartType; }
    /// Of the model; none without one.
    Transform* transform() const { return m_Transform; }
    const BoneMap& allBone() const { return m_AllBone; }
    Transform* GetBone(const std::string& boneName) const { return FindBone(m_AllBone, boneName); }

    // What is wanted and what is there.
    const std::string& assetName() const { return m_AssetName; }
    void setAssetName(const std::string& name);
    const std::string& curAssetName() const { return m_CurAssetName; }
    const std::string& animationAssetName() const { return m_AnimationAssetName; }
    void setAnimationAssetName(const std::string& name);
    const std::string& curAnimationAssetName() const { return m_CurAnimationAssetName; }
    /// What the model plays, with slots of its own.
    OverrideController* aoc() const { return m_Slots; }
    /// A variant of the model's own animation, such as that for riding.
    std::string animationExName() const { return m_AnimationExName.value_or(""); }
    void setAnimationExName(const std::string& name);
    /// The effect's name follows from the model's; a new one here only has it looked for again.
    const std::string& boneEffAssetName() const { return m_BoneEffect.wanted; }
    void setBoneEffAssetName(const std::string& name);
    const std::string& curBoneEffAssetName() const { return m_BoneEffect.current; }
    bool boneEffectActive() const { return m_BoneEffect.active; }
    void setBoneEffectActive(bool active);
    Transform* boneEffecTransform() const { return m_BoneEffect.transform; }
    XAvatarBoneEffect* boneEffectComponent() const { return m_BoneEffect.component; }
    void SetDirty();

    // Where it hangs; -1 is on no other part.
    std::int32_t parentPartType() const { return m_ParentPartType; }
    void setParentPartType(std::int32_t type) { m_ParentPartType = type; }
    const std::string& parentBoneName() const { return m_ParentBoneName; }
    void setParentBoneName(const std::string& name) { m_ParentBoneName = name; }
    Vector3 scaleFactor() const { return m_ScaleFactor; }
    void setScaleFactor(Vector3 scale);
    Transform* GetParentBone() const;
    void UpdateParentConstraint();
    void UpdateScale(Transform* parentBone);
    ParentConstraint* parentConstraint() const { return m_ParentConstraint; }
    ScaleConstraint* scaleConstraint() const { return m_ScaleConstraint; }

    /// With true, also a part that fades out or dissolves just then is whole at once, and stays.
    void SetVisible(bool value);
    virtual void OnVisible();
    /// Whether neither scripts nor a near camera hide it.
    bool isShown() const { return visible && !(m_Avatar && m_Avatar->isTooNear()); }
    /// Hides it while the camera is too near, and shows it otherwise as it was.
    void FollowCamera() const;
    virtual void UpdateEffectConstraint(std::int32_t partType);
    bool isNeedShadow() const { return m_isNeedShadow; }
    void setIsNeedShadow(bool need) { m_isNeedShadow = need; }

    /// The main one, looked for when the model has another by now.
    SkinnedMeshRenderer* skinnedMeshRenderer();
    SkinnedMeshRenderer* partTypeToSkinnedMeshRenderer(BodyPartSkinType slot) const;
    /// Adds the skin's materials, as copies of its own, also while an effect draws it with others.
    void GetMaterials(BodyPartSkinType slot, Materials& list);
    void SetMaterial(const std::string&) {}

    /// Of the model; null if it has none.
    AnimationController* animator() const;
    void Anim_SetFloat(std::int32_t id, float value);
    void Anim_SetTrigger(std::int32_t id);
    void Anim_SetInteger(std::int32_t id, std::int32_t value);

    /// Names two children of the model, of which one is shown: 0 the source, 1 its replacement.
    void InitReplaceRenderName(const std::string& src, const std::string& target);
    void SetReplaceRenderActive(std::int32_t index);

    bool visible = true;
    bool isHiddenForQuality = false; ///< as an adornment that is too far away
    bool isUsePartSkin = false;      ///< for scripts
    bool isStaticUI = false;         ///< stays where it was when it had loaded; in the interface

    // looks/XAvatarPartLooks.cpp: values that lie over the materials, kept for each skin and put on its renderer.

    /// Made at the first question; none for `End`.
    PropertyBlock* PartTypeToMaterialPropertyBlock(BodyPartSkinType slot);
    void Material_RefreshMaterialPropertyBlock();
    void Material_ClearMaterialPropertyBlock();
    void Material_ClearMaterialPropertyBlock2(); ///< of body, hair and face alone
    /// With `keepsEffects` another skin comes, which goes on freezing or fading.
    void ClearBlock(BodyPartSkinType slot, bool keepsEffects = false);
    void Material_OnClear();

    /// On the model, made at the first question; none without one.
    XAvatarPartMaterialAnimation* materialAnimation();
    void Material_FadeAnimation(float value, float time, float delay, bool removePart);
    void Material_DissolveAnimation(float value, float time, float delay);
    void Material_FrozenAnimation(bool sign);
    void Material_ParalysisAnimation(bool sign);
    void Material_InvisibleAnimation(bool sign);
    void MeshMaterial_InvisibleAnimation(bool sign);
    void Perspective_InvisibleAnimation(bool sign);
    void Material_ShiningAnimation(bool sign, Color ShiningColor, float ShiningStrength, Color UpShiningColor,
                                   float ShiningUpIntensity);
    /// In the interface, where a new body skin appears while a copy of the old one disappears: keeps the copy, drops it,
    /// or begins. Gives the copy.
    SkinnedMeshRenderer* Material_ModelFadeIn(const std::string& rendererName, bool copyOnly, bool clear);
    void Material_SetupModelFade(SkinnedMeshRenderer* targetRenderer, bool fadeIn);

    /// The effects follow the quality of their avatar.
    virtual void SetEffectQuality(XAvatar::EffectQuality quality);

protected:
    /// A bone effect that is wanted, and the one in place.
    struct BoneEffect
    {
        std::string wanted;
        std::string current;
        bool active = true;
        bool isLeaving = false;
        Ref<Transform> transform;
        Ref<XAvatarBoneEffect> component;
    };
    static constexpr std::int32_t c_ownEffect = -1;

    /// False while something that is wanted still loads.
    virtual bool HasLoaded(AssetManagement::HeldAssets& held);
    /// Puts on the skins of a body.
    virtual void PutOnSkins(AssetManagement::HeldAssets&) {}
    /// False while the wanted asset loads. One that cannot be loaded is not wanted any more: the present one stays.
    bool Holds(AssetManagement::HeldAssets& held, std::string& wanted, const std::string& current,
               const Class& kind, std::string_view warning) const;

    /// A model is in place.
    virtual void OnSkeletonComplete();
    /// Tells the avatar when all that is wanted is there.
    void InvokePartComplete();
    /// That of the model, or that of a skin.
    virtual BoneEffect* EffectAt(std::int32_t slot) { return slot == c_ownEffect ? &m_BoneEffect : nullptr; }
    /// Name of the effect that belongs to the model or the skin called `wearer`; empty if it has none or is not to show
    /// it.
    std::string EffectOf(std::int32_t slot, const std::string& wearer);
    void PutOnEffect(AssetManagement::HeldAssets& held, std::int32_t slot, const std::string& wearer);
    void RemoveModelEffect(std::int32_t slot);
    void AttachModelEffect(BoneEffect& effect, bool shown, const std::string& source);
    /// For messages.
    const std::string& avatarName() const;
    // While the materials are replaced, those of an effect must not be in their place.
    void SuspendEffects();
    void ResumeEffects();

    std::array<Ref<SkinnedMeshRenderer>, c_skins> m_Renderers;
    Ref<Mesh> lastBodySharedMesh; ///< before the last change of the body's skin
    bool m_IsClearing = false;
    bool m_IsReported = false; ///< the avatar was told that the present wishes are met

private:
    friend class XAvatarPartMaterialAnimation;

    void ShowObject(Transform* root, bool shown);
    void ExpectNextModel();
    void StopLeaving();
    /// At the end of a fade: the part is hidden, or its model removed. What shows next is whole.
    void Leave(bool isRemoved);
    void ForgetFade();
    SkinnedMeshRenderer* RendererAt(BodyPartSkinType slot);
    const Materials& MaterialsOf(SkinnedMeshRenderer& renderer) const;
    // `before` is what the model before played.
    void PutOnModel(const AnimationController::Progress& before);
    /// True for the first controller of a model.
    bool PutOnAnimation(const AssetManagement::HeldAssets& held, const AnimationController::Progress& before);
    void PlaceModel(const Ref<SceneObject>& model, const std::string& name,
                    const AnimationController::Progress& before);
    void PlaceModelEffect(std::int32_t slot, const Ref<SceneObject>& instance, const std::string& name);
    /// The parts that hang on this one look for their bones again.
    void UpdateChildren();

    Ref<XAvatar> m_Avatar;
    std::int32_t m_PartType;
    std::string m_AssetName, m_CurAssetName;
    std::int32_t m_TakenOff = 0;
    std::string m_AnimationAssetName, m_CurAnimationAssetName;
    std::optional<std::string> m_AnimationExName; ///< none before one was asked for
    AssetManagement::HeldAsset<OverrideController> m_Aoc;
    Ref<OverrideController> m_Slots; ///< the model's own copy of it
    Ref<XAvatarAnimationExSplit> m_AvatarAnimationExSplit;
    BoneEffect m_BoneEffect;

    Ref<Transform> m_Transform;
    BoneMap m_AllBone;
    std::int32_t m_ParentPartType = -1;
    std::string m_ParentBoneName;
    Vector3 m_ScaleFactor{1};
    Ref<ParentConstraint> m_ParentConstraint;
    Ref<ScaleConstraint> m_ScaleConstraint;
    bool m_isNeedShadow = true;
    Ref<EntityRenderReplace> m_rpCom;

    std::array<Ref<PropertyBlock>, c_skins> m_Blocks;
    Ref<PropertyBlock> m_OldSkinBlock; ///< of the copy that disappears
    Ref<XAvatarPartMaterialAnimation> Material_Animation;
};

} // namespace RirUdero

ENUMERATION(RirUdero::XAvatarPart::BodyPartSkinType)
