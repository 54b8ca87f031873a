#pragma once

// Collision shapes, based on Bullet. Include it only in the .cpp files of this folder.

#include "engine/objects/Math.h"

#include <variant>

#include <btBulletCollisionCommon.h>

namespace collision
{
/// Tolerance for contact: far from the world's origin a position is only exact to part of a millimetre.
constexpr btScalar c_touch = 0.001;
/// Sine of the angle below which a movement slides along a surface.
constexpr btScalar c_slide = 0.001;

/// Path of a ray, or of a convex shape that does not rotate.
struct Sweep
{
    btVector3 from;
    btVector3 direction{0, 0, 0};         ///< unit vector
    const btConvexShape* shape = nullptr; ///< null for a ray
    btMatrix3x3 rotation = btMatrix3x3::getIdentity();

    btTransform At(btScalar distance) const { return btTransform(rotation, from + direction * distance); }
    /// Half the size of the shape's bounding box in the world.
    btVector3 Reach() const;
};

struct Touch
{
    btScalar distance; ///< from the start; negative for the depth of an overlap
    btVector3 point = {0, 0, 0};
    btVector3 normal = {0, 0, 0}; ///< away from the surface touched
};

/// Signed distance of two convex shapes, negative when they overlap, with the contact on `b`.
Touch SignedDistance(const btConvexShape& a, const btTransform& placeA, const btConvexShape& b,
                     const btTransform& placeB);

/// Finds the first contact on the path with a convex shape, if it is nearer than the given one.
bool HitByConvex(const Sweep& sweep, const btConvexShape& shape, const btTransform& place, Touch& nearest);

/// Shape of a collider in world space.
class Shape
{
public:
    virtual ~Shape() = default;

    btVector3 min{0, 0, 0}, max{0, 0, 0}; ///< bounding box in the world

    /// Finds the first contact on the path, if it is nearer than the given one.
    virtual bool Hit(const Sweep& sweep, Touch& nearest) const = 0;
    /// Finds the deepest overlap with a resting shape, if it is deeper than the given one.
    virtual bool Overlap(const btConvexShape& other, const btTransform& place, Touch& deepest) const = 0;
    /// Whether the shapes overlap, as for triggers.
    virtual bool Overlaps(const Shape& other) const = 0;
};

/// Box or capsule.
class ConvexShape final : public Shape
{
public:
    /// False for an invalid size or position.
    bool SetBox(const btTransform& place, btVector3 half);
    /// Total height; the axis is the shape's own y.
    bool SetCapsule(const btTransform& place, btScalar radius, btScalar height);

    const btConvexShape& shape() const;
    const btTransform& place() const { return m_place; }

    bool Hit(const Sweep& sweep, Touch& nearest) const override;
    bool Overlap(const btConvexShape& other, const btTransform& place, Touch& deepest) const override;
    bool Overlaps(const Shape& other) const override;

private:
    bool HitByRay(const Sweep& ray, Touch& nearest) const;
    /// Whether the point is inside or on the surface.
    bool Contains(const btVector3& point, btScalar tolerance = 0) const;
    /// Normal where a ball leaves that starts inside: the shortest way out, and of several the one most ahead.
    btVector3 WayOut(const Sweep& ball) const;

    std::variant<btBoxShape, btCapsuleShape> m_shape{btBoxShape({0, 0, 0})};
    btTransform m_place = btTransform::getIdentity();
};

inline btVector3 ToBullet(Vector3 v)
{
    return {v.x, v.y, v.z};
}
inline Vector3 FromBullet(const btVector3& v)
{
    return {static_cast<float>(v.x()), static_cast<float>(v.y()), static_cast<float>(v.z())};
}
btTransform ToBullet(Vector3 position, Quaternion rotation);
bool IsFinite(const btTransform& place);
} // namespace collision
