#pragma once

#include "engine/rendering/textures/Vertex.h"

#include <span>

class Camera;

/// Point on the centre line of a ribbon.
struct RibbonPoint
{
    Vector3 position{0};
    float width = 1;
    Color32 color;
    float u = 0; ///< horizontal texture coordinate
    /// Half of the width as a vector in the world; zero turns the ribbon to the camera.
    Vector3 across{0};
};

/// Adds a quad for each segment between two points, in the order of `BuiltIn::QuadTriangles`.
void MakeRibbon(std::span<const RibbonPoint> points, const Camera& camera, std::vector<Vertex>& corners);
