/*
 * Stores the outline of a polygon in the space of its object. `AddShapes` hands it to the builder,
 * while `OverlapPoint` tests the corners directly, where the transform is now.
 */
#include "engine/physics/PolygonCollider2D.h"

#include "engine/objects/Register.h"
#include "engine/objects/Transform.h"
#include "engine/physics/ShapeBuilder2D.h"

REGISTER(PolygonCollider2D, Collider2D)
{
    c.Property<&PolygonCollider2D::points, &PolygonCollider2D::setPoints>("points", Marks::All);
    c.Operation<&PolygonCollider2D::OverlapPoint>("OverlapPoint");
}

void PolygonCollider2D::setPoints(std::vector<Vector2> points)
{
    m_points = std::move(points);
    Reshape();
}

bool PolygonCollider2D::OverlapPoint(Vector2 point) const
{
    // A line from the point to the right crosses the outline an odd number of times.
    bool inside = false;
    auto place = [&](Vector2 corner) { return Vector2(transform()->TransformPoint({corner + offset(), 0})); };
    for (std::size_t i = 0; i < m_points.size(); ++i)
    {
        Vector2 a = place(m_points[i]), b = place(m_points[(i + 1) % m_points.size()]);
        // The first condition also keeps the divisor from being 0. A corner at exactly the point's
        // height counts as below, so two edges that meet there are not counted twice by mistake.
        // Without corners the result is false.
        if ((a.y > point.y) != (b.y > point.y) && point.x < a.x + (point.y - a.y) * (b.x - a.x) / (b.y - a.y))
            inside = !inside;
    }
    return inside;
}

void PolygonCollider2D::AddShapes(ShapeBuilder2D& to) const
{
    to.AddPolygon(m_points);
}
