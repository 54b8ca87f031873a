#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Math.h"

/// Gives the renderer beside it its place in the scene's baked light.
class RendererLightmapData : public Component
{
    REGISTERED(RendererLightmapData)

public:
    std::int32_t lightmapIndex = 0;
    Vector4 lightmapScaleOffset{0};

    /// The scene's lightmaps follow those of other scenes. Counts once, before the first frame.
    void ShiftIndex(std::int32_t offset);

protected:
    void Start() override;

private:
    bool m_isShifted = false;
};
