#pragma once

// Colliders as Bullet sees them. Only the .cpp files of this folder include this.

#include "engine/objects/Math.h"

#include <variant>

#include <btBulletCollisionCommon.h>

namespace collision
{
/// Far from the world's origin a place is known to a fraction of a millimetre only: this near is touching.
constexpr btScalar c_touch = 0.001;
/// A way that leaves a surface's plane by less than this share of its length slides along the surface.
constexpr btScalar c_slide = 0.001;

/// The way of a ray, or of a convex shape that does not turn.
struct Sweep
{
    btVector3 from;
    btVector3 direction{0, 0, 0};         ///< of length 1
    const btConvexShape* shape = nullptr; ///< none for a ray
    btMatrix3x3 rotation = btMatrix3x3::getIdentity();

    btTransform At(btScalar distance) const { return btTransform(rotation, from + direction * distance); }
    /// Half the size of what the shape fills in the world.
    btVector3 Reach() const;
};

struct Touch
{
    btScalar distance; ///< the way until then; below 0 the depth of an overlap
    btVector3 point = {0, 0, 0};
    btVector3 normal = {0, 0, 0}; ///< away from what was touched
};

/// How far two shapes are apart, or how deep they overlap, as `b` is touched.
Touch SignedDistance(const btConvexShape& a, const btTransform& placeA, const btConvexShape& b,
                     const btTransform& placeB);

/// The first touch of a convex shape on its way, if it is nearer than the one given.
bool HitByConvex(const Sweep& sweep, const btConvexShape& shape, const btTransform& place, Touch& nearest);

/// A collider's form at its place in the world.
class Shape
{
public:
    virtual ~Shape() = default;

    btVector3 min{0, 0, 0}, max{0, 0, 0}; ///< its bounds in the world

    /// Finds the first touch on the way, if it is nearer than the one given.
    virtual bool Hit(const Sweep& sweep, Touch& nearest) const = 0;
    /// Finds the deepest overlap with a shape that stands still, if it is deeper than the one given.
    virtual bool Overlap(const btConvexShape& other, const btTransform& place, Touch& deepest) const = 0;
    /// Whether the other one is in it, as in a trigger.
    virtual bool Overlaps(const Shape& other) const = 0;
};

/// A box or a capsule.
class ConvexShape final : public Shape
{
public:
    /// False when it has no size or place.
    bool SetBox(const btTransform& place, btVector3 half);
    /// The height is that of the whole; the axis is the shape's own y.
    bool SetCapsule(const btTransform& place, btScalar radius, btScalar height);

    const btConvexShape& shape() const;
    const btTransform& place() const { return m_place; }

    bool Hit(const Sweep& sweep, Touch& nearest) const override;
    bool Overlap(const btConvexShape& other, const btTransform& place, Touch& deepest) const override;
    bool Overlaps(const Shape& other) const override;

private:
    bool HitByRay(const Sweep& ray, Touch& nearest) const;
    /// Inside it or on its surface.
    bool Contains(const btVector3& point, btScalar tolerance = 0) const;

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
