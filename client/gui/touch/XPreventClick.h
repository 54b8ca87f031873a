#pragma once

#include "engine/objects/Component.h"

/// Marks an object on which a click through an overlay is not one on the overlay, if that heeds the mark.
class XPreventClick : public Component
{
    REGISTERED(XPreventClick)
};
