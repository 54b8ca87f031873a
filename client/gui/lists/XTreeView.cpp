/*
 * Registers the class with XListView as its base and exposes no members of its own.
 */
#include "client/gui/lists/XTreeView.h"

#include "engine/objects/Register.h"

REGISTER(XGUI::XTreeView, XGUI::XListView) {}
