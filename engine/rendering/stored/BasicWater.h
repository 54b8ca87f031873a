#pragma once

#include "engine/objects/Component.h"

/// Plain water surface. Stored, but not drawn.
class BasicWater : public Component
{
    REGISTERED(BasicWater)

public:
    int quality = 2;
};
