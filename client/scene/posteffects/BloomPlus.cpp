/*
 * Adds bloom and lens flares to a camera's image. RenderImage shrinks the source to a quarter of
 * its width and height, keeps the bright parts, blurs them in rounds, has AddFlares put flares on
 * top and blends the result with the source. CheckResources comes first, because it makes the four
 * materials that the passes share. These materials keep their values between blits, so the order
 * of setting and drawing matters. The texture `bright` carries the result from stage to stage,
 * while `small` serves as input, collector and scratch space in turn.
 */
#include "client/scene/posteffects/BloomPlus.h"

#include "client/scene/posteffects/TemporaryTexture.h"
#include "engine/objects/Register.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/rendering/device/Graphics.h"

using namespace XImageEffects;
using T = BloomPlus;

REGISTER_ENUM(BloomPlus::TweakMode)
{
    c.Value("Basic", T::TweakMode::Basic);
    c.Value("Complex", T::TweakMode::Complex);
}

REGISTER_ENUM(BloomPlus::BloomScreenBlendMode)
{
    c.Value("Screen", T::BloomScreenBlendMode::Screen);
    c.Value("Add", T::BloomScreenBlendMode::Add);
}

REGISTER_ENUM(BloomPlus::HDRBloomMode)
{
    c.Value("Auto", T::HDRBloomMode::Auto);
    c.Value("On", T::HDRBloomMode::On);
    c.Value("Off", T::HDRBloomMode::Off);
}

REGISTER_ENUM(BloomPlus::BloomQuality)
{
    c.Value("Cheap", T::BloomQuality::Cheap);
    c.Value("High", T::BloomQuality::High);
}

REGISTER_ENUM(BloomPlus::LensFlareStyle)
{
    c.Value("Ghosting", T::LensFlareStyle::Ghosting);
    c.Value("Anamorphic", T::LensFlareStyle::Anamorphic);
    c.Value("Combined", T::LensFlareStyle::Combined);
}

REGISTER(BloomPlus, PostEffectsBase)
{
    c.Field<&T::tweakMode>("tweakMode");
    c.Field<&T::screenBlendMode>("screenBlendMode");
    c.Field<&T::hdr>("hdr");
    c.Field<&T::quality>("quality");
    c.Field<&T::bloomIntensity>("bloomIntensity");
    c.Field<&T::bloomThreshold>("bloomThreshold");
    c.Field<&T::bloomThresholdColor>("bloomThresholdColor");
    c.Field<&T::bloomBlurIterations>("bloomBlurIterations");
    c.Field<&T::sepBlurSpread>("sepBlurSpread");
    c.Field<&T::lensflareMode>("lensflareMode");
    c.Field<&T::lensflareIntensity>("lensflareIntensity");
    c.Field<&T::lensflareThreshold>("lensflareThreshold");
    c.Field<&T::lensFlareSaturation>("lensFlareSaturation");
    c.Field<&T::flareColorA>("flareColorA");
    c.Field<&T::flareColorB>("flareColorB");
    c.Field<&T::flareColorC>("flareColorC");
    c.Field<&T::flareColorD>("flareColorD");
    c.Field<&T::lensFlareVignetteMask>("lensFlareVignetteMask");
    c.Field<&T::hollywoodFlareBlurIterations>("hollywoodFlareBlurIterations");
    c.Field<&T::flareRotation>("flareRotation");
    c.Field<&T::hollyStretchWidth>("hollyStretchWidth");
    c.Field<&T::lensFlareShader>("lensFlareShader");
    c.Field<&T::screenBlendShader>("screenBlendShader");
    c.Field<&T::blurAndFlaresShader>("blurAndFlaresShader");
    c.Field<&T::brightPassFilterShader>("brightPassFilterShader");
    c.Operation<Overload<Color, RenderTexture*, RenderTexture*>(&T::BrightFilter)>("BrightFilter");
    c.Operation<Overload<float, RenderTexture*, RenderTexture*>(&T::BrightFilter)>("BrightFilter");
    c.Operation<&T::Vignette>("Vignette");
    c.Operation<&T::BlendFlares>("BlendFlares");
    c.Operation<&T::AddTo>("AddTo");
}

