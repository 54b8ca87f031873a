#pragma once

#include "client/avatar/parts/Bones.h"
#include "client/avatar/parts/Entrance.h"
#include "client/avatar/parts/XAvatarSkinned.h"

/// One part of a character that is put together from parts: a skeleton, a skin, or both. The skin follows the skeleton,
/// or that of the part to which this one is attached; there it may also hang on a bone.
class CharacterPart
{
public:
    virtual ~CharacterPart() = default;

    std::int32_t partType() const { return m_PartType; }
    std::int32_t attachPartType() const { return m_AttachPartType; }
    const std::string& attachBoneName() const { return m_AttachBoneName; }
    void SetPartData(std::int32_t partType, std::int32_t attachPartType, const std::string& attachBoneName);

    SceneObject* skeletonGameObject() const { return m_SkeletonGameObject; }
    SceneObject* meshGameObject() const { return m_MeshGameObject; }
    Transform* transformSkeleton() const;
    Transform* transformMesh() const;
    /// The one on which it stands: that of the skeleton, or else of the skin.
    Transform* root() const { return m_SkeletonGameObject ? transformSkeleton() : transformMesh(); }
    XAvatarSkinned* xAvatarSkinned() const;
    virtual SkinnedMeshRenderer* skinnedMeshRenderer() const;
    /// The skin stands below the skeleton, instead of being bound to its bones.
    bool optimeizeGameObjects = false;

    /// Bones of its own skeleton.
    const BoneMap& allBones() const { return m_AllBones; }
    Transform* GetBone(const std::string& boneName) const { return FindBone(m_AllBones, boneName); }
    /// Finds its bones, hangs it where it belongs, and shows it then.
    virtual void UpdateBones();
    /// The part that it hangs on is about to lose its skeleton.
    void LeaveTarget();

protected:
    /// Puts an object in the place of the skeleton or the skin that it has.
    void PutOn(Ref<SceneObject>& place, SceneObject& object);
    void ForgetSkeleton();
    /// Keeps it back while it has no place, and shows it there. What scripts have hidden stays hidden.
    void Show(bool shown);

    /// The character's part that this one is attached to.
    virtual CharacterPart* attachTarget() const = 0;
    virtual Transform* avatarRoot() const = 0;
    virtual Entrance* entrance() const { return nullptr; }
    virtual BoneMap FindBones(Transform& skeleton) const = 0;
    virtual void BoneMissing(const std::string&) const {}
    virtual void Hang(Transform& object, Transform& parent);
    // An object comes: first into the character, then others hear of it, and at last it gets what depends on its place.
    virtual void Join(SceneObject& object) = 0;
    virtual void Tell(bool isSkeleton) = 0;
    virtual void Finish(SceneObject& object) = 0;

    std::int32_t m_PartType = 0;
    std::int32_t m_AttachPartType = -1;
    std::string m_AttachBoneName;
    Ref<SceneObject> m_SkeletonGameObject;
    Ref<SceneObject> m_MeshGameObject;

private:
    void BindMesh(const BoneMap& bones);

    BoneMap m_AllBones;
    ActivationHold m_held; ///< without a place
};
