/*
 * Registers the type as a Graphic and exposes nothing further.
 */
#include "client/gui_extra/XNoDrawingView.h"

#include "engine/objects/Register.h"

using namespace XGUI;

REGISTER(XNoDrawingView, Graphic) {}
