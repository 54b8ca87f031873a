#pragma once

#include "engine/ui/MeshEffect.h"

/// Lets the canvas of the effect hand the second coordinates to shaders.
void UseUv1(const MeshEffect& effect);
/// Gives the corners of the first quad those of a rectangle: left, bottom, right, top.
void SetQuadUv1(GraphicMesh& mesh, Vector4 rect);
