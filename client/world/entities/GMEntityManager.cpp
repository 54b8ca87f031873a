/*
 * Keeps the entities by id and takes each through its life: creation or return from the cache,
 * per-frame updates, then deletion or caching. Both ways out pass through TakeOut, which leaves
 * the entity in the map until its release is done. Entities whose skin isn't ready wait in
 * m_WaitCreateMap, and Update starts one of them every second frame. Visibility changes from the
 * culling group, quality changes and script listeners also act on the same map, so loops here must
 * cope with entities that vanish midway.
 */
#include "client/world/entities/GMEntityManager.h"

#include "client/core/LateOrder.h"
#include "client/core/XCamera.h"
#include "client/core/XLogger.h"
#include "client/world/entities/EntityLoggerComponent.h"
#include "client/world/entities/GMEntityDefine.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Layers.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/objects/Scene.h"
#include "engine/rendering/device/DebugDraw.h"

using namespace RirUdero;

REGISTER(GMEntityManager, Component)
{
    using M = GMEntityManager;
    c.ExecutionOrder(LateOrder::c_entities);
    c.Static<&M::onUpdateEvent>("onUpdateEvent");
    c.Static<&M::entityCullingGroup>("entityCullingGroup", Marks::Read);
    c.Operation<&M::Initialize>("Initialize");
    c.Operation<&M::CreateEntity>("CreateEntity");
    c.Operation<&M::CreateCacheEntity>("CreateCacheEntity");
    c.Operation<&M::DeleteEntity>("DeleteEntity");
    c.Operation<&M::CacheEntity>("CacheEntity");
    c.Operation<&M::GetEntity>("GetEntity");
    c.Operation<&M::IsWaitCreate>("IsWaitCreate");
    c.Property<&M::entityMap>("entityMap");
    c.Property<&M::currFrameCreateCount>("currFrameCreateCount");
    c.Property<&M::localEntity, &M::setLocalEntity>("localEntity");
    c.Property<&M::pauseCreate, &M::setPauseCreate>("pauseCreate");
    c.Property<&M::GroundNormalAngle>("GroundNormalAngle");
    c.Property<&M::GroundNormalUnit>("GroundNormalUnit");
    c.Field<&M::m_GroundNormalAngle>("m_GroundNormalAngle");
    c.Field<&M::groundNormalUnit>("groundNormalUnit");
}

void GMEntityManager::Initialize()
{
    // The flag is set before the work, so later calls return at once; CreateEntity can therefore
    // call this every time.
    if (std::exchange(s_IsInit.stored(), true))
        return;
    SceneObject* root = SceneObject::Make("GMEntityManager");
    Scenes::Persist(root);
    m_Instance = Ref(root->AddComponent<GMEntityManager>());
    const auto holder = [&](const char* name)
    { return Ref(SceneObject::Make(name, root->transform())->transform()); };
    s_Actives = holder("GMEntity_Actives");
    s_Cache = holder("GMEntity_Cache");
    s_PoolHUD = holder("GMEntity_Pool_HUD");

    XCullingGroup* group = root->AddComponent<XCullingGroup>();
    entityCullingGroup = Ref(group);
    group->setTargetCamera(XCamera::mainCamera());
    group->setDistances(GMEntityDefine::entityCullingDistances());
    group->onVisibleEvent.Add(&GMEntityManager::OnCullingGroupVisibleChange);
    root->AddComponent<EntityLoggerComponent>();
    AddPresence(*root);
    InitDisplays();

    // Characters don't collide with each other.
    const int entity = Layers::Find("Entity"), common = Layers::Find("Default"),
              own = GMEntityDefine::entityLayer;
    // A layer that isn't found has a negative index, and pairs with such a layer are skipped.
    for (const auto& [a, b] :
         {std::pair(entity, entity), {entity, common}, {own, own}, {own, common}, {own, entity}})
        if (a >= 0 && b >= 0)
            Layers::SetIgnored(a, b, true);
    WorldEntity::Find = [](int id) -> WorldEntity* { return GetEntity(id); };
    WorldEntity::FindOwner = [](const Transform& part) -> WorldEntity*
    {
        // Tests the entities in list order and returns the first whose transform is a parent of
        // the part, so the cost grows with the number of entities.
        for (const std::int32_t id : m_EntityMap.mList)
            if (GMEntity* entity = GetEntity(id); entity && part.IsChildOf(entity->transform()))
                return entity;
        return nullptr;
    };
    QualityManager::onChange.Add(&GMEntityManager::GlobalQualityOnChange);
}

