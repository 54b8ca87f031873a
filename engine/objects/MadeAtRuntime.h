#pragma once

#include "engine/objects/Component.h"

/// Marks an object that a component has made for itself while the game runs. Copies of what is above leave it out, since
/// the copied component makes its own.
class MadeAtRuntime : public Component
{
    REGISTERED(MadeAtRuntime)
};
