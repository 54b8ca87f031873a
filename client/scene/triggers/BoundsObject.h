#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Math.h"

/// How much room a thing takes up where it is shown. The box stands around its object.
class BoundsObject : public Component
{
    REGISTERED(BoundsObject)

public:
    Bounds bounds;
};
