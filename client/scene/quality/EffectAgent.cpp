/*
 * Registers both interfaces by type alone, without fields or operations.
 */
#include "client/scene/quality/EffectAgent.h"

#include "engine/objects/Register.h"

REGISTER(EffectAgent) {}
REGISTER(EffectOwner) {}
