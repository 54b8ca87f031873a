#pragma once

#include "engine/physics/Collider2D.h"

/// Hit of a ray in the x-y plane.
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

    /// Nearest hit on the layers of the mask; its collider is null when there is none. Includes triggers, but
    /// no collider that contains the start.
    static RaycastHit2D Raycast(Vector2 origin, Vector2 direction, float length = INFINITY, int mask = -1);
};
