#pragma once

#include "client/world/entities/GMEntityManager.h"

namespace RirUdero
{

/// Limits the visible entities of each type: entities with high priority first, then the nearest.
class GMEntityVisibleComponet : public Component
{
    REGISTERED(GMEntityVisibleComponet)

public:
    float tickTime = 3; ///< seconds between updates
    /// Distances to the local player, the nearest first.
    static inline State<DictionaryExt<std::int32_t, float>> s_EntityDisMap;

    void AddMaxCountEntity(GMEntity& entity);
    void RemoveMaxCountEntity(const GMEntity& entity);
    void UpdateVisible(bool force = false);

protected:
    void Start() override;
    void OnDestroy() override;

private:
    void OnPreRender(Camera* camera);
    void Rank();

    double m_LastTime = 0;
    DictionaryExt<std::int32_t, std::int32_t> n_CurrVisibleTypeCount;
    std::vector<std::pair<Ref<GMEntity>, float>> m_ranked; ///< entities with their distance from the camera
};

/// Limits the head displays in the same way. Updates once for a burst of new displays, a second after the first one.
class GMEntityVisibleHUDComponet : public Component
{
    REGISTERED(GMEntityVisibleHUDComponet)

public:
    float tickTime = 1;

    /// Requests an update after a display was added or removed.
    void Await();

protected:
    void Update() override;

private:
    double m_LastTime = -1; ///< time of the first request; -1 without one
};

} // namespace RirUdero
