#pragma once

// Include it only in the .cpp files of this folder: it includes Box2D.

#include "engine/physics/Collider2D.h"
#include "engine/physics/RigidBody2D.h"

#include <box2d/box2d.h>

/// Box2D world with all enabled 2D colliders and bodies.
class World2D
{
public:
    static void Enter(Collider2D& collider);
    static void Leave(Collider2D& collider);
    static void MarkStale(Collider2D& collider);
    static void Enter(RigidBody2D& body);
    static void Leave(RigidBody2D& body);

    /// Applies all changes since the last call.
    static void Refresh();
    /// Moves the bodies by one fixed step and writes their positions back.
    static void Step();
    /// End of a step, once its contacts are known.
    static void Settle();

    static b2World& world();
    /// Converts to Box2D's coordinates, with an origin near the bodies: single precision is coarse far out.
    static b2Vec2 ToBox2D(Vector2 point);
    static Vector2 FromBox2D(b2Vec2 point);
    static Collider2D& ColliderOf(const b2Fixture& fixture);
    static bool Contains(const Collider2D& collider, b2Vec2 point);
    /// Id since it was last enabled; 0 while it is disabled.
    static std::uint32_t EntryOf(const Collider2D& collider);
    /// Body that moves it; null for a static collider.
    static const RigidBody2D* BodyOf(const Collider2D& collider) { return collider.m_home; }
    static bool IsSimulated(const RigidBody2D& body) { return body.m_body && body.m_body->IsEnabled(); }
    /// Whether it is simulated again since the last step.
    static bool Resumes(const RigidBody2D& body) { return body.m_resumes; }

private:
    static void Refresh(Collider2D& collider);
    static void Rebuild(Collider2D& collider, b2Body& body);
    static void Clear(Collider2D& collider);
    static void Place(RigidBody2D& body);
    static void Push(RigidBody2D& body);
    static void Pull(RigidBody2D& body);
    static void Recenter();

    static std::vector<Collider2D*> s_colliders;
    static std::vector<RigidBody2D*> s_bodies;
    static std::vector<Ref<Collider2D>> s_stale;
    static double s_originX, s_originY;
};
