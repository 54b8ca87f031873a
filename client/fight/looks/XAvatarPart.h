#pragma once

#include "client/assets/HeldAssets.h"
#include "client/assets/ObjectLoad.h"
#include "client/avatar/parts/CharacterPart.h"
#include "client/core/LatestRequest.h"
#include "client/fight/looks/XAvatar.h"
#include "client/fight/looks/XMaterialComponent.h"
#include "engine/animation/AnimationController.h"
#include "engine/animation/OverrideController.h"

/// Part of a fighter's character: a skeleton, a mesh or both. It keeps them until the next ones are loaded.
class XAvatarPart : public Counted, public CharacterPart
{
    REGISTERED(XAvatarPart)

public:
    static constexpr std::int32_t c_body = 1, c_hair = 2;
    static inline State<std::string> rootSk{"skRoot"}; ///< hangs a part on the root of the other's skeleton
    static inline State<Vector3> globalEntityLightDir{Vector3(0.41f, 1, 0)};

    XAvatarPart(XAvatar* avatar, std::int32_t type, std::int32_t attachPartType,
                const std::string& attachBoneName);
    ~XAvatarPart() override;

    XAvatar* xAvatar() const { return m_XAvatar; }
    const std::string& skeletonAsset() const { return m_Skeleton.wanted; }
    void setSkeletonAsset(const std::string& name) { Want(m_Skeleton, name); }
    const std::string& meshAsset() const { return m_Mesh.wanted; }
    void setMeshAsset(const std::string& name) { Want(m_Mesh, name); }
    /// Both at once.
    void SetAssets(const std::string& skeleton, const std::string& mesh);
    void setAttachBoneName(const std::string& name);
    const std::string& doneSkeletonPath() const { return m_Skeleton.done; }
    const std::string& doneMeshPath() const { return m_Mesh.done; }
    void UseObjects(SceneObject* skeleton, SceneObject* mesh);
    void Clear();
    /// Whether a requested asset is still loading.
    bool isLoading() const { return !hasLoaded() || m_Skeleton.arrived || m_Mesh.arrived; }

    /// Whether another skin will replace the present one. It may never have come, but not have failed beside an old one.
    bool isSkinComing() const
    {
        return !m_Mesh.wanted.empty() && m_Mesh.wanted != m_Mesh.done &&
               (!m_Mesh.object || m_Mesh.load.isLoading() || m_Mesh.arrived);
    }

    XAvatarPart* GetAttachTargetPart() const
    {
        return m_XAvatar ? m_XAvatar->GetPart(m_AttachPartType) : nullptr;
    }
    void UpdateBones() override;
    SkinnedMeshRenderer* skinnedMeshRenderer() const override;

    void UpdateShadow(bool isRemove);
    void ChangeHairColor(const std::string& color); ///< hex digits
    void MaterialQualityUpdate();
    void UpdateMaterialLight(bool enabled, Vector3 dir, Color color);
    void UpdateMaterialShader();
    void ClearMaterialQuality();
    /// Shows it again, and restores place, size and the template's materials.
    void ResetLook();
    XMaterialComponent* xMaterialComponent() const { return m_material; }
    void DynamicBoneEnabled(bool enabled);
    std::string ToString() const;

    // XAvatarPartAnimation.cpp: its animation, and the effects on its bones.

    std::string animatorControllerAssetName; ///< whose slots are called "motion_1" and so on
    std::string fileName;                    ///< by which its clips are called, if not by the skeleton
    const std::vector<std::string>& ationNames() const { return m_ActionNames; }
    void setAtionNames(std::vector<std::string> names);
    void PlayAnim(const std::string& stateName);
    void PlayAnimEffect(const std::string& animName);
    void EffectQualityUpdate();
    Transform* animBoneEffRoot() const { return m_AnimBoneEffRoot; } ///< of the last one that came
    Transform* boneEffRoot() const { return m_BoneEff.object ? m_BoneEff.object->transform() : nullptr; }

private:
    /// Requested asset and present object of a slot.
    struct Piece
    {
        Piece(Counted* owner, Ref<SceneObject>& place) : object(place), load(owner) {}

