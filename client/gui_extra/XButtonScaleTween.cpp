/*
 * Registers the component as a plain Component, without fields or operations.
 */
#include "client/gui_extra/XButtonScaleTween.h"

#include "engine/objects/Register.h"

using namespace XGUI;

REGISTER(XButtonScaleTween, Component) {}