/// Calls `act` once for each entity. Listeners may end entities meanwhile; those are skipped.
template <class F>
void GMEntityManager::ForEach(F&& act)
{
    // The shared list works as a stack, so calls may nest. With three entities the outer call uses
    // places 0 to 2; a nested call appends its own ids from place 3 and cuts the list back to 3 at
    // its end. Access is by index because that growth may move the storage. Entities created
    // meanwhile aren't visited in this pass.
    static std::vector<std::int32_t> s_ids; // static, so that a frame allocates nothing
    const std::size_t first = s_ids.size();
    s_ids.insert(s_ids.end(), m_EntityMap.mList.begin(), m_EntityMap.mList.end());
    const std::size_t last = s_ids.size();
    for (std::size_t i = first; i < last; ++i)
        if (const Ref<GMEntity> entity = GetEntity(s_ids[i]))
            Log::Guard([&] { act(*entity); });
    s_ids.resize(first);
}

// Frame update

void GMEntityManager::Update()
{
    // Comes first, so that the listeners of onUpdateEvent no longer meet entities that lost their
    // object.
    DeleteThoseWithoutObject();
    onUpdateEvent.Raise();
    const auto deltaTime = static_cast<float>(Clock::deltaTime());
    ForEach(
        [&](GMEntity& entity)
        {
            // The id is noted because Update may end the entity. If it has changed afterwards, the
            // entity must not be put into the waiting map under the old id.
            const std::int32_t id = entity.entityId();
            entity.Update(deltaTime);
            if (entity.entityId() != id || entity.skinInitialized())
                return;
            const bool isWaiting = m_WaitCreateMap.ContainsKey(id);
            if (entity.skinInitFrameCount() > 0 && !isWaiting)
                m_WaitCreateMap.Add(id, &entity);
            else if (entity.skinInitFrameCount() <= 0 && isWaiting)
                m_WaitCreateMap.Remove(id);
        });

    // At most one entity is started per even frame, which spreads the load: three waiting entities
    // take at least three even frames.
    if (!m_PauseCreate && !m_WaitCreateMap.empty() && Clock::frameCount() % 2 == 0)
    {
        const std::int32_t first = m_WaitCreateMap.mList[0];
        // The Ref keeps the entity alive once it has left the map. If its skin still isn't
        // initialized after WaitCreate and its frame count is above 0, the next Update queues it
        // again.
        const Ref<GMEntity> entity = m_WaitCreateMap[first];
        m_WaitCreateMap.Remove(first);
        entity->WaitCreate();
    }
    // Counts the CreateEntity calls from one Update to the next, including those made by listeners
    // during the updates above.
    s_created = 0;
    if (!m_PauseCreate && !s_placeless.empty())
        ShareCullingPlaces();
}

void GMEntityManager::LateUpdate()
{
    const auto deltaTime = static_cast<float>(Clock::deltaTime());
    ForEach(
        [&](GMEntity& entity)
        {
            if (entity.isLateUpdateEnabled())
                entity.LateUpdate(deltaTime);
            // Debug drawing doesn't depend on isLateUpdateEnabled.
            if (DebugDraw::isShown)
                entity.OnDrawDebug();
        });
}

// Creation and removal

void GMEntityManager::Place(GMEntity& entity, Transform* holder)
{
    entity.transform()->SetParent(holder, false);
    // Clears whatever local pose the entity had, so a cached entity comes back at the holder's
    // origin.
    entity.transform()->SetLocal(c_zero, c_identity, c_one);
}

