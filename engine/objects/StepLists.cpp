/*
 * Runs the frame steps over lists that may change while they are being run. Enter queues a
 * component until RunStart has started it, or joins it to its lists at once if it has started
 * before. Join writes to `fresh`, Leave only nulls a place, and Settle, called at the start of
 * Run, merges and compacts, so that `members` keeps its places during a pass. A component's
 * m_slots tell Leave where it stands in each list.
 */
#include "engine/objects/StepLists.h"

#include "engine/objects/Lifetime.h"
#include "engine/objects/Log.h"
#include "engine/objects/Scene.h"

/// In order of creation, or by execution order first. Leaving empties the place; new ones wait in `fresh`
/// until the next pass begins.
struct StepLists::List
{
    std::uint32_t step;
    // Index into the component's m_slots; it must equal the list's own index in Lists(), which
    // Join and Leave use.
    int slot;
    bool byExecutionOrder;
    std::vector<Component*> members;
    std::vector<Component*> fresh;
    // Counts the null places in `members`, for Settle to decide when compacting pays.
    std::size_t gaps = 0;

    bool Before(const Component* a, const Component* b) const
    {
        if (byExecutionOrder)
        {
            int orderA = a->classRecord().executionOrder(), orderB = b->classRecord().executionOrder();
            if (orderA != orderB)
                return orderA < orderB;
        }
        return a->id() < b->id();
    }
    void Settle();
};

namespace
{
constexpr std::uint32_t c_fresh = 1u << 31;
constexpr std::size_t c_ahead = 16; ///< a component is on its way into the cache so many calls before its own
std::vector<Ref<Component>> s_unstarted;
} // namespace

void StepLists::List::Settle()
{
    // Up to half of the places may be gaps: of 10 members, 5 gaps are left alone and 6 are
    // removed.
    if (fresh.empty() && gaps * 2 <= members.size())
        return;
    auto before = [this](const Component* a, const Component* b) { return Before(a, b); };
    // Those that left before this pass are null and must go before the sort, which reads their
    // ids.
    std::erase(fresh, nullptr);
    std::sort(fresh.begin(), fresh.end(), before);
    // First place whose component needs a new slot number; it falls to 0 if the list is rebuilt.
    std::size_t changed = members.size();
    // Most often the new ones just follow the others.
    bool follows = gaps * 2 <= members.size() && (members.empty() || fresh.empty() ||
                                                  (members.back() && before(members.back(), fresh.front())));
    if (!follows)
    {
        // The merge below compares through the pointers, so no null may be left among them.
        std::erase(members, nullptr);
        gaps = changed = 0;
    }
    std::size_t old = members.size();
    members.insert(members.end(), fresh.begin(), fresh.end());
    if (!follows)
        std::inplace_merge(members.begin(), members.begin() + old, members.end(), before);
    fresh.clear();
    // Numbers count from 1, since 0 means that the component is not in the list. This also clears
    // the c_fresh bit of the new ones.
    for (std::size_t i = changed; i < members.size(); ++i)
        members[i]->m_slots[slot] = static_cast<std::uint32_t>(i + 1);
}

StepLists::List* StepLists::Lists()
{
    static List s_lists[] = {{StepFixedUpdate, 0, false}, {StepUpdate, 1, false}, {StepLateUpdate, 2, true}};
    return s_lists;
}

void StepLists::Enter(Component& component)
{
    if (component.m_started)
        Join(component);
    else if (component.m_steps & (StepStart | StepFixedUpdate | StepUpdate | StepLateUpdate))
        s_unstarted.emplace_back(&component);
}

// Overwrites the slot numbers, so a component has to leave its lists before it joins again. The
// third one in `fresh` gets c_fresh | 3.
void StepLists::Join(Component& component)
{
    for (int i = 0; i < 3; ++i)
    {
        List& list = Lists()[i];
        if (!(component.m_steps & list.step))
            continue;
        list.fresh.push_back(&component);
        component.m_slots[i] = c_fresh | static_cast<std::uint32_t>(list.fresh.size());
    }
}

void StepLists::Leave(Component& component)
{
    for (int i = 0; i < 3; ++i)
    {
        // Set to 0, so that leaving twice does nothing the second time.
        std::uint32_t slot = std::exchange(component.m_slots[i], 0);
        List& list = Lists()[i];
        if (slot & c_fresh)
            list.fresh[(slot & ~c_fresh) - 1] = nullptr;
        else if (slot)
        {
            // Erasing would shift the others under a running pass and make their slot numbers
            // wrong.
            list.members[slot - 1] = nullptr;
            ++list.gaps;
        }
    }
}

template <class Call>
void StepLists::Run(List& list, Call call)
{
    list.Settle();
    std::size_t i = 0;
    // Entering a guard for each call would cost more than the call; one is taken again after an error.
    while (i < list.members.size())
        Log::Guard(
            [&]
            {
                while (i < list.members.size())
                {
                    if (i + c_ahead < list.members.size())
                        __builtin_prefetch(list.members[i + c_ahead]);
                    // The index moves on before the call, so that after an error the next guard
                    // continues with the following component and does not repeat the failed one.
                    if (Component* component = list.members[i++])
                        call(*component);
                }
            });
}

void StepLists::RunStart()
{
    // A Start may bring in further components; they are started here too, before the method
    // returns.
    while (!s_unstarted.empty())
    {
        // Taken out first, because Enter may add to s_unstarted while these are being started.
        std::vector<Ref<Component>> unstarted = std::exchange(s_unstarted, {});
        std::erase(unstarted, nullptr);
        std::sort(unstarted.begin(), unstarted.end(),
                  [](const Ref<Component>& a, const Ref<Component>& b) { return a->id() < b->id(); });
        for (const Ref<Component>& component : unstarted)
        {
            // Checked at its turn, since an earlier Start may have changed it. A component that
            // entered twice stands here twice, and m_started skips the second. One that is not
            // running is dropped until it enters again.
            if (!component || !component->m_running || component->m_started)
                continue;
            // Set and joined before Start, so that entering again from within it does not queue
            // the component once more, and an error in it does not keep the component from its
            // updates.
            component->m_started = true;
            Join(*component);
            if (component->m_steps & StepStart)
                Log::Guard([&] { component->Start(); });
        }
    }
}

void StepLists::RunFixedUpdate()
{
    Run(Lists()[0], [](Component& component) { component.FixedUpdate(); });
}
void StepLists::RunUpdate()
{
    Run(Lists()[1], [](Component& component) { component.Update(); });
}
void StepLists::RunLateUpdate()
{
    Run(Lists()[2], [](Component& component) { component.LateUpdate(); });
}

template <class Call>
void StepLists::TellAll(std::uint32_t step, Call call)
{
    // Collected before the first call, since a callback may add or remove objects during the walk.
    // For the same reason each one is checked again at its turn.
    std::vector<Ref<Component>> told;
    Scenes::ForEachObject(
        [&](SceneObject& object)
        {
            for (Component* component : object.components())
                if (component->m_steps & step && component->m_running)
                    told.emplace_back(component);
        });
    for (const Ref<Component>& component : told)
        if (component && component->m_running)
            Log::Guard([&] { call(*component); });
}

void StepLists::TellPause(bool paused)
{
    TellAll(StepPause, [=](Component& component) { component.OnPause(paused); });
}
void StepLists::TellFocus(bool focused)
{
    TellAll(StepFocus, [=](Component& component) { component.OnFocus(focused); });
}
void StepLists::TellQuit()
{
    TellAll(StepQuit, [](Component& component) { component.OnQuit(); });
}
