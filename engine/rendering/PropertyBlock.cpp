/*
 * Registers the block's values through the shared RegisterValues, plus its own members.
 */
#include "engine/rendering/PropertyBlock.h"

#include "engine/rendering/RegisterValues.h"

REGISTER(PropertyBlock, Counted)
{
    RegisterValues(c);
    c.Operation<&PropertyBlock::Clear>("Clear");
    c.Property<&PropertyBlock::isEmpty>("isEmpty");
}
