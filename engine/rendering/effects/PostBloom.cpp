#include "engine/rendering/effects/PostBloom.h"

#include "engine/objects/Register.h"
#include "engine/rendering/device/Graphics.h"

REGISTER(PostBloom, PostEffectSettings)
{
    c.Field<&PostBloom::intensity>("intensity");
    c.Field<&PostBloom::threshold>("threshold");
}

namespace
{
const PropertyId c_parameter("_Parameter"), c_threshold("_Threshhold"), c_intensity("_Intensity"),
    c_bloom("_Bloom");

enum Pass : int
{
    Bright, ///< what is above the threshold, at a quarter of the size
    Blur,   ///< along one axis
    Combine
};
} // namespace

void PostBloom::Draw(const PostEffectSettings& settings, PostProcessContext& context)
{
    static const Ref<Material> s_material = New<Material>(Shader::Find("Hidden/PostBloom"));
    auto& bloom = static_cast<const PostBloom&>(settings);
    RenderDescription quarter = context.source.description();
    quarter.width /= 4;
    quarter.height /= 4;
    quarter.depth = 0;
    Ref<RenderTexture> bright = RenderTexture::GetTemporary(quarter);
    Ref<RenderTexture> blurred = RenderTexture::GetTemporary(quarter);

    s_material->SetFloat(c_threshold, bloom.threshold.value);
    s_material->SetFloat(c_intensity, bloom.intensity.value);
    Graphics::Blit(&context.source, bright, s_material, Bright);
    for (float spread : {1.0f, 2.0f})
    {
        s_material->SetVector(c_parameter, {spread, 0, 0, 0});
        Graphics::Blit(bright, blurred, s_material, Blur);
        s_material->SetVector(c_parameter, {0, spread, 0, 0});
        Graphics::Blit(blurred, bright, s_material, Blur);
    }
    s_material->SetTexture(c_bloom, bright);
    Graphics::Blit(&context.source, context.destination, s_material, Combine);
    s_material->SetTexture(c_bloom, nullptr);
    RenderTexture::ReleaseTemporary(bright);
    RenderTexture::ReleaseTemporary(blurred);
}
