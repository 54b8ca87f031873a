/*
 * Registers the marker component, which has no fields to declare.
 */
#include "engine/objects/MadeAtRuntime.h"

#include "engine/objects/Register.h"

REGISTER(MadeAtRuntime, Component) {}
