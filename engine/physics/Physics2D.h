#pragma once

#include "engine/physics/Collider2D.h"

/// What a ray in the x-y plane met.
struct RaycastHit2D
{
    Ref<Collider2D> collider;
    Vector2 point{0};
    Vector2 normal{0};
    float distance = 0;

    REGISTERED_VALUE(RaycastHit2D)
};

class Physics2D
{
public:
    REGISTERED_VALUE(Physics2D)

    /// The nearest hit on the layers of the mask; none when its collider is none. Triggers count. A collider in
    /// which the ray starts does not.
    static RaycastHit2D Raycast(Vector2 origin, Vector2 direction, float length = INFINITY, int mask = -1);
};
