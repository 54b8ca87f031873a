/*
 * Registers the component by name alone; its registration exposes no members.
 */
#include "client/gui_extra/XHotSpot.h"

#include "engine/objects/Register.h"

using namespace XGUI;

REGISTER(XHotSpot, Component) {}
