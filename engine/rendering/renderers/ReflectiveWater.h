#pragma once

#include "engine/rendering/camera/Camera.h"
#include "engine/rendering/renderers/Mirror.h"

/// Water surface that reflects the scene.
class ReflectiveWater : public Mirror
{
    REGISTERED(ReflectiveWater)

public:
    int renderMode = 2; ///< 0 reflects only the sky, 1 the scene, 2 also refracts what lies below the surface
    bool fog = true;
    int textureSize = 512;
    int reflectedLayers = -1;
    int refractedLayers = -1;
    Ref<Camera> firstCamera; ///< the only camera that sees the reflection

    Wanted wanted() const override
    {
        return {renderMode > 0 ? reflectedLayers : 0, renderMode > 1 ? refractedLayers : 0, textureSize,
                firstCamera, fog};
    }
};
