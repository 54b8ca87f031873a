/*
 * Fades a blurred image in and out over a sharp one. Fade moves `lerpFactor` towards `targetLerp`
 * and tells whether there is still something to draw; Mix then blurs a smaller copy of the image
 * and combines it with the source by that factor.
 */
#include "client/scene/posteffects/FadingBlur.h"

#include "engine/rendering/device/Graphics.h"

bool FadingBlur::Fade(float share)
{
    constexpr float c_near = 0.02f;
    const float from = Clamp01(lerpFactor), target = Clamp01(targetLerp);
    // Jumps to the target once closer than 0.02, because steps by a share of the rest would only
    // approach it. From 0 to 1 with share 0.5: 0.5, 0.75, 0.875, 0.9375, 0.96875, 0.984375, then
    // 1.
    lerpFactor = std::abs(target - from) < c_near ? target : Lerp(from, target, share);
    // While the game's time stands still it has not begun yet.
    bEnabled = lerpFactor != 0 || target != 0;
    return bEnabled;
}

void FadingBlur::Mix(Material& material, RenderTexture& source, RenderTexture* destination,
                     const std::string& name) const
{
    static const PropertyId c_factor("_BlurFactor"), c_center("_BlurCenter"), c_blurred("_BlurTex"),
        c_mix("_LerpFactor");
    const int halvings = std::clamp(downSampleFactor, 0, 16);
    const RenderDescription small{.width = source.width() >> halvings,
                                  .height = source.height() >> halvings,
                                  .format = source.renderFormat()};
    Ref<RenderTexture> first = RenderTexture::GetTemporary(small),
                       second = RenderTexture::GetTemporary(small);
    first->setName(name + "1");
    second->setName(name + "2");
    Graphics::Blit(&source, first);
    material.SetFloat(c_factor, blurFactor);
    material.SetVector(c_center, {blurCenter, 0, 0});
    Graphics::Blit(first, second, &material, 0);
    material.SetTexture(c_blurred, second);
    material.SetFloat(c_mix, lerpFactor);
    Graphics::Blit(&source, destination, &material, 1);
    // The texture is given back below, so the material must let go of it first.
    material.SetTexture(c_blurred, nullptr);
    RenderTexture::ReleaseTemporary(first);
    RenderTexture::ReleaseTemporary(second);
}
