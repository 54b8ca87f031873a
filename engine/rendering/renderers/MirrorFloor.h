/*
 * A mirror that asks for a reflection and no refraction.
 */
#pragma once

#include "engine/rendering/renderers/Mirror.h"

/// Reflective floor.
class MirrorFloor : public Mirror
{
    REGISTERED(MirrorFloor)

public:
    // -1 has all bits set, so it selects every layer above; `layersBelow` stays 0.
    Wanted wanted() const override { return {-1}; }
};
