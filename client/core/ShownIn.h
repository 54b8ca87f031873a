#pragma once

#include "engine/objects/SceneObject.h"

/// Whether a part and all objects between it and the whole are active. The whole itself may be hidden.
inline bool IsShownIn(const Transform& whole, const Transform& part)
{
    const Transform* at = &part;
    while (at && at != &whole && at->sceneObject()->activeSelf())
        at = at->parent();
    return at == &whole;
}
