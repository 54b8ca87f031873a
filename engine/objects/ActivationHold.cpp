#include "engine/objects/ActivationHold.h"

namespace
{
struct Held
{
    int holds = 0;
    bool isActiveLater = false;
};

/// By object id. Few objects are ever held, so the objects themselves do not store it.
std::unordered_map<int, Held> s_held;
} // namespace

ActivationHold::ActivationHold(SceneObject& object) : m_object(&object), m_id(object.id())
{
    if (const auto held = s_held.find(m_id); held != s_held.end())
    {
        ++held->second.holds;
        return;
    }
    const bool isActive = object.activeSelf();
    object.SetActive(false);
    s_held[m_id] = {1, isActive};
}

ActivationHold::~ActivationHold()
{
    const auto held = s_held.find(m_id);
    if (--held->second.holds > 0)
        return;
    const bool isActive = held->second.isActiveLater;
    s_held.erase(held);
    if (m_object && isActive)
        m_object->SetActive(true);
}

bool ActivationHold::Postpone(const SceneObject& object, bool active)
{
    const auto held = s_held.empty() ? s_held.end() : s_held.find(object.id());
    if (held == s_held.end())
        return false;
    held->second.isActiveLater = active;
    return true;
}
