/*
 * Registers the reflective floor as a kind of mirror, without fields of its own.
 */
#include "engine/rendering/renderers/MirrorFloor.h"

#include "engine/objects/Register.h"

REGISTER(MirrorFloor, Mirror) {}
