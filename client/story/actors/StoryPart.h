#pragma once

#include "client/avatar/parts/Bones.h"
#include "client/avatar/parts/XAvatarSkinned.h"

/// One part of a character that a story dresses: a skeleton, a skin, or both. The skin follows the skeleton, or that of
/// the part to which this one is attached; there it may also hang on a bone.
class StoryPart
{
public:
    virtual ~StoryPart() = default;

    std::int32_t partType() const { return m_PartType; }
    std::int32_t attachPartType() const { return m_AttachPartType; }
    const std::string& attachBoneName() const { return m_AttachBoneName; }
    void SetPartData(std::int32_t partType, std::int32_t attachPartType, const std::string& attachBoneName);

    SceneObject* skeletonGameObject() const { return m_SkeletonGameObject; }
    SceneObject* meshGameObject() const { return m_MeshGameObject; }
    Transform* transformSkeleton() const;
    Transform* transformMesh() const;
    XAvatarSkinned* xAvatarSkinned() const { return m_XAvatarSkinned; }
    SkinnedMeshRenderer* skinnedMeshRenderer() const;
    bool optimeizeGameObjects =
        false; ///< the skin stands below the skeleton, instead of being bound to its bones

    /// Bones of its own skeleton.
    const BoneMap& allBones();
    Transform* GetBone(const std::string& boneName) { return FindBone(allBones(), boneName); }

    void InitSkeleton(SceneObject* skeleton);
    void InitMesh(SceneObject* mesh);
    /// Hides the skin until its bones are there.
    void UpdateBones();
    void UpdateShadow(bool isRemove);
    /// Hangs what is in the effect on the bones after which it is called.
    virtual void LoadBoneEffect(SceneObject* effect) = 0;
    /// The part that it hangs on is about to lose its skeleton.
    void LeaveTarget();

protected:
    /// The character's part that this one is attached to.
    virtual StoryPart* attachTarget() const = 0;
    virtual Transform* avatarRoot() const = 0;
    virtual SceneObject* layerSource() const = 0;
    virtual bool isUI() const = 0;
    virtual bool castsShadow() const = 0;
    virtual void TellSkeleton() = 0;
    virtual void TellMesh() = 0;
    /// Into the character, as a new object.
    virtual void Join(Transform& object) = 0;
    virtual void Hang(Transform& object, Transform& parent) = 0;
    virtual void BonesFound(const BoneMap&) {}

    /// The one that others move: of the skeleton, or else of the skin.
    Transform* root() const;
    void TakeLayer(SceneObject& object) const;
    void ForgetSkeleton();
    void ForgetMesh();

    std::int32_t m_PartType = 0;
    std::int32_t m_AttachPartType = -1;
    std::string m_AttachBoneName;
    Ref<SceneObject> m_SkeletonGameObject;
    Ref<SceneObject> m_MeshGameObject;
    Ref<Transform> m_BoneEffRoot;
    std::vector<Ref<Transform>> m_BoneEffChilds;

private:
    void Finish(SceneObject& object);

    BoneMap m_AllBones;
    Ref<XAvatarSkinned> m_XAvatarSkinned;
};

/// The character: its parts by number. `Part` derives from `StoryPart`.
template <class Part>
class StoryCharacter
{
public:
    Action<Part*> onSkeletonChange;
    Action<Part*> onMeshChange;
    Action<Part*> onPreSkeletionChange; ///< the old skeleton is about to go

    Part* GetPart(std::int32_t type) const
    {
        const auto at = m_AllParts.find(type);
        return at == m_AllParts.end() ? nullptr : at->second.get();
    }
    bool isUI() const { return m_IsUI; }
    void setIsUI(bool isUI) { m_IsUI = isUI; }
    bool isCastShadow() const { return m_IsCastShadow; }
    void setIsCastShadow(bool casts)
    {
        if (std::exchange(m_IsCastShadow, casts) == casts)
            return;
        for (const auto& [type, part] : m_AllParts)
            if (part)
                part->UpdateShadow(!casts);
    }

    // The parts tell what happens to them.
    void OnPreSkeletionChange(Part& changed)
    {
        ForAttached(changed, [](Part& part) { part.LeaveTarget(); });
        onPreSkeletionChange(&changed);
    }
    void OnSkeletionChange(Part& changed)
    {
        ForAttached(changed, [](Part& part) { part.UpdateBones(); });
        onSkeletonChange(&changed);
    }
    void OnMeshChange(Part& changed) { onMeshChange(&changed); }

protected:
    std::map<std::int32_t, Ref<Part>> m_AllParts;

private:
    template <class F>
    void ForAttached(const Part& changed, F&& act) const
    {
        for (const auto& [type, part] : m_AllParts)
            if (part && part != &changed && part->attachPartType() == changed.partType())
                act(*part);
    }

    bool m_IsUI = false;
    bool m_IsCastShadow = false;
};
