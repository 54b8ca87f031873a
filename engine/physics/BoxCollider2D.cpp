/*
 * Supplies a centred rectangle as a polygon and reshapes only when the size really changes.
 */
#include "engine/physics/BoxCollider2D.h"

#include "engine/objects/Register.h"
#include "engine/physics/ShapeBuilder2D.h"

REGISTER(BoxCollider2D, Collider2D)
{
    c.Property<&BoxCollider2D::size, &BoxCollider2D::setSize>("size", Marks::All);
}

void BoxCollider2D::setSize(Vector2 size)
{
    if (std::exchange(m_size, size) != size)
        Reshape();
}

void BoxCollider2D::AddShapes(ShapeBuilder2D& to) const
{
    Vector2 half = m_size / 2.0f;
    // Runs counter-clockwise from the lower left: size (2, 4) starts at (-1, -2), then (1, -2).
    to.AddPolygon(std::array{-half, Vector2(half.x, -half.y), half, Vector2(-half.x, half.y)});
}
