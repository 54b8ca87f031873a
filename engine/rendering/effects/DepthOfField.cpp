/*
 * Packs the settings of the lens into one vector for the material and draws the source through it.
 */
#include "engine/rendering/effects/DepthOfField.h"

#include "engine/objects/Register.h"
#include "engine/rendering/device/Graphics.h"

REGISTER(DepthOfField, ShaderEffect)
{
    c.Field<&DepthOfField::focalLength>("focalLength");
    c.Field<&DepthOfField::focalSize>("focalSize");
    c.Field<&DepthOfField::aperture>("aperture");
}

void DepthOfField::Draw(Material& material, RenderTexture& source, RenderTexture* destination)
{
    static const PropertyId c_focus("_Focus");
    constexpr float c_lens = 50, c_opening = 5.6f,
                    c_strength = 8; ///< millimetres; what an aperture of 1 stands for
    // The order is the one in `PostDepthOfField`: distance, aperture, lens, strength. The default
    // aperture of 0.5 gives a strength of 8 * 0.5 = 4.
    material.SetVector(c_focus, {focalLength, c_opening, c_lens, c_strength * aperture});
    Graphics::Blit(&source, destination, &material);
}
