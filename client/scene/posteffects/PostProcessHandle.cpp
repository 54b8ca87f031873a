/*
 * Manages the post-processing of scene objects through handles kept by object id. ApplyPPVToCamera
 * finds or creates a handle, which adds a layer to the object and gives it the shared resources;
 * volumes are then added to the same object under keys. Lookups go through IsValid, which repairs
 * a lost layer and lets stale handles be dropped. RemovePostProcessHandle ends it all by
 * destroying the layer and the volumes.
 */
#include "client/scene/posteffects/PostProcessHandle.h"

#include "client/core/EngineExtension.h"
#include "engine/lua/LuaState.h"
#include "engine/objects/Layers.h"
#include "engine/objects/Register.h"
#include "engine/objects/State.h"
#include "engine/rendering/camera/Camera.h"

REGISTER(PostProcessHandle, Counted)
{
    using T = PostProcessHandle;
    c.Constructor<Ref<SceneObject>>();
    c.Field<&T::gameObject>("gameObject", Marks::Read);
    c.Field<&T::volumeMap>("volumeMap", Marks::Read);
    c.Field<&T::keyPrefix>("keyPrefix", Marks::ReadWrite);
    c.Field<&T::selfAddCounter>("selfAddCounter", Marks::ReadWrite);
    c.Property<&T::layer>("layer");
    c.Operation<&T::IsValid>("IsValid");
    c.Operation<[](T& self, const LuaValue& layerNames)
                {
                    // With nil the mask stays as it is, whereas an empty list clears it.
                    if (!layerNames.isNil())
                        self.SetVolumeLayer(layerNames.As<std::vector<std::string>>());
                }>("SetVolumeLayer");
    c.Operation<&T::TryGetVolume>("TryGetVolume");
    c.Operation<&T::AddVolume>("AddVolume");
    c.Operation<&T::RemoveVolume>("RemoveVolume");
    c.Operation<&T::Dispose>("Dispose");
}

REGISTER(PostProcessUtility)
{
    using T = PostProcessUtility;
    c.Property<&T::handleMap>("handleMap");
    c.Property<&T::postProcessResources, &T::setPostProcessResources>("postProcessResources");
    c.Operation<&T::Init>("Init");
    c.Operation<&T::ApplyPPVToCamera>("ApplyPPVToCamera");
    // A second form under the same name, so that a camera can be passed in place of its object. A
    // null camera gives null.
    c.Operation<[](Camera* camera) {
        return PostProcessUtility::ApplyPPVToCamera(camera ? camera->sceneObject() : nullptr);
    }>("ApplyPPVToCamera");
    c.Operation<&T::TryGetPostProcessHandle>("TryGetPostProcessHandle");
    c.Operation<&T::RemovePostProcessHandle>("RemovePostProcessHandle");
}

EXTEND(SceneObject)
{
    c.Operation<[](SceneObject& self) { return PostProcessUtility::ApplyPPVToCamera(&self); }>(
        "ApplyPPVToCamera");
    c.Operation<[](SceneObject& self) { return PostProcessUtility::TryGetPostProcessHandle(&self); }>(
        "TryGetPostProcessHandle");
    c.Operation<[](SceneObject& self) { PostProcessUtility::RemovePostProcessHandle(&self); }>(
        "RemovePostProcessHandle");
}

static State<std::unordered_map<std::int32_t, Ref<PostProcessHandle>>> s_handles;
static State<Ref<PostProcessResources>> s_resources;

PostProcessHandle::PostProcessHandle(Ref<SceneObject> target) : gameObject(std::move(target))
{
    // Called for its side effect: it adds the layer whose mask is set next.
    if (IsValid())
        m_layer->volumeMask = Layers::Bit(Layers::c_default);
}

bool PostProcessHandle::IsValid()
{
    if (!gameObject)
        return false;
    // More than a query: after a result of true, callers may use `m_layer` without a check. A new
    // layer takes the resources set at this moment; later ones reach it through Init.
    if (!m_layer)
    {
        m_layer = EngineExtension::TryAddComponent<PostProcessLayer>(*gameObject);
        m_layer->resources = s_resources;
    }
    return true;
}

