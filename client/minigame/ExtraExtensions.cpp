/*
 * Holds timed actions and velocities in static maps from a target to a shared container, which the
 * first registration creates. Adding an entry registers its target on the way, whereas lookups and
 * removals leave an unknown target unregistered. Nothing advances by itself: a caller has to run
 * the update function for a target, once in a fixed step. Callbacks raised by an update may add or
 * remove entries or unregister the target, so the updates walk copies and look containers up
 * again. The two registrations give scripts the same functions, with the same default arguments as
 * in the header.
 */
#include "client/minigame/ExtraExtensions.h"

#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

using namespace TinyGame;

REGISTER(ExtraActionExtension)
{
    using E = ExtraActionExtension;
    // `ExtraActionMapAdd` is overloaded for an integer key and for `TPlayerActionType`, so its
    // plain address would be ambiguous. The lambda settles on the integer form; the three bindings
    // after it do likewise.
    c.Operation<[](IActionControl* target, std::int32_t key, float duration, bool coverExist) {
        return E::ExtraActionMapAdd(target, key, duration, coverExist);
    }>("ExtraActionMapAdd", {true});
    c.Operation<[](IActionControl* target, std::int32_t key, bool isComplete)
                { E::ExtraActionMapRemove(target, key, isComplete); }>("ExtraActionMapRemove", {true});
    c.Operation<[](IActionControl* target, std::int32_t key) { return E::ExtraActionMapExist(target, key); }>(
        "ExtraActionMapExist");
    c.Operation<[](IActionControl* target, std::int32_t key) { return E::GetExtraActionMap(target, key); }>(
        "GetExtraActionMap");
    c.Operation<&E::Clear>("Clear");
    c.Operation<&E::RegisterExtraActionMap>("RegisterExtraActionMap");
    c.Operation<&E::UnregisterExtraActionMap>("UnregisterExtraActionMap");
    c.Operation<&E::UpdateExtraAction>("UpdateExtraAction");
}

REGISTER(ExtraVelocityExtension)
{
    using E = ExtraVelocityExtension;
    // The defaults here and in the next binding repeat those of the header, so a change to one has
    // to be made to the other as well.
    c.Operation<&E::AddExtraVelocity>("AddExtraVelocity", {-1.0});
    c.Operation<&E::ExtraVelocityMapAdd>("ExtraVelocityMapAdd", {-1.0, true});
    c.Operation<&E::ExtendVelocityMapRemove>("ExtendVelocityMapRemove");
    c.Operation<&E::ExtendVelocityMapExist>("ExtendVelocityMapExist");
    c.Operation<&E::RegisterExtraVelocity>("RegisterExtraVelocity");
    c.Operation<&E::RegisterExtraVelocityMap>("RegisterExtraVelocityMap");
    c.Operation<&E::UnregisterExtraVelocity>("UnregisterExtraVelocity");
    c.Operation<&E::UnregisterExtraVelocityMap>("UnregisterExtraVelocityMap");
    c.Operation<&E::UpdateExtraVelocity>("UpdateExtraVelocity", {0.0});
}

namespace
{
template <class Owned, class Target>
Ref<Shared<Owned>> Registered(std::map<Target*, Ref<Shared<Owned>>>& all, Target* target)
{
    if (!target)
        return nullptr;
    // A new target gets a null slot from `operator[]`, filled just below. Later calls return the
    // same container, so callers that kept it see entries added afterwards.
    Ref<Shared<Owned>>& registered = all[target];
    if (!registered)
        registered = New<Shared<Owned>>();
    return registered;
}

/// Entries of a registered target; null for others.
template <class Owned, class Target>
Owned* Known(std::map<Target*, Ref<Shared<Owned>>>& all, Target* target)
{
    // Uses `find` rather than `operator[]`, so asking about a target doesn't register it. The
    // pointer given back owns nothing: it is good only while the container is registered or
    // someone holds a reference to it.
    const auto found = all.find(target);
    return found == all.end() ? nullptr : &found->second->items;
}

/// The entries of a map as they are now: what they cause may change it. Allocates nothing once it has grown.
template <class T>
class Snapshot
{
public:
    // Snapshots share one vector as a stack, and each owns the range from `m_first` up to
    // `m_last`. If an outer one holds 3 entries and a callback starts another with 2, the inner
    // range is 3 to 5, and its end cuts the vector back to 3. They must therefore end in reverse
    // order of their creation, as local objects and temporaries do.
    explicit Snapshot(const auto& entries) : m_first(s_all.size())
    {
        for (const auto& [key, entry] : entries)
            if (entry) // scripts may leave gaps
                s_all.push_back(entry);
        m_last = s_all.size();
    }
    ~Snapshot() { s_all.resize(m_first); }
    Snapshot(const Snapshot&) = delete;

