/*
 * Registers WorldEntity without naming a base, fields or operations.
 */
#include "client/scene/camera/WorldEntity.h"

#include "engine/objects/Register.h"

REGISTER(WorldEntity) {}
