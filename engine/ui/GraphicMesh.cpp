/*
 * Stores vertices and 16-bit indices for a graphic, and converts between this shared form and a
 * plain list with three vertices per triangle. Quads share their corners; a round trip through the
 * list gives up that sharing but drops triangles that refer to missing vertices.
 */
#include "engine/ui/GraphicMesh.h"

#include "engine/objects/Register.h"

REGISTER(GraphicMesh)
{
    c.Field<&GraphicMesh::vertices>("vertices");
    c.Field<&GraphicMesh::triangles>("triangles");
    c.Operation<&GraphicMesh::Clear>("Clear");
    c.Operation<&GraphicMesh::AddTriangle>("AddTriangle");
    c.Operation<&GraphicMesh::GetTriangleList>("GetTriangleList");
}

void GraphicMesh::Clear()
{
    vertices.clear();
    triangles.clear();
}

void GraphicMesh::AddTriangle(std::size_t a, std::size_t b, std::size_t c)
{
    // One corner beyond the limit drops the whole triangle, which also keeps the casts below from
    // wrapping. Corners are not compared with the current number of vertices.
    if (std::max({a, b, c}) >= c_maxVertices)
        return;
    for (std::size_t corner : {a, b, c})
        triangles.push_back(static_cast<std::uint16_t>(corner));
}

void GraphicMesh::AddQuad(std::span<const Vertex, 4> corners)
{
    // Taken before the insertion, as the index of the first new corner. With 8 vertices present,
    // the triangles are (8, 9, 10) and (10, 11, 8).
    std::size_t first = vertices.size();
    vertices.insert(vertices.end(), corners.begin(), corners.end());
    AddTriangle(first, first + 1, first + 2);
    AddTriangle(first + 2, first + 3, first);
}

void GraphicMesh::AddQuad(Vector2 low, Vector2 high, Color32 color, Vector2 uvLow, Vector2 uvHigh)
{
    Vertex corners[4];
    corners[0].position = {low.x, low.y, 0};
    corners[1].position = {low.x, high.y, 0};
    corners[2].position = {high.x, high.y, 0};
    corners[3].position = {high.x, low.y, 0};
    corners[0].uv0 = {uvLow.x, uvLow.y, 0, 0};
    corners[1].uv0 = {uvLow.x, uvHigh.y, 0, 0};
    corners[2].uv0 = {uvHigh.x, uvHigh.y, 0, 0};
    corners[3].uv0 = {uvHigh.x, uvLow.y, 0, 0};
    for (Vertex& corner : corners)
        corner.color = color;
    AddQuad(corners);
}

std::vector<Vertex> GraphicMesh::GetTriangleList() const
{
    std::vector<Vertex> list;
    list.reserve(triangles.size());
    // Written as i + 2 < size, so that one or two leftover indices are ignored and an empty list
    // does not wrap below zero.
    for (std::size_t i = 0; i + 2 < triangles.size(); i += 3)
    {
        const std::span<const std::uint16_t, 3> corners(&triangles[i], 3);
        if (std::ranges::max(corners) < vertices.size()) // scripts write any number
            for (std::uint16_t corner : corners)
                list.push_back(vertices[corner]);
    }
    return list;
}

void GraphicMesh::SetTriangleList(std::span<const Vertex> corners)
{
    // The corners must not point into this mesh's own vertices, since assign overwrites those.
    vertices.assign(corners.begin(), corners.end());
    triangles.clear();
    for (std::size_t i = 0; i + 2 < corners.size(); i += 3)
        AddTriangle(i, i + 1, i + 2);
}