    void ForEach(auto&& act) const
    {
        // Goes by index, since a nested snapshot may grow the vector and invalidate iterators. For
        // the same reason the entry is passed through its own `Ref`, which also keeps it alive if
        // the callback removes it from its map.
        for (std::size_t i = m_first; i < m_last; ++i)
            act(*Ref<T>(s_all[i]));
    }

private:
    // One stack for each entry type, so actions and velocities don't mix.
    static inline std::vector<Ref<T>> s_all;
    std::size_t m_first, m_last;
};

/// The time that an entry gets when it is added once more.
float Extended(const ExtraControl* existing, float duration, bool coverExist)
{
    // With 0.5 s left and a new duration of 2, the result is 2.5 without `coverExist` and 2 with
    // it. A counter that has dropped below zero counts as 0, so overshoot doesn't shorten the new
    // time.
    return existing && !coverExist ? std::max(existing->counter, 0.0f) + duration : duration;
}
} // namespace

Ref<Shared<ExtraActionExtension::Actions>> ExtraActionExtension::RegisterExtraActionMap(IActionControl* obj)
{
    return Registered(m_MapDict, obj);
}

void ExtraActionExtension::UnregisterExtraActionMap(IActionControl* obj)
{
    // Drops only the map's own reference. Whoever still holds the container keeps it, but a later
    // registration of this target makes a new one.
    m_MapDict.erase(obj);
}

void ExtraActionExtension::Clear(IActionControl* target)
{
    // Empties the container without unregistering it, so references held elsewhere remain
    // connected to the target.
    if (Actions* actions = Known(m_MapDict, target))
        actions->clear();
}

ExtraAction* ExtraActionExtension::ExtraActionMapAdd(IActionControl* target, std::int32_t key, float duration,
                                                     bool coverExist)
{
    const Ref<Shared<Actions>> actions = RegisterExtraActionMap(target);
    if (!actions)
        return nullptr;
    Ref<ExtraAction>& action = actions->items[key];
    // An endless action has no remaining time to add to, so it takes the new duration as given.
    if (action && !action->IsResident())
        duration = Extended(action, duration, coverExist);
    if (!action)
    {
        // Only a missing action is created. One that exists is reused, so pointers from earlier
        // calls still refer to the current entry; the map owns it, not the caller.
        action = New<ExtraAction>(key, duration);
        action->target = target;
    }
    action->Init(key, duration);
    return action;
}

void ExtraActionExtension::ExtraActionMapRemove(IActionControl* target, std::int32_t key, bool isComplete)
{
    Actions* actions = Known(m_MapDict, target);
    // Without a container the iterator is a mere placeholder. The check below tests `actions`
    // first, so it is never compared or dereferenced.
    const auto found = actions ? actions->find(key) : Actions::iterator();
    if (!actions || found == actions->end())
        return;
    // Taken out and erased before the target is told: during the callback the action is already
    // gone from the map, and the target may add the same kind again without losing it afterwards.
    // The local reference keeps the object alive until then.
    const Ref<ExtraAction> removed = std::move(found->second);
    actions->erase(found);
    if (isComplete && removed && removed->target)
        removed->target->OnActionControlRemove(*removed);
}

ExtraAction* ExtraActionExtension::GetExtraActionMap(IActionControl* target, std::int32_t key)
{
    Actions* actions = Known(m_MapDict, target);
    const auto found = actions ? actions->find(key) : Actions::iterator();
    return actions && found != actions->end() ? found->second.get() : nullptr;
}

