/*
 * Runs a Box2D world alongside the scene's 2D colliders and bodies. Colliders are queued when they
 * change, and Refresh attaches each to the nearest body above it, or to a static body of its own.
 * Step refreshes, pushes the components' values into Box2D, simulates, and pulls the results back
 * into components and transforms. Each body remembers the place and angle last exchanged, which
 * tells moves made by the scene from those made by Box2D. Box2D's coordinates are relative to a
 * shifting origin, so points must pass through ToBox2D and FromBox2D.
 */
#include "engine/physics/World2D.h"

#include "engine/objects/Clock.h"
#include "engine/objects/SceneObject.h"
#include "engine/physics/ShapeBuilder2D.h"

std::vector<Collider2D*> World2D::s_colliders;
std::vector<RigidBody2D*> World2D::s_bodies;
std::vector<Ref<Collider2D>> World2D::s_stale;
// Scene position of Box2D's zero point. Recenter shifts it by whole numbers, which doubles add up
// without rounding.
double World2D::s_originX = 0, World2D::s_originY = 0;

namespace
{
/// Places far out are known to a fraction of a millimetre only; a smaller difference is none.
constexpr float c_same = 0.001f;

/// Of the object's x axis in the plane, in radians.
float AngleOf(const Transform& transform)
{
    Vector3 right = transform.right();
    return std::atan2(right.y, right.x);
}

float Difference(float angle, float from)
{
    // The shorter way round, between -pi and pi: from -3.1 to 3.1 it is about -0.08, not 6.2.
    return std::remainder(angle - from, 2 * glm::pi<float>());
}

/// Box2D would carry what is no number into every place that it touches.
float Finite(float value)
{
    return std::isfinite(value) ? value : 0;
}

/// Box2D does not check whether it gets memory. Afterwards it is there for a world of that size, or this throws.
void MakeRoom(std::size_t colliders)
{
    constexpr std::size_t c_room = 64 * 1024, c_collider = 256;
    ::operator delete(::operator new(c_room + colliders * c_collider));
}

/// Box2D's own sum ends the program where a shape lies so far from the body that rounding eats its inertia.
b2MassData MassOf(const b2Body& body)
{
    double mass = 0, x = 0, y = 0, inertia = 0;
    for (const b2Fixture* fixture = body.GetFixtureList(); fixture; fixture = fixture->GetNext())
    {
        b2MassData part;
        // With density 1 the mass is the area, and the inertia is taken about the body's origin,
        // so the parts can simply be added.
        fixture->GetShape()->ComputeMass(&part, 1);
        mass += part.mass;
        x += double(part.mass) * part.center.x;
        y += double(part.mass) * part.center.y;
        inertia += part.I;
    }
    if (!(mass > 0) || !std::isfinite(mass)) // without an area it would neither fall nor be stopped
        return {1, {0, 0}, 0};
    b2MassData all{static_cast<float>(mass),
                   {static_cast<float>(x / mass), static_cast<float>(y / mass)},
                   static_cast<float>(inertia)};
    // Box2D subtracts this share to get the inertia about the center of mass. A unit box 10 away
    // keeps 0.17 of about 100 and may turn; 100 away it keeps 0.17 of about 10000, less than a
    // ten-thousandth, and gets 0.
    const float ofPlace = all.mass * b2Dot(all.center, all.center);
    if (!(all.I - ofPlace > all.I * 1e-4f))
        all.I = 0; // it keeps its angle
    return all;
}

glm::mat2 Turn(float angle)
{
    // Given column by column: the turned x axis, then the turned y axis.
    return {std::cos(angle), std::sin(angle), -std::sin(angle), std::cos(angle)};
}

bool IsFinite(const Transform& transform)
{
    return std::isfinite(AngleOf(transform)) && ::IsFinite(transform.position());
}
} // namespace

b2World& World2D::world()
{
    static b2World s_world({0, -9.81f});
    return s_world;
}

b2Vec2 World2D::ToBox2D(Vector2 point)
{
    // Subtracted as doubles and rounded after. With the origin at (1000, 0), the point (1003, 2)
    // becomes (3, 2).
    return {static_cast<float>(point.x - s_originX), static_cast<float>(point.y - s_originY)};
}

Vector2 World2D::FromBox2D(b2Vec2 point)
{
    return {static_cast<float>(point.x + s_originX), static_cast<float>(point.y + s_originY)};
}

Collider2D& World2D::ColliderOf(const b2Fixture& fixture)
{
    // Relies on Rebuild having stored the collider's address in the fixture.
    return *reinterpret_cast<Collider2D*>(const_cast<b2Fixture&>(fixture).GetUserData().pointer);
}

bool World2D::Contains(const Collider2D& collider, b2Vec2 point)
{
    // The point is in Box2D's coordinates. Edges have no inside, so a collider made only of them
    // contains nothing.
    return std::any_of(collider.m_fixtures.begin(), collider.m_fixtures.end(),
                       [&](const b2Fixture* fixture) { return fixture->TestPoint(point); });
}

std::uint32_t World2D::EntryOf(const Collider2D& collider)
{
    return collider.isActiveAndEnabled() ? collider.m_entry : 0;
}

