/*
 * Fetches one scene object per wish, from a pool, the cache or a loader, and passes it to a
 * callback. Start tries Take first and may thus call onReady before it returns; otherwise a
 * Running record waits for the loader. Each Start drops a wish that is still pending, whose
 * callback then never comes. GiveBack is the way back, to the pool or to destruction.
 */
#include "client/assets/ObjectLoad.h"

#include "client/assets/AssetCache.h"
#include "client/assets/GopManager.h"
#include "client/core/EngineExtension.h"

using namespace AssetManagement;

namespace
{
GameObjectPool* Pool(const char* name)
{
    GopManager* pools = name ? GopManager::Instance() : nullptr;
    return pools ? pools->TryGet(name) : nullptr;
}
} // namespace

SceneObject* ObjectLoad::Take(const Wish& wish)
{
    GameObjectPool* pool = Pool(wish.pool);
    if (SceneObject* idle = pool ? pool->Get(wish.name, false) : nullptr)
    {
        EngineExtension::SetParentOEx(*idle->transform(), wish.parent);
        return idle;
    }
    return wish.atOnce ? AssetCache::InstantiateObject<SceneObject>(wish.name, wish.parent) : nullptr;
}

void ObjectLoad::Start(const Wish& wish, Ready onReady)
{
    Drop();
    m_error.clear();
    if (SceneObject* object = Take(wish))
        return onReady(object);

    AssetInternalLoader* loader =
        wish.name.empty() ? nullptr : AssetInternalLoader::Get(wish.name, ClassOf<SceneObject>());
    if (!loader)
    {
        m_error = AssetInternalLoader::NonExist;
        return onReady(nullptr);
    }
    m_running = New<Running>();
    m_running->load = this;
    m_running->owner = m_owner;
    m_running->loader = loader;
    // Left unset, parent means that none was wished for; set but null, that it has been destroyed,
    // which ends the wish.
    if (wish.parent)
        m_running->parent = wish.parent;
    m_running->onReady = std::move(onReady);
    loader->onComplete.Add(m_running.get(), &Running::OnComplete);
}

void ObjectLoad::Drop()
{
    if (!m_running)
        return;
    // Cleared as well as unsubscribed, because OnComplete may be running right now and checks load
    // again after Instantiate.
    m_running->load = nullptr;
    m_running->loader->onComplete.Remove(m_running.get(), &Running::OnComplete);
    m_running = nullptr;
}

void ObjectLoad::Running::OnComplete(AssetInternalLoader* loader)
{
    // Clearing m_running can drop the last other reference, so this one keeps the record alive to
    // the end.
    const Ref<Running> self = this;
    // A component that has ended keeps its memory until the end of the frame.
    const auto isWanted = [this] { return load && owner && (!parent || *parent); };
    SceneObject* object = nullptr;
    if (isWanted() && loader->Error().empty())
        object = loader->Instantiate<SceneObject>(parent ? parent->get() : nullptr);
    if (!isWanted()) // what ran in the copy may have ended the wish
    {
        GiveBack(object);
        if (load)
            load->m_running = nullptr;
        return;
    }
    // Both are settled before onReady, which may call Start again.
    load->m_error = loader->Error();
    load->m_running = nullptr;
    onReady(object);
}

void ObjectLoad::GiveBack(SceneObject* object, const char* poolName, const std::string& name)
{
    if (!object)
        return;
    GameObjectPool* pool = name.empty() ? nullptr : Pool(poolName);
    if (pool)
        pool->Release(object, name);
    else if (AssetCache::ContainsInstanceObject(object))
        AssetCache::DestroyAsset(object);
    else
        Destroy(object);
}
