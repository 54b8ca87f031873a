/*
 * Keeps a Bullet bounding volume tree and two lists, of mobile colliders and of triggers, in step
 * with the enabled colliders. Enter and Reshape only queue a collider; Refresh fits the queued
 * shapes and brings the tree up to date, so queries see changes only after it. Settle records
 * where a new collider rests, and a later Fit that finds it elsewhere makes it mobile.
 */
#include "engine/physics/World.h"

#include "engine/physics/TriggerHandler.h"

#include <numeric>

namespace collision
{
namespace
{
/// Bullet does not check whether it gets memory, and `new` throws without.
[[maybe_unused]] const bool s_throws =
    (btAlignedAllocSetCustom([](std::size_t size) { return ::operator new(size); },
                             [](void* memory) { ::operator delete(memory); }),
     true);

/// Whoever moves keeps its place in the tree for this far.
constexpr btScalar c_room = 0.25;

// Compares whole matrices, so turning and scaling count as well as shifting.
bool Moved(const Matrix4& from, const Matrix4& to)
{
    for (int i = 0; i < 4; ++i)
        if (glm::any(glm::greaterThan(glm::abs(to[i] - from[i]), Vector4(c_touch))))
            return true;
    return false;
}
} // namespace

btDbvt World::s_tree;
btNodeStack World::s_stack;
// Leave does not take colliders out of these queues, so whoever walks through them must expect
// null, disabled and repeated entries.
std::vector<Ref<Collider>> World::s_stale, World::s_fresh;
World::Group World::s_mobile{&Collider::m_mobilePlace}, World::s_triggers{&Collider::m_triggerPlace};

void World::Group::Set(Collider& collider, bool isIn)
{
    // The index counts only if that slot really holds this collider; an outdated one is harmless,
    // and repeated calls change nothing.
    std::uint32_t& at = collider.*place;
    if (isIn == (at < colliders.size() && colliders[at] == &collider))
        return;
    if (isIn)
    {
        at = colliders.size();
        colliders.push_back(&collider);
        return;
    }
    // The last one fills the gap: removing B from A, B, C leaves A, C, and C's index becomes 1.
    // This is why the lists are unordered.
    colliders[at] = colliders.back();
    colliders[at]->*place = at;
    colliders.pop_back();
}

void World::Enter(Collider& collider)
{
    // Counting starts at 1 because EntryOf returns 0 for a disabled collider.
    static std::uint32_t s_entries = 0;
    collider.m_entry = ++s_entries;
    // Reshape sets the flag on a disabled collider without queueing it. Left set, it would make
    // the call below return early and the collider would never reach the tree.
    collider.m_stale = false;
    Reshape(collider);
    Sort(collider);
    if (!collider.m_settled)
        s_fresh.emplace_back(&collider);
}

void World::Leave(Collider& collider)
{
    if (collider.m_leaf)
        s_tree.remove(std::exchange(collider.m_leaf, nullptr));
    s_mobile.Set(collider, false);
    s_triggers.Set(collider, false);
}

void World::Reshape(Collider& collider)
{
    if (std::exchange(collider.m_stale, true))
        return;
    if (collider.isActiveAndEnabled())
        s_stale.emplace_back(&collider);
}

void World::Sort(Collider& collider)
{
    s_mobile.Set(collider, collider.m_mobile);
    s_triggers.Set(collider, collider.m_isTrigger);
}

bool World::HasHandler(Collider& collider)
{
    // The components are searched again only after some handler was made anywhere. Removing one
    // does not change the count, so the old answer stays until then.
    if (std::exchange(collider.m_handlersMade, TriggerHandler::made()) != TriggerHandler::made())
        collider.m_hasHandler = std::ranges::any_of(collider.sceneObject()->components(), [](Component* one)
                                                    { return dynamic_cast<TriggerHandler*>(one); });
    return collider.m_hasHandler;
}

void World::SetMobileBelow(const SceneObject& object)
{
    object.ForEachInChildren<Collider>(true, [](Collider& collider) { SetMobile(collider); });
}

void World::SetMobile(Collider& collider)
{
    // A disabled collider just keeps the flag; Enter sorts it in later.
    if (!std::exchange(collider.m_mobile, true) && collider.isActiveAndEnabled())
        Sort(collider);
}

void World::Refresh(Collider& collider)
{
    btDbvtVolume volume;
    if (Fit(collider, volume))
        collider.m_leaf = s_tree.insert(volume, &collider);
}

bool World::Fit(Collider& collider, btDbvtVolume& volume)
{
    // Also skips the second entry of a collider that was queued twice, which would otherwise be
    // inserted twice.
    if (!collider.m_stale)
        return false;
    collider.m_stale = false;
    Shape& shape = *collider.m_shape;
    bool fills = collider.Fit(shape);
    if (!fills)
        shape.min = shape.max = ToBullet(collider.transform()->position());
    if (!collider.isActiveAndEnabled())
        return false;
    // Before Settle there is no resting place to compare with, so setting up a new collider does
    // not make it mobile.
    if (collider.m_settled && !collider.m_mobile &&
        Moved(collider.m_firstPlace, collider.transform()->localToWorld()))
        SetMobile(collider);

    // Widened so that contacts within the tolerance are not lost in the broad phase.
    btVector3 touch(c_touch, c_touch, c_touch);
    volume = btDbvtVolume::FromMM(shape.min - touch, shape.max + touch);
    if (!fills && collider.m_leaf)
        s_tree.remove(std::exchange(collider.m_leaf, nullptr));
    else if (fills && collider.m_leaf)
        s_tree.update(collider.m_leaf, volume, c_room);
    return fills && !collider.m_leaf;
}

void World::Refresh()
{
    if (s_stale.empty())
        return;
    static std::vector<std::pair<btDbvtVolume, Collider*>> s_new; // kept, so that moving allocates nothing
    s_new.clear(); // the last time may have ended without memory
    btDbvtVolume volume;
    for (std::size_t i = 0; i < s_stale.size(); ++i)
        if (Collider* collider = s_stale[i]; collider && Fit(*collider, volume))
            s_new.emplace_back(volume, collider);
    s_stale.clear();
    // Colliders are often made row by row. Taken in like that, they would make a tree that is one long branch.
    const std::size_t count = s_new.size();
    // A stride without a common divisor with the count reaches each index once. For 10 colliders,
    // 6 becomes 7 and the order is 0, 7, 4, 1, 8, 5, 2, 9, 6, 3.
    std::size_t stride = std::max<std::size_t>(count * 0.618, 1);
    while (std::gcd(stride, count) > 1)
        ++stride;
    for (std::size_t i = 0, at = 0; i < count; ++i, at = (at + stride) % count)
        s_new[at].second->m_leaf = s_tree.insert(s_new[at].first, s_new[at].second);
}

btScalar World::LongestWay(const btVector3& from)
{
    if (!s_tree.m_root)
        return 0;
    const btDbvtVolume& all = s_tree.m_root->volume;
    // Distance to the center plus half the diagonal: a center 10 away with half sizes (3, 4, 0)
    // gives 10 + 5 = 15.
    return (all.Center() - from).length() + all.Extents().length();
}

void World::Settle()
{
    // The first resting place is kept for good; enabling the collider again does not replace it.
    for (const Ref<Collider>& collider : s_fresh)
        if (collider && !std::exchange(collider->m_settled, true))
            collider->m_firstPlace = collider->transform()->localToWorld();
    s_fresh.clear();
}
} // namespace collision
