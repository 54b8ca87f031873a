#pragma once

#include "engine/rendering/camera/Camera.h"

/// Water that mirrors the scene. Only its settings are kept.
class ReflectiveWater : public Component
{
    REGISTERED(ReflectiveWater)

public:
    int renderMode = 2;
    bool fog = true;
    int textureSize = 512;
    int reflectedLayers = -1;
    int refractedLayers = -1;
    Ref<Camera> firstCamera;
};
