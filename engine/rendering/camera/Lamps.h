#pragma once

#include "engine/rendering/camera/View.h"

/// A point or spot light, in the form that the device's programs take.
struct Lamp
{
    Vector4 place{0}; ///< w: 1 / the square of its range
    Vector4 color{0};
    Vector4 way{0, 0, 1,
                -2}; ///< where a spot light shines to; w: the cosine of half its angle, -2 for all around
};

/// The brightest lamps that reach what the camera sees; gives their number.
std::size_t FindLamps(const View& view, std::span<Lamp> into);
