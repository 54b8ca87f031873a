#pragma once

#include "engine/rendering/materials/Material.h"
#include "engine/rendering/textures/Vertex.h"

/// Default materials and textures of the engine.
namespace BuiltIn
{
Texture* white();

Material* sprite();    ///< also for lines and particles without a material
Material* interface(); ///< images and plain texts
Material* textMesh();  ///< texts with distance fields

/// Index buffer for quads: (0, 1, 2) and (2, 3, 0) for each; at most 16,383 quads.
std::span<const std::uint16_t> QuadTriangles(std::size_t quads);
} // namespace BuiltIn