Ref<GMEntity> GMEntityManager::CreateEntity(std::int32_t etype)
{
    ++s_created.stored();
    const Ref<GMEntity> entity = New<GMEntity>();
    const std::int32_t id = ++s_GUID.stored();
    try
    {
        // Must precede the line below, which needs the holder that Initialize makes.
        Initialize();
        SceneObject* object = SceneObject::Make("GMEntity", s_Actives);
        object->tag = "Player";
        m_EntityMap.Add(id, entity); // listeners find it, and may end it
        entity->SetBaseData(id, etype, object);
        // SetBaseData may have run a listener that ended the entity, and an ended one must not
        // join the culling group. The caller still receives it, as it does after an exception, so
        // a returned entity isn't proof of a usable one.
        if (GetEntity(id))
            JoinCulling(*entity);
    }
    catch (const std::exception& error)
    {
        XLogger::ERROR_Format("GMEntityManager.CreateEntity  {0}", error.what());
    }
    return entity;
}

Ref<GMEntity> GMEntityManager::CreateCacheEntity(std::int32_t etype, std::int32_t id)
{
    const Ref<GMEntity>* cached = m_CacheMap.TryGet(id);
    if (!cached || !(*cached)->gameObject())
    {
        XLogger::WARNING_Format("GMEntityManager.CreateCacheEntity cache not hit etype = {0} id = {1} ",
                                etype, id);
        // On a miss the new entity gets a fresh id, not the requested one, so callers must read
        // the id from the result.
        return CreateEntity(etype);
    }
    const Ref<GMEntity> entity = *cached;
    try
    {
        m_CacheMap.Remove(id);
        Place(*entity, s_Actives);
        m_EntityMap.Add(id, entity);
        entity->SetBaseData(id, etype, entity->gameObject());
        if (!GetEntity(id)) // a listener has ended it
            return entity;
        m_WaitCreateMap.Set(id, entity);
        // An entity without a place in the culling group joins now. One that kept its place while
        // cached may already be visible, and no event would follow, so it is admitted by hand.
        if (!entity->cullingGroup())
            JoinCulling(*entity);
        else if (entity->cullingVisible()) // the culling group reports changes only
            AdmitEntity(*entity, true);
    }
    catch (const std::exception& error)
    {
        XLogger::ERROR_Format("GMEntityManager.CreateCacheEntity  {0}", error.what());
    }
    return entity;
}

/// Ends an entity's use. Listeners still find the entity by its id, but can't end it a second time.
Ref<GMEntity> GMEntityManager::TakeOut(std::int32_t id)
{
    // Uses Registered rather than GetEntity, so that entities whose object is gone can be taken
    // out too.
    const Ref<GMEntity> entity = Registered(id);
    if (!entity || entity == s_leaving)
        return nullptr;
    // The previous value is kept because Release may lead to another removal: if ending A also
    // ends B, s_leaving goes from A to B and back to A.
    const Ref<GMEntity> outer = std::exchange(s_leaving.stored(), entity);
    m_WaitCreateMap.Remove(id);
    s_placeless.Remove(id);
    AdmitEntity(*entity, false);
    entity->Release();
    m_EntityMap.Remove(id);
    s_leaving = outer;
    return entity;
}

bool GMEntityManager::DeleteEntity(std::int32_t id)
{
    // Cleared before TakeOut, so listeners that run during the release no longer see this entity
    // as the current player.
    if (const GMEntity* entity = Registered(id); entity && entity == s_LocalEntity)
        s_LocalEntity = nullptr, LocalPlayer::current = nullptr; // the grid stays enabled for the next player
    const Ref<GMEntity> entity = TakeOut(id);
    if (!entity)
        return false;
    if (entity->cullingGroup())
        entityCullingGroup->RemoveCullingObject(entity);
    entity->Dispose();
    return true;
}

