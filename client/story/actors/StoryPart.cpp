#include "client/story/actors/StoryPart.h"

#include "client/core/EngineExtension.h"
#include "client/core/XLogger.h"
#include "client/core/XSInterface.h"
#include "client/scene/XOptimizeUtility.h"
#include "engine/objects/Layers.h"

static Transform* TransformOf(const SceneObject* object)
{
    return object ? object->transform() : nullptr;
}

void StoryPart::SetPartData(std::int32_t partType, std::int32_t attachPartType,
                            const std::string& attachBoneName)
{
    m_PartType = partType;
    m_AttachPartType = attachPartType;
    m_AttachBoneName = attachBoneName;
}

Transform* StoryPart::transformSkeleton() const
{
    return TransformOf(m_SkeletonGameObject);
}

Transform* StoryPart::transformMesh() const
{
    return TransformOf(m_MeshGameObject);
}

Transform* StoryPart::root() const
{
    return m_SkeletonGameObject ? transformSkeleton() : transformMesh();
}

SkinnedMeshRenderer* StoryPart::skinnedMeshRenderer() const
{
    return m_MeshGameObject ? m_MeshGameObject->GetComponentInChildren<SkinnedMeshRenderer>(true) : nullptr;
}

const BoneMap& StoryPart::allBones()
{
    if (!m_AllBones.empty() || !m_SkeletonGameObject)
        return m_AllBones;
    for (const Ref<Transform>& bone : EngineExtension::FindAllChilds(*transformSkeleton(), true))
        if (!m_AllBones.try_emplace(bone->name(), bone).second)
            XLogger::WARNING_Format("XStoryAvatarPart::get_allBones repeat name {0}", bone->name());
    BonesFound(m_AllBones);
    return m_AllBones;
}

void StoryPart::TakeLayer(SceneObject& object) const
{
    const SceneObject* source = layerSource();
    if (source && source->layer() != Layers::c_default)
        object.SetLayer(source->layer(), true);
}

void StoryPart::InitSkeleton(SceneObject* skeleton)
{
    if (!skeleton)
        return;
    if (m_SkeletonGameObject && m_SkeletonGameObject != skeleton)
        m_SkeletonGameObject->SetActive(false);
    m_SkeletonGameObject = skeleton;
    m_AllBones.clear();
    skeleton->SetActive(true);
    TakeLayer(*skeleton);
    Join(*skeleton->transform());
    if (m_MeshGameObject || m_AttachPartType > 0)
        UpdateBones();
    skeleton->transform()->SetLocal(c_zero, c_identity, c_one);
    TellSkeleton();
    if (m_SkeletonGameObject == skeleton) // a listener may have chosen another
    {
        Finish(*skeleton);
        XOptimizeUtility::DynamicBoneEnabled(*skeleton, false);
    }
}

void StoryPart::InitMesh(SceneObject* mesh)
{
    if (!mesh)
        return;
    if (m_MeshGameObject && m_MeshGameObject != mesh)
        m_MeshGameObject->SetActive(false);
    m_MeshGameObject = mesh;
    mesh->SetActive(true);
    TakeLayer(*mesh);
    m_XAvatarSkinned = mesh->GetComponent<XAvatarSkinned>();
    Join(*mesh->transform());
    mesh->SetActive(false);
    if (m_SkeletonGameObject || m_AttachPartType > 0)
        UpdateBones();
    mesh->transform()->SetLocal(c_zero, c_identity, c_one);
    TellMesh();
    if (m_MeshGameObject == mesh)
        Finish(*mesh);
}

void StoryPart::Finish(SceneObject& object)
{
    if (XSInterface::gameInterface)
        XSInterface::gameInterface->SetAvatarPartMatQuality(object, isUI());
    if (castsShadow())
        UpdateShadow(false);
}

void StoryPart::UpdateShadow(bool isRemove)
{
    SkinnedMeshRenderer* skin = skinnedMeshRenderer();
    if (!skin || !XSInterface::gameInterface)
        return;
    if (isRemove)
        XSInterface::gameInterface->RemoveCastShadow(skin, isUI());
    else
        XSInterface::gameInterface->AddCastShadow(skin, isUI());
}

void StoryPart::UpdateBones()
{
    StoryPart* target = attachTarget();
    const BoneMap& source = target ? target->allBones() : allBones();
    if (source.empty())
        return;
    Transform* bone = m_AttachBoneName.empty() ? nullptr : FindBone(source, m_AttachBoneName);
    Transform* skeleton = m_SkeletonGameObject ? transformSkeleton()
                          : target             ? target->transformSkeleton()
                                               : nullptr;
    if (bone && root())
    {
        if (m_MeshGameObject)
            m_MeshGameObject->SetActive(true);
        Hang(*root(), *bone);
    }
    else if (optimeizeGameObjects && m_AttachBoneName.empty() && skeleton && m_MeshGameObject)
    {
        Hang(*transformMesh(), *skeleton);
        skeleton->sceneObject()->SetActive(false);
        skeleton->sceneObject()->SetActive(true);
    }

    const XAvatarBoneData* data = m_XAvatarSkinned ? m_XAvatarSkinned->xAvatarBoneData() : nullptr;
    SkinnedMeshRenderer* skin = skinnedMeshRenderer();
    if (!data || !skin)
        return;
    if (!optimeizeGameObjects)
    {
        const BoneMap& bones = m_SkeletonGameObject ? allBones() : source;
        BindSkin(*skin, data->boneNames(), bones);
        for (const std::string& name : data->boneNames())
            if (!name.empty() && !FindBone(bones, name))
                XLogger::WARNING_Format("XAvatarPart::UpdateBones allBones not exist {0}", name);
        if (Transform* rootBone = FindBone(bones, data->rootBoneName()))
            skin->rootBone = rootBone;
    }
    m_MeshGameObject->SetActive(true);
}

void StoryPart::LeaveTarget()
{
    if (!m_AttachBoneName.empty() && root() && avatarRoot())
        Hang(*root(), *avatarRoot());
}

void StoryPart::ForgetSkeleton()
{
    m_SkeletonGameObject = nullptr;
    m_AllBones.clear();
}

void StoryPart::ForgetMesh()
{
    m_MeshGameObject = nullptr;
    m_XAvatarSkinned = nullptr;
}
