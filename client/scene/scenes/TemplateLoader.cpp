/*
 * Registers the interface by its type alone, without its two setters.
 */
#include "client/scene/scenes/TemplateLoader.h"

#include "engine/objects/Register.h"

REGISTER(TemplateLoader) {}
