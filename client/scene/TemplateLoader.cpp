/*
 * Registers the type by name, with no members for scripts.
 */
#include "client/scene/TemplateLoader.h"

#include "engine/objects/Register.h"

REGISTER(TemplateLoader) {}
