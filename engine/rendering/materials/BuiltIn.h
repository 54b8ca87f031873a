#pragma once

#include "engine/rendering/materials/Material.h"
#include "engine/rendering/textures/Vertex.h"

/// What the engine brings along for everything that has no look of its own.
namespace BuiltIn
{
Texture* white();

Material* sprite();    ///< also for lines and particles without a material
Material* interface(); ///< images and plain texts
Material* textMesh();  ///< texts whose glyphs are distance fields

/// Triangles (0, 1, 2) and (2, 3, 0) of each quad; at most 16,383 quads.
std::span<const std::uint16_t> QuadTriangles(std::size_t quads);
} // namespace BuiltIn
