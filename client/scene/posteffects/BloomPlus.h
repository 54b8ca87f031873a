/*
 * Holds the settings of a bloom and lens flare effect together with its single steps, which draw
 * from one render texture to another. The settings are public fields with defaults and can be
 * changed between images, while the materials and the HDR state of the present image stay private.
 * A step called on its own relies on IsReady, which asks HasMaterials first and turns to
 * CheckResources only when materials are missing. The enumerations are registered after the
 * namespace closes, so their names are written in full there.
 */
#pragma once

#include "client/scene/posteffects/PostEffectsBase.h"

namespace XImageEffects
{

/// Bloom: makes bright parts of the camera's image glow beyond their edges, optionally with lens flares.
class BloomPlus : public PostEffectsBase
{
    REGISTERED(BloomPlus)

public:
    // The numbers of this and the following enumerations are written out, so that a new entry in
    // between does not shift the meaning of values that are stored as integers.
    enum class TweakMode : std::int32_t
    {
        Basic = 0,
        Complex = 1
    };
    enum class BloomScreenBlendMode : std::int32_t
    {
        Screen = 0,
        Add = 1
    };
    enum class HDRBloomMode : std::int32_t
    {
        Auto = 0,
        On = 1,
        Off = 2
    };
    // Inside this class the name BloomQuality means this enumeration and hides the global
    // component of the same name.
    enum class BloomQuality : std::int32_t
    {
        Cheap = 0,
        High = 1
    };
    enum class LensFlareStyle : std::int32_t
    {
        Ghosting = 0,
        Anamorphic = 1,
        Combined = 2
    };

    TweakMode tweakMode = TweakMode::Basic; ///< stored for tools
    BloomScreenBlendMode screenBlendMode = BloomScreenBlendMode::Add;
    HDRBloomMode hdr = HDRBloomMode::Auto;
    BloomQuality quality = BloomQuality::High;

    float bloomIntensity = 0.5f;
    float bloomThreshold = 0.5f;
    Color bloomThresholdColor = c_white; ///< factor for each colour channel
    std::int32_t bloomBlurIterations = 2;
    float sepBlurSpread = 2.5f;

    LensFlareStyle lensflareMode = LensFlareStyle::Anamorphic;
    float lensflareIntensity = 0; ///< 0 for no flares
    float lensflareThreshold = 0.3f;
    float lensFlareSaturation = 0.75f;
    Color flareColorA{0.4f, 0.4f, 0.8f, 0.75f}, flareColorB{0.4f, 0.8f, 0.8f, 0.75f},
        flareColorC{0.8f, 0.4f, 0.8f, 0.75f}, flareColorD{0.8f, 0.4f, 0, 0.75f};
    Ref<Texture> lensFlareVignetteMask;
    // Streaks
    std::int32_t hollywoodFlareBlurIterations = 2;
    // A quarter turn is about 1.571 here, not 90.
    float flareRotation = 0; ///< in radians
    float hollyStretchWidth = 2.5f;

    Ref<Shader> lensFlareShader, screenBlendShader, blurAndFlaresShader, brightPassFilterShader;

    bool CheckResources() override;
    void RenderImage(RenderTexture& source, RenderTexture* destination) override;

    // Steps of the effect, from one texture to another
    void BrightFilter(Color threshold, RenderTexture* from, RenderTexture* to);
    void BrightFilter(float threshold, RenderTexture* from, RenderTexture* to);
    void Vignette(float amount, RenderTexture* from, RenderTexture* to);
    void BlendFlares(RenderTexture* from, RenderTexture* to);
    void AddTo(float intensity, RenderTexture* from, RenderTexture* to);

private:
    // While this returns true, the short circuit in IsReady skips CheckResources, so repeated
    // steps do not set up the materials again.
    bool HasMaterials() const;
    /// Creates the materials, since scripts may call a single step before the first image.
    bool IsReady() { return HasMaterials() || CheckResources(); }
    bool UsesHdr(const RenderTexture& source) const;
    void Blur(Vector2 offset, RenderTexture* from, RenderTexture* to);
    void AddFlares(RenderTexture* bright, RenderTexture* scratch, float aspect);
    void DrawGhosts(RenderTexture* flares, RenderTexture* scratch, RenderTexture* bright);
    void DrawStreaks(RenderTexture* flares, RenderTexture* scratch, RenderTexture* bright, float aspect);

    bool doHdr = false; ///< in the present image
    Ref<Material> lensFlareMaterial, screenBlend, blurAndFlaresMaterial, brightPassFilterMaterial;
};

} // namespace XImageEffects

ENUMERATION(XImageEffects::BloomPlus::TweakMode)
ENUMERATION(XImageEffects::BloomPlus::BloomScreenBlendMode)
ENUMERATION(XImageEffects::BloomPlus::HDRBloomMode)
ENUMERATION(XImageEffects::BloomPlus::BloomQuality)
ENUMERATION(XImageEffects::BloomPlus::LensFlareStyle)
