#pragma once

#include "engine/objects/SceneObject.h"

#include <unordered_set>

/// Keeps scene objects, inactive and by name, until someone wants one or their time is up. A copy of a template that is
/// let go ends, with all that its owner did to it, and a fresh copy replaces it.
class GameObjectPool : public Component
{
    REGISTERED(GameObjectPool)

public:
    struct GameObjectInfo
    {
        Ref<SceneObject> p_GameObject;
        double p_ReleaseTime; ///< in game time
    };
    using Map = std::unordered_map<std::string, std::vector<GameObjectInfo>>;

    /// The object that waits longest, still inactive. When the pool is empty, a new empty object, or null.
    SceneObject* Get(const std::string& name, bool isCreate = true);
    /// One that lies in a pool already stays there, with an error in the log.
    void Release(SceneObject* gameObject, const std::string& name);
    bool Contains(const SceneObject& object) const { return m_waiting.contains(object.handle()); }
    bool ContainsKey(const std::string& name) const { return m_PoolMap.contains(name); }
    void UnloadAll();

    std::int32_t typeCount() const { return static_cast<std::int32_t>(m_PoolMap.size()); }
    const Map& poolMap() const { return m_PoolMap; }

    float lifeTimeLength = 20; ///< seconds of game time that an object may wait

protected:
    void Update() override;
    void OnDestroy() override;

private:
    using Waiting = std::unordered_set<const Handle*>;

    void Keep(SceneObject& object, const std::string& name);
    Map::iterator Drop(Map::iterator entry);
    /// It leaves the pool.
    Ref<SceneObject> Take(const GameObjectInfo& info);

    Ref<SceneObject> m_Cradle;            ///< off, so that nothing in a fresh copy runs before it is taken
    Map m_PoolMap;                        ///< only names with objects
    std::vector<Map::node_type> m_spares; ///< emptied entries, so that the next ones allocate nothing
    Waiting m_waiting;                    ///< all of them, ended ones too
    std::vector<Waiting::node_type> m_spareWaiting;
    std::int32_t m_FrameCount = 0;
    bool m_IsDestroy = false;
};
