/*
 * Fills one pool per asset name with copies of its template and hands them out oldest first.
 * `CreateCachePool` hangs a component for the name on one shared object; its `Start` asks for the
 * template, `LoadDone` keeps it, and from then on `Update` makes the copies. `TryGetGameObject`
 * finds the pool through the static map and makes no copy itself.
 */
#include "client/assets/PreCreateCachePool.h"

#include "client/assets/AssetUtility.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/objects/Scene.h"

using namespace AssetManagement;

REGISTER(PreCreateCachePool, Component)
{
    c.Static<&PreCreateCachePool::s_pools>("s_pools", Marks::Read);
    c.Static<&PreCreateCachePool::s_rootGameObject>("s_rootGameObject", Marks::Read);
    c.Field<&PreCreateCachePool::assetName>("assetName");
    c.Field<&PreCreateCachePool::maxCount>("maxCount");
    c.Field<&PreCreateCachePool::currentCount>("currentCount", Marks::Read);
    c.Operation<&PreCreateCachePool::CreateCachePool>("CreateCachePool");
    c.Operation<&PreCreateCachePool::TryGetGameObject>("TryGetGameObject");
}

/// Where the copies wait: outside every camera.
static constexpr Vector3 c_far{5000, 5000, 5000};

void PreCreateCachePool::CreateCachePool(const std::string& assetName, std::int32_t maxCount)
{
    if (!s_rootGameObject)
    {
        s_rootGameObject = SceneObject::Make("PreCreateCachePool");
        Scenes::Persist(s_rootGameObject);
    }
    // The lookup enters a null for a new name, which the last line of this method replaces.
    if (assetName.empty() || s_pools[assetName])
        return;
    auto* pool = s_rootGameObject->AddComponent<PreCreateCachePool>();
    pool->assetName = assetName;
    pool->maxCount = maxCount;
    s_pools[assetName] = pool;
}

SceneObject* PreCreateCachePool::TryGetGameObject(const std::string& assetName)
{
    auto at = s_pools.find(assetName);
    if (at == s_pools.end() || !at->second)
        return nullptr;
    auto& waiting = at->second->m_InstanceGameobjets;
    Ref<SceneObject> oldest;
    // Entries that read as null are dropped on the way to the first usable copy.
    while (!oldest && !waiting.empty())
    {
        oldest = waiting.front();
        waiting.pop_front();
    }
    return oldest;
}

void PreCreateCachePool::Start()
{
    if (AssetInternalLoader* loader = AssetUtility::LoadAsset<SceneObject>(assetName))
        loader->onComplete.Add(this, &PreCreateCachePool::LoadDone);
}

void PreCreateCachePool::LoadDone(AssetInternalLoader* loader)
{
    m_RawGameObject = HeldAsset<SceneObject>::Of(*loader);
}

void PreCreateCachePool::Update()
{
    if (!m_RawGameObject)
        return;
    currentCount = static_cast<std::int32_t>(m_InstanceGameobjets.size());
    // At most one copy in every third frame spreads the cost. With a `maxCount` of 800 the filling
    // stops at 500 and goes on once a copy is taken.
    if (Clock::frameCount() % 3 == 0 && currentCount < std::min(maxCount, 500))
        m_InstanceGameobjets.emplace_back(
            Instantiate(m_RawGameObject, c_far, c_identity, s_rootGameObject->transform()));
}
