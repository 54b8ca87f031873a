#pragma once

#include "engine/objects/Component.h"

/// Puts the solid colliders on and below its object into the navigation mesh that is baked from the scene, as
/// ground of one area; a trigger only on the object itself, such as the surface of a lake. The nearest one above a collider counts; without an area it is an obstacle.
class NavMeshSurface : public Component
{
    REGISTERED(NavMeshSurface)

public:
    std::string area = "Walkable";
};
