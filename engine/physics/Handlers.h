#pragma once

#include "engine/objects/Log.h"
#include "engine/objects/SceneObject.h"

/// Notifies every enabled component of the object that implements the interface. Each of them may destroy or
/// disable the others, and the object itself.
template <class Handler, class Call>
void TellHandlers(const SceneObject& object, Call&& call)
{
    std::vector<Ref<Component>> handlers;
    for (Component* component : object.components())
        if (dynamic_cast<Handler*>(component))
            handlers.emplace_back(component);
    for (const Ref<Component>& component : handlers)
        if (component && component->isActiveAndEnabled())
            Log::Guard([&] { call(dynamic_cast<Handler&>(*component)); });
}
