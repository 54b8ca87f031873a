#pragma once

#include "engine/rendering/camera/View.h"

/// Point or spot light, as the shaders get it.
struct PointLight
{
    Vector4 positionAndRange{0}; ///< w: 1 / range²
    Vector4 color{0};
    /// Direction of a spot light; w: the cosine of half its angle, -2 for a point light.
    Vector4 directionAndCone{0, 0, 1, -2};
};

/// Finds the brightest point and spot lights that reach the view. Returns their number.
std::size_t FindPointLights(const View& view, std::span<PointLight> into);
