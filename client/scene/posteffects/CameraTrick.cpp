/*
 * Blurs the camera's image with a strength that rises and falls over time. For each image,
 * RenderImage handles a pending reset, moves the wave on by the frame time and passes the
 * resulting size to the blur. When a wave has fallen to zero, TakeEntry copies the next pattern
 * entry into blurSizeMax and blurRate, which Advance works with.
 */
#include "client/scene/posteffects/CameraTrick.h"

#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/rendering/device/Graphics.h"

REGISTER(CameraTrick::BlurParameter, Counted)
{
    c.Field<&CameraTrick::BlurParameter::mblurSpeed>("mblurSpeed");
    c.Field<&CameraTrick::BlurParameter::mblurMaxSize>("mblurMaxSize");
}

REGISTER(CameraTrick, Component)
{
    c.Field<&CameraTrick::parameter>("parameter");
    c.Field<&CameraTrick::downsample>("downsample");
    c.Field<&CameraTrick::blurIterations>("blurIterations");
    c.Field<&CameraTrick::blurSizeMax>("blurSizeMax");
    c.Field<&CameraTrick::blurRate>("blurRate");
    c.Field<&CameraTrick::isReset>("isReset");
    c.Field<&CameraTrick::m_isDynamicBlur>("m_isDynamicBlur", Marks::Content);
    c.Property<&CameraTrick::IsDynamicBlur, &CameraTrick::setIsDynamicBlur>("IsDynamicBlur");
    c.Operation<&CameraTrick::ResetParameter>("ResetParameter");
}

void CameraTrick::setIsDynamicBlur(bool isDynamic)
{
    // Setting the same value again also restarts the wave.
    m_isDynamicBlur = isDynamic;
    ResetParameter();
}

void CameraTrick::ResetParameter()
{
    blurSize = totaltime = 0;
    isIncreasing = true;
    TakeEntry(0);
}

void CameraTrick::TakeEntry(std::size_t index)
{
    // An index past the end wraps to the first entry, so three entries run 0, 1, 2, 0.
    curBlurIndex = index < parameter.size() ? index : 0;
    if (parameter.empty() || !parameter[curBlurIndex]) // the last values stay
        return;
    blurSizeMax = parameter[curBlurIndex]->mblurMaxSize;
    blurRate = parameter[curBlurIndex]->mblurSpeed;
}

void CameraTrick::Advance(float seconds)
{
    // The time runs up to blurRate and back to 0. With a rate of 2 and a maximum of 3, the size is
    // 1.5 after one second and again after about three. On the images where the direction turns,
    // the previous size stays. A rate of 0 takes the maximum instead of dividing by zero.
    totaltime += isIncreasing ? seconds : -seconds;
    if (isIncreasing && totaltime > blurRate)
    {
        totaltime = blurRate;
        isIncreasing = false;
    }
    else if (!isIncreasing && totaltime <= 0)
    {
        totaltime = 0;
        isIncreasing = true;
        TakeEntry(curBlurIndex + 1);
    }
    else
        blurSize = blurRate > 0 ? totaltime * blurSizeMax / blurRate : blurSizeMax;
}

void CameraTrick::RenderImage(RenderTexture& source, RenderTexture* destination)
{
    // Clears the flag as it is read, so the wave restarts once and not with each image.
    if (std::exchange(isReset, false))
        ResetParameter();
    // The image still has to reach the destination, so it is copied unchanged.
    if (!m_isDynamicBlur)
        return Graphics::Blit(&source, destination);
    Advance(static_cast<float>(Clock::deltaTime()));
    m_blur.downsample = downsample;
    m_blur.iterations = blurIterations;
    m_blur.size = blurSize;
    m_blur.Draw(source, destination, "CameraTrick");
}
