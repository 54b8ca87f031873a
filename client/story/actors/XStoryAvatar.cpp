/*
 * Dresses a character whose parts are components on its own object. A part gets finished instances
 * or asset names; names are requested through the game interface, copied on arrival and kept by
 * name, so that a change back needs no loading. Skeleton and skin go through the same steps in two
 * separate stores, and what has arrived for one is held back while the other is still loading.
 * Requests are not cancelled, so each arrival is checked against what is wanted by then.
 */
#include "client/story/actors/XStoryAvatar.h"

#include "client/core/XSInterface.h"
#include "client/story/actors/StoryPartMembers.h"

REGISTER(XStoryAvatar, Component)
{
    using A = XStoryAvatar;
    using Objects =
        XStoryAvatarPart* (A::*)(std::int32_t, SceneObject*, SceneObject*, std::int32_t, const std::string&);
    using Names = XStoryAvatarPart* (A::*)(std::int32_t, const std::string&, const std::string&, std::int32_t,
                                           const std::string&);
    RegisterStoryCharacter<A, XStoryAvatarPart>(c);
    c.Property<[](A& avatar) { return avatar.transform(); }>("CacheTransform");
    c.Operation<static_cast<Names>(&A::AddPart)>("AddPart", {"", -1, ""});
    c.Operation<static_cast<Objects>(&A::AddPart)>("AddPart", {nullptr, -1, ""});
    c.Operation<&A::Clear>("Clear");
}

REGISTER(XStoryAvatarPart, Component)
{
    using P = XStoryAvatarPart;
    RegisterStoryPart(c);
    c.Property<&P::skeletonAsset, &P::setSkeletonAsset>("skeletonAsset");
    c.Property<&P::meshAsset, &P::setMeshAsset>("meshAsset");
    c.Operation<&P::LoadBoneEffect>("LoadBoneEffect");
    c.Operation<&P::Clear>("Clear");
}

XStoryAvatarPart* XStoryAvatar::Obtain(std::int32_t type, std::int32_t attachPartType,
                                       const std::string& attachBoneName)
{
    if (XStoryAvatarPart* there = GetPart(type))
        return there;
    auto* part = AddComponent<XStoryAvatarPart>();
    // The owner is set before the part is dressed, because without it Tell reports to nobody and
    // entrance and attachTargetPart return null.
    part->m_xStoryAvatar = this;
    part->SetPartData(type, attachPartType, attachBoneName);
    m_AvatarParts.Set(type, part);
    return part;
}

XStoryAvatarPart* XStoryAvatar::AddPart(std::int32_t type, SceneObject* skeleton, SceneObject* mesh,
                                        std::int32_t attachPartType, const std::string& attachBoneName)
{
    const Ref<XStoryAvatarPart> part = Obtain(type, attachPartType, attachBoneName);
    part->UseSkeleton(skeleton);
    if (part)
        part->UseMesh(mesh);
    return part;
}

XStoryAvatarPart* XStoryAvatar::AddPart(std::int32_t type, const std::string& skeleton,
                                        const std::string& mesh, std::int32_t attachPartType,
                                        const std::string& attachBoneName)
{
    const Ref<XStoryAvatarPart> part = Obtain(type, attachPartType, attachBoneName);
    part->SetAssets(skeleton, mesh);
    return part;
}

XStoryAvatarPart* XStoryAvatarPart::attachTargetPart() const
{
    // Looked up on each call, so a target that is added later is found as well.
    return m_xStoryAvatar ? m_xStoryAvatar->GetPart(m_AttachPartType) : nullptr;
}

void XStoryAvatarPart::Tell(bool isSkeleton)
{
    if (m_xStoryAvatar && isSkeleton)
        m_xStoryAvatar->OnSkeletionChange(*this);
    else if (m_xStoryAvatar)
        m_xStoryAvatar->OnMeshChange(*this);
}

Entrance* XStoryAvatarPart::entrance() const
{
    return m_xStoryAvatar ? &m_xStoryAvatar->entrance() : nullptr;
}

void XStoryAvatarPart::Join(SceneObject& object)
{
    StoryPart::Join(object);
    object.transform()->SetParent(transform(), false);
}

void XStoryAvatarPart::SetAssets(const std::string& skeleton, const std::string& mesh)
{
    // Both are asked for before anything is put on, so a kept skin waits if the skeleton still has
    // to load.
    Want(m_Mesh, mesh);
    Want(m_Skeleton, skeleton);
    PutOnArrived();
}

