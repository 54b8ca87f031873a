/*
 * Registers property blocks for scripts, with the setters shared by other value holders and
 * getters that read the stored values directly.
 */
#include "engine/rendering/materials/PropertyBlock.h"

#include "engine/rendering/materials/RegisterValues.h"

REGISTER(PropertyBlock, Counted)
{
    RegisterValues(c);
    c.Operation<&PropertyBlock::GetFloat>("GetFloat");
    c.Operation<&PropertyBlock::GetInt>("GetInt");
    c.Operation<&PropertyBlock::GetVector>("GetVector");
    c.Operation<&PropertyBlock::GetColor>("GetColor");
    c.Operation<&PropertyBlock::Clear>("Clear");
    c.Property<&PropertyBlock::isEmpty>("isEmpty");
}