bool GMEntityManager::CacheEntity(std::int32_t id)
{
    if (m_CacheMap.ContainsKey(id))
    {
        XLogger::ERROR_Format("GMEntityManager.CacheEntity exist entity {0}", id);
        return false;
    }
    const Ref<GMEntity> entity = TakeOut(id);
    if (!entity)
        return false;
    // False here doesn't mean that nothing happened: the entity has already been taken out, and is
    // now disposed.
    if (!entity->gameObject()) // without an object there is nothing to cache
        return entity->Dispose(), false;
    Place(*entity, s_Cache);
    entity->gameObject()->SetActive(false);
    m_CacheMap.Add(id, entity);
    return true;
}

GMEntity* GMEntityManager::Registered(std::int32_t id)
{
    // Also finds entities whose object has been destroyed; GetEntity hides those.
    const Ref<GMEntity>* found = m_EntityMap.TryGet(id);
    return found ? found->get() : nullptr;
}

GMEntity* GMEntityManager::GetEntity(std::int32_t id)
{
    GMEntity* entity = Registered(id);
    return entity && entity->gameObject() ? entity : nullptr;
}

/// Removes entities whose object a script has destroyed.
void GMEntityManager::DeleteThoseWithoutObject()
{
    // Runs backwards and checks the size again, since one deletion may trigger others. If deleting
    // the last of five entries removes three more, one is left: indices 3, 2 and 1 are skipped and
    // 0 is still checked.
    for (std::size_t i = m_EntityMap.mList.size(); i-- > 0;)
        if (i < m_EntityMap.mList.size() && !GetEntity(m_EntityMap.mList[i]))
            DeleteEntity(m_EntityMap.mList[i]);
}

void GMEntityManager::setLocalEntity(GMEntity* entity)
{
    PointPresenceAt(entity ? entity->transform() : nullptr);
    s_LocalEntity = Ref(entity);
    LocalPlayer::current = entity;
}

void GMEntityManager::setPauseCreate(bool pause)
{
    // Without an instance the request is dropped, not remembered for later.
    if (!m_Instance)
        return;
    m_Instance->m_PauseCreate = pause;
    entityCullingGroup->cullingGroup()->enabled = !pause;
    PausePresence(pause);
}

// Events for entities with a negative id are ignored, which is why CreateCacheEntity asks for the
// visibility itself.
void GMEntityManager::OnCullingGroupVisibleChange(Counted* object, bool visible)
{
    // Cached entities keep their slot in the group.
    if (auto* entity = dynamic_cast<GMEntity*>(object); entity && entity->entityId() >= 0)
        AdmitEntity(*entity, visible);
}

void GMEntityManager::GlobalQualityOnChange(QualityManager::QualityLevel, QualityManager::QualityLevel)
{
    ForEach(
        [](GMEntity& entity)
        {
            if (entity.skinInitialized())
                entity.Skin_UpdateAvatarQuality();
        });
}

void GMEntityManager::OnDestroy()
{
    QualityManager::onChange.Remove(&GMEntityManager::GlobalQualityOnChange);
    setLocalEntity(nullptr);
    // Works on a copy of the ids, as Dispose may change the map. Registered includes entities
    // without an object, which need disposing as well.
    for (const std::int32_t id : std::vector(m_EntityMap.mList))
        if (const Ref<GMEntity> entity = Registered(id))
            entity->Dispose();
    m_EntityMap.Clear();
    s_placeless.Clear();
    // These events are static and would otherwise keep their listeners after the manager is gone.
    // An event added to these classes needs its reset here too.
    EntityMovement::onMoveEvent = nullptr;
    GMEntity::onZoneAreaEvent = nullptr;
    GMEntity::onVisibleEvent = nullptr;
    GMEntity::onCreateEvent = nullptr;
    GMEntity::onPartChangeEvent = nullptr;
    EntitySurroundings::onEnvStateChangeEvent = nullptr;
    EntityMovement::onJumpEvent = nullptr;
    EntityMovement::onCurveAnimaStepChange = nullptr;
    EntityMovement::onJumpStateChange = nullptr;
    EntityMovement::onHighJump = nullptr;
    EntityMovement::onContactJumpTrigger = nullptr;
    EntitySurroundings::onMinFlyHeightEvent = nullptr;
    EntitySurroundings::onCanDivingEvent = nullptr;
    onUpdateEvent = nullptr;
    EndDisplays();
}
