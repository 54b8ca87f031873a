/*
 * Registers the component by itself, with no fields of its own.
 */
#include "engine/rendering/stored/MirrorFloor.h"

#include "engine/objects/Register.h"

REGISTER(MirrorFloor, Component) {}
