// Components on the manager's object that decide which entities are shown, and find those near the player.

#include "client/avatar/shadows/XProjShadow.h"
#include "client/world/entities/GMEntityDefine.h"
#include "client/world/presence/GMEntityHotRadiusComponet.h"
#include "client/world/presence/GMEntityNGridComponent.h"
#include "client/world/presence/GMEntityVisibleComponet.h"
#include "client/world/presence/GMEntityZoneComponet.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

using namespace RirUdero;

EXTEND(GMEntityManager)
{
    using M = GMEntityManager;
    c.Static<&M::entityVisibleComponet>("entityVisibleComponet", Marks::Read);
    c.Static<&M::entityHUDVisibleComponet>("entityHUDVisibleComponet", Marks::Read);
    c.Static<&M::entityHotRadiusComponet>("entityHotRadiusComponet", Marks::Read);
    c.Static<&M::entityZoneComponet>("entityZoneComponet", Marks::Read);
    c.Static<&M::entityNGridComponet>("entityNGridComponet", Marks::Read);
}

State<Ref<GMEntityVisibleComponet>> GMEntityManager::entityVisibleComponet;
State<Ref<GMEntityVisibleHUDComponet>> GMEntityManager::entityHUDVisibleComponet;
State<Ref<GMEntityHotRadiusComponet>> GMEntityManager::entityHotRadiusComponet;
State<Ref<GMEntityZoneComponet>> GMEntityManager::entityZoneComponet;
State<Ref<GMEntityNGridComponent>> GMEntityManager::entityNGridComponet;

void GMEntityManager::AddPresence(SceneObject& root)
{
    entityVisibleComponet = Ref(root.AddComponent<GMEntityVisibleComponet>());
    entityHUDVisibleComponet = Ref(root.AddComponent<GMEntityVisibleHUDComponet>());
    entityHotRadiusComponet = Ref(root.AddComponent<GMEntityHotRadiusComponet>());
    entityZoneComponet = Ref(root.AddComponent<GMEntityZoneComponet>());
    entityNGridComponet = Ref(root.AddComponent<GMEntityNGridComponent>());
    entityNGridComponet->totalSize = GMEntityDefine::ngridMaxSize;
    entityNGridComponet->setCellSize(GMEntityDefine::ngridCellSize);
}

void GMEntityManager::PausePresence(bool pause)
{
    entityNGridComponet->setEnabled(!pause);
    entityHotRadiusComponet->pauseLock = pause;
}

void GMEntityManager::PointPresenceAt(Transform* local)
{
    if (!entityNGridComponet)
        return;
    if (XProjShadow* shadows = XProjShadow::scene())
        shadows->centerTransform = local;
    entityNGridComponet->setReferenceTarget(local);
    if (local)
        return;
    entityNGridComponet->setEnabled(false);
    entityNGridComponet->Clear();
}

void GMEntityManager::AdmitEntity(GMEntity& entity, bool visible)
{
    if (!entityVisibleComponet)
        return;
    if (visible)
        entityVisibleComponet->AddMaxCountEntity(entity);
    else
        entityVisibleComponet->RemoveMaxCountEntity(entity);
}

// The culling group has a fixed number of slots. In a larger crowd, the nearest entities have them.

void GMEntityManager::JoinCulling(GMEntity& entity)
{
    if (s_placeless.empty()) // the group logs an error when it is full; once per crowd is enough
        entityCullingGroup->AddCullingObject(&entity);
    if (!entity.cullingGroup())
        s_placeless.Set(entity.entityId(), &entity);
}

void GMEntityManager::GiveUpCullingPlace(GMEntity& entity)
{
    const std::int32_t id = entity.entityId();
    if (entity.cullingVisible())
    {
        entity.OnXCullingVisible(false);
        entityCullingGroup->onVisibleEvent.Raise(&entity, false);
    }
    if (!entity.cullingGroup()) // a listener has ended the entity
        return;
    entityCullingGroup->RemoveCullingObject(&entity);
    if (id >= 0 && GetEntity(id) == &entity)
        s_placeless.Set(id, &entity);
}

void GMEntityManager::ShareCullingPlaces()
{
    constexpr int c_pause = 15;   // frames
    constexpr float c_margin = 2; // smallest difference in distance that is worth a change
    XCullingGroup& group = *entityCullingGroup;
    const Transform* eye = group.referenceTransform();
    if (!eye || Clock::frameCount() % c_pause != 0)
        return;

    using Ranked = std::pair<float, Ref<GMEntity>>;
    std::vector<Ranked> waiting, holders;
    for (const std::int32_t id : m_EntityMap.mList)
    {
        const Ref<GMEntity>& entity = m_EntityMap[id];
        const float distance = glm::distance(eye->position(), entity->worldPosition());
        const float rank = entity == s_LocalEntity ? 0 : std::isfinite(distance) ? distance : FLT_MAX;
        (entity->cullingGroup() ? holders : waiting).emplace_back(rank, entity);
    }
    for (const std::int32_t id : m_CacheMap.mList) // cached entities are invisible
        if (m_CacheMap[id]->cullingGroup())
            holders.emplace_back(std::numeric_limits<float>::infinity(), m_CacheMap[id]);
    std::ranges::sort(waiting, {}, &Ranked::first);
    std::ranges::sort(holders, std::greater(), &Ranked::first);

    auto farthest = holders.begin();
    for (const auto& [distance, entity] : waiting)
    {
        if (group.isFull())
        {
            if (farthest == holders.end() || farthest->first <= distance + c_margin)
                return;
            GiveUpCullingPlace(*farthest++->second);
        }
        if (group.isFull() || !s_placeless.Remove(entity->entityId()))
            continue;
        group.AddCullingObject(entity);
    }
}
