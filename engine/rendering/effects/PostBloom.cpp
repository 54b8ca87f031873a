/*
 * Draws bloom in small temporary textures: bright parts are extracted, blurred back and forth
 * between two textures, then combined with the source. `DrawBloom` does all of this for any
 * material with these three passes, and `PostBloom` calls it with a material of its own.
 */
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

// The values are the pass numbers given to `Blit`, so their order must be that of the passes in
// the shader.
enum Pass : int
{
    Bright, ///< what is above the threshold, at a quarter of the size
    Blur,   ///< along one axis
    Combine
};
} // namespace

void DrawBloom(Material& material, const BloomLook& look, RenderTexture& source, RenderTexture* destination)
{
    RenderDescription quarter = source.description();
    quarter.width /= 4;
    quarter.height /= 4;
    quarter.depth = 0;
    Ref<RenderTexture> bright = RenderTexture::GetTemporary(quarter);
    Ref<RenderTexture> blurred = RenderTexture::GetTemporary(quarter);

    material.SetFloat(c_threshold, look.threshold);
    material.SetFloat(c_intensity, look.intensity);
    Graphics::Blit(&source, bright, &material, Bright);
    constexpr int c_maxRounds = 10;
    // At least one round runs, even for 0. A spread of 1 and two rounds blur with 1, then 2. Each
    // round goes across and then down, so its result is back in `bright`.
    for (int round = 1; round <= std::clamp(look.rounds, 1, c_maxRounds); ++round)
    {
        float spread = look.spread * static_cast<float>(round);
        material.SetVector(c_parameter, {spread, 0, 0, 0});
        Graphics::Blit(bright, blurred, &material, Blur);
        material.SetVector(c_parameter, {0, spread, 0, 0});
        Graphics::Blit(blurred, bright, &material, Blur);
    }
    material.SetTexture(c_bloom, bright);
    Graphics::Blit(&source, destination, &material, Combine);
    // The material outlives this call and must not hold on to a texture that goes back for reuse.
    material.SetTexture(c_bloom, nullptr);
    RenderTexture::ReleaseTemporary(bright);
    RenderTexture::ReleaseTemporary(blurred);
}

void PostBloom::Draw(const PostEffectSettings& settings, PostProcessContext& context)
{
    static const Ref<Material> s_material = New<Material>(Shader::Find("Hidden/PostBloom"));
    auto& bloom = static_cast<const PostBloom&>(settings);
    // Spread and rounds keep their defaults, 1 and 2.
    DrawBloom(*s_material, {bloom.threshold.value, bloom.intensity.value}, context.source,
              context.destination);
}