void World2D::Enter(Collider2D& collider)
{
    static std::uint32_t s_entries = 0;
    collider.m_entry = ++s_entries;
    s_colliders.push_back(&collider);
    collider.m_reshaped = true;
    // A collider disabled while queued is skipped by Refresh with its flag still set. MarkStale
    // would then take it for queued and ignore it.
    collider.m_stale = false;
    MarkStale(collider);
}

void World2D::Leave(Collider2D& collider)
{
    std::erase(s_colliders, &collider);
    // The fixtures go before their body: destroying the body frees them too and would leave
    // dangling pointers in m_fixtures.
    Clear(collider);
    if (b2Body* ground = std::exchange(collider.m_ground, nullptr))
        world().DestroyBody(ground);
}

void World2D::MarkStale(Collider2D& collider)
{
    // Activity is tested first, so that a disabled collider does not get the flag without being
    // queued.
    if (!collider.isActiveAndEnabled() || std::exchange(collider.m_stale, true))
        return;
    s_stale.emplace_back(&collider);
}

void World2D::Enter(RigidBody2D& body)
{
    MakeRoom(s_colliders.size());
    b2BodyDef definition;
    definition.type = b2_dynamicBody;
    definition.allowSleep = false;
    // Stays switched off until Place has given it a position.
    definition.enabled = false;
    body.m_body = world().CreateBody(&definition);
    // NaN differs from any position, so the first Place is sure to move the body.
    body.m_place = Vector2(NAN);
    s_bodies.push_back(&body);
    // Colliders below may have hung on another body or on their own ground; Refresh looks for
    // their home again.
    body.sceneObject()->ForEachInChildren<Collider2D>(true, &MarkStale);
}

void World2D::Leave(RigidBody2D& body)
{
    for (Collider2D* collider : s_colliders)
        if (collider->m_home == &body)
        {
            // Must happen before the body is destroyed, which would free these fixtures. Marked
            // stale, the collider then finds the next body above or gets a ground.
            Clear(*collider);
            MarkStale(*collider);
        }
    std::erase(s_bodies, &body);
    if (b2Body* moved = std::exchange(body.m_body, nullptr)) // else there was no memory for it
        world().DestroyBody(moved);
}

void World2D::Clear(Collider2D& collider)
{
    for (b2Fixture* fixture : std::exchange(collider.m_fixtures, {}))
        fixture->GetBody()->DestroyFixture(fixture);
    collider.m_home = nullptr;
    // Without this, a collider that has not moved would look unchanged to Refresh and stay without
    // fixtures.
    collider.m_reshaped = true;
}

void World2D::Refresh()
{
    if (!s_stale.empty())
        MakeRoom(s_colliders.size());
    for (std::size_t i = 0; i < s_stale.size(); ++i)
        if (Collider2D* collider = s_stale[i]; collider && collider->isActiveAndEnabled())
            Refresh(*collider);
    s_stale.clear();
    // Bodies are not queued, so each one is compared with its transform every time.
    for (RigidBody2D* body : s_bodies)
        Place(*body);
}

void World2D::Refresh(Collider2D& collider)
{
    collider.m_stale = false;
    const Transform& at = *collider.transform();
    const Matrix4& place = at.localToWorld();
    RigidBody2D* home = nullptr;
    // Starts at the collider's own object. A body without a Box2D body, such as one that has just
    // left, is passed over.
    for (const Transform* above = &at; above && !home; above = above->parent())
        if (auto* body = above->sceneObject()->GetComponent<RigidBody2D>(); body && body->m_body)
            home = body;

    const Transform& frame = home ? *home->transform() : at;
    // Its fixtures are removed until the numbers are finite again; Clear has then already asked
    // for a rebuild.
    if (!IsFinite(at) || !IsFinite(frame))
        return Clear(collider);
    float angle = AngleOf(frame);
    // Undoes the frame's rotation but keeps scale and shear, which a Box2D body cannot express.
    // For a body at (10, 0) turned by 90 degrees, a collider at (10, 2) gets the origin (2, 0).
    glm::mat2 turn = Turn(-angle), axes = turn * glm::mat2(place);
    Vector2 origin = turn * Vector2(place[3] - frame.localToWorld()[3]);

    if (!home && !collider.m_ground)
    {
        b2BodyDef definition;
        collider.m_ground = world().CreateBody(&definition);
    }
    // Moving or turning a collider without a body only moves its ground; the fixtures stay.
    if (!home)
        collider.m_ground->SetTransform(ToBox2D(place[3]), angle);
    auto differ = [](Vector2 a, Vector2 b) { return glm::distance(a, b) > c_same; };
    // Compared with the values of the last rebuild, so small shifts add up: two of 0.0006 make
    // 0.0012 and cause one. A collider that moves along with its body compares equal.
    if (collider.m_reshaped || collider.m_home != home || differ(collider.m_origin, origin) ||
        differ(collider.m_axes[0], axes[0]) || differ(collider.m_axes[1], axes[1]))
    {
        Clear(collider);
        collider.m_home = home;
        collider.m_origin = origin;
        collider.m_axes = axes;
        // Has to follow Clear, which sets it.
        collider.m_reshaped = false;
        Rebuild(collider, home ? *home->m_body : *collider.m_ground);
    }
    for (b2Fixture* fixture : collider.m_fixtures)
        if (fixture->IsSensor() != collider.m_isTrigger)
            fixture->SetSensor(collider.m_isTrigger);
}