// Makes name the wanted one, from the store if a live instance is there, else by loading. An empty
// name changes nothing. Example: A is shown, B is loading and A is wanted again. A is found,
// nothing is left to arrive, isLoading turns false, and B is refused when it comes.
void XStoryAvatarPart::Want(Wardrobe& wardrobe, const std::string& name)
{
    if (name.empty() || wardrobe.wanted == name)
        return;
    wardrobe.wanted = name;
    if (!XSInterface::gameInterface)
        return;
    const auto known = wardrobe.objects.find(name);
    const bool isKnown = known != wardrobe.objects.end() && known->second;
    wardrobe.arrived = isKnown && known->second != wardrobe.shown ? known->second : nullptr;
    wardrobe.isLoading = !isKnown;
    if (isKnown)
        return;
    if (m_xStoryAvatar)
        m_xStoryAvatar->OnRequest();
    XSInterface::gameInterface->LoadAsset(name,
                                          [self = Ref(this), &wardrobe, name](Object* loaded)
                                          {
                                              // The wardrobe is a member of the part, so it may be
                                              // touched only after the part is known to exist;
                                              // otherwise the asset is just released.
                                              if (self)
                                                  self->Arrive(wardrobe, name, loaded);
                                              else if (XSInterface::gameInterface && loaded)
                                                  XSInterface::gameInterface->DestroyAsset(loaded);
                                          });
}

void XStoryAvatarPart::Arrive(Wardrobe& wardrobe, const std::string& name, Object* loaded)
{
    const Ref<Object> reference = loaded;
    // Another name may be wanted by now, or the character was cleared.
    const bool isWanted = wardrobe.isLoading && wardrobe.wanted == name;
    if (isWanted && dynamic_cast<SceneObject*>(loaded)) // the copy is a use of its own
        wardrobe.arrived = static_cast<SceneObject*>(
            XSInterface::gameInterface->CacheInstantiateRawObject(name, ClassOf<SceneObject>(), transform()));
    if (loaded)
        XSInterface::gameInterface->DestroyAsset(reference);
    if (!isWanted)
        return;
    // Reset after a failed load too, or the other half would go on waiting. A failed name is not
    // stored, so it is loaded anew when it is next wanted after another.
    wardrobe.isLoading = false;
    if (wardrobe.arrived)
        wardrobe.objects[name] = wardrobe.arrived;
    PutOnArrived();
}

// The skeleton goes before the mesh. If the skin arrives first it is hidden; the skeleton's
// arrival calls this again and both are put on. The instance is taken out of arrived before PutOn,
// so that a nested call cannot put it on twice.
void XStoryAvatarPart::PutOnArrived()
{
    for (Wardrobe* wardrobe : {&m_Skeleton, &m_Mesh})
        if (isLoading() && wardrobe->arrived)
            wardrobe->arrived->SetActive(false);
        else if (const Ref<SceneObject> came = std::exchange(wardrobe->arrived, nullptr))
            PutOn(wardrobe->shown, *came);
}

void XStoryAvatarPart::Use(Wardrobe& wardrobe, SceneObject* object)
{
    if (!object)
        return;
    // An object called hero(Clone) is stored as hero.prefab, so that a later request for
    // hero.prefab finds this instance.
    std::string name = object->name();
    constexpr std::string_view c_clone = "(Clone)";
    if (const std::size_t at = name.find(c_clone); at != std::string::npos)
        name.replace(at, c_clone.size(), ".prefab");
    wardrobe.objects[name] = object;
    PutOn(wardrobe.shown, *object);
}

// Resetting wanted and isLoading makes Arrive refuse what is still on its way. Arrive also enters
// a new instance in objects, so arrived only needs to be dropped here. What is shown is left for
// the caller to reset.
void XStoryAvatarPart::Empty(Wardrobe& wardrobe)
{
    wardrobe.wanted.clear();
    wardrobe.isLoading = false;
    wardrobe.arrived = nullptr;
    for (const auto& [name, object] : std::exchange(wardrobe.objects, {}))
        ::Destroy(object);
}

void XStoryAvatarPart::LoadBoneEffect(SceneObject* effect)
{
    if (!effect)
        return;
    m_BoneEffRoot = effect->transform();
    m_BoneEffRoot->SetParent(transform());
    m_BoneEffRoot->setLocalPosition(c_zero);
    m_BoneEffRoot->setLocalScale(c_one);
    m_BoneEffRoot->setRotation(c_identity);
    // The nodes that went to bones are kept, since they are no longer below the root and
    // ClearSkeleton has to fetch them.
    m_BoneEffChilds = HangOnBones(*m_BoneEffRoot, allBones(), transformSkeleton());
}

void XStoryAvatarPart::Clear()
{
    ClearMesh();
    ClearSkeleton();
}

void XStoryAvatarPart::ClearMesh()
{
    UpdateShadow(true);
    Empty(m_Mesh);
    m_MeshGameObject = nullptr;
}

void XStoryAvatarPart::ClearSkeleton()
{
    UpdateShadow(true);
    // The character hears of it while the skeleton still exists, so that what hangs on it can
    // leave.
    if (m_xStoryAvatar)
        m_xStoryAvatar->OnPreSkeletionChange(*this);
    if (m_BoneEffRoot) // with what hangs on the bones
    {
        // The nodes return to the effect's root, so that destroying the root takes them along; a
        // node that is already gone is skipped.
        for (const Ref<Transform>& node : std::exchange(m_BoneEffChilds, {}))
            if (node)
                EngineExtension::SetParentEx(*node, m_BoneEffRoot);
        ::Destroy(m_BoneEffRoot->sceneObject());
        m_BoneEffRoot = nullptr;
    }
    Empty(m_Skeleton);
    ForgetSkeleton();
}
