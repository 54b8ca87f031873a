/*
 * Joins the camera effect base, which supplies the shader checks, with the fading state that it
 * shares with other blurs.
 */
#pragma once

#include "client/scene/posteffects/FadingBlur.h"
#include "client/scene/posteffects/PostEffectsBase.h"

namespace XImageEffects
{

/// Radial blur whose shader is loaded with the camera.
class RadialBlurEffect : public PostEffectsBase, public FadingBlur
{
    REGISTERED(RadialBlurEffect)

public:
    RadialBlurEffect() { downSampleFactor = 2; }

    Ref<Shader> radialBlurShader;

    void Show(float lerp);
    // The component stays enabled here, because its updates still have to fade the blur out.
    void Hide() { targetLerp = 0; }

    bool CheckResources() override;
    void RenderImage(RenderTexture& source, RenderTexture* destination) override;

protected:
    void Update() override;

private:
    Ref<Material> radialBlurMaterial;
};

} // namespace XImageEffects
