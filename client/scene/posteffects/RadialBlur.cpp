/*
 * Draws a radial blur as an effect of the post-process layer, in two passes over the camera's
 * picture. At the start, the class is handed to the layer together with its draw function. Each
 * draw fills one shared material from the settings, renders the source into a smaller temporary
 * texture with pass 0, and then renders the source to the destination with pass 1, which gets the
 * blurred texture as an input. The blurred texture has to be complete before it is bound for the
 * second pass.
 */
#include "client/scene/posteffects/RadialBlur.h"

#include "client/scene/posteffects/TemporaryTexture.h"
#include "engine/device/Screen.h"
#include "engine/objects/AtStart.h"
#include "engine/objects/Register.h"
#include "engine/objects/State.h"
#include "engine/rendering/device/Graphics.h"
#include "engine/rendering/materials/ShaderGlobals.h"

REGISTER(RadialBlur, PostEffectSettings)
{
    using T = RadialBlur;
    c.Property<[] { return PropertyId("_BlurTex").value; }>("BlurTex");
    c.Property<[] { return PropertyId("_AfterBlurTex").value; }>("AfterBlurTex");
    c.Field<&T::blurFactor>("blurFactor");
    c.Field<&T::lerpFactor>("lerpFactor");
    c.Field<&T::downSampleFactor>("downSampleFactor");
    c.Field<&T::blurCenter>("blurCenter");
    c.Field<&T::leftLerpFactor>("leftLerpFactor");
    c.Field<&T::debug>("debug");
    c.Field<&T::startTime>("startTime");
}

static const AtStart s_added = [] { PostProcessLayer::AddEffect(ClassOf<RadialBlur>(), &RadialBlur::Draw); };

void RadialBlur::Draw(const PostEffectSettings& settings, PostProcessContext& context)
{
    static const PropertyId c_factor("_BlurFactor"), c_center("_BlurCenter"), c_mix("_LerpFactor"),
        c_blurred("_BlurTex");
    const auto& blur = static_cast<const RadialBlur&>(settings);
    Shader* shader = context.resources ? context.resources->GetShader("radiaBlur") : nullptr;
    if (!shader)
        return;
    // One material serves all calls and is rebuilt only when the shader differs. The parameters
    // are therefore set on every draw, as the last draw may have used other settings.
    static State<Ref<Material>> s_material;
    if (!s_material || s_material->shader() != shader)
        s_material = New<Material>(shader);
    Material& material = *s_material;
    material.SetFloat(c_factor, blur.blurFactor.value);
    material.SetVector(c_center, {blur.blurCenter.value, 0, 0});
    material.SetFloat(c_mix, blur.debug.value ? blur.lerpFactor.value : blur.leftLerpFactor.value);

    // Each step halves both sides by a shift: 1920 x 1080 with a factor of 2 gives 480 x 270. A
    // negative shift count would be undefined, so such factors count as 0.
    const int halvings = std::clamp(blur.downSampleFactor.value, 0, 16);
    TemporaryTexture blurred("_AfterBlurTex", {.width = Screen::width() >> halvings,
                                               .height = Screen::height() >> halvings,
                                               .format = context.source.renderFormat()});
    Graphics::Blit(&context.source, blurred, &material, 0);
    ShaderGlobals::SetTexture(c_blurred, static_cast<RenderTexture*>(blurred));
    material.SetTexture(c_blurred, static_cast<RenderTexture*>(blurred));
    Graphics::Blit(&context.source, context.destination, &material, 1);
    // The global reference is dropped before `blurred` goes back to the pool at the end of the
    // scope.
    ShaderGlobals::SetTexture(c_blurred, nullptr);
}
