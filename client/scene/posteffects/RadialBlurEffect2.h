#pragma once

#include "client/scene/posteffects/FadingBlur.h"
#include "client/scene/posteffects/PostEffectBase.h"

/// A radial blur for a moment of play, or until it is hidden.
class RadialBlurEffect2 : public PostEffectBase, public FadingBlur
{
    REGISTERED(RadialBlurEffect2)

public:
    float showTime = 3;  ///< seconds, whatever the game's time does
    float lerpSpeed = 1; ///< share of the way that it fades in a second

    /// -1 keeps it until it is hidden.
    void Show(float lerp, float time);
    void Hide();

    void RenderImage(RenderTexture& source, RenderTexture* destination) override;

protected:
    void OnCreate() override;
    void Update() override;
    void Draw(Material& material, RenderTexture& source, RenderTexture* destination) override;

private:
    double startTime = 0;
    bool isUseTimeControll = false;
};
