#pragma once

#include "engine/objects/SceneObject.h"

/// The first component of its kind that shows whenever the object does, on it or below. Whether the object itself is
/// hidden just now does not matter.
template <class T>
T* FindShownWith(const SceneObject& object)
{
    if (T* own = object.GetComponent<T>())
        return own;
    for (const Transform* child : object.transform()->children())
        if (child->sceneObject()->activeSelf())
            if (T* below = FindShownWith<T>(*child->sceneObject()))
                return below;
    return nullptr;
}
