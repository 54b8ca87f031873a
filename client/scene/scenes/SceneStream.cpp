/*
 * Registers the interface by its type alone, without its two operations.
 */
#include "client/scene/scenes/SceneStream.h"

#include "engine/objects/Register.h"

REGISTER(SceneStream) {}
