/*
 * Registers a graphic that draws nothing, and gives it no fields.
 */
#include "client/gui/images/XNoDrawingView.h"

#include "engine/objects/Register.h"

using namespace XGUI;

REGISTER(XNoDrawingView, Graphic) {}
