#pragma once

#include "client/world/entities/GMEntity.h"

namespace RirUdero
{

/// Trails a bone of an entity's body, or the one for it on the entity's mount.
class EntityFollow : public Component
{
    REGISTERED(EntityFollow)

public:
    bool isRota = false; ///< circles around the point
    // Added on each axis.
    float normalY = 0;
    float mountPosY = 0; ///< on a mount

    void SetFollowTarget(std::int32_t guid, const std::string& boneName);
    void Clear();

protected:
    void LateUpdate() override;
    void OnDestroy() override { Clear(); }

private:
    Vector3 velocity{0};
    Vector3 pos{0};
    Ref<Transform> target; ///< the body
    Ref<Transform> targetBone;
    Ref<GMEntity> m_Entity;
    std::int32_t m_entityId = -1;
};

} // namespace RirUdero
