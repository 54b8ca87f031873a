/*
 * Puts a part's skeleton and skin in place and binds them to each other or to the part it is
 * attached to. An arriving object goes through PutOn, which reads a skeleton's bones or holds a
 * skin back, then joins, binds and announces it. UpdateBones can be repeated: it runs on arrival
 * and again after the target's skeleton has changed, while LeaveTarget comes before that change.
 */
#include "client/avatar/parts/CharacterPart.h"

#include "client/core/EngineExtension.h"

void CharacterPart::SetPartData(std::int32_t partType, std::int32_t attachPartType,
                                const std::string& attachBoneName)
{
    m_PartType = partType;
    m_AttachPartType = attachPartType;
    m_AttachBoneName = attachBoneName;
}

static Transform* TransformOf(const SceneObject* object)
{
    return object ? object->transform() : nullptr;
}

Transform* CharacterPart::transformSkeleton() const
{
    return TransformOf(m_SkeletonGameObject);
}

Transform* CharacterPart::transformMesh() const
{
    return TransformOf(m_MeshGameObject);
}

XAvatarSkinned* CharacterPart::xAvatarSkinned() const
{
    return m_MeshGameObject ? m_MeshGameObject->GetComponent<XAvatarSkinned>() : nullptr;
}

SkinnedMeshRenderer* CharacterPart::skinnedMeshRenderer() const
{
    return m_MeshGameObject ? m_MeshGameObject->GetComponentInChildren<SkinnedMeshRenderer>(true) : nullptr;
}

void CharacterPart::Show(bool shown)
{
    if (!shown)
    {
        for (const Ref<SceneObject>& object : {m_MeshGameObject, m_SkeletonGameObject})
            if (object)
                m_held.Add(*object);
        return;
    }
    // The entrance takes its hold before the part lets go, so that an object of a character still
    // loading is not seen in between.
    for (const Ref<SceneObject>& object : m_held.objects())
        if (object && entrance())
            entrance()->Admit(*object);
    m_held.Release();
}

// The bones go with their skeleton. With an empty map, UpdateBones of an unattached part returns
// early until PutOn brings the next one.
void CharacterPart::ForgetSkeleton()
{
    m_SkeletonGameObject = nullptr;
    m_AllBones.clear();
}

void CharacterPart::PutOn(Ref<SceneObject>& place, SceneObject& object)
{
    const bool isSkeleton = &place == &m_SkeletonGameObject;
    if (place && place != &object)
        place->SetActive(false);
    place = &object;
    if (isSkeleton)
        m_AllBones = FindBones(*object.transform());
    else
        m_held.Add(object); // it waits for its bones
    object.SetActive(true);
    if (isSkeleton && entrance())
        entrance()->Admit(object);
    Join(object);
    // A skeleton alone has nothing to bind, and an unattached skin alone has no bones yet, so the
    // half that arrives second does the binding for both.
    if ((isSkeleton ? m_MeshGameObject : m_SkeletonGameObject) || m_AttachPartType > 0)
        UpdateBones();
    // Comes after UpdateBones, which may have given the object another parent.
    object.transform()->SetLocal(c_zero, c_identity, c_one);
    Tell(isSkeleton);
    if (place == &object) // a listener may have chosen another
        Finish(object);
}

void CharacterPart::Hang(Transform& object, Transform& parent)
{
    EngineExtension::SetParentEx(object, &parent);
}

// Concerns only a part hung on a named bone, whose root would otherwise stay below the skeleton
// that goes.
void CharacterPart::LeaveTarget()
{
    if (!m_AttachBoneName.empty() && root() && avatarRoot())
        Hang(*root(), *avatarRoot());
}

void CharacterPart::UpdateBones()
{
    const CharacterPart* target = attachTarget();
    const BoneMap& bones = target ? target->m_AllBones : m_AllBones;
    // Without bones nothing is shown, and a held skin waits for a later call.
    if (bones.empty())
        return;
    Transform* bone = m_AttachBoneName.empty() ? nullptr : FindBone(bones, m_AttachBoneName);
    Transform* skeleton = m_SkeletonGameObject || !target ? transformSkeleton() : target->transformSkeleton();
    if (bone && root())
    {
        Show(true);
        Hang(*root(), *bone);
    }
    else if (optimeizeGameObjects && m_AttachBoneName.empty() && skeleton && m_MeshGameObject)
    {
        Hang(*transformMesh(), *skeleton);
        if (SceneObject& shown = *skeleton->sceneObject();
            shown.activeSelf()) // else it begins once it is shown
        {
            shown.SetActive(false);
            shown.SetActive(true);
        }
    }
    // A part with a skeleton of its own is skinned to that one, even while it hangs on a bone of
    // its target.
    BindMesh(m_SkeletonGameObject ? m_AllBones : bones);
}

void CharacterPart::BindMesh(const BoneMap& bones)
{
    const XAvatarSkinned* skinned = xAvatarSkinned();
    const XAvatarBoneData* data = skinned ? skinned->xAvatarBoneData() : nullptr;
    SkinnedMeshRenderer* skin = skinnedMeshRenderer();
    if (!data || !skin)
        return;
    if (!optimeizeGameObjects)
    {
        BindSkin(*skin, data->boneNames(), bones);
        // An empty name is an accepted gap; a name without a bone is reported.
        for (std::size_t i = 0; i < skin->bones.size(); ++i)
            if (const std::string& name = data->boneNames()[i]; !skin->bones[i] && !name.empty())
                BoneMissing(name);
        if (Transform* rootBone = FindBone(bones, data->rootBoneName()))
            skin->rootBone = rootBone;
    }
    Show(true);
}
