#pragma once

#include "client/assets/HeldAsset.h"
#include "client/assets/ObjectLoad.h"
#include "client/avatar/parts/Bones.h"
#include "client/avatar/parts/XAvatarSkinned.h"
#include "client/core/LastWish.h"
#include "client/fight/looks/XAvatar.h"
#include "client/fight/looks/XMaterialComponent.h"
#include "engine/animation/OverrideController.h"

/// One part of a fighter's character. Names say what it is to have; until that is there, it keeps what it has.
class XAvatarPart : public Counted
{
    REGISTERED(XAvatarPart)

public:
    static constexpr std::int32_t c_body = 1, c_hair = 2;
    static inline State<std::string> rootSk{"skRoot"}; ///< hangs a part on the root of the other's skeleton
    static inline State<Vector3> globalEntityLightDir{Vector3(0.41f, 1, 0)};

    XAvatarPart(XAvatar* avatar, std::int32_t type, std::int32_t attachPartType, std::string attachBoneName);
    ~XAvatarPart() override;

    XAvatar* xAvatar() const { return m_XAvatar; }
    std::int32_t partType() const { return m_PartType; }
    std::int32_t attachPartType = -1; ///< counts when it is bound the next time

    const std::string& skeletonAsset() const { return m_Skeleton.wanted; }
    void setSkeletonAsset(const std::string& name) { Want(m_Skeleton, name); }
    const std::string& meshAsset() const { return m_Mesh.wanted; }
    void setMeshAsset(const std::string& name) { Want(m_Mesh, name); }
    const std::string& attachBoneName() const { return m_AttachBoneName; }
    void setAttachBoneName(const std::string& name);
    const std::string& doneSkeletonPath() const { return m_Skeleton.done; }
    const std::string& doneMeshPath() const { return m_Mesh.done; }
    Transform* transformSkeleton() const
    {
        return m_Skeleton.object ? m_Skeleton.object->transform() : nullptr;
    }
    Transform* transformMesh() const { return m_Mesh.object ? m_Mesh.object->transform() : nullptr; }
    /// The one on which it stands: that of the skeleton, or else the mesh.
    Transform* root() const { return m_Skeleton.object ? transformSkeleton() : transformMesh(); }
    void UseObjects(SceneObject* skeleton, SceneObject* mesh);
    void Clear();
    /// Something that it is to have is still on its way.
    bool isLoading() const { return m_Skeleton.load.isLoading() || m_Mesh.load.isLoading(); }

    XAvatarPart* GetAttachTargetPart() const
    {
        return m_XAvatar ? m_XAvatar->GetPart(attachPartType) : nullptr;
    }
    Transform* GetBone(const std::string& boneName) const { return FindBone(m_AllBones, boneName); }
    const BoneMap& allBones() const { return m_AllBones; }
    /// Finds its bones, and hangs it where it belongs.
    void UpdateBones();
    /// The part that it hangs on is about to lose its skeleton.
    void LeaveTarget();
    SkinnedMeshRenderer* skinnedMeshRenderer() const;

    void UpdateShadow(bool isRemove);
    void ChangeHairColor(const std::string& color); ///< hex digits
    void MaterialQualityUpdate();
    void UpdateMaterialLight(bool enabled, Vector3 dir, Color color);
    void UpdateMaterialShader();
    void ClearMaterialQuality();
    /// Its own size, and fresh copies of its template's materials.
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
    using Objects = std::vector<Ref<Transform>>;

    /// What is wanted, and what is in place.
    struct Piece
    {
        explicit Piece(Counted* owner) : load(owner) {}

        std::string wanted;
        std::string done;
        Ref<SceneObject> object;
        AssetManagement::ObjectLoad load;
    };
    /// An effect of one action: parts that hang on bones and show while it plays.
    struct ActionEffect
    {
        explicit ActionEffect(Counted* owner) : piece(owner) {}

        Piece piece;
        Objects nodes;
    };

    void Want(Piece& piece, const std::string& name);
    void Load(Piece& piece, const char* pool, std::function<void(SceneObject*)> onReady);
    void Drop(Piece& piece, const char* pool);
    void Arrive(Piece& piece, SceneObject* object, const std::string& name);
    void PutOnSkeleton();
    void PutOnMesh();
    void Leave(Piece& piece);
    void SetUpMaterial(SceneObject& object);
    void BindMesh(const BoneMap& bones);
    Transform* avatarRoot() const { return m_XAvatar ? m_XAvatar->transform() : nullptr; }
    bool isBuiltIn() const { return m_XAvatar && m_XAvatar->loadType == XAvatar::LoadType::Resources; }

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

    Ref<XAvatar> m_XAvatar;
    std::int32_t m_PartType;
    std::string m_AttachBoneName;
    Piece m_Skeleton{this}, m_Mesh{this};
    BoneMap m_AllBones; ///< of its own skeleton
    Ref<XMaterialComponent> m_material;
    Ref<Renderer> m_shadow; ///< that it casts

    std::vector<std::string> m_ActionNames;
    LastWish m_animation;
    AssetManagement::HeldAsset<ControllerAsset> m_AnimatorController;
    std::vector<AssetManagement::HeldAsset<AnimationClip>> m_clips;
    bool m_isAway = false; ///< until it moves, since nobody is to see it stiff
    Piece m_BoneEff{this};
    Objects m_BoneEffChilds;
    std::map<std::string, std::unique_ptr<ActionEffect>> m_AnimBoneEffect; ///< by asset
    std::map<std::string, std::string> m_AnimNameEffectDic;                ///< assets by motion
    Objects m_CurBoneEffect;
    Ref<Transform> m_AnimBoneEffRoot;
};
