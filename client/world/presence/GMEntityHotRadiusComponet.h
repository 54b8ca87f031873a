#pragma once

#include "client/world/entities/GMEntityManager.h"

namespace RirUdero
{

/// Entities that the local player is near, for one radius index.
class HotRadiusGroup : public Counted
{
    REGISTERED(HotRadiusGroup)

public:
    using Ids = DictionaryExt<std::int32_t, bool>;

    bool isChange = false;
    Ids enterIds; ///< entities in range
    Ids leaveIds; ///< entities that left since the last notification
};

/// Notifies the scripts every fifth frame when entities have come into the range of the local player or left it.
class GMEntityHotRadiusComponet : public Component
{
    REGISTERED(GMEntityHotRadiusComponet)

public:
    using Groups = DictionaryExt<std::int32_t, Ref<HotRadiusGroup>>;

    bool pauseLock = false;
    bool isGroupChange = false;
    Action<> onHotChange; ///< raised after changes; listeners read the groups

    const Groups& groupMap() const { return m_GroupMap; }
    void UpdateEntity(const GMEntity& entity);
    /// Reports an entity that ends as having left.
    void Forget(const GMEntity& entity);

protected:
    void Update() override;
    void OnDestroy() override { onHotChange = nullptr; }

private:
    void Leave(HotRadiusGroup& group, std::int32_t id);

    Groups m_GroupMap; ///< by radius index
};

} // namespace RirUdero
