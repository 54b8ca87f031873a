#pragma once

#include "engine/objects/Component.h"

/// A floor that mirrors the scene. Only its switch is kept.
class MirrorFloor : public Component
{
    REGISTERED(MirrorFloor)
};
