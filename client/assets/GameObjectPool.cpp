/*
 * Parks released scene objects under the pool's own transform and hands them out again by name.
 * Release switches an object off and lets Keep file it in m_PoolMap and m_waiting; Get and Update
 * remove it from both through Take. m_PoolMap holds the objects of a name in order of release,
 * while m_waiting tells whether an object lies here, so the two must change together. Emptied
 * nodes of both containers go to spare lists, from which Keep refills them.
 */
#include "client/assets/GameObjectPool.h"

#include "client/assets/AssetCache.h"
#include "client/core/XLogger.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

using AssetManagement::AssetCache;

REGISTER(GameObjectPool, Component) {}

namespace
{
void End(const Ref<SceneObject>& object)
{
    if (AssetCache::ContainsInstanceObject(object))
        AssetCache::DestroyAsset(object);
    else if (object)
        Destroy(object);
}

bool IsPooled(const SceneObject& object)
{
    // The parent decides, since Keep makes a waiting object a direct child of its pool. Contains
    // is asked as well, because the cradle is such a child without waiting.
    const Transform* parent = object.transform()->parent();
    const auto* pool = parent ? parent->sceneObject()->GetComponent<GameObjectPool>() : nullptr;
    return pool && pool->Contains(object);
}
} // namespace

GameObjectPool::Map::iterator GameObjectPool::Drop(Map::iterator entry)
{
    // Extracting the node invalidates its iterator, so the next one is fetched first.
    auto next = std::next(entry);
    entry->second.clear();
    m_spares.push_back(m_PoolMap.extract(entry));
    return next;
}

Ref<SceneObject> GameObjectPool::Take(const GameObjectInfo& info)
{
    if (auto node = m_waiting.extract(info.p_GameObject.handle()))
        m_spareWaiting.push_back(std::move(node));
    return info.p_GameObject;
}

SceneObject* GameObjectPool::Get(const std::string& name, bool isCreate)
{
    auto at = m_PoolMap.find(name);
    // Skips objects that were destroyed while they waited. Once the list is used up, Drop has
    // removed the entry and the loop must end.
    while (at != m_PoolMap.end())
    {
        std::vector<GameObjectInfo>& waiting = at->second;
        const Ref<SceneObject> object = Take(waiting.front());
        waiting.erase(waiting.begin());
        if (waiting.empty())
        {
            Drop(at);
            at = m_PoolMap.end();
        }
        if (object && !object->isDestroyPending()) // someone may have destroyed it meanwhile
            return object;
    }
    return isCreate ? SceneObject::Make(name) : nullptr;
}

void GameObjectPool::Release(SceneObject* gameObject, const std::string& name)
{
    if (!gameObject || gameObject->isDestroyPending())
        return;
    if (m_IsDestroy)
        return End(gameObject);
    if (name.empty())
        return;
    if (IsPooled(*gameObject))
        return XLogger::ERROR_Format("GameObjectPool::Release {0} {1} is in a pool already", name,
                                     gameObject->name());
    // First, since its components are notified and may ask the pool for an object.
    gameObject->SetActive(false);
    // Those notified by SetActive may have destroyed the object or released it themselves, so both
    // are tested again.
    if (gameObject->destroyed() || gameObject->isDestroyPending() || IsPooled(*gameObject))
        return;
    if (!AssetCache::ContainsInstanceObject(gameObject))
        return Keep(*gameObject, name);
    if (!m_Cradle)
    {
        m_Cradle = SceneObject::Make("Cradle", transform());
        m_Cradle->SetActive(false);
    }
    if (SceneObject* fresh = AssetCache::CopyAgain(*gameObject, m_Cradle->transform()))
    {
        fresh->SetActive(false);
        Keep(*fresh, name);
    }
    gameObject->transform()->SetParent(m_Cradle->transform()); // its owner is rid of it at once
    End(gameObject);
}

void GameObjectPool::Keep(SceneObject& object, const std::string& name)
{
    object.transform()->SetParent(transform());
    if (m_spareWaiting.empty())
        m_waiting.insert(object.handle());
    else
    {
        m_spareWaiting.back().value() = object.handle();
        m_waiting.insert(std::move(m_spareWaiting.back()));
        m_spareWaiting.pop_back();
    }
    auto at = m_PoolMap.find(name);
    if (at == m_PoolMap.end() && !m_spares.empty())
    {
        m_spares.back().key() = name;
        at = m_PoolMap.insert(std::move(m_spares.back())).position;
        m_spares.pop_back();
    }
    else if (at == m_PoolMap.end())
        at = m_PoolMap.try_emplace(name).first;
    at->second.push_back({&object, Clock::gameTime()});
}

void GameObjectPool::Update()
{
    if (++m_FrameCount % 60 != 0)
        return;
    const double now = Clock::gameTime();
    for (auto at = m_PoolMap.begin(); at != m_PoolMap.end();)
    {
        std::vector<GameObjectInfo>& waiting = at->second;
        // Keep appends, so the longest waits come first and the expired ones form a prefix. With a
        // limit of 20 and now at 100, releases at 75, 79 and 85 have waited 25, 21 and 15: the
        // first two end, the third stays.
        auto fresh = std::find_if(waiting.begin(), waiting.end(),
                                  [&](const GameObjectInfo& info)
                                  { return now - info.p_ReleaseTime <= lifeTimeLength; });
        std::for_each(waiting.begin(), fresh, [this](const GameObjectInfo& info) { End(Take(info)); });
        waiting.erase(waiting.begin(), fresh);
        at = waiting.empty() ? Drop(at) : std::next(at);
    }
}

void GameObjectPool::UnloadAll()
{
    m_waiting.clear();
    // The map is swapped out first, so that a Release set off by End fills the new map instead of
    // the one being walked.
    for (const auto& [name, waiting] : std::exchange(m_PoolMap, {}))
        for (const GameObjectInfo& info : waiting)
            End(info.p_GameObject);
}

void GameObjectPool::OnDestroy()
{
    // Set before UnloadAll, so that whatever is released meanwhile ends instead of being kept.
    m_IsDestroy = true;
    UnloadAll();
}
