#pragma once

#include "engine/objects/Math.h"
#include "engine/physics/Collider.h"

/// Hit of a cast.
struct RaycastHit
{
    Ref<Collider> collider;
    Vector3 point{0};   ///< point of contact
    Vector3 normal{0};  ///< of the surface at that point
    float distance = 0; ///< from the start

    REGISTERED_VALUE(RaycastHit)

    Transform* transform() const { return collider ? collider->transform() : nullptr; }
};
