#pragma once

#include "engine/objects/Component.h"

namespace XGUI
{

/// Shrinks a button while it is held.
class XButtonScaleTween : public Component
{
    REGISTERED(XButtonScaleTween)
};

} // namespace XGUI
