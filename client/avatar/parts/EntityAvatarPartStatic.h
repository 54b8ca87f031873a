#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Transform.h"

namespace RirUdero
{

/// Pins a part to the place where it stands one frame after it was told to, in the world or in a frame that moves.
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
    Ref<Routine> ActiveParentConstraintCo(bool b);

    // In the frame. None before it was recorded.
    std::optional<Vector3> staticPos;
    std::optional<Vector3> staticAngles; ///< degrees
};

} // namespace RirUdero
