#pragma once

#include "engine/objects/Component.h"
#include "engine/rendering/materials/Shader.h"

/// The older colour correction of a camera. Only its settings are kept.
class ColorCorrectionRamp : public Component
{
    REGISTERED(ColorCorrectionRamp)

public:
    Ref<Texture> ramp;
    float saturation = 1;
    Ref<Texture> replacementRamp;
    float replacementSaturation = 1;
    Ref<Shader> shader;
};
