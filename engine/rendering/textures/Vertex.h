#pragma once

#include "engine/rendering/textures/Color32.h"

/// Vertex of dynamic meshes: user interface, sprites, lines, particles.
struct Vertex
{
    Vector3 position{0};
    Vector3 normal{0, 0, -1};
    Vector4 tangent{1, 0, 0, -1};
    Color32 color;
    Vector4 uv0{0};
    Vector4 uv1{0};
    Vector4 uv2{0};
    Vector4 uv3{0};

    REGISTERED_VALUE(Vertex)
};
