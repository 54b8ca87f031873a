#pragma once

#include "engine/objects/Scene.h"
#include "engine/objects/State.h"

/// Finds the active one among the enabled components of a type: that of the active scene, otherwise the latest.
/// Components of scenes that load additively wait until their scene is active.
template <class T>
class InForce
{
public:
    void Add(T* one)
    {
        Remove(one);
        m_enabled.emplace_back(one);
    }
    void Remove(T* one) { std::erase(m_enabled.stored(), one); }
    T* Get() const
    {
        const auto& all = m_enabled.stored();
        const auto isActive = [](const Ref<T>& one)
        { return one && one->sceneObject()->scene() == Scenes::active(); };
        const auto found = std::find_if(all.rbegin(), all.rend(), isActive);
        return found != all.rend() ? found->get() : all.empty() ? nullptr : all.back().get();
    }

private:
    State<std::vector<Ref<T>>> m_enabled;
};
