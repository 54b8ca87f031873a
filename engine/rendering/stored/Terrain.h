#pragma once

#include "engine/objects/Component.h"

/// Ground made from a height map. Only its settings are kept.
class Terrain : public Component
{
    REGISTERED(Terrain)

public:
    float heightmapPixelError = 5;
    bool drawsTreesAndFoliage = true;
    int baseMapResolution = 1024;
};
