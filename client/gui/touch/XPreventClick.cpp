/*
 * Registers a component without members; XPassEvent only checks its presence.
 */
#include "client/gui/touch/XPreventClick.h"

#include "engine/objects/Register.h"

REGISTER(XPreventClick, Component) {}
