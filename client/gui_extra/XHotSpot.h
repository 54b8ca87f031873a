#pragma once

#include "engine/objects/Component.h"

namespace XGUI
{

/// A notification dot on a screen, bound to its path in the tree of all dots.
class XHotSpot : public Component
{
    REGISTERED(XHotSpot)
};

} // namespace XGUI
