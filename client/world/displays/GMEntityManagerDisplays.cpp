// Displays over entities and places: creation, loading and drawing order.

#include "client/core/EngineExtension.h"
#include "client/core/LateOrder.h"
#include "client/core/XCamera.h"
#include "client/scene/stages/SceneHeads.h"
#include "client/world/displays/EntityHUDObject.h"
#include "client/world/displays/SceneHUDObject.h"
#include "client/world/entities/GMEntityDefine.h"
#include "client/world/entities/GMEntityManager.h"
#include "client/world/presence/GMEntityVisibleComponet.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

using namespace RirUdero;

// Displays of entities, kept by type and entity id. The functions below share this registry and
// the one after it, and go through Add, Remove and TakeCached, so that the lookup by type and the
// list in drawing order stay in step.
static State<HUDRegistry<EntityHUDObject>> s_heads;
static State<HUDRegistry<SceneHUDObject>> s_places;
static constexpr std::int32_t c_stage = 2; ///< camera slot of scenes within the interface

EXTEND(GMEntityManager)
{
    using M = GMEntityManager;
    c.Static<&M::headHudContainer>("headHudContainer");
    c.Static<&M::headHudContainer_2D>("headHudContainer_2D");
    c.Static<&M::headBubbleHudContainer_2D>("headBubbleHudContainer_2D");
    c.Static<&M::defaultHUDBoneName>("defaultHUDBoneName");
    c.Static<&M::headHud2d_onCull_posY>("headHud2d_onCull_posY");
    c.Static<&M::headHud_onCull_posY>("headHud_onCull_posY");
    c.Static<&M::headHud2d_Multipler>("headHud2d_Multipler");
    c.Static<&M::headHud2d_DistanceOffset>("headHud2d_DistanceOffset");
    c.Static<&M::headHud2d_sizeThresholdMultipler>("headHud2d_sizeThresholdMultipler");
    c.Static<&M::onHUDCompleteEvent>("onHUDCompleteEvent");
    c.Static<&M::onSceneHUDCompleteEvent>("onSceneHUDCompleteEvent");
    c.Static<&M::sortAll>("sortAll");
    c.Static<&M::currFrameHUDAddRemove>("currFrameHUDAddRemove");
    c.Static<&M::camerasHUD>("camerasHUD");
    // Reads and writes the registry's flag itself: a script that sets it to true requests a
    // sorting, which then waits for the next turn in HUD_Update and does not run at once.
    c.Property<[]() { return s_heads.isSortDue; }, [](bool value) { s_heads.isSortDue = value; }>("sortDir");
    c.Property<[]() { return s_places.isSortDue; }, [](bool value) { s_places.isSortDue = value; }>(
        "sortSceneHud");
    c.Property<&M::allHUDObject>("allHUDObject");
    c.Property<&M::allSceneHUDObject>("allSceneHUDObject");
    c.Operation<&M::HUD_SetCamera>("HUD_SetCamera");
    c.Operation<&M::HUD_DelCamera>("HUD_DelCamera");
    c.Operation<&M::HUD_CreateHeadHUDObject>("HUD_CreateHeadHUDObject");
    c.Operation<&M::HUD_RemoveHeadHUDObject>("HUD_RemoveHeadHUDObject");
    c.Operation<&M::HUD_GetHeadHUDObject>("HUD_GetHeadHUDObject");
    c.Operation<&M::HUD_CacheHeadHUDObject>("HUD_CacheHeadHUDObject");
    c.Operation<&M::HUD_RemoveCacheHeadHUDObject>("HUD_RemoveCacheHeadHUDObject");
    c.Operation<&M::HUD_CreateSceneHUDObject>("HUD_CreateSceneHUDObject");
    c.Operation<&M::HUD_RemoveSceneHUDObject>("HUD_RemoveSceneHUDObject");
    c.Operation<&M::HUD_GetSceneHUDObject>("HUD_GetSceneHUDObject");
    c.Operation<&M::HUD_CacheSceneHUDObject>("HUD_CacheSceneHUDObject");
    c.Operation<&M::HUD_RemoveCacheSceneHUDObject>("HUD_RemoveCacheSceneHUDObject");
    // Both overloads share one name for the scripts, so the pointer has to be picked by its
    // parameter type here.
    c.Operation<Overload<const EntityHUDObject&>(&M::HUD_OnLoadCompleteHUDObject)>(
        "HUD_OnLoadCompleteHUDObject");
    c.Operation<Overload<const SceneHUDObject&>(&M::HUD_OnLoadCompleteHUDObject)>(
        "HUD_OnLoadCompleteHUDObject");
    c.Operation<&M::HUDScene_SetTarget>("HUDScene_SetTarget");
    c.Operation<&M::HUD_Update>("HUD_Update");
    c.Operation<&M::HUDScene_Update>("HUDScene_Update");
}

