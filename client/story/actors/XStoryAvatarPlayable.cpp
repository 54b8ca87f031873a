/*
 * Builds a playable character out of parts and ties objects together with parent constraints.
 * AddPart finds or makes the part of a type, then hands it the skeleton and the mesh, while Tell
 * passes a part's changes on to the character. LoadBoneEffect matches effect nodes to bones by
 * name, so the skeleton has to be in place before it runs.
 */
#include "client/story/actors/XStoryAvatarPlayable.h"

#include "client/story/actors/StoryPartMembers.h"
#include "engine/animation/Constraint.h"

REGISTER(XStoryAvatarPlayable, Counted)
{
    using A = XStoryAvatarPlayable;
    RegisterStoryCharacter<A, XStoryAvatarPartPlayable>(c);
    c.Field<&A::m_Transform>("m_Transform", Marks::ReadWrite);
    // Second name for the same field, without write access.
    c.Field<&A::m_Transform>("CacheTransform", Marks::Read);
    c.Field<&A::director>("director", Marks::ReadWrite);
    c.Field<&A::parent>("parent", Marks::ReadWrite);
    // The defaults belong to the last three parameters: mesh, attachPartType and attachBoneName.
    c.Operation<&A::AddPart>("AddPart", {nullptr, -1, ""});
}

REGISTER(XStoryAvatarPartPlayable, Counted)
{
    using P = XStoryAvatarPartPlayable;
    RegisterStoryPart(c);
    c.Property<&P::headBone>("m_HeadBone");
    c.Field<&P::headLookController>("headLookController", Marks::ReadWrite);
    c.Field<&P::springManager>("springManager", Marks::ReadWrite);
    c.Operation<&P::ShowPart>("ShowPart");
    // The Transform argument is accepted and ignored.
    c.Operation<[](P& part, SceneObject* effect, Transform*) { part.LoadBoneEffect(effect); }>(
        "LoadBoneEffect", {nullptr});
}

XStoryAvatarPartPlayable* XStoryAvatarPlayable::AddPart(std::int32_t type, SceneObject* skeleton,
                                                        SceneObject* mesh, std::int32_t attachPartType,
                                                        const std::string& attachBoneName)
{
    // The attach arguments count only for a part made here. A part that already exists keeps its
    // own and just gets the new skeleton and mesh.
    Ref<XStoryAvatarPartPlayable> part = GetPart(type);
    if (!part)
    {
        part = New<XStoryAvatarPartPlayable>(this);
        part->SetPartData(type, attachPartType, attachBoneName);
        m_AvatarParts.Add(type, part);
    }
    part->InitSkeleton(skeleton);
    part->InitMesh(mesh);
    return part;
}

XStoryAvatarPartPlayable* XStoryAvatarPartPlayable::attachTargetPart() const
{
    // Looked up at each call, so the target may be added after the part that hangs on it.
    return m_xStoryAvatar ? m_xStoryAvatar->GetPart(m_AttachPartType) : nullptr;
}

void XStoryAvatarPartPlayable::Tell(bool isSkeleton)
{
    if (m_xStoryAvatar && isSkeleton)
        m_xStoryAvatar->OnSkeletionChange(*this);
    else if (m_xStoryAvatar)
        m_xStoryAvatar->OnMeshChange(*this);
}

void XStoryAvatarPartPlayable::Hang(Transform& object, Transform& parent)
{
    auto* constraint = EngineExtension::TryAddComponent<ParentConstraint>(*object.sceneObject());
    // Taking out the old source first makes a second call replace the parent instead of adding
    // another one.
    if (constraint->sourceCount() > 0)
        constraint->RemoveSource(0);
    constraint->AddSource({&parent});
    constraint->active = true;
}

void XStoryAvatarPartPlayable::LoadBoneEffect(SceneObject* effect)
{
    // Null leaves the former effect and its node list in place.
    if (!effect)
        return;
    m_BoneEffRoot = effect->transform();
    m_BoneEffRoot->setLocalPosition(c_zero);
    m_BoneEffRoot->setLocalScale(c_one);
    m_BoneEffRoot->setRotation(c_identity);
    m_BoneEffChilds = EngineExtension::FindAllChilds(*m_BoneEffRoot);
    for (const Ref<Transform>& node : m_BoneEffChilds)
    {
        Transform* bone = FindBone(allBones(), BoneOfEffect(node->name()));
        auto* constraint = EngineExtension::TryAddComponent<ParentConstraint>(*node->sceneObject());
        if (constraint->sourceCount() > 0)
            continue;
        // A node whose name leads to no bone follows transformSkeleton instead.
        constraint->AddSource({bone ? bone : transformSkeleton(), 1, c_zero, node->localEulerAngles()});
        constraint->active = true;
    }
}

void XStoryAvatarPartPlayable::ShowPart(bool shown)
{
    EngineExtension::SetActive(transformMesh(), shown);
    EngineExtension::SetActive(transformSkeleton(), shown);
    for (const Ref<Transform>& node : m_BoneEffChilds)
        if (node)
            node->sceneObject()->SetActive(shown);
}
