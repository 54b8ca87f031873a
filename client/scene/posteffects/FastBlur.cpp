/*
 * Shrinks a texture into a temporary one, blurs it by alternating passes in two directions and
 * copies the result to the destination. `picture` holds the latest result; each pass draws it into
 * a new temporary texture, which then takes its place.
 */
#include "client/scene/posteffects/FastBlur.h"

#include "client/assets/XShader.h"
#include "engine/rendering/device/Graphics.h"

void FastBlur::Draw(Texture& source, RenderTexture* destination, const std::string& owner)
{
    enum Pass : int
    {
        Shrink,
        Down,
        Across
    };
    static const PropertyId c_parameter("_Parameter");
    // Tried on each call until the shader can be found, then the material is kept.
    if (!material)
        if (Shader* shader = XShader::GetShader("X_Shader/P_PosEffect/FastBlur"))
            material = New<Material>(shader);
    if (!material)
        return;

    const int halvings = std::clamp(downsample, 0, 16);
    // `size` counts pixels of the source, so it shrinks with the copy: 3 with one halving becomes
    // 1.5.
    const float spread = size / static_cast<float>(1 << halvings);
    auto* rendered = dynamic_cast<RenderTexture*>(&source);
    const RenderDescription small{.width = source.width() >> halvings,
                                  .height = source.height() >> halvings,
                                  .format = rendered ? rendered->renderFormat() : RenderFormat::Default};
    Ref<RenderTexture> picture;
    auto draw = [&](Texture& from, Pass pass, float distance)
    {
        material->SetVector(c_parameter, {distance, -distance, 0, 0});
        Ref<RenderTexture> next = RenderTexture::GetTemporary(small);
        next->setName(owner + std::to_string(pass + 1));
        Graphics::Blit(&from, next, material, pass);
        // The old picture is released only after the blit, because that blit may read from it.
        RenderTexture::ReleaseTemporary(std::exchange(picture, next));
    };
    source.filterMode = FilterMode::Bilinear;
    draw(source, Shrink, spread);
    constexpr int c_max = 16; // by then nothing is left to be seen
    for (int i = 0; i < std::min(iterations, c_max); ++i)
    {
        // Both directions use the same distance, which grows by 1 with each round: a spread of 3
        // gives 3, 4, 5.
        draw(*picture, Down, spread + static_cast<float>(i));
        draw(*picture, Across, spread + static_cast<float>(i));
    }
    Graphics::Blit(picture, destination);
    RenderTexture::ReleaseTemporary(picture);
}