namespace
{
/// Updates the displays after their camera has moved; earlier, they would leave the heads whenever the camera jumps.
class DisplayPlacer : public Component
{
    REGISTERED(DisplayPlacer)

protected:
    void LateUpdate() override
    {
        // Any listener may end the manager.
        for (const auto update : {&GMEntityManager::HUD_Update, &GMEntityManager::HUDFloat_Update,
                                  &GMEntityManager::HUDScene_Update})
            if (GMEntityManager* manager = GMEntityManager::instance())
                Log::Guard([&] { (manager->*update)(); });
    }
};
} // namespace

REGISTER(DisplayPlacer, Component)
{
    c.ExecutionOrder(LateOrder::c_onCamera);
}

// Needs m_Instance to be set already, since the placer becomes a component of its scene object.
// The last call takes over the camera that the stage has at this moment; the listener hears just
// of later changes. A null camera empties the slot.
void GMEntityManager::InitDisplays()
{
    m_Instance->sceneObject()->AddComponent<DisplayPlacer>();
    SceneHeads::onCamera.Add(&GMEntityManager::OnStageCamera);
    SceneHeads::onTarget.Add(&GMEntityManager::HUDScene_SetTarget);
    OnStageCamera(SceneHeads::camera());
}

// Counterpart of InitDisplays: it takes back both listeners, then drops those that others added to
// the two completion events.
void GMEntityManager::EndDisplays()
{
    SceneHeads::onCamera.Remove(&GMEntityManager::OnStageCamera);
    SceneHeads::onTarget.Remove(&GMEntityManager::HUDScene_SetTarget);
    onHUDCompleteEvent = nullptr;
    onSceneHUDCompleteEvent = nullptr;
}

// Cameras

void GMEntityManager::OnStageCamera(Camera* camera)
{
    if (camera)
        HUD_SetCamera(camera, c_stage);
    else
        HUD_DelCamera(c_stage);
}

// Ignores a null camera, so emptying a slot takes HUD_DelCamera. The array does not grow here:
// with three slots, the indices -1 and 3 change nothing. Displays look up their slot whenever they
// need a camera, so they follow a change without being told.
void GMEntityManager::HUD_SetCamera(Camera* camera, std::int32_t idx)
{
    if (camera && idx >= 0 && idx < std::ssize(camerasHUD.stored()))
        camerasHUD.stored()[std::size_t(idx)] = camera;
}

// Empties the slot but keeps it in the array, so that the indices of the other cameras stay valid.
// Displays that use the slot fall back to the main camera in HUDObject::camera.
void GMEntityManager::HUD_DelCamera(std::int32_t idx)
{
    if (idx >= 0 && idx < std::ssize(camerasHUD.stored()))
        camerasHUD.stored()[std::size_t(idx)] = nullptr;
}

// Adding and removing displays

void GMEntityManager::PutAway(SceneObject* display)
{
    if (!display)
        return;
    display->SetActive(false);
    // Under the pool, the object no longer belongs to its former container and does not end
    // together with it.
    display->transform()->SetParent(s_PoolHUD, false);
}

