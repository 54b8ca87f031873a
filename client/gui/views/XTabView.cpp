/*
 * Registers the class with XView as its base, adding nothing.
 */
#include "client/gui/views/XTabView.h"

#include "engine/objects/Register.h"

using namespace XGUI;

REGISTER(XTabView, XView) {}
