/*
 * Registers both types by name, with no members for scripts.
 */
#include "client/scene/EffectAgent.h"

#include "engine/objects/Register.h"

REGISTER(EffectAgent) {}
REGISTER(EffectOwner) {}
