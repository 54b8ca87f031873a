#pragma once

#include "client/world/entities/GMEntityManager.h"

namespace RirUdero
{

/// Holds each type of entity to the number that is shown at once: the highest ranks first, then the nearest.
class GMEntityVisibleComponet : public Component
{
    REGISTERED(GMEntityVisibleComponet)

public:
    float tickTime = 3; ///< seconds between looks at all
    /// To the local player, the nearest first.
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
    std::vector<std::pair<Ref<GMEntity>, float>> m_ranked; ///< with the distance from the camera
};

/// The same for head displays. A burst of new ones is looked at once, a second after the first.
class GMEntityVisibleHUDComponet : public Component
{
    REGISTERED(GMEntityVisibleHUDComponet)

public:
    float tickTime = 1;

    /// Some display came or went.
    void Await();

protected:
    void Update() override;

private:
    double m_LastTime = -1; ///< when the first came; -1 when none did
};

} // namespace RirUdero
