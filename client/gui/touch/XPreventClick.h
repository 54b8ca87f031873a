#pragma once

#include "engine/objects/Component.h"

/// Marks objects on which clicks do not count for an overlay with `isPreventClick`.
class XPreventClick : public Component
{
    REGISTERED(XPreventClick)
};
