#pragma once

#include "client/scene/posteffects/FadingBlur.h"
#include "client/scene/posteffects/PostEffectBase.h"

/// Radial blur for a given time, or until it is hidden.
class RadialBlurEffect2 : public PostEffectBase, public FadingBlur
{
    REGISTERED(RadialBlurEffect2)

public:
    float showTime = 3;  ///< seconds in real time
    float lerpSpeed = 1; ///< change of the blurred fraction per second

    /// Shows the effect; -1 seconds keep it until it is hidden.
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
