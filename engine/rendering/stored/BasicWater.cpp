/*
 * Registers the one setting of the water, its quality.
 */
#include "engine/rendering/stored/BasicWater.h"

#include "engine/objects/Register.h"

REGISTER(BasicWater, Component)
{
    c.Field<&BasicWater::quality>("quality");
}
