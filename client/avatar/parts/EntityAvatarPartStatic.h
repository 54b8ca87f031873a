#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Transform.h"

namespace RirUdero
{

/// Pins a part to the place where it stands one frame after it was told to, or shown since, in the world or in a frame
/// that moves.
class EntityAvatarPartStatic : public Component
{
    REGISTERED(EntityAvatarPartStatic)

public:
    void SetStatic(bool b);
    Ref<Transform> frame; ///< none for the world
    void SetStaticPos(Vector3 position);
    void SetStaticAngles(Vector3 degrees);

protected:
    void LateUpdate() override;

private:
    void Record();

    // In the frame. None before it was recorded.
    std::optional<Vector3> staticPos;
    std::optional<Vector3> staticAngles; ///< degrees
    std::optional<bool> m_Follows;       ///< whether its bone is to move it, until that was done
    bool m_HasFollowed = false;          ///< for one more frame
};

} // namespace RirUdero
