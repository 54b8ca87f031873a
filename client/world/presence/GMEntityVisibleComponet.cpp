#include "client/world/presence/GMEntityVisibleComponet.h"

#include "client/world/entities/GMEntityDefine.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/rendering/camera/Camera.h"

using namespace RirUdero;

REGISTER(GMEntityVisibleComponet, Component)
{
    using V = GMEntityVisibleComponet;
    c.Field<&V::tickTime>("tickTime");
    c.Static<&V::s_EntityDisMap>("s_EntityDisMap");
    c.Operation<&V::AddMaxCountEntity>("AddMaxCountEntity");
    c.Operation<&V::RemoveMaxCountEntity>("RemoveMaxCountEntity");
    c.Operation<&V::UpdateVisible>("UpdateVisible", {false});
}

REGISTER(GMEntityVisibleHUDComponet, Component)
{
    c.Field<&GMEntityVisibleHUDComponet::tickTime>("tickTime");
    c.Static<&GMEntityManager::hudCapsChanged>("nextFrameForce");
}

void GMEntityVisibleComponet::Start()
{
    Camera::onPreRender.Add(this, &GMEntityVisibleComponet::OnPreRender);
}

void GMEntityVisibleComponet::OnDestroy()
{
    Camera::onPreRender.Remove(this, &GMEntityVisibleComponet::OnPreRender);
}

void GMEntityVisibleComponet::OnPreRender(Camera* camera)
{
    const XCullingGroup* group = GMEntityManager::entityCullingGroup;
    if (group && group->targetCamera() == camera)
        UpdateVisible();
}

void GMEntityVisibleComponet::AddMaxCountEntity(GMEntity& entity)
{
    const std::int32_t most = GMEntityDefine::GetEntityTypeVisibleNum(entity.entityType());
    if (most != -1 && entity.visiblePriority != -1)
    {
        const std::int32_t* known = n_CurrVisibleTypeCount.TryGet(entity.entityType());
        const std::int32_t count = known ? *known : 0;
        if (count >= most)
            return entity.SetVisible(EntityVisibleTag::MaxCount, false);
        n_CurrVisibleTypeCount.Set(entity.entityType(), count + 1);
    }
    entity.SetVisible(EntityVisibleTag::MaxCount, true);
}

void GMEntityVisibleComponet::RemoveMaxCountEntity(const GMEntity& entity)
{
    std::int32_t* count = n_CurrVisibleTypeCount.TryGet(entity.entityType());
    if (count && *count > 0 && entity.visiblePriority != -1 && entity.IsVisible(EntityVisibleTag::MaxCount))
        --*count;
}

void GMEntityVisibleComponet::UpdateVisible(bool force)
{
    const double now = Clock::realTime();
    if (!force && now - m_LastTime < tickTime)
        return;
    m_LastTime = now;
    if (!GMEntityManager::entityMap().empty())
        Rank();
}

/// Returns 0 for distances that are not finite, since they can't be sorted.
static float Distance(Vector3 from, const GMEntity& to)
{
    const float distance = glm::distance(from, to.worldPosition());
    return std::isfinite(distance) ? distance : 0;
}

void GMEntityVisibleComponet::Rank()
{
    XCullingGroup& group = *GMEntityManager::entityCullingGroup;
    std::vector<std::int32_t>* places = nullptr;
    const std::int32_t count = group.QueryIndices(true, places, 0);
    if (count == 0)
        return;
    const Transform* eye = group.referenceTransform();
    auto ranked = std::exchange(m_ranked, {}); // moved out, since listeners may start another update
    for (std::int32_t i = 0; i < count; ++i)
        if (auto* entity = dynamic_cast<GMEntity*>(group.GetCullingObjectByIndex((*places)[std::size_t(i)])))
            ranked.emplace_back(entity, eye ? Distance(eye->position(), *entity) : 0);
    std::ranges::sort(ranked,
                      [](const auto& a, const auto& b)
                      {
                          return a.first->visiblePriority != b.first->visiblePriority
                                     ? a.first->visiblePriority > b.first->visiblePriority
                                     : a.second < b.second;
                      });

    s_EntityDisMap.Clear();
    for (const std::int32_t type : n_CurrVisibleTypeCount.mList)
        n_CurrVisibleTypeCount[type] = 0;
    const GMEntity* local = GMEntityManager::localEntity();
    for (const auto& [entity, distance] : ranked)
    {
        if (!entity || !entity->cullingVisible() || GMEntityManager::IsWaitCreate(entity->entityId()))
            continue;
        if (local && entity->skinInitialized())
            s_EntityDisMap.Set(entity->entityId(), Distance(local->worldPosition(), *entity));
        AddMaxCountEntity(*entity);
    }
    s_EntityDisMap.Sort([](std::int32_t a, std::int32_t b) { return s_EntityDisMap[a] < s_EntityDisMap[b]; });
    ranked.clear();
    m_ranked = std::move(ranked);
}

void GMEntityVisibleHUDComponet::Await()
{
    if (m_LastTime < 0)
        m_LastTime = Clock::realTime();
}

void GMEntityVisibleHUDComponet::Update()
{
    const bool isAwaited = m_LastTime >= 0;
    if (isAwaited ? Clock::realTime() - m_LastTime < tickTime : !GMEntityManager::hudCapsChanged)
        return;
    GMEntityManager::CapHeads();
    m_LastTime = -1;
    GMEntityManager::hudCapsChanged = false;
}
