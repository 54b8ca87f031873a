#pragma once

#include "engine/objects/Math.h"
#include "engine/physics/Collider.h"

/// What a cast met.
struct RaycastHit
{
    Ref<Collider> collider;
    Vector3 point{0};   ///< where it was touched
    Vector3 normal{0};  ///< of the surface there
    float distance = 0; ///< the way until then

    REGISTERED_VALUE(RaycastHit)

    Transform* transform() const { return collider ? collider->transform() : nullptr; }
};