void PostProcessHandle::SetVolumeLayer(const std::vector<std::string>& layerNames)
{
    if (!IsValid())
        return;
    // Starts from nothing, so the names replace the earlier choice. Names without a layer are
    // skipped.
    m_layer->volumeMask = 0;
    for (const std::string& name : layerNames)
        if (const int layer = Layers::Find(name); layer >= 0)
            m_layer->volumeMask |= Layers::Bit(layer);
}

bool PostProcessHandle::TryGetVolume(const std::string& key, Ref<PostProcessVolume>& volume) const
{
    auto found = volumeMap.find(key);
    // The result tells only whether the key exists. The volume may still be null under a known
    // key, which is why AddVolume tests both.
    volume = found == volumeMap.end() ? nullptr : found->second;
    return found != volumeMap.end();
}

PostProcessVolume* PostProcessHandle::AddVolume(std::string key, bool isGlobal, std::int32_t priority)
{
    // An existing volume is returned as it is, without regard to `isGlobal` and `priority`. A key
    // whose volume is gone passes on and gets a new volume below.
    if (Ref<PostProcessVolume> there; TryGetVolume(key, there) && there)
        return there;
    // By default the first volumes without a key are stored as "key_0" and "key_1".
    if (key.empty())
        key = keyPrefix + std::to_string(selfAddCounter++);
    if (!gameObject)
        return nullptr;
    auto* volume = gameObject->AddComponent<PostProcessVolume>();
    volume->isGlobal = isGlobal;
    volume->priority = static_cast<float>(priority);
    volumeMap[key] = volume;
    return volume;
}

static void End(const Ref<PostProcessVolume>& volume)
{
    // A volume can be gone already while its key is still in the map.
    if (!volume)
        return;
    // The profile goes first because it is reached through the volume.
    DestroyNow(volume->profile);
    DestroyNow(volume);
}

void PostProcessHandle::RemoveVolume(const std::string& key)
{
    // Takes the entry out of the map before its volume is destroyed. An unknown key gives an empty
    // node, and nothing happens.
    if (const auto removed = volumeMap.extract(key))
        End(removed.mapped());
}

void PostProcessHandle::Dispose()
{
    // The map is emptied first, so the loop walks over its former content while the volumes are
    // destroyed.
    for (const auto& [key, volume] : std::exchange(volumeMap, {}))
        End(volume);
    // With the pointer cleared, a later IsValid adds a new layer if the object still exists.
    DestroyNow(std::exchange(m_layer, nullptr));
}

std::unordered_map<std::int32_t, Ref<PostProcessHandle>>& PostProcessUtility::handleMap()
{
    return s_handles;
}

PostProcessResources* PostProcessUtility::postProcessResources()
{
    return s_resources;
}

void PostProcessUtility::setPostProcessResources(Ref<PostProcessResources> resources)
{
    // Reaches only layers created from now on; Init also updates those that exist.
    s_resources = std::move(resources);
}

void PostProcessUtility::Init(Ref<PostProcessResources> resources)
{
    if (!resources)
        return;
    s_resources = resources;
    for (const auto& [id, handle] : s_handles)
        if (handle && handle->IsValid())
            handle->layer()->resources = resources;
}

PostProcessHandle* PostProcessUtility::ApplyPPVToCamera(SceneObject* object)
{
    if (PostProcessHandle* handle = TryGetPostProcessHandle(object))
        return handle;
    if (!object)
        return nullptr;
    // Reached only when no usable handle exists; the lookup above has already erased a stale one.
    return s_handles[object->id()] = New<PostProcessHandle>(object);
}

PostProcessHandle* PostProcessUtility::TryGetPostProcessHandle(SceneObject* object)
{
    auto found = object ? s_handles.find(object->id()) : s_handles.end();
    if (found == s_handles.end())
        return nullptr;
    // Restores a missing layer on the way, so a returned handle has one. A handle that fails
    // belongs to a destroyed object and is dropped.
    if (found->second && found->second->IsValid())
        return found->second;
    s_handles.erase(found);
    return nullptr;
}

void PostProcessUtility::RemovePostProcessHandle(SceneObject* object)
{
    if (!object)
        return;
    // Taken out directly rather than through TryGetPostProcessHandle, which could add a layer only
    // for it to be destroyed at once.
    const auto removed = s_handles.extract(object->id());
    if (!removed.empty() && removed.mapped())
        removed.mapped()->Dispose();
}
