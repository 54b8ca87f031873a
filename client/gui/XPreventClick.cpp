/*
 * Registers XPreventClick as a component, with no fields or operations.
 */
#include "client/gui/XPreventClick.h"

#include "engine/objects/Register.h"

REGISTER(XPreventClick, Component) {}
