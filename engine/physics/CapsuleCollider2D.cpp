/*
 * Registers a 2D capsule and hands its size to the shape builder; only a size that differs marks
 * the shapes for rebuilding.
 */
#include "engine/physics/CapsuleCollider2D.h"

#include "engine/objects/Register.h"
#include "engine/physics/ShapeBuilder2D.h"

REGISTER(CapsuleCollider2D, Collider2D)
{
    c.Property<&CapsuleCollider2D::size, &CapsuleCollider2D::setSize>("size", Marks::All);
}

void CapsuleCollider2D::setSize(Vector2 size)
{
    if (std::exchange(m_size, size) != size)
        Reshape();
}

void CapsuleCollider2D::AddShapes(ShapeBuilder2D& to) const
{
    to.AddCapsule(m_size);
}
