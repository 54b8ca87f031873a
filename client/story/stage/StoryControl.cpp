/*
 * Registers the base class, which offers scripts no members itself.
 */
#include "client/story/stage/StoryControl.h"

#include "engine/objects/Register.h"

REGISTER(StoryControl, Component) {}
