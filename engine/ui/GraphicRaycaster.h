#pragma once

#include "engine/ui/UIElement.h"

/// Makes the graphics of its canvas take pointers.
class GraphicRaycaster : public UIElement
{
    REGISTERED(GraphicRaycaster)
};
