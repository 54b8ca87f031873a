#pragma once

#include "engine/objects/SceneObject.h"

/// A part of the component's own object that it works on, unless another one was set. Looked up at each use: hidden
/// objects have not had a frame to find it, and scripts fill pages before they show them.
template <class T>
T* Beside(const Component& component, Ref<T>& part)
{
    if (!part)
        part = component.GetComponent<T>();
    return part;
}
