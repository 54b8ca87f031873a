/*
 * Registers the button and empties its click event, which stays usable afterwards.
 */
#include "client/gui/XButton.h"

#include "engine/objects/Register.h"

using namespace XGUI;

REGISTER(XButton, Button)
{
    c.Interface<XIEvent>();
}

void XButton::ClearEvent()
{
    onClick->RemoveAllListeners();
}
