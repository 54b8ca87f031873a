#pragma once

#include "engine/objects/SceneObject.h"

/// Marked for the end of the frame, itself or with an object above it. Queries pass it over from then on.
inline bool IsEnding(const Component& component)
{
    if (component.isEnding())
        return true;
    for (const Transform* at = component.transform(); at; at = at->parent())
        if (at->sceneObject()->isEnding())
            return true;
    return false;
}
