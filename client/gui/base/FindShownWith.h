#pragma once

#include "engine/objects/SceneObject.h"

/// Calls `visit` for each component of a class that is visible whenever the object is, as `FindShownWith` has it.
template <class T, class F>
void ForEachShownWith(const SceneObject& object, F&& visit)
{
    if (T* own = object.GetComponent<T>())
        visit(*own);
    for (const Transform* child : object.transform()->children())
        if (child->sceneObject()->activeSelf())
            ForEachShownWith<T>(*child->sceneObject(), visit);
}

/// Finds the first component of a class that is visible whenever the object is, on it or below. The object itself may
/// be hidden now.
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
