/*
 * Tests boxes and capsules for hits and overlaps. `SetBox` and `SetCapsule` store the Bullet
 * shape, its place and its bounds together, and the tests read them. `Hit` has three cases: a ray,
 * a shape whose centre starts outside, which Bullet sweeps, and one whose centre starts inside.
 * `Hit` and `Overlap` take the best result so far as their limit and change it when they return
 * true, so one `Touch` can go through many shapes.
 */
#include "engine/physics/Shape.h"

#include <BulletCollision/NarrowPhaseCollision/btContinuousConvexCollision.h>
#include <BulletCollision/NarrowPhaseCollision/btGjkEpaPenetrationDepthSolver.h>
#include <BulletCollision/NarrowPhaseCollision/btGjkPairDetector.h>
#include <BulletCollision/NarrowPhaseCollision/btPointCollector.h>
#include <BulletCollision/NarrowPhaseCollision/btVoronoiSimplexSolver.h>
#include <LinearMath/btAabbUtil2.h>

namespace collision
{
btTransform ToBullet(Vector3 position, Quaternion rotation)
{
    return btTransform({rotation.x, rotation.y, rotation.z, rotation.w}, ToBullet(position));
}

bool IsFinite(const btTransform& place)
{
    // Infinity or NaN in any of the twelve numbers carries over to the sum, and opposite
    // infinities make NaN, so one check is enough.
    btScalar sum = 0;
    for (int i = 0; i < 3; ++i)
        sum += place.getBasis()[i].dot({1, 1, 1}) + place.getOrigin()[i];
    return std::isfinite(sum);
}

// Half the size of the turned shape along the world axes. The upper corner is enough, as the swept
// balls and boxes are symmetric about their middle. A box with half size (1, 1, 1), turned by 45
// degrees around y, reaches 1.41 in x and z.
btVector3 Sweep::Reach() const
{
    if (!shape)
        return {0, 0, 0};
    btVector3 low, high;
    shape->getAabb(btTransform(rotation), low, high);
    return high;
}

// GJK gives the gap between the shapes; when they overlap, EPA gives the depth as a negative
// distance. The point lies on `b`, and the normal looks from `b` to `a`. If Bullet finds nothing,
// the distance stays very large, which callers take as no overlap.
Touch SignedDistance(const btConvexShape& a, const btTransform& placeA, const btConvexShape& b,
                     const btTransform& placeB)
{
    btVoronoiSimplexSolver simplex;
    btGjkEpaPenetrationDepthSolver depth;
    btGjkPairDetector detector(&a, &b, &simplex, &depth);
    btGjkPairDetector::ClosestPointInput input;
    input.m_transformA = placeA;
    input.m_transformB = placeB;
    btPointCollector found;
    detector.getClosestPoints(input, found, nullptr);
    return {found.m_distance, found.m_pointInWorld, found.m_normalOnBInWorld};
}

bool ConvexShape::SetBox(const btTransform& place, btVector3 half)
{
    // On false the previous shape, place and bounds are kept. A flat box, with a half size such as
    // (1, 0, 1), is allowed.
    if (!IsFinite(place) || !std::isfinite(half.length2()) || half.fuzzyZero())
        return false;
    auto& box = m_shape.emplace<btBoxShape>(half.absolute());
    box.setMargin(0);
    m_place = place;
    box.getAabb(place, min, max);
    return true;
}

bool ConvexShape::SetCapsule(const btTransform& place, btScalar radius, btScalar height)
{
    radius = std::abs(radius);
    // Bullet counts the height between the centres of the round ends. Radius 0.5 and height 2
    // leave 1; height 0.6 leaves 0, a ball.
    btScalar straight = std::max(0.0, std::abs(height) - 2 * radius);
    if (!IsFinite(place) || !std::isfinite(radius + straight) || radius == 0)
        return false;
    m_shape.emplace<btCapsuleShape>(radius, straight);
    m_place = place;
    // Bullet's own bounds are those of the box around a turned capsule.
    btVector3 reach =
        (place.getBasis().getColumn(1) * (straight / 2)).absolute() + btVector3(radius, radius, radius);
    min = place.getOrigin() - reach;
    max = place.getOrigin() + reach;
    return true;
}

const btConvexShape& ConvexShape::shape() const
{
    return std::visit([](const auto& shape) -> const btConvexShape& { return shape; }, m_shape);
}

bool ConvexShape::Contains(const btVector3& point, btScalar tolerance) const
{
    // Both shapes are symmetric about their local origin, so absolute coordinates are enough.
    btVector3 local = m_place.invXform(point).absolute();
    if (auto* box = std::get_if<btBoxShape>(&m_shape))
    {
        btVector3 half = box->getHalfExtentsWithMargin() + btVector3(1, 1, 1) * tolerance;
        return local.x() <= half.x() && local.y() <= half.y() && local.z() <= half.z();
    }
    auto& capsule = std::get<btCapsuleShape>(m_shape);
    // Leaves the height above the centre of the round end, or 0 beside the straight part. With a
    // half height of 0.5, y = 0.9 becomes 0.4, which is then compared with the radius.
    local.setY(std::max(0.0, local.y() - capsule.getHalfHeight()));
    return local.length() <= capsule.getRadius() + tolerance;
}

// Unit vector in world space from the centre of the ball to the nearest surface. The centre must
// be inside, as `Hit` has checked.
btVector3 ConvexShape::WayOut(const Sweep& ball) const
{
    const btVector3 local = m_place.invXform(ball.from);
    btVector3 way(0, 0, 0);
    if (auto* box = std::get_if<btBoxShape>(&m_shape))
    {
        // The axis with the nearest face: with half size (2, 1, 2) and the centre at (1.5, 0.2,
        // 0), the ways are 0.5, 0.8 and 2, so it leaves along x.
        const int side = (box->getHalfExtentsWithMargin() - local.absolute()).minAxis();
        way[side] = local[side] < 0 ? -1 : 1;
        return m_place.getBasis() * way;
    }
    const btScalar straight = std::get<btCapsuleShape>(m_shape).getHalfHeight();
    way = local - btVector3(0, std::clamp(local.y(), -straight, straight), 0);
    if (way.length() < c_touch) // on the middle line, as a camera's pivot is over the player
    {
        // A vector times a rotation matrix is turned the opposite way, here into local space.
        // Without y, the way out is sideways, where the ball is going.
        way = ball.direction * m_place.getBasis();
        way.setY(0);
    }
    // A ball that moves exactly along the middle line has no sideways part. The reverse of its
    // direction makes `Hit` report a hit.
    return way.fuzzyZero() ? -ball.direction : m_place.getBasis() * way.normalized();
}

bool ConvexShape::HitByRay(const Sweep& ray, Touch& nearest) const
{
    if (Contains(ray.from, c_touch))
        return false;
    if (auto* box = std::get_if<btBoxShape>(&m_shape))
    {
        btVector3 half = box->getHalfExtentsWithMargin(), normal;
        // Goes in as the limit, 1 for the end at `nearest.distance`, and comes out as the part of
        // the way to the box. With a limit of 10, a part of 0.3 is a hit at 3.
        btScalar part = 1;
        if (!btRayAabb(m_place.invXform(ray.from), m_place.invXform(ray.At(nearest.distance).getOrigin()),
                       -half, half, part, normal))
            return false;
        btScalar distance = part * nearest.distance;
        // Bullet gives the normal that looks inwards.
        nearest = {distance, ray.At(distance).getOrigin(), m_place.getBasis() * -normal};
        return true;
    }
    // A ball of radius 0 stands for the ray, so capsules can use the same sweep as solid shapes.
    static const btSphereShape s_point(0);
    Sweep point = ray;
    point.shape = &s_point;
    return HitByConvex(point, shape(), m_place, nearest);
}

bool HitByConvex(const Sweep& sweep, const btConvexShape& shape, const btTransform& place, Touch& nearest)
{
    btVoronoiSimplexSolver simplex;
    btGjkEpaPenetrationDepthSolver depth;
    btContinuousConvexCollision cast(sweep.shape, &shape, &simplex, &depth);
    btConvexCast::CastResult result;
    result.m_fraction = 1;
    result.m_allowedPenetration = 0;
    // The sweep ends at the best distance so far, so a hit cannot be farther. `place` is given
    // twice because the target stands still.
    if (!cast.calcTimeOfImpact(sweep.At(0), sweep.At(nearest.distance), place, place, result))
        return false;
    btScalar distance = result.m_fraction * nearest.distance;
    // The normal looks from the target to the moving shape. In contact at the start, moving
    // straight away gives 1 and is let go, while moving straight in gives -1 and hits. Otherwise a
    // shape could not leave what it touches.
    if (distance < c_touch && sweep.direction.dot(result.m_normal) > -c_slide)
        return false;
    nearest = {distance, result.m_hitPoint, result.m_normal};
    return true;
}

bool ConvexShape::Hit(const Sweep& sweep, Touch& nearest) const
{
    if (!sweep.shape)
        return HitByRay(sweep, nearest);
    // Just the centre counts. A shape that reaches into this one with its centre outside is still
    // swept by Bullet.
    if (!Contains(sweep.from))
        return HitByConvex(sweep, shape(), m_place, nearest);
    // Whichever way it goes from here, it goes through the solid, unless that is the way out.
    const btVector3 out = sweep.shape->getShapeType() == SPHERE_SHAPE_PROXYTYPE
                              ? WayOut(sweep)
                              : SignedDistance(*sweep.shape, sweep.At(0), shape(), m_place).normal;
    if (sweep.direction.dot(out) > c_slide)
        return false;
    nearest = {0, sweep.from, out};
    return true;
}

bool ConvexShape::Overlap(const btConvexShape& other, const btTransform& place, Touch& deepest) const
{
    Touch found = SignedDistance(other, place, shape(), m_place);
    // Depths are negative, so smaller is deeper. With a limit of 0, shapes that merely touch do
    // not count; after -0.2, a find of -0.1 is refused.
    if (found.distance >= deepest.distance)
        return false;
    deepest = found;
    return true;
}

namespace
{
/// The square of the way between two lines, each from its middle to both sides.
btScalar Between(const btVector3& middleA, const btVector3& halfA, const btVector3& middleB,
                 const btVector3& halfB)
{
    const btVector3 way = middleA - middleB;
    const btScalar a = halfA.length2(), b = halfB.length2(), both = halfA.dot(halfB);
    const btScalar alongA = halfA.dot(way), alongB = halfB.dot(way);
    const auto within = [](btScalar part) { return std::clamp(part, btScalar(-1), btScalar(1)); };
    const btScalar across = a * b - both * both; // 0 when they are parallel or points
    // The limit grows with the lengths of the lines, so it measures the angle alone. Nearly
    // parallel lines start from the middle of the first instead of dividing by almost 0.
    btScalar partA = across > a * b * 1e-9 ? within((both * alongB - alongA * b) / across) : 0;
    // The best point of the second line for the one chosen on the first. If it is cut off at an
    // end, the first point is no longer the best, so the next line finds it again. For half lines
    // (1, 0, 0) at the origin and (0, 1, 0) at (0, 3, 0), `partB` is cut from -3 to -1, and the
    // result is 2 squared, 4.
    const btScalar partB = b > 0 ? within((both * partA + alongB) / b) : 0;
    partA = a > 0 ? within((both * partB - alongA) / a) : 0;
    return (way + halfA * partA - halfB * partB).length2();
}

bool Meet(const btCapsuleShape& capsule, const btTransform& place, const btBoxShape& box,
          const btTransform& boxPlace)
{
    // In the space of the box its faces are aligned with the axes. The two meet if the middle line
    // of the capsule comes nearer to the box than the radius.
    const btTransform toBox = boxPlace.inverseTimes(place);
    const btVector3 side = toBox.getBasis().getColumn(1) * capsule.getHalfHeight();
    const btVector3 half = box.getHalfExtentsWithMargin();
    /// The square of the way to the box from a point of the capsule's middle line, whose ends are at -1 and 1.
    const auto from = [&](btScalar part)
    {
        btVector3 outside = (toBox.getOrigin() + side * part).absolute() - half;
        // A negative value lies between the two faces of that axis and adds nothing.
        outside.setMax({0, 0, 0});
        return outside.length2();
    };
    // It grows to both sides of where it is least.
    const btScalar reach = capsule.getRadius() * capsule.getRadius();
    btScalar low = -1, high = 1;
    // Each round drops a third of the range, so 20 rounds narrow it from 2 to about 0.0006. A
    // point within the radius ends the search early.
    for (int i = 0; i < 20; ++i)
    {
        const btScalar third = (high - low) / 3;
        const btScalar before = from(low + third), after = from(high - third);
        if (std::min(before, after) < reach)
            return true;
        // When the first point is nearer, the least cannot lie beyond the second, so the last
        // third goes; otherwise the first one does.
        if (before < after)
            high -= third;
        else
            low += third;
    }
    return false;
}
} // namespace

// Says just whether they overlap, not how deep. Two capsules, or a capsule and a box in either
// order, are calculated here; other pairs go through `Overlap` of the other shape.
bool ConvexShape::Overlaps(const Shape& other) const
{
    // People are capsules, and in a crowd everybody stands in somebody's.
    const auto* convex = dynamic_cast<const ConvexShape*>(&other);
    const auto* capsule = std::get_if<btCapsuleShape>(&m_shape);
    const auto* second = convex ? std::get_if<btCapsuleShape>(&convex->m_shape) : nullptr;
    if (capsule && second)
    {
        const auto half = [](const ConvexShape& one, const btCapsuleShape& shape)
        { return one.m_place.getBasis().getColumn(1) * shape.getHalfHeight(); };
        const btScalar reach = capsule->getRadius() + second->getRadius();
        // Comparing squares saves the root. Two capsules of radius 0.5 overlap when their middle
        // lines are less than 1 apart.
        return Between(m_place.getOrigin(), half(*this, *capsule), convex->m_place.getOrigin(),
                       half(*convex, *second)) < reach * reach;
    }
    // Others stand in the water. Bullet would find out how deep, which takes it long.
    const auto* box = std::get_if<btBoxShape>(&m_shape);
    const auto* secondBox = convex ? std::get_if<btBoxShape>(&convex->m_shape) : nullptr;
    if (capsule && secondBox)
        return Meet(*capsule, m_place, *secondBox, convex->m_place);
    if (box && second)
        return Meet(*second, convex->m_place, *box, m_place);
    // Starts at 0, so touching without depth is no overlap.
    Touch deepest{0};
    return other.Overlap(shape(), m_place, deepest);
}
} // namespace collision