namespace
{
// The names must match the shaders letter by letter, "_Threshhold" included. That one is set on
// both the bright pass and the blur material.
const PropertyId c_threshold("_Threshhold"), c_intensity("_Intensity"), c_other("_ColorBuffer"),
    c_offsets("_Offsets"), c_tint("_TintColor"), c_saturation("_Saturation"), c_stretch("_StretchWidth");

/// Passes of the shader that combines textures. The first two have the values of the blend modes.
namespace Blend
{
// Pass indices, which have to follow the order of the passes in the shader. The enum is unscoped
// so that they convert to the int that Blit takes.
enum : int
{
    Add = 1,
    Shrink = 2,
    Mask = 3,
    Average = 6,
    MaskInPlace = 7,
    Over = 9,
    Brighter = 10
};
}

/// Passes of the blur shader.
namespace Smear
{
enum : int
{
    Stretch = 1,
    Streak = 2,
    Tint = 3,
    Blur = 4
};
}

constexpr float c_reference = 512; ///< image height at which blurs have their nominal width

// Clears the target first, so that whatever it held before can't show through a pass that blends.
void CopyAnew(RenderTexture* from, RenderTexture* to, Material* material = nullptr, int pass = -1)
{
    Graphics::Clear(to, c_black);
    Graphics::Blit(from, to, material, pass);
}

// Alpha is scaled too and nothing is clamped: 0.8 times 2 gives 1.6.
Color Times(Color color, float factor)
{
    return {color.r * factor, color.g * factor, color.b * factor, color.a * factor};
}
} // namespace

bool BloomPlus::CheckResources()
{
    CheckSupport(false);
    screenBlend = CheckShaderAndCreateMaterial(screenBlendShader, screenBlend);
    lensFlareMaterial = CheckShaderAndCreateMaterial(lensFlareShader, lensFlareMaterial);
    blurAndFlaresMaterial = CheckShaderAndCreateMaterial(blurAndFlaresShader, blurAndFlaresMaterial);
    brightPassFilterMaterial = CheckShaderAndCreateMaterial(brightPassFilterShader, brightPassFilterMaterial);
    if (!isSupported)
        ReportAutoDisable();
    // A missing shader can leave a material empty even on supported hardware, so both are asked.
    // On false, RenderImage copies the source unchanged.
    return isSupported && HasMaterials();
}

bool BloomPlus::HasMaterials() const
{
    return screenBlend && lensFlareMaterial && blurAndFlaresMaterial && brightPassFilterMaterial;
}

// Takes a threshold for each channel and uses pass 1, while the overload with a single number uses
// pass 0. RenderImage calls this one, DrawGhosts the other.
void BloomPlus::BrightFilter(Color threshold, RenderTexture* from, RenderTexture* to)
{
    // Matters for calls through the registered operation, since RenderImage has already checked
    // the materials.
    if (!IsReady())
        return;
    brightPassFilterMaterial->SetColor(c_threshold, threshold);
    Graphics::Blit(from, to, brightPassFilterMaterial, 1);
}

void BloomPlus::BrightFilter(float threshold, RenderTexture* from, RenderTexture* to)
{
    if (!IsReady())
        return;
    brightPassFilterMaterial->SetVector(c_threshold, Vector4(threshold));
    Graphics::Blit(from, to, brightPassFilterMaterial, 0);
}

// Draws the image through the mask. Without a mask it is copied, or left alone if source and
// target are the same texture.
void BloomPlus::Vignette(float /*amount*/, RenderTexture* from, RenderTexture* to)
{
    if (!IsReady())
        return;
    if (lensFlareVignetteMask)
    {
        screenBlend->SetTexture(c_other, lensFlareVignetteMask);
        // A texture can't be reliably read while it is being drawn to, so in place there is no
        // source and a separate pass works on what the target already holds.
        Graphics::Blit(from == to ? nullptr : from, to, screenBlend,
                       from == to ? Blend::MaskInPlace : Blend::Mask);
        // The same property holds the source image in RenderImage; emptying it keeps the mask from
        // lingering in the shared material.
        screenBlend->SetTexture(c_other, nullptr);
    }
    else if (from != to)
        CopyAnew(from, to);
}

void BloomPlus::BlendFlares(RenderTexture* from, RenderTexture* to)
{
    if (!IsReady())
        return;
    static const PropertyId c_colors[] = {"colorA", "colorB", "colorC", "colorD"};
    const Color colors[] = {flareColorA, flareColorB, flareColorC, flareColorD};
    // The intensity goes into the colours themselves: at 0.5, a channel of 0.8 is passed as 0.4.
    for (int i = 0; i < 4; ++i)
        lensFlareMaterial->SetColor(c_colors[i], Times(colors[i], lensflareIntensity));
    Graphics::Blit(from, to, lensFlareMaterial);
}

