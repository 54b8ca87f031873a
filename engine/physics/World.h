#pragma once

// Only the .cpp files of this folder include this: it brings Bullet along.

#include "engine/objects/SceneObject.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Shape.h"

#include <BulletCollision/BroadphaseCollision/btDbvt.h>

namespace collision
{
/// Broad phase: a tree of the bounds of all enabled colliders.
class World
{
public:
    static void Enter(Collider& collider);
    static void Leave(Collider& collider);
    static void Reshape(Collider& collider);
    /// Brings one collider's shape up to date.
    static void Refresh(Collider& collider);
    /// Brings all of them up to date. Costs nothing while none has moved.
    static void Refresh();

    static const Shape& ShapeOf(const Collider& collider) { return *collider.m_shape; }
    /// False while it is off, or has no size.
    static bool Fills(const Collider& collider) { return collider.m_leaf; }
    /// Since last switched on; 0 while it is off.
    static std::uint32_t EntryOf(const Collider& collider)
    {
        return collider.isActiveAndEnabled() ? collider.m_entry : 0;
    }

    /// Whatever carries a body or a character mover, and whatever has changed place since its first fixed step;
    /// in no order.
    static const std::vector<Collider*>& mobile() { return s_mobile.colliders; }
    static bool IsMobile(const Collider& collider) { return collider.m_mobile; }
    static const std::vector<Collider*>& triggers() { return s_triggers.colliders; }
    /// Lists one that is on with those of its kind.
    static void Sort(Collider& collider);
    static void SetMobile(Collider& collider);
    static void SetMobileBelow(const SceneObject& object);
    /// The end of a fixed step: where newcomers stand now is where they belong.
    static void Settle();

    /// Calls `visit(collider, shape)` for all whose bounds meet the box, or the way of the sweep, and for some that
    /// only come near. Refresh them before.
    template <class F>
    static void Visit(const btVector3& min, const btVector3& max, F visit)
    {
        Visitor<F> visitor(visit);
        s_tree.collideTVNoStackAlloc(s_tree.m_root, btDbvtVolume::FromMM(min, max), s_stack, visitor);
    }
    template <class F>
    static void Visit(const Sweep& sweep, btScalar length, F visit)
    {
        btVector3 inverse;
        unsigned signs[3];
        for (int i = 0; i < 3; ++i)
        {
            inverse[i] = sweep.direction[i] == 0 ? BT_LARGE_FLOAT : 1 / sweep.direction[i];
            signs[i] = inverse[i] < 0;
        }
        Visitor<F> visitor(visit);
        btVector3 reach = sweep.Reach();
        s_tree.rayTestInternal(s_tree.m_root, sweep.from, sweep.from, inverse, signs, length, -reach, reach,
                               s_stack, visitor);
    }
    /// No sweep needs to go farther to meet everything.
    static btScalar LongestWay(const btVector3& from);

private:
    template <class F>
    struct Visitor : btDbvt::ICollide
    {
        F& visit;

        explicit Visitor(F& f) : visit(f) {}
        void Process(const btDbvtNode* leaf)
        {
            auto& collider = *static_cast<Collider*>(leaf->data);
            visit(collider, *collider.m_shape);
        }
    };

    /// Those that are on and have something in common. Each knows its place.
    struct Group
    {
        std::size_t Collider::*place;
        std::vector<Collider*> colliders{};

        void Set(Collider& collider, bool isIn);
    };

    static btDbvt s_tree;
    static btNodeStack s_stack; ///< kept, so that no visit allocates; a visit must not begin another
    static std::vector<Ref<Collider>> s_stale, s_fresh;
    static Group s_mobile, s_triggers;

    /// Brings its shape up to date. True when it has yet to be put into the tree, with that volume.
    static bool Fit(Collider& collider, btDbvtVolume& volume);
};
} // namespace collision