        std::string wanted;
        std::string done;
        Ref<SceneObject>& object;
        Ref<SceneObject> arrived; ///< hidden until all has come that goes with it
        AssetManagement::ObjectLoad load;
        bool isRemoved = false; ///< stays only while the other piece loads, which replaces both
        bool isLeaving = false; ///< listeners are being notified
    };
    /// An effect whose nodes hang on bones.
    struct BoneEffect : Piece
    {
        explicit BoneEffect(Counted* owner) : Piece(owner, root) {}

        Ref<SceneObject> root;
        std::vector<Ref<Transform>> nodes;
    };

    void Want(Piece& piece, const std::string& name);
    void Load(Piece& piece, const char* pool, std::function<void(SceneObject*)> onReady);
    void Drop(Piece& piece, const char* pool);
    /// Puts on what has come. What replaces a skeleton comes together with its skin and motions.
    void PutOnArrived(bool hasMotions = false);
    /// Loads what the skeleton that has arrived is to play, while the present one still stands.
    Ref<Routine> LoadMotionsAhead();
    void Arrive(Piece& piece, SceneObject* object, const std::string& name);
    void Leave(Piece& piece);
    void SetUpMaterial(SceneObject& object);
    bool hasLoaded() const { return !m_Skeleton.load.isLoading() && !m_Mesh.load.isLoading(); }
    /// The skeleton has a skin of its own.
    bool isWhole() const { return m_Mesh.wanted.empty() && !m_Mesh.object; }
    bool isBuiltIn() const { return m_XAvatar && m_XAvatar->loadType == XAvatar::LoadType::Resources; }

    CharacterPart* attachTarget() const override { return GetAttachTargetPart(); }
    Transform* avatarRoot() const override { return m_XAvatar ? m_XAvatar->transform() : nullptr; }
    Entrance* entrance() const override { return m_XAvatar ? &m_XAvatar->entrance() : nullptr; }
    BoneMap FindBones(Transform& skeleton) const override;
    void Join(SceneObject& object) override;
    void Tell(bool isSkeleton) override;
    void Finish(SceneObject& object) override;

    void LoadBoneEffect(const SceneObject& model);
    void ClearBoneEffect();
    void TakeOffBones();
    void HangBoneEffect();
    void ClearAnimBoneEffect();
    void ClearBoneAnimation();
    void SetUpAnimation();
    Ref<Routine> LoadAnimation();
    void ComeBack();
    void LoadActionEffect(const std::string& name);
    void ShowTrails(bool shown) const;
    std::string SkeletonName() const;
    std::string ClipOf(const std::string& action) const;

    Ref<XAvatar> m_XAvatar;
    Piece m_Skeleton{this, m_SkeletonGameObject}, m_Mesh{this, m_MeshGameObject};
    bool m_isAsking = false; ///< only one of two new names is known
    /// Progress of the old skeleton's animation, while another skeleton replaces it.
    std::optional<AnimationController::Progress> m_before;
    Ref<XMaterialComponent> m_material;
    Ref<Renderer> m_shadow; ///< that it casts

    std::vector<std::string> m_ActionNames;
    LatestRequest m_animation, m_motionsAhead;
    AssetManagement::HeldAsset<ControllerAsset> m_AnimatorController;
    std::vector<AssetManagement::HeldAsset<AnimationClip>> m_clips;
    static constexpr Vector3 c_away{0, -5000, 0};
    bool m_isAway = false;       ///< off screen until it is animated
    Vector3 m_seenPlace{0};      ///< to which it comes back
    std::string m_awaitedMotion; ///< requested while nothing could play it
    BoneEffect m_BoneEff{this};
    std::map<std::string, std::unique_ptr<BoneEffect>> m_AnimBoneEffect; ///< those of actions, by asset
    std::map<std::string, std::string> m_AnimNameEffectDic;              ///< assets by motion
    std::vector<Ref<Transform>> m_CurBoneEffect;
    Ref<Transform> m_AnimBoneEffRoot;
};
