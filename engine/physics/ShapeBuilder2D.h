#pragma once

// Include it only in the .cpp files of this folder: it includes Box2D.

#include "engine/objects/Math.h"

#include <span>

#include <box2d/box2d.h>

/// Makes Box2D shapes from the parts of a 2D collider, with its position, rotation and scale.
class ShapeBuilder2D
{
public:
    ShapeBuilder2D(Vector2 origin, const glm::mat2& axes) : m_origin(origin), m_axes(axes) {}

    /// Adds a filled polygon of any shape.
    void AddPolygon(std::span<const Vector2> corners);
    /// Adds a line that is solid from both sides.
    void AddEdge(Vector2 from, Vector2 to);
    /// Adds a capsule along the y axis. It stays round at any scale.
    void AddCapsule(Vector2 size);

    const std::vector<std::unique_ptr<b2Shape>>& shapes() const { return m_shapes; }

private:
    Vector2 At(Vector2 point) const { return m_origin + m_axes * point; }
    void AddConvex(std::span<const Vector2> corners);

    Vector2 m_origin;
    glm::mat2 m_axes;
    std::vector<std::unique_ptr<b2Shape>> m_shapes;
};

/// Splits a polygon without crossing edges into triangles.
std::vector<std::array<Vector2, 3>> Triangulate(std::span<const Vector2> corners);
