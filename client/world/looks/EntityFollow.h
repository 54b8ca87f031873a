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

    Vector3 pos{0};        ///< where it is on its way
    Vector3 velocity{0};   ///< with which it goes there
    Ref<Transform> target; ///< the body
    Ref<Transform> targetBone;
    Ref<GMEntity> m_Entity;
    // Its turn around the point in each frame: near it, and farther off.
    Quaternion normal_quat = c_identity;
    Quaternion speed_quat = c_identity;

    void SetFollowTarget(std::int32_t guid, const std::string& boneName);
    void Clear();

protected:
    void LateUpdate() override;
    void OnDestroy() override { Clear(); }
};

} // namespace RirUdero
