/*
 * Hands a line of points to the shape builder, one edge between neighbours.
 */
#include "engine/physics/EdgeCollider2D.h"

#include "engine/objects/Register.h"
#include "engine/physics/ShapeBuilder2D.h"

REGISTER(EdgeCollider2D, Collider2D)
{
    c.Property<&EdgeCollider2D::points, &EdgeCollider2D::setPoints>("points", Marks::All);
}

void EdgeCollider2D::setPoints(std::vector<Vector2> points)
{
    m_points = std::move(points);
    Reshape();
}

void EdgeCollider2D::AddShapes(ShapeBuilder2D& to) const
{
    // Three points give two edges; fewer than two give none.
    for (std::size_t i = 1; i < m_points.size(); ++i)
        to.AddEdge(m_points[i - 1], m_points[i]);
}
