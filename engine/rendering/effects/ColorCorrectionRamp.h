#pragma once

#include "engine/rendering/effects/ShaderEffect.h"

/// Gives each channel the value that a picture says, and more or less colour to the whole.
class ColorCorrectionRamp : public ShaderEffect
{
    REGISTERED(ColorCorrectionRamp)

public:
    Ref<Texture> ramp;
    float saturation = 1;
    Ref<Texture> replacementRamp;
    float replacementSaturation = 1;

protected:
    void Draw(Material& material, RenderTexture& source, RenderTexture* destination) override;
};
