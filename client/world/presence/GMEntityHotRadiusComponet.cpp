#include "client/world/presence/GMEntityHotRadiusComponet.h"

#include "client/core/XLogger.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

using namespace RirUdero;

REGISTER(HotRadiusGroup, Counted)
{
    c.Field<&HotRadiusGroup::isChange>("isChange");
    c.Field<&HotRadiusGroup::enterIds>("enterIds");
    c.Field<&HotRadiusGroup::leaveIds>("leaveIds");
}

REGISTER(GMEntityHotRadiusComponet, Component)
{
    using R = GMEntityHotRadiusComponet;
    c.Field<&R::pauseLock>("pauseLock");
    c.Field<&R::isGroupChange>("isGroupChange");
    c.Callback<&R::onHotChange>("onHotChange");
    c.Property<&R::groupMap>("groupMap");
    c.Operation<&R::UpdateEntity>("UpdateEntity");
}

EXTEND(GMEntity)
{
    using E = GMEntity;
    c.Static<&E::hotRadiusMaxCount>("hotRadiusMaxCount");
    c.Field<&E::autoSyncBodyHotRadius>("autoSyncBodyHotRadius");
    c.Property<&E::hotRadius>("hotRadius");
    c.Operation<&E::HotRadius_SetRadius>("HotRadius_SetRadius");
    c.Operation<&E::Utility_SyncHotRadiusByPart>("Utility_SyncHotRadiusByPart");
}

void GMEntityHotRadiusComponet::UpdateEntity(const GMEntity& entity)
{
    const GMEntity* local = GMEntityManager::localEntity();
    if (!local)
        return;
    const std::int32_t id = entity.entityId();
    const float distance = glm::distance(entity.worldPosition(), local->worldPosition());
    for (std::size_t i = 0; i < entity.hotRadius().size(); ++i)
    {
        const float radius = entity.hotRadius()[i];
        if (!(radius > 0))
            continue;
        const auto index = static_cast<std::int32_t>(i);
        if (!m_GroupMap.ContainsKey(index))
            m_GroupMap.Add(index, New<HotRadiusGroup>());
        HotRadiusGroup& group = *m_GroupMap[index];
        const bool wasNear = group.enterIds.ContainsKey(id);
        if (distance <= radius && !wasNear)
        {
            isGroupChange = group.isChange = true;
            group.enterIds.Add(id, true);
            group.leaveIds.Remove(id);
        }
        else if (!(distance <= radius) && wasNear)
            Leave(group, id);
    }
}

void GMEntityHotRadiusComponet::Leave(HotRadiusGroup& group, std::int32_t id)
{
    isGroupChange = group.isChange = true;
    group.enterIds.Remove(id);
    group.leaveIds.Set(id, true);
}

void GMEntityHotRadiusComponet::Forget(const GMEntity& entity)
{
    for (const std::int32_t index : m_GroupMap.mList)
        if (HotRadiusGroup& group = *m_GroupMap[index]; group.enterIds.ContainsKey(entity.entityId()))
            Leave(group, entity.entityId());
}

void GMEntityHotRadiusComponet::Update()
{
    if (pauseLock || Clock::frameCount() % 5 != 0 || !std::exchange(isGroupChange, false))
        return;
    std::vector<std::pair<Ref<HotRadiusGroup>, std::vector<std::int32_t>>> told;
    for (const std::int32_t index : m_GroupMap.mList)
        told.emplace_back(m_GroupMap[index], m_GroupMap[index]->leaveIds.mList);
    onHotChange.Raise();
    for (const auto& [group, ids] : told)
    {
        for (const std::int32_t id : ids)
            group->leaveIds.Remove(id);
        group->isChange =
            !group->leaveIds.empty(); // entities that a listener has ended are reported next time
    }
}

// Members of GMEntity

void GMEntity::HotRadius_SetRadius(std::int32_t idx, float radius)
{
    if (idx < 0 || idx >= hotRadiusMaxCount)
        return XLogger::ERROR_Format(
            "GMEntity_HotRadius.HotRadius_SetRadius idx: {0}  hotRadiusMaxCount: {1} ", idx,
            hotRadiusMaxCount.stored());
    if (m_hotRadius.size() <= static_cast<std::size_t>(idx))
        m_hotRadius.resize(static_cast<std::size_t>(std::min(hotRadiusMaxCount.stored(), idx + 3)));
    m_hotRadius[static_cast<std::size_t>(idx)] = radius;
}

void GMEntity::Utility_SyncHotRadiusByPart(std::int32_t partType, std::int32_t hotIdx, bool isMainAvatar)
{
    const SceneObject* model = ModelOf(partType, isMainAvatar);
    const CapsuleCollider* capsule = model ? model->GetComponent<CapsuleCollider>() : nullptr;
    if (!capsule)
        capsule = m_skinCapsuleCollider;
    if (model && capsule)
        HotRadius_SetRadius(hotIdx, model->transform()->localScale().y * 2 * capsule->radius());
}

void GMEntity::HotRadius_Update()
{
    if (!m_hotRadius.empty() && !IsLocalPlayer() && GMEntityManager::entityHotRadiusComponet)
        GMEntityManager::entityHotRadiusComponet->UpdateEntity(*this);
}

void GMEntity::HotRadius_Release()
{
    if (!m_hotRadius.empty() && GMEntityManager::entityHotRadiusComponet)
        GMEntityManager::entityHotRadiusComponet->Forget(*this);
}
