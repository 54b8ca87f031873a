#pragma once

#include "engine/objects/Component.h"

/// A plain water surface. Only its settings are kept.
class BasicWater : public Component
{
    REGISTERED(BasicWater)

public:
    int quality = 2;
};
