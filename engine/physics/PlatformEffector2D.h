#pragma once

#include "engine/objects/Component.h"

/// Selects by layer the objects for which the colliders of its object are solid, if they are marked for it.
/// Contacts with other objects are reported, but disabled.
class PlatformEffector2D : public Component
{
    REGISTERED(PlatformEffector2D)

public:
    bool useColliderMask = true;
    int colliderMask = -1;
};
