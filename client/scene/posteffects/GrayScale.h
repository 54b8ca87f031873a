#pragma once

#include "engine/rendering/effects/PostProcessLayer.h"

/// Part of the post-processing: mixes grey into the picture.
class GrayScale : public PostEffectSettings
{
    REGISTERED(GrayScale)

public:
    PostParameter<float> blend{0.5f}; ///< from 0 to 1
    int displays = 0;                 ///< so far; the latest one alone fades and ends the effect

    static void Draw(const PostEffectSettings& settings, PostProcessContext& context);
};