// Returns the display in use for this type and entity, or else the cached one with the guid
// cacheId, or else a new one; null when the entity is unknown. For a display already in use,
// templateAsset, cacheId and cameraIdx have no effect. One from the cache likewise keeps its own
// template and camera slot. The registry holds the reference behind the returned pointer.
EntityHUDObject* GMEntityManager::HUD_CreateHeadHUDObject(std::int32_t type, std::int32_t eid,
                                                          const std::string& templateAsset,
                                                          std::int32_t cacheId, std::int32_t cameraIdx,
                                                          bool is2DHUD)
{
    if (!GetEntity(eid))
        return nullptr;
    Transform* container = headHudContainer;
    // The type matters for 2D displays alone: type 1 has a container of its own there, whereas
    // displays in the world share one container.
    if (is2DHUD)
        container = type == 1 ? headBubbleHudContainer_2D : headHudContainer_2D;
    // Find also returns null when the object of a registered display was destroyed. The display
    // then counts as new, and Add replaces the old entry and removes the dead one from the list.
    Ref<EntityHUDObject> display = s_heads.Find(type, eid);
    const bool isNew = !display;
    if (isNew)
    {
        display = s_heads.TakeCached(cacheId);
        if (display)
        {
            // Undoes the mark that HUD_CacheHeadHUDObject set.
            display->cacheTime = -1;
            // Add puts the display at the end of the list whatever its distance. A display that
            // loads requests its sorting in HUD_OnLoadCompleteHUDObject; a reused one requests it
            // here.
            s_heads.isSortDue = true;
        }
        else
            display = New<EntityHUDObject>(templateAsset, type, cameraIdx);
        // Needed after the cache, where PutAway made the object inactive.
        display->gameObject()->SetActive(true);
    }
    // A display in use moves to the other container when the caller switches between 2D and the
    // world; otherwise its parent is left alone.
    if (isNew || display->is2DHUD != is2DHUD)
    {
        display->is2DHUD = is2DHUD;
        display->container = container;
        display->transform()->SetParent(container, false);
    }
    if (isNew)
    {
        display->entityId = eid;
        display->SetTargetBoneName(defaultHUDBoneName, -1);
        s_heads.Add(display, type, eid);
        // Several changes in one frame lead to a single call of the visibility component, in the
        // next HUD_Update.
        currFrameHUDAddRemove = true;
    }
    return display;
}

void GMEntityManager::HUD_RemoveHeadHUDObject(std::int32_t type, std::int32_t eid)
{
    // The local reference keeps the display alive after the registry has let go of it, until
    // Dispose is through. An unknown or already destroyed display ends the call without marking a
    // change.
    const Ref<EntityHUDObject> display = s_heads.Remove(type, eid);
    if (!display)
        return;
    display->Dispose();
    currFrameHUDAddRemove = true;
}

EntityHUDObject* GMEntityManager::HUD_GetHeadHUDObject(std::int32_t type, std::int32_t eid)
{
    return s_heads.Find(type, eid);
}

// Takes a display out of use but keeps it for a later HUD_CreateHeadHUDObject. The cache knows it
// by guid and no longer by type and entity, so another entity can get it, and the caller has to
// remember the guid. Returns false when there is no such display.
bool GMEntityManager::HUD_CacheHeadHUDObject(std::int32_t type, std::int32_t eid)
{
    const Ref<EntityHUDObject> display = s_heads.Remove(type, eid);
    if (!display)
        return false;
    PutAway(display->gameObject());
    display->ReleasePool();
    // Whole seconds of game time: 12.9 is stored as 12.
    display->cacheTime = static_cast<std::int32_t>(Clock::gameTime());
    s_heads.cache.Set(display->guid, display);
    currFrameHUDAddRemove = true;
    return true;
}

// TakeCached removes the entry even if the object behind it is gone; in that case there is nothing
// left to dispose of.
void GMEntityManager::HUD_RemoveCacheHeadHUDObject(std::int32_t hudId)
{
    if (const Ref<EntityHUDObject> display = s_heads.TakeCached(hudId))
        display->Dispose();
}

const std::vector<Ref<EntityHUDObject>>& GMEntityManager::allHUDObject()
{
    return s_heads.all;
}

