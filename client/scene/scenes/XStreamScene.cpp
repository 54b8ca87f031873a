/*
 * Loads the parts of a scene when they come into view of the camera. Start gives each entry of
 * streamObjects a bounding sphere in a CullingGroup; its events lead to Want and Unwant, which
 * fill and thin m_WaitLoadQueue, and the routine LoadWanted works through that queue one part at a
 * time. The same index stands for an object in streamObjects, the spheres, the events and the
 * queue, so the list must keep its order and length while the group exists. A loaded part stays
 * when it goes out of view; setCurrentLoadLevel and Release are what destroy it.
 */
#include "client/scene/scenes/XStreamScene.h"

#include "client/assets/AssetCache.h"
#include "client/assets/AssetUtility.h"
#include "client/core/XCamera.h"
#include "engine/objects/Register.h"

using AssetManagement::AssetCache;
using AssetManagement::AssetInternalLoader;
using AssetManagement::AssetUtility;

REGISTER_ENUM(XStreamScene::LoadLevel)
{
    c.Value("None", XStreamScene::LoadLevel::None);
    c.Value("Low", XStreamScene::LoadLevel::Low);
    c.Value("High", XStreamScene::LoadLevel::High);
}

REGISTER(XStreamScene::XStreamObject, Counted)
{
    using Object = XStreamScene::XStreamObject;
    c.Field<&Object::assetName>("assetName");
    c.Field<&Object::loadLevel>("loadLevel");
    c.Field<&Object::bounds>("bounds");
    c.Field<&Object::parentNodeIdx>("parentNodeIdx");
    c.Field<&Object::ssObject>("ssObject");
}

REGISTER(XStreamScene, Component)
{
    using T = XStreamScene;
    c.Static<&T::streamLoadBias>("streamLoadBias");
    c.Field<&T::svc>("svc");
    c.Field<&T::assetPath>("assetPath");
    c.Field<&T::drawGizom>("drawGizom");
    c.Field<&T::m_CullingDistances>("m_CullingDistances", Marks::Content);
    c.Field<&T::streamObjects>("streamObjects");
    c.Field<&T::m_CurrentLoadLevel>("m_CurrentLoadLevel", Marks::Content);
    c.Property<&T::currentLoadLevel, &T::setCurrentLoadLevel>("currentLoadLevel");
    c.Property<&T::cullingGroup>("cullingGroup");
    c.Operation<&T::SetCullingGroupCamera>("SetCullingGroupCamera");
    c.Operation<&T::Release>("Release");
}

void XStreamScene::Start()
{
    // Release may have been called before Start, and then no group may be built any more.
    if (!streamObjects.empty() && !isDestory)
        WatchObjects();
}

void XStreamScene::WatchObjects()
{
    auto spheres = New<CullingGroup::Spheres>();
    // The radius is half the diagonal of the box, so the sphere encloses it: extents of (3, 4, 0)
    // give 5. A null entry gets an empty sphere to keep the indexes aligned.
    for (const Ref<XStreamObject>& object : streamObjects)
        spheres->items.push_back(
            object ? BoundingSphere{object->bounds.center, glm::length(object->bounds.extents)}
                   : BoundingSphere{});
    m_CullingGroup = New<CullingGroup>();
    m_CullingGroup->onStateChanged.Add(this, &XStreamScene::OnStateChanged);
    m_CullingGroup->SetBoundingSpheres(spheres);
    m_CullingGroup->SetBoundingSphereCount(static_cast<int>(streamObjects.size()));
    m_CullingGroup->SetBoundingDistances(m_CullingDistances);
}

void XStreamScene::SetCullingGroupCamera(Camera* camera)
{
    // The choice lasts until the next Update if the main camera is a different one of type Game.
    if (m_CullingGroup)
        m_CullingGroup->camera = camera;
}

void XStreamScene::Update()
{
    if (!m_CullingGroup)
        return;
    // Picks up a queue that was left over when OnDisable dropped the routine.
    StartLoading();
    if (const float bias = streamLoadBias; std::exchange(m_LastStreamLoadBias, bias) != bias)
    {
        // Scales the original distances, not the last result, so that changes don't add up: for
        // 100, a bias of 2 gives 200 and a later bias of 1 gives 100 again.
        std::vector<float> limits = m_CullingDistances;
        for (float& limit : limits)
            limit *= bias;
        m_CullingGroup->SetBoundingDistances(std::move(limits));
    }
    Camera* camera = XCamera::mainCamera();
    if (camera && camera->type == CameraType::Game && m_CullingGroup->camera != camera)
    {
        m_CullingGroup->camera = camera;
        m_CullingGroup->SetDistanceReferencePoint(camera->transform());
    }
}

