/*
 * Gives out shared pools by name from one persistent component that is built on demand. TryGet
 * looks a pool up and falls back to Create, which hangs a new child object with a GameObjectPool
 * under the manager and records it in m_AllPool. Once OnDestroy has set s_IsOnDestroy, neither
 * Instance nor TryGet builds anything, so late callers must be ready for null.
 */
#include "client/assets/GopManager.h"

#include "client/core/PersistentObject.h"
#include "client/core/XLogger.h"
#include "engine/objects/Register.h"

REGISTER(GopManager, Component) {}

GopManager* GopManager::Instance()
{
    if (!m_Instance && !s_IsOnDestroy)
        m_Instance = MakePersistentObject("GopManager")->AddComponent<GopManager>();
    return m_Instance;
}

GameObjectPool* GopManager::Create(const std::string& poolName)
{
    if (poolName.empty())
    {
        XLogger::ERROR("GopManager::Create()  poolName=null");
        return nullptr;
    }
    if (m_AllPool.contains(poolName))
    {
        XLogger::ERROR_Format("GopManager::Create()  poolName = {0} already exist", poolName);
        return nullptr;
    }
    auto* pool = SceneObject::Make(poolName, transform())->AddComponent<GameObjectPool>();
    m_AllPool.emplace(poolName, pool);
    return pool;
}

GameObjectPool* GopManager::Get(const std::string& poolName) const
{
    auto at = m_AllPool.find(poolName);
    return at == m_AllPool.end() ? nullptr : at->second.get();
}

GameObjectPool* GopManager::TryGet(const std::string& poolName)
{
    if (s_IsOnDestroy)
        return nullptr;
    GameObjectPool* pool = Get(poolName);
    return pool ? pool : Create(poolName);
}

void GopManager::ClearAll(const std::vector<std::string>& ignores)
{
    // A pool may have been destroyed while its entry stays, hence the test for null.
    for (const auto& [name, pool] : m_AllPool)
        if (pool && std::find(ignores.begin(), ignores.end(), name) == ignores.end())
            pool->UnloadAll();
}
