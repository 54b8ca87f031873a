/*
 * Registers the interface, so that scripts can call ClearEvent through it.
 */
#include "client/gui/base/XIEvent.h"

#include "engine/objects/Register.h"

REGISTER(XIEvent)
{
    c.Operation<&XIEvent::ClearEvent>("ClearEvent");
}
