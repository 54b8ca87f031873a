/*
 * Draws the image through the base class's material, after handing it a noise texture, a time
 * factor and a strength. The base calls Draw only when that material exists.
 */
#include "client/scene/posteffects/DistortEffect.h"

#include "engine/objects/Register.h"
#include "engine/rendering/device/Graphics.h"

REGISTER(DistortEffect, PostEffectBase)
{
    c.Field<&DistortEffect::DistortTimeFactor>("DistortTimeFactor");
    c.Field<&DistortEffect::DistortStrength>("DistortStrength");
    c.Field<&DistortEffect::NoiseTexture>("NoiseTexture");
}

void DistortEffect::OnCreate()
{
    shader = Shader::Find("UlmShader/Distort");
}

void DistortEffect::Draw(Material& material, RenderTexture& source, RenderTexture* destination)
{
    static const PropertyId c_noise("_NoiseTex"), c_time("_DistortTimeFactor"),
        c_strength("_DistortStrength");
    // Set again for each image, so a changed field shows in the next one.
    material.SetTexture(c_noise, NoiseTexture);
    material.SetFloat(c_time, DistortTimeFactor);
    material.SetFloat(c_strength, DistortStrength);
    Graphics::Blit(&source, destination, &material);
}
