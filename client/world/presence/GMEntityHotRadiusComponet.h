#pragma once

#include "client/world/entities/GMEntityManager.h"

namespace RirUdero
{

/// The entities that the local player is near to, for one radius of theirs.
class HotRadiusGroup : public Counted
{
    REGISTERED(HotRadiusGroup)

public:
    using Ids = DictionaryExt<std::int32_t, bool>;

    bool isChange = false;
    Ids enterIds; ///< near now
    Ids leaveIds; ///< left since the scripts were told
};

/// Tells the scripts every fifth frame when the local player has come near entities or left them.
class GMEntityHotRadiusComponet : public Component
{
    REGISTERED(GMEntityHotRadiusComponet)

public:
    using Groups = DictionaryExt<std::int32_t, Ref<HotRadiusGroup>>;

    bool pauseLock = false;
    bool isGroupChange = false;
    Action<> onHotChange; ///< the groups tell what it was

    const Groups& groupMap() const { return m_GroupMap; }
    void UpdateEntity(const GMEntity& entity);
    /// It is no longer there to be near to.
    void Forget(const GMEntity& entity);

protected:
    void Update() override;
    void OnDestroy() override { onHotChange = nullptr; }

private:
    void Leave(HotRadiusGroup& group, std::int32_t id);

    Groups m_GroupMap; ///< by the radius's number
};

} // namespace RirUdero
