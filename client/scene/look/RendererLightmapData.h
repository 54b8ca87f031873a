#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Math.h"

/// Gives the renderer beside it its place in the scene's baked light.
class RendererLightmapData : public Component
{
    REGISTERED(RendererLightmapData)

public:
    std::int32_t lightmapIndex = 0; ///< among the scene's own
    Vector4 lightmapScaleOffset{0};

protected:
    void Start() override;
};
