#pragma once

#include "engine/rendering/textures/Vertex.h"

#include <span>

/// Mesh of a graphic while it is built and modified: vertices and indices. Most consist
/// of quads with four vertices each.
class GraphicMesh
{
public:
    REGISTERED_VALUE(GraphicMesh)

    /// Indices must fit into 16 bits; further vertices are not drawn.
    static constexpr std::size_t c_maxVertices = 65000;

    std::vector<Vertex> vertices;
    std::vector<std::uint16_t> triangles;

    void Clear();
    /// Adds four vertices with the triangles (0, 1, 2) and (2, 3, 0).
    void AddQuad(std::span<const Vertex, 4> corners);
    /// Adds an axis-aligned quad: lower left, upper left, upper right, lower right.
    void AddQuad(Vector2 low, Vector2 high, Color32 color, Vector2 uvLow, Vector2 uvHigh);
    void AddTriangle(std::size_t a, std::size_t b, std::size_t c);

    /// Three vertices per triangle, six per quad.
    std::vector<Vertex> GetTriangleList() const;
    void SetTriangleList(std::span<const Vertex> corners);
};
