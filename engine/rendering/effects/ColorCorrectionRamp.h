#pragma once

#include "engine/rendering/effects/ShaderEffect.h"

/// Colour correction: maps each channel through a ramp texture, and changes the saturation.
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
