#pragma once

#include "engine/ui/MeshEffect.h"

/// Makes the canvas of the effect pass the second texture coordinates to shaders.
void UseUv1(const MeshEffect& effect);
/// Sets the second coordinates of the first quad to a rectangle: left, bottom, right, top.
void SetQuadUv1(GraphicMesh& mesh, Vector4 rect);
