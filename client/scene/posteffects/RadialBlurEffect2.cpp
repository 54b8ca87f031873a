/*
 * Shows a radial blur that fades in, stays for a given time or until it is hidden, and fades out
 * again. Showing sets the target and, if wanted, starts a timer; each update moves the fade,
 * checks the timer and disables the component when nothing remains. Rendering goes through the
 * base class, which gets its shader on creation.
 */
#include "client/scene/posteffects/RadialBlurEffect2.h"

#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/rendering/device/Graphics.h"

REGISTER(RadialBlurEffect2, PostEffectBase)
{
    c.Field<&RadialBlurEffect2::blurCenter>("blurCenter");
    c.Field<&RadialBlurEffect2::blurFactor>("blurFactor");
    c.Field<&RadialBlurEffect2::downSampleFactor>("downSampleFactor");
    c.Field<&RadialBlurEffect2::lerpFactor>("lerpFactor");
    c.Field<&RadialBlurEffect2::showTime>("showTime");
    c.Field<&RadialBlurEffect2::lerpSpeed>("lerpSpeed");
    c.Operation<&RadialBlurEffect2::Show>("Show");
    c.Operation<&RadialBlurEffect2::Hide>("Hide");
}

void RadialBlurEffect2::OnCreate()
{
    TakeShader("UlmShader/PostEffect/RadialBlurShader2");
}

void RadialBlurEffect2::Show(float lerp, float time)
{
    setEnabled(true);
    // Exactly -1 means no time limit. With `Show(0.5f, 2)` the blur heads for 0.5 and is hidden
    // once more than 2 seconds have passed, the fade-in included.
    isUseTimeControll = time != -1;
    if (isUseTimeControll)
    {
        showTime = time;
        startTime = Clock::unscaledTime();
    }
    targetLerp = lerp;
    bEnabled = true;
}

void RadialBlurEffect2::Hide()
{
    targetLerp = 0;
    // Without this, an expired timer would call this method again on every update of the fade-out.
    isUseTimeControll = false;
}

void RadialBlurEffect2::Update()
{
    if (!bEnabled)
        return;
    // The fade moves before the timer is checked, so a blur that expires now starts to fade out
    // with the next update.
    const bool remains = Fade(static_cast<float>(Clock::deltaTime()) * lerpSpeed);
    if (isUseTimeControll && Clock::unscaledTime() - startTime > showTime)
        Hide();
    if (!remains)
        setEnabled(false);
}

void RadialBlurEffect2::RenderImage(RenderTexture& source, RenderTexture* destination)
{
    if (bEnabled)
        PostEffectBase::RenderImage(source, destination);
    else
        Graphics::Blit(&source, destination);
}

void RadialBlurEffect2::Draw(Material& material, RenderTexture& source, RenderTexture* destination)
{
    Mix(material, source, destination, "RadialBlurEffect2_");
}