void BloomPlus::AddTo(float intensity, RenderTexture* from, RenderTexture* to)
{
    if (!IsReady())
        return;
    // Overwrites the intensity on the material that the final blend uses as well.
    screenBlend->SetFloat(c_intensity, intensity);
    Graphics::Blit(from, to, screenBlend, Blend::Over);
}

// The offset is a fraction of the image, not a number of pixels. There is no check for materials
// here, so callers must run after CheckResources has succeeded.
void BloomPlus::Blur(Vector2 offset, RenderTexture* from, RenderTexture* to)
{
    blurAndFlaresMaterial->SetVector(c_offsets, {offset, 0, 0});
    Graphics::Blit(from, to, blurAndFlaresMaterial, Smear::Blur);
}

bool BloomPlus::UsesHdr(const RenderTexture& source) const
{
    const auto* camera = GetComponent<Camera>();
    // On ignores the source and the camera; Auto needs both a half-float source and a camera that
    // allows HDR. Neither helps where such textures aren't supported.
    const bool isWanted = hdr == HDRBloomMode::On ||
                          (hdr == HDRBloomMode::Auto && source.renderFormat() == RenderFormat::HalfFloat &&
                           camera && camera->allowHdr);
    return isWanted && supportHDRTextures;
}

void BloomPlus::RenderImage(RenderTexture& source, RenderTexture* destination)
{
    if (!CheckResources())
        return Graphics::Blit(&source, destination);
    doHdr = UsesHdr(source);
    // Changes the field itself, so a script that sets 0 reads back 1 after the next image.
    bloomBlurIterations = std::clamp(bloomBlurIterations, 1, 10);
    const bool isFine = quality == BloomQuality::High;
    const float aspect = static_cast<float>(source.width()) / static_cast<float>(source.height());
    // Whole-number division drops the remainder: a 1366 x 768 source gives 341 x 192 for a share
    // of 4.
    const auto part = [&](int share) -> RenderDescription
    {
        return {.width = source.width() / share,
                .height = source.height() / share,
                .format = doHdr ? RenderFormat::HalfFloat : RenderFormat::Default};
    };

    TemporaryTexture small("BloomPlus.quarterRezColor", part(4));
    {
        // The braces end the life of the intermediate textures before the blur begins.
        TemporaryTexture half("BloomPlus.halfRezColorDown", part(2));
        if (isFine)
        {
            TemporaryTexture down("BloomPlus.rtDown4", part(4));
            Graphics::Blit(&source, half, screenBlend, Blend::Shrink);
            Graphics::Blit(half, down, screenBlend, Blend::Shrink);
            Graphics::Blit(down, small, screenBlend, Blend::Average);
        }
        else
        {
            Graphics::Blit(&source, half);
            Graphics::Blit(half, small, screenBlend, Blend::Average);
        }
    }
    TemporaryTexture bright("BloomPlus.secondQuarterRezColor", part(4));
    BrightFilter(Times(bloomThresholdColor, bloomThreshold), small, bright);

    // Each round blurs the result of the round before, so the blur widens. In high quality,
    // `small` collects the rounds: the first replaces the unfiltered image it still holds, and
    // later ones are merged into it.
    for (int i = 0; i < bloomBlurIterations; ++i)
    {
        // Each round reaches a quarter of the base width further: with sepBlurSpread = 2, the
        // first uses 2 / 512 = 0.0039 of the height and the third 1.5 times that, 0.0059.
        const float spread = (1 + 0.25f * static_cast<float>(i)) * sepBlurSpread / c_reference;
        {
            TemporaryTexture upright("BloomPlus.vertical_blur4", part(4));
            // One blur up and down, then one sideways, which ends in `bright` again. Dividing by
            // the aspect makes both equally wide on screen, as the same fraction of a wider side
            // covers more pixels.
            Blur({0, spread}, bright, upright);
            Blur({spread / aspect, 0}, upright, bright);
        }
        // Large images keep the narrow blurs, too.
        if (isFine && i == 0)
            CopyAnew(bright, small);
        else if (isFine)
            Graphics::Blit(bright, small, screenBlend, Blend::Brighter);
    }
    // Brings the collected rounds back, so that both qualities go on with `bright` and `small` is
    // free as scratch space.
    if (isFine)
        CopyAnew(small, bright, screenBlend, Blend::Average);
    // Zero or a negative intensity skips the flares.
    if (lensflareIntensity > std::numeric_limits<float>::denorm_min())
        AddFlares(bright, small, aspect);

    // HDR forces adding, whatever the chosen mode. Screen blending, 1 - (1 - a)(1 - b), only suits
    // values up to 1: two values of 2 would give 0.
    const int last = doHdr ? Blend::Add : static_cast<int>(screenBlendMode);
    // Must follow AddFlares, because AddTo leaves its own intensity on this material.
    screenBlend->SetFloat(c_intensity, bloomIntensity);
    screenBlend->SetTexture(c_other, &source);
    if (isFine)
    {
        // High quality enlarges in two steps, from a quarter to a half and then to the target.
        TemporaryTexture up("BloomPlus.halfRezColorUp", part(2));
        Graphics::Blit(bright, up);
        Graphics::Blit(up, destination, screenBlend, last);
    }
    else
        Graphics::Blit(bright, destination, screenBlend, last);
    // Keeps the material from holding on to the source after the call.
    screenBlend->SetTexture(c_other, nullptr);
}

