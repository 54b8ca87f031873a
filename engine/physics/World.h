#pragma once

// Include it only in the .cpp files of this folder: it includes Bullet.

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
    /// Updates the shape of one collider.
    static void Refresh(Collider& collider);
    /// Updates all shapes. Free while no collider has moved.
    static void Refresh();

    static const Shape& ShapeOf(const Collider& collider) { return *collider.m_shape; }
    /// Whether it is in the tree: false while it is disabled, or has no size.
    static bool Fills(const Collider& collider) { return collider.m_leaf; }
    /// Id since it was last enabled; 0 while it is disabled.
    static std::uint32_t EntryOf(const Collider& collider)
    {
        return collider.isActiveAndEnabled() ? collider.m_entry : 0;
    }

    /// Colliders with a body or character controller, and those that have moved since their first fixed step;
    /// unordered.
    static const std::vector<Collider*>& mobile() { return s_mobile.colliders; }
    static bool IsMobile(const Collider& collider) { return collider.m_mobile; }
    static const std::vector<Collider*>& triggers() { return s_triggers.colliders; }
    /// Whether its object has a `TriggerHandler`, or had one.
    static bool HasHandler(Collider& collider);
    /// Puts an enabled collider into the lists of its kind.
    static void Sort(Collider& collider);
    static void SetMobile(Collider& collider);
    static void SetMobileBelow(const SceneObject& object);
    /// End of a fixed step: the current positions of new colliders count as their resting positions.
    static void Settle();

    /// Calls `visit(collider, shape)` for all whose bounds meet the box, or the path of the sweep, and for
    /// some that are only near. Call `Refresh` before.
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
    /// Length of a sweep that reaches everything.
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

    /// List of enabled colliders with a common property. Each knows its index.
    struct Group
    {
        std::uint32_t Collider::*place;
        std::vector<Collider*> colliders{};

        void Set(Collider& collider, bool isIn);
    };

    static btDbvt s_tree;
    static btNodeStack s_stack; ///< reused, so that visits do not allocate; they must not be nested
    static std::vector<Ref<Collider>> s_stale, s_fresh;
    static Group s_mobile, s_triggers;

    /// Updates its shape. True when it must be inserted into the tree, with that volume.
    static bool Fit(Collider& collider, btDbvtVolume& volume);
};
} // namespace collision
