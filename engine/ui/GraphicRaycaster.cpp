/*
 * Registers the raycaster as a UIElement, without fields or operations of its own.
 */
#include "engine/ui/GraphicRaycaster.h"

#include "engine/objects/Register.h"

REGISTER(GraphicRaycaster, UIElement) {}
