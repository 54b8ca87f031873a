#pragma once

// Only the .cpp files of this folder include this: it brings Box2D along.

#include "engine/objects/Math.h"

#include <span>

#include <box2d/box2d.h>

/// Turns what a 2D collider consists of into the shapes of Box2D, moved and stretched as the collider is.
class ShapeBuilder2D
{
public:
    ShapeBuilder2D(Vector2 origin, const glm::mat2& axes) : m_origin(origin), m_axes(axes) {}

    /// Solid all through, of any form.
    void AddPolygon(std::span<const Vector2> corners);
    /// Solid from both sides.
    void AddEdge(Vector2 from, Vector2 to);
    /// Along the y axis. Stays round however it is stretched.
    void AddCapsule(Vector2 size);

    const std::vector<std::unique_ptr<b2Shape>>& shapes() const { return m_shapes; }

private:
    Vector2 At(Vector2 point) const { return m_origin + m_axes * point; }
    void AddConvex(std::span<const Vector2> corners);

    Vector2 m_origin;
    glm::mat2 m_axes;
    std::vector<std::unique_ptr<b2Shape>> m_shapes;
};

/// Cuts a polygon whose sides do not cross into triangles.
std::vector<std::array<Vector2, 3>> Triangulate(std::span<const Vector2> corners);