void ExtraActionExtension::UpdateExtraAction(IActionControl* target, float)
{
    // The reference held here keeps the container alive through both passes, even if a callback
    // unregisters the target. The second parameter has no name because the step comes from the
    // clock.
    const Ref<Shared<Actions>> actions = RegisterExtraActionMap(target);
    if (!actions || actions->items.empty())
        return;
    // The first pass removes what had run out before this call, using `actionType` as the map key.
    // An action that runs out in the second pass thus stays findable until the next call, unless
    // something else removes it sooner.
    Snapshot<ExtraAction>(actions->items)
        .ForEach(
            [&](const ExtraAction& action)
            {
                if (!action.IsValid())
                    ExtraActionMapRemove(target, action.actionType);
            });
    const auto step = static_cast<float>(Clock::fixedStep());
    Snapshot<ExtraAction>(actions->items)
        .ForEach(
            [&](ExtraAction& action)
            {
                // An earlier callback in this pass may have removed or replaced the action, and
                // comparing addresses keeps such a leftover from being stepped. Actions added
                // during the pass aren't in the snapshot and wait for the next call.
                if (action.IsValid() && GetExtraActionMap(target, action.actionType) == &action)
                    action.Update(step);
            });
}

Ref<Shared<ExtraVelocityExtension::Velocities>>
ExtraVelocityExtension::RegisterExtraVelocity(INumericalControl* obj)
{
    return Registered(m_Dict, obj);
}

void ExtraVelocityExtension::UnregisterExtraVelocity(INumericalControl* obj)
{
    m_Dict.erase(obj);
}

Ref<Shared<ExtraVelocityExtension::NamedVelocities>>
ExtraVelocityExtension::RegisterExtraVelocityMap(INumericalControl* obj)
{
    return Registered(m_MapDict, obj);
}

void ExtraVelocityExtension::UnregisterExtraVelocityMap(INumericalControl* obj)
{
    m_MapDict.erase(obj);
}

void ExtraVelocityExtension::AddExtraVelocity(INumericalControl* target, Vector2 force, float duration,
                                              float damp)
{
    if (const auto velocities = RegisterExtraVelocity(target))
        velocities->items.push_back(New<ExtraVelocity>(force, duration, damp));
}

ExtraVelocity* ExtraVelocityExtension::ExtraVelocityMapAdd(INumericalControl* target, const std::string& key,
                                                           Vector2 force, float duration, float damp,
                                                           bool coverExist)
{
    const auto velocities = RegisterExtraVelocityMap(target);
    if (!velocities)
        return nullptr;
    Ref<ExtraVelocity>& velocity = velocities->items[key];
    duration = Extended(velocity, duration, coverExist);
    if (!velocity)
        velocity = New<ExtraVelocity>();
    velocity->Init(force, duration, damp);
    return velocity;
}

void ExtraVelocityExtension::ExtendVelocityMapRemove(INumericalControl* target, std::string_view key)
{
    NamedVelocities* velocities = Known(m_MapDict, target);
    if (!velocities)
        return;
    // The map's `std::less<>` lets a `string_view` be looked up without building a string. Nobody
    // is notified of the removal.
    if (const auto found = velocities->find(key); found != velocities->end())
        velocities->erase(found);
}

bool ExtraVelocityExtension::ExtendVelocityMapExist(INumericalControl* target, std::string_view key)
{
    const NamedVelocities* velocities = Known(m_MapDict, target);
    return velocities && velocities->contains(key);
}

Vector2 ExtraVelocityExtension::UpdateExtraVelocity(INumericalControl* target, float deltaTime)
{
    Vector2 sum(0);
    if (Velocities* velocities = Known(m_Dict, target))
    {
        // Walks a copy of the list, which keeps the entries alive and the loop valid if a callback
        // adds to the list.
        for (const Ref<ExtraVelocity>& velocity : Velocities(*velocities))
        {
            if (!velocity)
                continue;
            velocity->Update(deltaTime);
            sum += velocity->velocity(); // zero once it is over
        }
        // Looked up again because a callback may have unregistered the target, which can free the
        // list found above.
        if (Velocities* left = Known(m_Dict, target))
            std::erase_if(*left, [](const Ref<ExtraVelocity>& velocity)
                          { return !velocity || !velocity->IsValid(); });
    }
    if (NamedVelocities* velocities = Known(m_MapDict, target); velocities && !velocities->empty())
    {
        // Named entries are cleared before they are stepped, unnamed ones after. A named entry
        // that runs out below therefore still exists by name until the next call.
        std::erase_if(*velocities,
                      [](const auto& entry) { return !entry.second || !entry.second->IsValid(); });
        // Named entries advance by the clock's fixed step, unnamed ones by the `deltaTime` passed
        // in.
        const auto step = static_cast<float>(Clock::fixedStep());
        Snapshot<ExtraVelocity>(*velocities)
            .ForEach(
                [&](ExtraVelocity& velocity)
                {
                    velocity.Update(step);
                    sum += velocity.velocity();
                });
    }
    return sum;
}
