#pragma once

#include "engine/rendering/textures/Vertex.h"

#include <span>

/// The shape of a graphic while it is built and changed: corners, and triangles by their numbers. Most shapes
/// are quads of four corners each, in turn.
class GraphicMesh
{
public:
    REGISTERED_VALUE(GraphicMesh)

    /// Numbers of corners must fit into 16 bits; what goes beyond is not drawn.
    static constexpr std::size_t c_maxVertices = 65000;

    std::vector<Vertex> vertices;
    std::vector<std::uint16_t> triangles;

    void Clear();
    /// Four corners with the triangles (0, 1, 2) and (2, 3, 0).
    void AddQuad(std::span<const Vertex, 4> corners);
    /// An upright one: lower left, upper left, upper right, lower right.
    void AddQuad(Vector2 low, Vector2 high, Color32 color, Vector2 uvLow, Vector2 uvHigh);
    void AddTriangle(std::size_t a, std::size_t b, std::size_t c);

    /// Three corners a triangle, six a quad.
    std::vector<Vertex> GetTriangleList() const;
    void SetTriangleList(std::span<const Vertex> corners);
};
