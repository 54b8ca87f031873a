#pragma once

#include "engine/objects/SceneObject.h"

/// Whether nothing hides the part from the whole down to itself. The whole and what is above it may be hidden just now.
inline bool IsShownIn(const Transform& whole, const Transform& part)
{
    const Transform* at = &part;
    while (at && at != &whole && at->sceneObject()->activeSelf())
        at = at->parent();
    return at == &whole;
}