SceneHUDObject* GMEntityManager::HUD_CreateSceneHUDObject(std::int32_t type, std::int32_t uid,
                                                          const std::string& templateAsset,
                                                          std::int32_t cacheId, std::int32_t cameraIdx)
{
    // A display in use is returned unchanged; the template, cacheId and cameraIdx count just for a
    // missing one. Unlike the heads, places need no entity.
    if (SceneHUDObject* there = s_places.Find(type, uid))
        return there;
    Ref<SceneHUDObject> display = s_places.TakeCached(cacheId);
    if (display)
        s_places.isSortDue = true;
    else
        display = New<SceneHUDObject>(templateAsset, uid, type, cameraIdx);
    // Runs for new and reused displays alike.
    display->Init();
    display->container = headHudContainer;
    display->transform()->SetParent(headHudContainer, false);
    // A reused display still carries the uid of its former place; a new one got it through its
    // constructor.
    display->uid = uid;
    s_places.Add(display, type, uid);
    currFrameHUDAddRemove = true;
    return display;
}

void GMEntityManager::HUD_RemoveSceneHUDObject(std::int32_t type, std::int32_t uid)
{
    const Ref<SceneHUDObject> display = s_places.Remove(type, uid);
    if (!display)
        return;
    display->Dispose();
    currFrameHUDAddRemove = true;
}

SceneHUDObject* GMEntityManager::HUD_GetSceneHUDObject(std::int32_t type, std::int32_t uid)
{
    return s_places.Find(type, uid);
}

bool GMEntityManager::HUD_CacheSceneHUDObject(std::int32_t type, std::int32_t uid)
{
    const Ref<SceneHUDObject> display = s_places.Remove(type, uid);
    if (!display)
        return false;
    const Ref<SceneObject> object = display->gameObject();
    // Putting the object away is left to ReleasePool, whereas heads are put away directly. The
    // callback holds a reference of its own, so the object stays valid until the callback has run.
    display->ReleasePool([object] { PutAway(object); });
    s_places.cache.Set(display->guid, display);
    currFrameHUDAddRemove = true;
    return true;
}

void GMEntityManager::HUD_RemoveCacheSceneHUDObject(std::int32_t hudId)
{
    if (const Ref<SceneHUDObject> display = s_places.TakeCached(hudId))
        display->Dispose();
}

const std::vector<Ref<SceneHUDObject>>& GMEntityManager::allSceneHUDObject()
{
    return s_places.all;
}

// Takes uid before type, the reverse of the other functions for places. Without a display in use
// the target is dropped and not remembered, so the display has to be created first.
void GMEntityManager::HUDScene_SetTarget(std::int32_t uid, std::int32_t type, Transform* target)
{
    if (SceneHUDObject* display = s_places.Find(type, uid))
        display->target = target;
}

void GMEntityManager::HUD_OnLoadCompleteHUDObject(const EntityHUDObject& hud)
{
    // Listeners get just the guid, and the sorting is already requested when they run.
    s_heads.isSortDue = true;
    onHUDCompleteEvent.Raise(hud.guid);
}

void GMEntityManager::HUD_OnLoadCompleteHUDObject(const SceneHUDObject& hud)
{
    s_places.isSortDue = true;
    onSceneHUDCompleteEvent.Raise(hud.guid);
}

// Frame update

void GMEntityManager::HUD_Update()
{
    // Sorting comes before the update because the registry starts loads in list order, one per
    // call.
    if (s_heads.TakeSortTurn(Clock::gameTime()))
        SortHeads();
    // A pause holds back new loads; displays still get their update.
    s_heads.Update(pauseCreate());
    // The exchange comes first in the condition, so the flag is cleared even without a visibility
    // component. Changes that listeners make during the update above still count in this frame.
    // The flag also covers the displays of places.
    if (std::exchange(currFrameHUDAddRemove.stored(), false) && entityHUDVisibleComponet)
        entityHUDVisibleComponet->Await();
}

