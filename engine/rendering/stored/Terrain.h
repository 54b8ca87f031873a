#pragma once

#include "engine/objects/Component.h"

/// Terrain from a height map. Stored, but not drawn.
class Terrain : public Component
{
    REGISTERED(Terrain)

public:
    float heightmapPixelError = 5;
    bool drawsTreesAndFoliage = true;
    int baseMapResolution = 1024;
};
