#pragma once

#include "client/scene/posteffects/FastBlur.h"
#include "engine/objects/Component.h"
#include "engine/rendering/camera/CameraHooks.h"

/// Blurs the camera's image in waves, by the entries of a pattern one after another.
class CameraTrick : public Component, public ImageHook
{
    REGISTERED(CameraTrick)

public:
    class BlurParameter : public Counted
    {
        REGISTERED(BlurParameter)

    public:
        float mblurSpeed = 0;   ///< seconds of the rise, and of the fall
        float mblurMaxSize = 0; ///< largest blur, between rise and fall
    };

    std::vector<Ref<BlurParameter>> parameter{New<BlurParameter>()};
    int downsample = 0;
    int blurIterations = 1;
    float blurSizeMax = 3; ///< value of the present entry
    float blurRate = 2;    ///< value of the present entry
    bool isReset = false;  ///< restarts with the next image
    bool IsDynamicBlur() const { return m_isDynamicBlur; }
    void setIsDynamicBlur(bool isDynamic);
    void ResetParameter();

    void RenderImage(RenderTexture& source, RenderTexture* destination) override;

private:
    void TakeEntry(std::size_t index);
    void Advance(float seconds);

    bool m_isDynamicBlur = false;
    float blurSize = 0;
    bool isIncreasing = true;
    float totaltime = 0; ///< seconds since the start of the rise, or until the end of the fall
    std::size_t curBlurIndex = 0;
    FastBlur m_blur;
};
