#pragma once

#include "engine/objects/SceneObject.h"

/// Whether the component or an object above it is destroyed at the end of this frame. Queries skip it.
inline bool IsDestroyPending(const Component& component)
{
    if (component.isDestroyPending())
        return true;
    for (const Transform* at = component.transform(); at; at = at->parent())
        if (at->sceneObject()->isDestroyPending())
            return true;
    return false;
}
