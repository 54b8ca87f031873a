/*
 * Draws the camera's image through a material whose strength is `grayScaleAmount`. RenderImage has
 * CheckResources renew the material first and copies the image unchanged when the effect is
 * unsupported or there is no material.
 */
#include "client/scene/posteffects/CameraUnreal.h"

#include "engine/objects/Register.h"
#include "engine/rendering/device/Graphics.h"

using namespace XImageEffects;

REGISTER(CameraUnreal, PostEffectsBase)
{
    c.Field<&CameraUnreal::grayScaleAmount>("grayScaleAmount");
    c.Field<&CameraUnreal::shader>("shader");
}

bool CameraUnreal::CheckResources()
{
    if (!CheckSupport(false))
        ReportAutoDisable();
    // Reuses the material while it still has this shader, so calling this for each image creates
    // nothing new.
    material = CheckShaderAndCreateMaterial(shader, material);
    return isSupported;
}

void CameraUnreal::RenderImage(RenderTexture& source, RenderTexture* destination)
{
    static const PropertyId c_amount("_LuminosityAmount");
    if (!CheckResources() || !material)
        return Graphics::Blit(&source, destination);
    material->SetFloat(c_amount, grayScaleAmount);
    Graphics::Blit(&source, destination, material);
}
