#pragma once

#include "engine/rendering/materials/PropertyValues.h"

/// Values that a renderer puts before those of its materials. Nothing changes until the block is set on the
/// renderer, which keeps a copy.
class PropertyBlock final : public Counted, public PropertyValues
{
    REGISTERED(PropertyBlock)

public:
    bool isEmpty() const { return entries().empty(); }
};
