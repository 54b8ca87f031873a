/*
 * Keeps a box in the object's own space and fits it to the world through the transform; both
 * setters call Reshape after storing.
 */
#include "engine/physics/BoxCollider.h"

#include "engine/objects/Register.h"
#include "engine/objects/Transform.h"
#include "engine/physics/Shape.h"

REGISTER(BoxCollider, Collider)
{
    c.Property<&BoxCollider::center, &BoxCollider::setCenter>("center", Marks::All);
    c.Property<&BoxCollider::size, &BoxCollider::setSize>("size", Marks::All);
}

// Fit casts to ConvexShape without a check, so the shape must be created as one.
BoxCollider::BoxCollider() : Collider(std::make_unique<collision::ConvexShape>()) {}

void BoxCollider::setCenter(Vector3 center)
{
    m_center = center;
    Reshape();
}

void BoxCollider::setSize(Vector3 size)
{
    m_size = size;
    Reshape();
}

bool BoxCollider::Fit(collision::Shape& shape) const
{
    const Transform& at = *transform();
    // The box is given by half its size: 1 under a world scale of 4 gives 2.
    return static_cast<collision::ConvexShape&>(shape).SetBox(
        collision::ToBullet(at.TransformPoint(m_center), at.rotation()),
        collision::ToBullet(m_size * at.lossyScale() / 2.0f));
}
