/*
 * Registers the component's box by name as a field.
 */
#include "client/scene/triggers/BoundsObject.h"

#include "engine/objects/Register.h"

REGISTER(BoundsObject, Component)
{
    c.Field<&BoundsObject::bounds>("bounds");
}
