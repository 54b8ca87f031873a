/*
 * Answers ray, sphere and box casts in 3D. Each public cast packs its start and shape into a
 * `Sweep` for `Cast`, which filters the colliders and writes the nearest hits, sorted, into the
 * caller's array. The forms for a single hit give it room for one, and the `All` forms repeat it
 * with a growing array. The Bullet shapes live on the stack for one call, as the sweep holds just
 * a pointer to them.
 */
#include "engine/physics/Physics.h"

#include "engine/objects/Layers.h"
#include "engine/objects/Register.h"
#include "engine/physics/DestroyPending.h"
#include "engine/physics/World.h"

REGISTER(RaycastHit)
{
    c.Field<&RaycastHit::collider>("collider");
    c.Field<&RaycastHit::point>("point");
    c.Field<&RaycastHit::normal>("normal");
    c.Field<&RaycastHit::distance>("distance");
    c.Property<&RaycastHit::transform>("transform");
}

REGISTER(Physics)
{
    // Length and mask, the last two parameters of these casts: no limit, and -1 with the bits of
    // all layers set.
    const std::initializer_list<Value> c_everything{INFINITY, std::int64_t(-1)};
    c.Operation<Overload<Vector3, Vector3, RaycastHit&, float, int>(&Physics::Raycast)>("Raycast",
                                                                                        c_everything);
    c.Operation<Overload<const Ray&, RaycastHit&, float, int>(&Physics::Raycast)>("Raycast", c_everything);
    c.Operation<&Physics::SphereCast>("SphereCast", c_everything);
    c.Operation<&Physics::BoxCast>("BoxCast", c_everything);
    c.Operation<&Physics::RaycastAll>("RaycastAll", c_everything);
    c.Operation<&Physics::SphereCastAll>("SphereCastAll", c_everything);
    c.Operation<&Physics::BoxCastAll>("BoxCastAll", c_everything);
}

using namespace collision;

namespace
{
int Cast(Sweep sweep, Vector3 direction, float length, int mask, std::span<RaycastHit> room)
{
    direction = Normalized(direction);
    btScalar reach = sweep.Reach().length();
    // A comparison with NaN is false, so `!(length >= 0)` rejects NaN as well as negative lengths
    // and lets infinity pass. The sum is not finite if the start or the size of the shape is not.
    if (direction == c_zero || !IsFinite(direction) || !std::isfinite(sweep.from.length2() + reach) ||
        !(length >= 0) || room.empty())
        return 0;
    // Normalized again in btScalar, as rounding to float leaves a length slightly off 1 and
    // distances are measured along this vector.
    sweep.direction = ToBullet(direction).normalized();

    World::Refresh();
    // With an infinite length the second term decides. `LongestWay` knows just the start point, so
    // the reach of the shape is added. Thanks to `c_touch`, a hit at the very end is not lost in
    // rounding; its distance is cut back to `length` below.
    btScalar most = std::min<btScalar>(length, World::LongestWay(sweep.from) + reach) + c_touch;
    std::size_t count = 0;
    World::Visit(sweep, most,
                 [&](Collider& collider, const Shape& shape)
                 {
                     if (!(Layers::Bit(collider.sceneObject()->layer()) & mask))
                         return;
                     // Until the array is full, a hit may be anywhere on the way. Then it must lie
                     // within the distance of the last one, which it replaces.
                     Touch touch{count == room.size() ? room.back().distance : most};
                     if (!shape.Hit(sweep, touch) || IsDestroyPending(collider))
                         return;
                     float distance = std::min(static_cast<float>(touch.distance), length);
                     // Inserts by distance, so the array is sorted after each hit. With room for 3
                     // and hits at 2 and 5, a new one at 3 starts at index 2, moves the 5 there
                     // and takes index 1. In a full array the last hit is overwritten.
                     std::size_t at = count < room.size() ? count++ : count - 1;
                     for (; at > 0 && room[at - 1].distance > distance; --at)
                         room[at] = std::move(room[at - 1]);
                     room[at] = {&collider, FromBullet(touch.point), FromBullet(touch.normal), distance};
                 });
    return static_cast<int>(count);
}

// A full array may mean that hits were left out, so the cast is repeated with twice the room until
// an element stays unused. With exactly 16 hits, the first pass fills all 16 and the second has
// room for 32 and returns 16.
template <class F>
std::vector<RaycastHit> All(F&& castInto)
{
    std::vector<RaycastHit> hits(16);
    std::size_t count;
    while ((count = castInto(hits)) == hits.size())
        hits.resize(count * 2);
    hits.resize(count);
    return hits;
}
} // namespace

int Physics::RaycastInto(std::span<RaycastHit> room, Vector3 origin, Vector3 direction, float length,
                         int mask)
{
    // A sweep without a shape is a ray.
    return Cast({ToBullet(origin)}, direction, length, mask, room);
}

int Physics::SphereCastInto(std::span<RaycastHit> room, Vector3 origin, float radius, Vector3 direction,
                            float length, int mask)
{
    btSphereShape sphere(std::abs(radius));
    return Cast({ToBullet(origin), {}, &sphere}, direction, length, mask, room);
}

int Physics::BoxCastInto(std::span<RaycastHit> room, Vector3 center, Vector3 halfSize, Vector3 direction,
                         Quaternion rotation, float length, int mask)
{
    btBoxShape box(ToBullet(glm::abs(halfSize)));
    // With a margin, Bullet would treat the edges of the box as rounded.
    box.setMargin(0);
    return Cast({ToBullet(center), {}, &box, ToBullet(c_zero, rotation).getBasis()}, direction, length, mask,
                room);
}

bool Physics::Raycast(Vector3 origin, Vector3 direction, RaycastHit& hit, float length, int mask)
{
    return RaycastInto({&hit, 1}, origin, direction, length, mask) > 0;
}

bool Physics::SphereCast(Vector3 origin, float radius, Vector3 direction, RaycastHit& hit, float length,
                         int mask)
{
    return SphereCastInto({&hit, 1}, origin, radius, direction, length, mask) > 0;
}

bool Physics::BoxCast(Vector3 center, Vector3 halfSize, Vector3 direction, RaycastHit& hit,
                      Quaternion rotation, float length, int mask)
{
    return BoxCastInto({&hit, 1}, center, halfSize, direction, rotation, length, mask) > 0;
}

std::vector<RaycastHit> Physics::RaycastAll(Vector3 origin, Vector3 direction, float length, int mask)
{
    return All([&](auto& room) { return RaycastInto(room, origin, direction, length, mask); });
}

std::vector<RaycastHit> Physics::SphereCastAll(Vector3 origin, float radius, Vector3 direction, float length,
                                               int mask)
{
    return All([&](auto& room) { return SphereCastInto(room, origin, radius, direction, length, mask); });
}

std::vector<RaycastHit> Physics::BoxCastAll(Vector3 center, Vector3 halfSize, Vector3 direction,
                                            Quaternion rotation, float length, int mask)
{
    return All([&](auto& room)
               { return BoxCastInto(room, center, halfSize, direction, rotation, length, mask); });
}
