#include "engine/rendering/materials/PropertyBlock.h"

#include "engine/rendering/materials/RegisterValues.h"

REGISTER(PropertyBlock, Counted)
{
    RegisterValues(c);
    c.Operation<&PropertyBlock::Clear>("Clear");
    c.Property<&PropertyBlock::isEmpty>("isEmpty");
}
