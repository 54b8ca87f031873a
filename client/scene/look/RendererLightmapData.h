#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Math.h"

/// Gives the object's renderer its lightmap.
class RendererLightmapData : public Component
{
    REGISTERED(RendererLightmapData)

public:
    std::int32_t lightmapIndex = 0; ///< index among the scene's own lightmaps
    Vector4 lightmapScaleOffset{0};

protected:
    void Start() override;
};