void World2D::Rebuild(Collider2D& collider, b2Body& body)
{
    ShapeBuilder2D outlines(collider.m_origin + collider.m_axes * collider.m_offset, collider.m_axes);
    collider.AddShapes(outlines);
    for (const auto& shape : outlines.shapes())
    {
        b2FixtureDef definition;
        definition.shape = shape.get();
        definition.userData.pointer = reinterpret_cast<std::uintptr_t>(&collider);
        definition.density = 0; // the body's mass is set as a whole
        definition.friction = std::max(Finite(collider.friction), 0.0f);
        definition.restitution = Finite(collider.bounciness);
        definition.isSensor = collider.m_isTrigger;
        // Box2D copies the shape, so the outlines may be destroyed on return.
        collider.m_fixtures.push_back(body.CreateFixture(&definition));
    }
}

void World2D::Place(RigidBody2D& body)
{
    b2Body& moved = *body.m_body;
    const Transform& at = *body.transform();
    bool simulated = body.simulated && IsFinite(at);
    if (simulated)
    {
        Vector2 place(at.position());
        float angle = AngleOf(at);
        // Moved only if the scene has changed the transform since the last exchange; otherwise
        // Box2D keeps its own position.
        if (place != body.m_place || std::abs(Difference(angle, body.m_angle)) > c_same)
            moved.SetTransform(ToBox2D(place), angle);
        body.m_place = place;
        body.m_angle = angle;
    }
    // Must be read before SetEnabled below makes both equal. The mark stays until Settle, however
    // often Refresh runs.
    body.m_resumes |= simulated && !moved.IsEnabled();
    if (simulated != moved.IsEnabled())
        moved.SetEnabled(simulated);
}

void World2D::Push(RigidBody2D& body)
{
    b2Body& moved = *body.m_body;
    // Comes before the mass: when this changes, Box2D sums up the mass anew, and with densities of
    // 0 gets 0. The test below then restores it.
    moved.SetFixedRotation(body.freezeRotation);
    if (moved.GetMass() == 0)
    {
        const b2MassData mass = MassOf(moved);
        moved.SetMassData(&mass);
    }
    moved.SetLinearVelocity({Finite(body.velocity.x), Finite(body.velocity.y)});
    moved.SetAngularVelocity(glm::radians(Finite(body.angularVelocity)));
    moved.SetGravityScale(Finite(body.gravityScale));
    moved.SetLinearDamping(std::max(Finite(body.drag), 0.0f));
}

void World2D::Pull(RigidBody2D& body)
{
    const b2Body& moved = *body.m_body;
    if (!moved.IsEnabled())
        return;
    body.velocity = {moved.GetLinearVelocity().x, moved.GetLinearVelocity().y};
    body.angularVelocity = glm::degrees(moved.GetAngularVelocity());
    Transform& at = *body.transform();
    // Only the turn since the last exchange is added, so a tilt of the object out of the plane
    // survives.
    if (float turned = Difference(moved.GetAngle(), body.m_angle); std::abs(turned) > 1e-6f)
        at.setRotation(AngleAxis(glm::degrees(turned), c_forward) * at.rotation());
    if (Vector2 place = FromBox2D(moved.GetPosition()); place != body.m_place)
        at.setPosition({place, at.position().z});
    // Read back from the transform, so that its rounding is not taken for a move by the scene in
    // the next Place.
    body.m_place = at.position();
    body.m_angle = AngleOf(at);
}

void World2D::Recenter()
{
    for (RigidBody2D* body : s_bodies)
    {
        b2Vec2 at = body->m_body->GetPosition();
        if (!body->m_body->IsEnabled())
            continue;
        // Only the first enabled body decides. At (100.4, -3.2) it shifts everything by (100, -3)
        // and ends up near (0.4, -0.2). The places remembered by the bodies are scene positions
        // and stay valid.
        if (at.Length() > 64)
        {
            b2Vec2 shift(std::round(at.x), std::round(at.y));
            world().ShiftOrigin(shift);
            s_originX += shift.x;
            s_originY += shift.y;
        }
        return;
    }
}

void World2D::Step()
{
    // Runs before Push, which needs the fixtures to work out the mass. It also runs without
    // bodies, so that colliders are current for queries.
    Refresh();
    if (s_bodies.empty())
        return;
    for (RigidBody2D* body : s_bodies)
        Push(*body);
    Recenter();
    MakeRoom(s_colliders.size());
    world().Step(static_cast<float>(Clock::fixedStep()), 8, 3);
    for (RigidBody2D* body : s_bodies)
        Pull(*body);
}

void World2D::Settle()
{
    for (RigidBody2D* body : s_bodies)
        body->m_resumes = false;
}
