/*
 * Registers the type by name, with no members for scripts.
 */
#include "client/scene/SceneStream.h"

#include "engine/objects/Register.h"

REGISTER(SceneStream) {}
