#include "engine/objects/ActiveOverride.h"

#include "engine/objects/Overridable.h"
#include "engine/objects/SceneObject.h"
#include "engine/objects/State.h"

namespace
{
struct Entry
{
    Weak<SceneObject> object;
    Overridable<bool> active;
    int holds = 0;
};

/// By the object's id. There are few, and all others need no room for it.
State<std::unordered_map<int, Entry>> s_entries;

template <class F>
void Change(SceneObject& object, F&& change)
{
    auto at = s_entries.find(object.id());
    if (at == s_entries.end())
    {
        if (std::has_single_bit(s_entries.size())) // each time there are twice as many
            std::erase_if(s_entries.stored(), [](const auto& known) { return !known.second.object; });
        at = s_entries.emplace(object.id(), Entry{&object, object.activeSelf()}).first;
    }
    Entry& entry = at->second;
    change(entry);
    const bool beneath = entry.active.beneath();
    if (!entry.active.isOverridden() && entry.holds == 0)
        s_entries.erase(at);
    object.SetActive(beneath);
}
} // namespace

void ActiveOverride::Set(SceneObject& object, Counted& owner, bool active, int rank)
{
    Change(object, [&](Entry& entry) { entry.active.Set(owner, active, 1, rank); });
}

void ActiveOverride::Release(SceneObject& object, const Counted& owner)
{
    if (s_entries.contains(object.id()))
        Change(object, [&](Entry& entry) { entry.active.Release(owner); });
}

bool ActiveOverride::Beneath(const SceneObject& object, int rank)
{
    if (s_entries.empty())
        return object.activeSelf();
    const auto at = s_entries.find(object.id());
    return at == s_entries.end() ? object.activeSelf() : at->second.active.Above(rank);
}

bool ActiveOverride::Apply(const SceneObject& object, bool active)
{
    if (s_entries.empty())
        return active;
    const auto at = s_entries.find(object.id());
    if (at == s_entries.end())
        return active;
    at->second.active = active;
    return at->second.holds == 0 && at->second.active;
}

void ActivationHold::Add(SceneObject& object)
{
    if (std::ranges::find(m_objects, Ref(&object)) != m_objects.end())
        return;
    std::erase(m_objects, nullptr);
    m_objects.emplace_back(&object);
    Change(object, [](Entry& entry) { ++entry.holds; });
}

void ActivationHold::Release()
{
    for (const Ref<SceneObject>& object : std::exchange(m_objects, {}))
        if (object && s_entries.contains(object->id()))
            Change(*object, [](Entry& entry) { --entry.holds; });
}
