#pragma once

#include "engine/rendering/effects/ShaderEffect.h"

/// Depth of field: blurs what is out of focus.
class DepthOfField : public ShaderEffect
{
    REGISTERED(DepthOfField)

public:
    float focalLength = 10;
    float focalSize = 0.05f;
    float aperture = 0.5f;

protected:
    void Draw(Material& material, RenderTexture& source, RenderTexture* destination) override;
};