// Has two modes. Without sortAll, just the displays of the local entity move, to the end of their
// siblings, where they cover the others. With sortAll, the list is ordered by distance from the
// main camera and the sibling indices are set from it.
void GMEntityManager::SortHeads()
{
    // -1 stands for no local entity, and then the short mode moves nothing.
    const std::int32_t own = s_LocalEntity ? s_LocalEntity->entityId() : -1;
    if (!sortAll)
    {
        // An entity can have one display for each type, so the types are gone through one by one.
        for (const std::int32_t type : s_heads.live.mList)
            if (const EntityHUDObject* display = own == -1 ? nullptr : s_heads.Find(type, own))
                display->transform()->SetAsLastSibling();
        return;
    }
    // Without a main camera there is no distance to sort by, and the order stays until the next
    // request.
    const Transform* eye = XCamera::mainCameraTransform();
    if (!eye)
        return;
    // Distances of 5, 12 and 8 give the order 12, 8, 5.
    s_heads.Sort([&](const EntityHUDObject& display)
                 { return glm::distance(eye->position(), display.transform()->position()); });
    int place = 0;
    for (const Ref<EntityHUDObject>& display : s_heads.all)
        if (const int index = place++; display->entityId == own)
            display->transform()->SetAsLastSibling();
        else
            display->transform()->setSiblingIndex(index);
}

void GMEntityManager::HUDScene_Update()
{
    if (s_places.TakeSortTurn(Clock::gameTime()))
    {
        // Each place is measured from its own camera, which may be that of a slot, while heads are
        // measured from the main camera. A display without a camera counts as distance 0 and
        // therefore comes last, over the others.
        s_places.Sort(
            [](const SceneHUDObject& display)
            {
                const Camera* camera = display.camera();
                return camera
                           ? glm::distance(camera->transform()->position(), display.transform()->position())
                           : 0;
            });
        int place = 0;
        for (const Ref<SceneHUDObject>& display : s_places.all)
            display->transform()->setSiblingIndex(place++);
    }
    s_places.Update(pauseCreate());
}

// Repeats the bone search for those displays of the entity that use the offset for targets without
// a bone. Displays with the normal offset keep what they have.
void GMEntityManager::FindBonesOfHeads(std::int32_t eid)
{
    for (const std::int32_t type : s_heads.live.mList)
        if (EntityHUDObject* display = s_heads.Find(type, eid); display && display->enabledNullOffset)
            display->FindBone();
}

// Limits how many displays are visible for each type of entity, giving the places to the highest
// priorities first. It reorders the registry's list but no sibling indices, so what is on the
// screen keeps its drawing order until the next sorting.
void GMEntityManager::CapHeads()
{
    // A display whose entity is gone ranks lowest and moves to the end.
    const auto rank = [](const Ref<EntityHUDObject>& display)
    {
        const GMEntity* entity = GetEntity(display->entityId);
        return entity ? entity->visibleHUDPriority : std::numeric_limits<std::int32_t>::min();
    };
    // The sort is stable, so displays of equal priority keep their order among themselves.
    std::ranges::stable_sort(s_heads.all, std::greater(), rank); // also the order in which they load
    std::unordered_map<std::int32_t, std::int32_t> shown;
    for (const Ref<EntityHUDObject>& display : s_heads.all)
    {
        // A display without an entity keeps its last culling state and takes no place from others.
        const GMEntity* entity = GetEntity(display->entityId);
        if (!entity)
            continue;
        const std::int32_t type = entity->entityType(), priority = entity->visibleHUDPriority;
        const std::int32_t most = GMEntityDefine::GetEntityHUDTypeVisibleNum(type);
        // A limit of -1 or a priority of -1 exempts the display: it is visible and uses up no
        // place. With a limit of 2 and the priorities 9, 5, 5 and -1, the first two are visible,
        // the third is culled and the fourth is visible.
        const bool isCounted = most != -1 && priority != -1;
        // The count rises per display and not per entity, so an entity with two counted displays
        // takes two places.
        display->SetCullingVisible(!isCounted || shown[type]++ < most);
    }
}
