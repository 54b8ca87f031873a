#pragma once

#include "engine/rendering/camera/Camera.h"
#include "engine/rendering/renderers/Mirror.h"

/// Water that mirrors the scene.
class ReflectiveWater : public Mirror
{
    REGISTERED(ReflectiveWater)

public:
    int renderMode = 2; ///< 0 mirrors nothing but the sky
    bool fog = true;    ///< stored only, like the refracted layers
    int textureSize = 512;
    int reflectedLayers = -1;
    int refractedLayers = -1;
    Ref<Camera> firstCamera; ///< the only one that sees the scene in it

    Wanted wanted() const override
    {
        return {renderMode > 0 ? reflectedLayers : 0, textureSize, firstCamera};
    }
};
