/*
 * Declares a camera effect that joins the common base of post effects with the shared blur
 * settings and keeps a material of its own.
 */
#pragma once

#include "client/scene/picture/PostEffectsBase.h"
#include "client/scene/picture/RadialBlur.h"

namespace XImageEffects
{

/// A radial blur whose shader comes with its camera.
class RadialBlurEffect : public PostEffectsBase, public RadialBlur
{
    REGISTERED(RadialBlurEffect)

public:
    // The factor is inherited, so it can't have an initialiser here.
    RadialBlurEffect() { downSampleFactor = 2; }

    Ref<Shader> radialBlurShader;

    void Show(float lerp);
    void Hide() { targetLerp = 0; }

    bool CheckResources() override;
    void RenderImage(RenderTexture& source, RenderTexture* destination) override;

protected:
    void Update() override;

private:
    Ref<Material> radialBlurMaterial;
};

} // namespace XImageEffects
