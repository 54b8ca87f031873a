#pragma once

#include "engine/rendering/materials/PropertyValues.h"

/// Property values of one renderer, which override those of its materials. Changes take effect when the block
/// is set on the renderer, which keeps a copy.
class PropertyBlock final : public Counted, public PropertyValues
{
    REGISTERED(PropertyBlock)

public:
    bool isEmpty() const { return entries().empty(); }
};
