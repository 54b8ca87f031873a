/*
 * Registers a component that adds no fields of its own.
 */
#include "engine/rendering/MirrorFloor.h"

#include "engine/objects/Register.h"

REGISTER(MirrorFloor, Component) {}
