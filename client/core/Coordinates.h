#pragma once

#include "engine/objects/Math.h"

/// A vector as scripts get it in three results: x, and the other two by reference.
inline float Coordinates(Vector3 from, float& y, float& z)
{
    y = from.y;
    z = from.z;
    return from.x;
}
