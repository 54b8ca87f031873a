/*
 * Registers the tree view as an XListView, adding no members.
 */
#include "client/gui/XTreeView.h"

#include "engine/objects/Register.h"

REGISTER(XGUI::XTreeView, XGUI::XListView) {}
