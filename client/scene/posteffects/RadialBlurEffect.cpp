/*
 * Shows a radial blur on a camera that fades towards a target strength. Showing it sets the target
 * and enables the component; hiding it only sets the target to 0, and the updates do the rest.
 * Once the fade reports that nothing remains, the component disables itself. Rendering mixes the
 * blur in, or copies the picture when that is not possible.
 */
#include "client/scene/posteffects/RadialBlurEffect.h"

#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/rendering/device/Graphics.h"

using namespace XImageEffects;

REGISTER(RadialBlurEffect, PostEffectsBase)
{
    c.Field<&RadialBlurEffect::blurFactor>("blurFactor");
    c.Field<&RadialBlurEffect::lerpFactor>("lerpFactor");
    c.Field<&RadialBlurEffect::downSampleFactor>("downSampleFactor");
    c.Field<&RadialBlurEffect::blurCenter>("blurCenter");
    c.Field<&RadialBlurEffect::radialBlurShader>("radialBlurShader");
    c.Field<&RadialBlurEffect::radialBlurMaterial>("radialBlurMaterial", Marks::ReadWrite);
    c.Field<&RadialBlurEffect::targetLerp>("targetLerp", Marks::ReadWrite);
    c.Field<&RadialBlurEffect::bEnabled>("bEnabled", Marks::ReadWrite);
    c.Operation<&RadialBlurEffect::Show>("Show");
    c.Operation<&RadialBlurEffect::Hide>("Hide");
}

void RadialBlurEffect::Show(float lerp)
{
    setEnabled(true);
    targetLerp = lerp;
    bEnabled = true;
}

void RadialBlurEffect::Update()
{
    constexpr float c_speed = 3;
    // The step is the frame time multiplied by the speed, so a frame of 0.02 s moves the fade by
    // 0.06, whatever the frame rate.
    if (bEnabled && !Fade(static_cast<float>(Clock::deltaTime()) * c_speed))
        setEnabled(false);
}

bool RadialBlurEffect::CheckResources()
{
    if (!CheckSupport(false))
        ReportAutoDisable();
    // The present material is passed in and its result stored again, so this can run for every
    // picture.
    radialBlurMaterial = CheckShaderAndCreateMaterial(radialBlurShader, radialBlurMaterial);
    return isSupported;
}

void RadialBlurEffect::RenderImage(RenderTexture& source, RenderTexture* destination)
{
    // Without support or a material the source is still copied, so that the destination gets a
    // picture.
    if (CheckResources() && radialBlurMaterial)
        Mix(*radialBlurMaterial, source, destination, "RadialBlurEffect.rt");
    else
        Graphics::Blit(&source, destination);
}
