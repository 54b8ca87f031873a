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
};

/// By the object's id. There are few, and all others need no room for it.
State<std::unordered_map<int, Entry>> s_entries;
} // namespace

void ActiveOverride::Set(SceneObject& object, Counted& owner, bool active)
{
    auto at = s_entries.find(object.id());
    if (at == s_entries.end())
    {
        std::erase_if(s_entries.stored(), [](const auto& known) { return !known.second.object; });
        at = s_entries.emplace(object.id(), Entry{&object, object.activeSelf()}).first;
    }
    at->second.active.Set(owner, active);
    object.SetActive(at->second.active.beneath());
}

void ActiveOverride::Release(SceneObject& object, const Counted& owner)
{
    const auto at = s_entries.find(object.id());
    if (at == s_entries.end())
        return;
    Overridable<bool>& active = at->second.active;
    active.Release(owner);
    const bool beneath = active.beneath();
    if (!active.isOverridden())
        s_entries.erase(at);
    object.SetActive(beneath);
}

bool ActiveOverride::Apply(const SceneObject& object, bool active)
{
    if (s_entries.empty())
        return active;
    const auto at = s_entries.find(object.id());
    return at == s_entries.end() ? active : (at->second.active = active).Get();
}
