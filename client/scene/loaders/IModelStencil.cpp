/*
 * Registers the two stencil interfaces as types without members.
 */
#include "client/scene/loaders/IModelStencil.h"

#include "engine/objects/Register.h"

REGISTER(IModelStencil) {}
REGISTER(IModelStencilable) {}
