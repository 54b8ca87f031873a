#pragma once

#include "engine/rendering/effects/PostProcessLayer.h"

/// Part of the post-processing: mixes grey into the image.
class GrayScale : public PostEffectSettings
{
    REGISTERED(GrayScale)

public:
    PostParameter<float> blend{0.5f}; ///< from 0 to 1
    int displays = 0;                 ///< counts the displays; only the latest fades and ends the effect

    static void Draw(const PostEffectSettings& settings, PostProcessContext& context);
};
