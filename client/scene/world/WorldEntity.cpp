#include "client/scene/world/WorldEntity.h"

#include "engine/objects/Register.h"

REGISTER(WorldEntity) {}
REGISTER(FightEntity) {}
