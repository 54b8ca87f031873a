/*
 * Registers the settings of two post effects and draws each from the context's source into its
 * destination. Each effect keeps one material for all its draws, so a draw sets the values anew
 * before it blits. Bloom goes through two temporary textures, depth of field takes a single pass.
 */
#include "engine/rendering/PostEffects.h"

#include "engine/objects/Register.h"
#include "engine/rendering/Graphics.h"

REGISTER(PostBloom, PostEffectSettings)
{
    c.Field<&PostBloom::intensity>("intensity");
    c.Field<&PostBloom::threshold>("threshold");
}

REGISTER(PostDepthOfField, PostEffectSettings)
{
    c.Field<&PostDepthOfField::focusDistance>("focusDistance");
    c.Field<&PostDepthOfField::aperture>("aperture");
    c.Field<&PostDepthOfField::focalLength>("focalLength");
}

namespace
{
const PropertyId c_parameter("_Parameter");
const PropertyId c_threshold("_Threshhold");
const PropertyId c_intensity("_Intensity");
const PropertyId c_bloom("_Bloom");
const PropertyId c_focus("_Focus");

Ref<Material> Make(const char* shader)
{
    return New<Material>(Shader::Find(shader));
}
} // namespace

void DrawPostBloom(const PostEffectSettings& settings, PostProcessContext& context)
{
    // Made at the first draw and then kept, so the shader must have been read by then for Find to
    // return it.
    static const Ref<Material> s_material = Make("Hidden/PostBloom");
    auto& bloom = static_cast<const PostBloom&>(settings);
    RenderDescription quarter = context.source.description();
    // Integer division: 1280 by 720 becomes 320 by 180, a sixteenth of the pixels.
    quarter.width /= 4;
    quarter.height /= 4;
    quarter.depth = 0;
    Ref<RenderTexture> bright = RenderTexture::GetTemporary(quarter);
    Ref<RenderTexture> blurred = RenderTexture::GetTemporary(quarter);

    s_material->SetFloat(c_threshold, bloom.threshold.value);
    s_material->SetFloat(c_intensity, bloom.intensity.value);
    Graphics::Blit(&context.source, bright, s_material, 0);
    // Each round goes to `blurred` with the spread in x and back with it in y, so the result is in
    // `bright` after every round.
    for (float spread : {1.0f, 2.0f})
    {
        s_material->SetVector(c_parameter, {spread, 0, 0, 0});
        Graphics::Blit(bright, blurred, s_material, 1);
        s_material->SetVector(c_parameter, {0, spread, 0, 0});
        Graphics::Blit(blurred, bright, s_material, 1);
    }
    s_material->SetTexture(c_bloom, bright);
    Graphics::Blit(&context.source, context.destination, s_material, 2);
    // The material outlives this call, so it must let go of the temporary before that is released
    // for reuse.
    s_material->SetTexture(c_bloom, nullptr);
    RenderTexture::ReleaseTemporary(bright);
    RenderTexture::ReleaseTemporary(blurred);
}

void DrawPostDepthOfField(const PostEffectSettings& settings, PostProcessContext& context)
{
    static const Ref<Material> s_material = Make("Hidden/PostDepthOfField");
    auto& focus = static_cast<const PostDepthOfField&>(settings);
    s_material->SetVector(c_focus,
                          {focus.focusDistance.value, focus.aperture.value, focus.focalLength.value, 0});
    Graphics::Blit(&context.source, context.destination, s_material, 0);
}