// Leaves the flares in `bright` and may overwrite `scratch`. Combined goes the way of the streaks,
// which add the ghosts themselves.
void BloomPlus::AddFlares(RenderTexture* bright, RenderTexture* scratch, float aspect)
{
    TemporaryTexture flares("BloomPlus.rtFlares4", bright->description());
    if (lensflareMode == LensFlareStyle::Ghosting)
        DrawGhosts(flares, scratch, bright);
    else
        DrawStreaks(flares, scratch, bright, aspect);
}

void BloomPlus::DrawGhosts(RenderTexture* flares, RenderTexture* scratch, RenderTexture* bright)
{
    BrightFilter(lensflareThreshold, bright, flares);
    if (quality == BloomQuality::High)
    {
        Graphics::Clear(scratch, c_black);
        // One and a half pixels in each direction: 1.5 / 192 for a height of 192. The sideways
        // blur then brings the image back to `flares`.
        Blur({0, 1.5f / static_cast<float>(scratch->height())}, flares, scratch);
        Graphics::Clear(flares, c_black);
        Blur({1.5f / static_cast<float>(scratch->width()), 0}, scratch, flares);
    }
    Vignette(0.975f, flares, flares);
    BlendFlares(flares, bright);
}

void BloomPlus::DrawStreaks(RenderTexture* flares, RenderTexture* scratch, RenderTexture* bright,
                            float aspect)
{
    // The rotation is in radians; 0 gives (1, 0), a level streak.
    const Vector2 way(std::cos(flareRotation), std::sin(flareRotation));
    // The step is a fraction of the image: a stretch width of 3.5 at an aspect of 1.75 gives 2 /
    // 512 = 0.0039.
    const Vector2 step = way * hollyStretchWidth / aspect / c_reference;
    Material& smear = *blurAndFlaresMaterial;
    // Alpha acts as a further factor on the strength: an alpha of 0.5 with an intensity of 2
    // leaves the colour as it is.
    const Color tint = Times(flareColorA, flareColorA.a * lensflareIntensity);
    smear.SetVector(c_offsets, {way, 0, 0});
    smear.SetVector(c_threshold, {lensflareThreshold, 1, 0, 0});
    smear.SetColor(c_tint, tint);
    smear.SetFloat(c_saturation, lensFlareSaturation);
    Graphics::Blit(bright, scratch, &smear, Smear::Streak);
    Graphics::Blit(scratch, flares, &smear, Smear::Tint);

    // Until here the offsets held only the direction; the passes that follow need the step.
    smear.SetVector(c_offsets, {step, 0, 0});
    RenderTexture *from = flares, *to = scratch;
    // The textures swap roles after each pass. Three passes starting from `flares` end in
    // `scratch`, where the code below expects the image, so their number has to stay odd.
    for (const float width : {1.0f, 2.0f, 4.0f})
    {
        smear.SetFloat(c_stretch, width * hollyStretchWidth);
        Graphics::Blit(from, to, &smear, Smear::Stretch);
        std::swap(from, to);
    }
    // Each round goes to `flares` and back, so the image stays in `scratch` for any count, even 0.
    // Unlike the bloom iterations, the field itself isn't clamped.
    for (int i = 0; i < std::clamp(hollywoodFlareBlurIterations, 0, 10); ++i)
    {
        Blur(step * 2.0f, scratch, flares);
        Blur(step * 2.0f, flares, scratch);
    }
    if (lensflareMode == LensFlareStyle::Combined)
    {
        // The masked streaks become the input for the ghosts, which are drawn into `scratch` with
        // them.
        Vignette(1, scratch, flares);
        BlendFlares(flares, scratch);
    }
    // Full strength, since the intensity is already in the tint.
    AddTo(1, scratch, bright);
}
