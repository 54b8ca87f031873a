#pragma once

#include "engine/objects/Component.h"

/// Switches its object off and on in its first frame, so that animations and effects there begin anew.
class AnimationActiveStart : public Component
{
    REGISTERED(AnimationActiveStart)

protected:
    void Start() override;
};
