#pragma once

#include "engine/objects/SceneObject.h"

/// The part of a component's own object that it works on, unless another one was set. It is looked for at each need: a
/// hidden object has had no step in which to find it, and scripts fill pages before they show them.
template <class T>
T* Beside(const Component& component, Ref<T>& part)
{
    if (!part)
        part = component.GetComponent<T>();
    return part;
}
