/*
 * Casts a ray through the Box2D world and returns the nearest collider that passes the filters.
 * Box2D calls `NearestHit` for fixtures on the way, in no fixed order, and each return value tells
 * it to ignore the fixture or to shorten the ray. The part of the ray that remains then gives the
 * distance and the point.
 */
#include "engine/physics/Physics2D.h"

#include "engine/objects/Layers.h"
#include "engine/objects/Register.h"
#include "engine/physics/DestroyPending.h"
#include "engine/physics/World2D.h"

REGISTER(RaycastHit2D)
{
    c.Field<&RaycastHit2D::collider>("collider");
    c.Field<&RaycastHit2D::point>("point");
    c.Field<&RaycastHit2D::normal>("normal");
    c.Field<&RaycastHit2D::distance>("distance");
}

REGISTER(Physics2D)
{
    c.Operation<&Physics2D::Raycast>("Raycast", {INFINITY, std::int64_t(-1)});
}

namespace
{
class NearestHit final : public b2RayCastCallback
{
public:
    NearestHit(b2Vec2 from, int mask) : m_from(from), m_mask(mask) {}

    b2Fixture* fixture = nullptr;
    b2Vec2 normal{0, 0};
    float part = 1;

    float ReportFixture(b2Fixture* hit, const b2Vec2&, const b2Vec2& hitNormal, float fraction) override
    {
        const Collider2D& collider = World2D::ColliderOf(*hit);
        if (!(Layers::Bit(collider.sceneObject()->layer()) & m_mask) || IsDestroyPending(collider) ||
            World2D::Contains(collider, m_from))
            return -1; // as if it were not there
        fixture = hit;
        normal = hitNormal;
        part = fraction;
        // Cuts the ray here, so later calls bring no farther fixture and the last one stored is
        // the nearest.
        return fraction;
    }

private:
    b2Vec2 m_from;
    int m_mask;
};
} // namespace

RaycastHit2D Physics2D::Raycast(Vector2 origin, Vector2 direction, float length, int mask)
{
    // Box2D squares the length.
    constexpr float c_longest = 1e6f;
    direction = Normalized(direction);
    // Infinity becomes 1e6, whose square still fits a float. NaN passes through `std::min`
    // unchanged and fails `length > 0` below.
    length = std::min(length, c_longest);
    if (direction == Vector2(0) || !::IsFinite({origin, 0}) || !::IsFinite({direction, 0}) || !(length > 0))
        return {};
    World2D::Refresh();
    b2Vec2 from = World2D::ToBox2D(origin), to = from + length * b2Vec2(direction.x, direction.y);
    // At a coordinate of 1e8, neighbouring floats are 8 apart, so a ray of length 1 would end
    // where it starts. Box2D asserts that a ray has a length.
    if (!((to - from).LengthSquared() > 0)) // far out, a short way is lost in rounding
        return {};
    NearestHit hit(from, mask);
    World2D::world().RayCast(&hit, from, to);
    if (!hit.fixture)
        return {};
    return {&World2D::ColliderOf(*hit.fixture),
            origin + direction * (hit.part * length),
            {hit.normal.x, hit.normal.y},
            hit.part * length};
}
