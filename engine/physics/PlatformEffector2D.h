#pragma once

#include "engine/objects/Component.h"

/// Chooses by layer for what the colliders on its object that are marked for it are solid. Whatever else they
/// meet is told of the contact, which is not enabled.
class PlatformEffector2D : public Component
{
    REGISTERED(PlatformEffector2D)

public:
    bool useColliderMask = true;
    int colliderMask = -1;
};
