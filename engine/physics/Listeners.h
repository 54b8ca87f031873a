#pragma once

#include "engine/objects/Log.h"
#include "engine/objects/SceneObject.h"

/// Tells every running component of the object that has the interface. Those without it cost nothing but the
/// look at their class. A callback may end or switch off any of them, and the object itself.
template <class Interface, class Call>
void TellListeners(SceneObject* object, Call&& call)
{
    if (!object || !object->GetComponent(ClassOf<Interface>()))
        return;
    for (const Ref<Component>& component : object->GetComponents(ClassOf<Interface>()))
        if (component && component->isActiveAndEnabled())
            Log::Guard([&] { call(dynamic_cast<Interface&>(*component)); });
}
