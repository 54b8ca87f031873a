/*
 * Registers the text class on top of TextMeshText, adding no members.
 */
#include "client/gui/XTextMesh.h"

#include "engine/objects/Register.h"

using namespace XGUI;

REGISTER(XTextMesh, TextMeshText) {}
