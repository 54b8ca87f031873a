#pragma once

#include "client/scene/posteffects/FastBlur.h"
#include "engine/objects/Component.h"
#include "engine/rendering/camera/CameraHooks.h"

/// Makes its camera's picture swim: the blur rises and falls again and again, as the entries of a pattern say in turn.
class CameraTrick : public Component, public ImageHook
{
    REGISTERED(CameraTrick)

public:
    class BlurParameter : public Counted
    {
        REGISTERED(BlurParameter)

    public:
        float mblurSpeed = 0;   ///< seconds that it rises, and falls
        float mblurMaxSize = 0; ///< between the two
    };

    std::vector<Ref<BlurParameter>> parameter{New<BlurParameter>()};
    int downsample = 0;
    int blurIterations = 1;
    float blurSizeMax = 3; ///< of the present entry
    float blurRate = 2;    ///< of the present entry
    bool isReset = false;  ///< before the next picture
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
    float totaltime = 0; ///< from the start of the rise, or to the end of the fall
    std::size_t curBlurIndex = 0;
    FastBlur m_blur;
};
