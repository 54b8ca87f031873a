/*
 * Registers the component's two input field references under their field names.
 */
#include "client/gui/texts/WXInput.h"

#include "engine/objects/Register.h"

REGISTER(WXInput, Component)
{
    c.Field<&WXInput::input>("input");
    c.Field<&WXInput::uinput>("uinput");
}
