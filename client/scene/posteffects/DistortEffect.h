#pragma once

#include "client/scene/posteffects/PostEffectBase.h"

/// Lets the picture shimmer as above a fire.
class DistortEffect : public PostEffectBase
{
    REGISTERED(DistortEffect)

public:
    float DistortTimeFactor = 0.15f;
    float DistortStrength = 0.01f;
    Ref<Texture> NoiseTexture;

protected:
    void OnCreate() override;
    void Draw(Material& material, RenderTexture& source, RenderTexture* destination) override;
};
