#include "client/assets/GameObjectPool.h"

#include "client/assets/AssetCache.h"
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
} // namespace

GameObjectPool::Map::iterator GameObjectPool::Drop(Map::iterator entry)
{
    auto next = std::next(entry);
    entry->second.clear();
    m_spares.push_back(m_PoolMap.extract(entry));
    return next;
}

SceneObject* GameObjectPool::Get(const std::string& name, bool isCreate)
{
    auto at = m_PoolMap.find(name);
    while (at != m_PoolMap.end())
    {
        std::vector<GameObjectInfo>& waiting = at->second;
        Ref<SceneObject> object = waiting.front().p_GameObject;
        waiting.erase(waiting.begin());
        if (waiting.empty())
        {
            Drop(at);
            at = m_PoolMap.end();
        }
        if (object) // it may have been destroyed meanwhile
            return object;
    }
    return isCreate ? SceneObject::Make(name) : nullptr;
}

void GameObjectPool::Release(SceneObject* gameObject, const std::string& name)
{
    if (!gameObject)
        return;
    if (m_IsDestroy)
        return End(gameObject);
    if (name.empty())
        return;
    // First, since its components hear of it and may ask the pool for an object.
    gameObject->SetActive(false);
    if (gameObject->destroyed())
        return;
    gameObject->transform()->SetParent(transform());
    auto at = m_PoolMap.find(name);
    if (at == m_PoolMap.end() && !m_spares.empty())
    {
        m_spares.back().key() = name;
        at = m_PoolMap.insert(std::move(m_spares.back())).position;
        m_spares.pop_back();
    }
    else if (at == m_PoolMap.end())
        at = m_PoolMap.try_emplace(name).first;
    at->second.push_back({gameObject, Clock::gameTime()});
}

void GameObjectPool::Update()
{
    if (++m_FrameCount % 60 != 0)
        return;
    const double now = Clock::gameTime();
    for (auto at = m_PoolMap.begin(); at != m_PoolMap.end();)
    {
        std::vector<GameObjectInfo>& waiting = at->second;
        auto fresh = std::find_if(waiting.begin(), waiting.end(),
                                  [&](const GameObjectInfo& info)
                                  { return now - info.p_ReleaseTime <= lifeTimeLength; });
        std::for_each(waiting.begin(), fresh, [](const GameObjectInfo& info) { End(info.p_GameObject); });
        waiting.erase(waiting.begin(), fresh);
        at = waiting.empty() ? Drop(at) : std::next(at);
    }
}

void GameObjectPool::UnloadAll()
{
    for (const auto& [name, waiting] : m_PoolMap)
        for (const GameObjectInfo& info : waiting)
            End(info.p_GameObject);
    m_PoolMap.clear();
}

void GameObjectPool::OnDestroy()
{
    m_IsDestroy = true;
    UnloadAll();
}
