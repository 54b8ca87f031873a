/*
 * Registers XImageAdapt as a component, with specialScale as its field.
 */
#include "client/gui/XImageAdapt.h"

#include "engine/objects/Register.h"

REGISTER(XImageAdapt, Component)
{
    c.Field<&XImageAdapt::specialScale>("specialScale");
}
