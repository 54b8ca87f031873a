#pragma once

#include "engine/ui/UIElement.h"

/// Lets the graphics of its canvas take pointers.
class GraphicRaycaster : public UIElement
{
    REGISTERED(GraphicRaycaster)
};
