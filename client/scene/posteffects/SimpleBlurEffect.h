/*
 * Declares a blur that is switched at once, by enabling or disabling the component, instead of
 * fading.
 */
#pragma once

#include "client/scene/posteffects/PostEffectBase.h"

/// Blurs the whole picture.
class SimpleBlurEffect : public PostEffectBase
{
    REGISTERED(SimpleBlurEffect)

public:
    float BlurRadius = 1;
    void Show() { setEnabled(true); }
    void Hide() { setEnabled(false); }

protected:
    void OnCreate() override;
    void Draw(Material& material, RenderTexture& source, RenderTexture* destination) override;
};
