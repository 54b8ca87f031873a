#pragma once

#include "engine/objects/Math.h"

/// Returns a vector to scripts as three results: x, and the other two by reference.
inline float Coordinates(Vector3 from, float& y, float& z)
{
    y = from.y;
    z = from.z;
    return from.x;
}
