#pragma once

#include "engine/rendering/effects/ShaderEffect.h"

/// Bloom: makes bright parts glow over their edges.
class FastBloom : public ShaderEffect
{
    REGISTERED(FastBloom)

public:
    float threshold = 0.25f;
    float intensity = 0.75f;
    float blurSize = 1;
    int blurIterations = 1;
    Vector3 tonemapping{0};

protected:
    void Draw(Material& material, RenderTexture& source, RenderTexture* destination) override;
};
