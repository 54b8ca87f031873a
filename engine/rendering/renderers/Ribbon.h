#pragma once

#include "engine/rendering/textures/Vertex.h"

#include <span>

class Camera;

/// A place that a ribbon runs through.
struct RibbonPoint
{
    Vector3 position{0};
    float width = 1;
    Color32 color;
    float u = 0; ///< how far along its picture is
    /// Half way across, where the ribbon lies in space; zero turns it to the camera.
    Vector3 across{0};
};

/// Gives four corners for each piece between two points, as `BuiltIn::QuadTriangles` takes them.
void MakeRibbon(std::span<const RibbonPoint> points, const Camera& camera, std::vector<Vertex>& corners);
