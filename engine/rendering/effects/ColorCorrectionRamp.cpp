/*
 * Hands a ramp texture and a saturation to the effect's material, then draws the source through it
 * to the destination.
 */
#include "engine/rendering/effects/ColorCorrectionRamp.h"

#include "engine/objects/Register.h"
#include "engine/rendering/device/Graphics.h"

REGISTER(ColorCorrectionRamp, ShaderEffect)
{
    c.Field<&ColorCorrectionRamp::ramp>("ramp");
    c.Field<&ColorCorrectionRamp::saturation>("saturation");
    c.Field<&ColorCorrectionRamp::replacementRamp>("replacementRamp");
    c.Field<&ColorCorrectionRamp::replacementSaturation>("replacementSaturation");
}

void ColorCorrectionRamp::Draw(Material& material, RenderTexture& source, RenderTexture* destination)
{
    static const PropertyId c_ramp("_RampTex"), c_saturation("_Saturation");
    material.SetTexture(c_ramp, replacementRamp ? replacementRamp : ramp);
    // The ramp alone decides. With a `replacementSaturation` of 0.5 but no replacement ramp,
    // `saturation` still applies.
    material.SetFloat(c_saturation, replacementRamp ? replacementSaturation : saturation);
    Graphics::Blit(&source, destination, &material);
}