void XStreamScene::OnStateChanged(CullingEvent event)
{
    if (event.hasBecomeVisible())
        Want(event.index);
    else if (event.hasBecomeInvisible())
        Unwant(event.index);
}

void XStreamScene::Want(int index)
{
    const Ref<XStreamObject>& object = streamObjects.at(index);
    // An object is left out when its own level equals the current one, except for High. At Low,
    // objects marked Low are skipped and those marked High are loaded; at High, both are loaded.
    const bool isLeftOut =
        object && object->loadLevel == m_CurrentLoadLevel && object->loadLevel != LoadLevel::High;
    if (!object || object->ssObject || isLeftOut || object->isWaiting)
        return;
    // The flag mirrors membership in the queue and keeps an index from being queued twice.
    object->isWaiting = true;
    m_WaitLoadQueue.push_back(index);
    StartLoading();
}

void XStreamScene::Unwant(int index)
{
    const Ref<XStreamObject>& object = streamObjects.at(index);
    // Takes back a request that is still waiting; a part already loaded isn't touched.
    if (object && std::exchange(object->isWaiting, false))
        std::erase(m_WaitLoadQueue, index);
}

void XStreamScene::StartLoading()
{
    // One routine at a time serves the queue. While the component is inactive the requests stay
    // queued.
    if (!m_WaitLoadQueue.empty() && isActiveAndEnabled() && (!m_LoadCoroutine || m_LoadCoroutine->done()))
        m_LoadCoroutine = StartRoutine(LoadWanted());
}

Ref<Routine> XStreamScene::LoadWanted()
{
    while (!m_WaitLoadQueue.empty())
    {
        // The index stays at the front during the load, so Unwant and Release can still withdraw
        // it; the check after the wait then drops the result.
        const int index = m_WaitLoadQueue.front();
        const Ref<XStreamObject> object = streamObjects.at(index);
        const Ref<AssetInternalLoader> loader = AssetUtility::PreLoadAsset(object->assetName);
        if (loader)
            co_await loader;
        // Out of sight meanwhile, it may even wait anew farther back.
        if (m_WaitLoadQueue.empty() || m_WaitLoadQueue.front() != index)
            continue;
        // Taken off the queue before the instance is made, so a part that fails isn't tried again
        // in an endless loop.
        Unwant(index);
        if (auto* instance = AssetCache::InstantiateObject<SceneObject>(object->assetName, ParentOf(*object)))
            object->ssObject = instance->GetComponent<XStreamSceneObject>();
    }
}

Transform* XStreamScene::ParentOf(const XStreamObject& object) const
{
    const auto& children = transform()->children();
    // A negative index turns into a huge number and fails the range check. With three children, 2
    // gives the last child, while 3 and -1 give the scene's own transform.
    const auto index = static_cast<std::size_t>(object.parentNodeIdx);
    return index < children.size() ? children[index] : transform();
}

void XStreamScene::setCurrentLoadLevel(LoadLevel level)
{
    // Before Start the level is just stored; Want reads it when the first events arrive.
    if (std::exchange(m_CurrentLoadLevel, level) == level || !m_CullingGroup)
        return;
    for (int i = 0; i < static_cast<int>(streamObjects.size()); ++i)
    {
        const Ref<XStreamObject> object = streamObjects[i];
        if (object && object->loadLevel == level && level != LoadLevel::High)
        {
            Unwant(i);
            // The reference is cleared along with the part, since Want takes a set ssObject as
            // already loaded and would not load it again.
            if (const Ref<XStreamSceneObject> part = std::exchange(object->ssObject, nullptr))
                AssetUtility::DestroyAsset(part->sceneObject());
        }
        else if (m_CullingGroup->IsVisible(i))
            Want(i);
    }
}

void XStreamScene::OnDisable()
{
    // The queue is kept, so StartLoading can begin a new routine for it once the component is
    // enabled again.
    m_LoadCoroutine = nullptr;
}

void XStreamScene::Release()
{
    isDestory = true;
    for (const Ref<XStreamObject>& object : std::vector(streamObjects))
        if (object)
        {
            object->isWaiting = false;
            if (const Ref<XStreamSceneObject> part = std::exchange(object->ssObject, nullptr))
                AssetUtility::DestroyAsset(part->sceneObject());
        }
    // A LoadWanted that is still waiting for its loader finds the queue empty and ends without
    // making an instance.
    m_WaitLoadQueue.clear();
    // Exchanging the pointer first means that a second call finds no group and disposes of
    // nothing.
    if (const Ref<CullingGroup> group = std::exchange(m_CullingGroup, nullptr))
        group->Dispose();
}
