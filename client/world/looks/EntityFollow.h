#pragma once

#include "client/world/entities/GMEntity.h"

namespace RirUdero
{

/// Follows a bone of an entity's body, or the corresponding bone of the entity's mount.
class EntityFollow : public Component
{
    REGISTERED(EntityFollow)

public:
    bool isRota = false; ///< circles around the point
    // Offsets, added on each axis
    float normalY = 0;
    float mountPosY = 0; ///< used on a mount

    Vector3 pos{0};        ///< current position
    Vector3 velocity{0};   ///< current velocity
    Ref<Transform> target; ///< body of the entity
    Ref<Transform> targetBone;
    Ref<GMEntity> m_Entity;
    // Rotation around the point in each frame: when near, and when farther away
    Quaternion normal_quat = c_identity;
    Quaternion speed_quat = c_identity;

    void SetFollowTarget(std::int32_t guid, const std::string& boneName);
    void Clear();

protected:
    void LateUpdate() override;
    void OnDestroy() override { Clear(); }
};

} // namespace RirUdero
