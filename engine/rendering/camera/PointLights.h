#pragma once

#include "engine/rendering/camera/View.h"

/// A point or spot light, as the shaders get it.
struct PointLight
{
    Vector4 positionAndRange{0}; ///< w: 1 / range²
    Vector4 color{0};
    /// Of a spot light's beam; w: the cosine of half its angle, -2 for all around.
    Vector4 directionAndCone{0, 0, 1, -2};
};

/// Finds the brightest point lights that reach what the camera sees. Gives their count.
std::size_t FindPointLights(const View& view, std::span<PointLight> into);
