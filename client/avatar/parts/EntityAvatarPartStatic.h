#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Math.h"

namespace RirUdero
{

/// Pins a part to the place where it stands one frame after it was told to.
class EntityAvatarPartStatic : public Component
{
    REGISTERED(EntityAvatarPartStatic)

public:
    void SetStatic(bool b);
    void SetStaticPos(Vector3 position);
    void SetStaticAngles(Vector3 degrees);

protected:
    void LateUpdate() override;

private:
    Ref<Routine> ActiveParentConstraintCo(bool b);

    // None before it was recorded.
    std::optional<Vector3> staticPos;
    std::optional<Vector3> staticAngles;
};

} // namespace RirUdero
