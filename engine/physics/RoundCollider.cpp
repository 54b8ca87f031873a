/*
 * Stores the dimensions of an upright capsule and fits a Bullet capsule to them in world space.
 * Each setter calls `Reshape` after storing its value.
 */
#include "engine/physics/RoundCollider.h"

#include "engine/objects/Register.h"
#include "engine/objects/Transform.h"
#include "engine/physics/Shape.h"

REGISTER(RoundCollider, Collider)
{
    c.Property<&RoundCollider::center, &RoundCollider::setCenter>("center", Marks::All);
    c.Property<&RoundCollider::radius, &RoundCollider::setRadius>("radius", Marks::All);
    c.Property<&RoundCollider::height, &RoundCollider::setHeight>("height", Marks::All);
}

// `FitCapsule` casts to this type without a check.
RoundCollider::RoundCollider() : Collider(std::make_unique<collision::ConvexShape>()) {}

void RoundCollider::setCenter(Vector3 center)
{
    m_center = center;
    Reshape();
}

void RoundCollider::setRadius(float radius)
{
    m_radius = radius;
    Reshape();
}

void RoundCollider::setHeight(float height)
{
    m_height = height;
    Reshape();
}

std::vector<Vector3> RoundCollider::Surface() const
{
    // A height below the diameter still gives a ball: radius 0.5 and height 0.6 make a box 1 high.
    return SurfaceOfBox(m_center, {m_radius * 2, std::max(m_height, m_radius * 2), m_radius * 2});
}

bool RoundCollider::FitCapsule(collision::Shape& shape, Quaternion rotation) const
{
    // Mirrored objects have a negative scale. With scale (1, 3, 2), radius 0.5 and height 2 become
    // 1 and 6.
    Vector3 scale = glm::abs(transform()->lossyScale());
    return static_cast<collision::ConvexShape&>(shape).SetCapsule(
        collision::ToBullet(transform()->TransformPoint(m_center), rotation),
        m_radius * std::max(scale.x, scale.z), m_height * scale.y);
}
