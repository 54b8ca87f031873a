#pragma once

#include "engine/rendering/effects/PostProcessLayer.h"

/// Part of the post-processing: blurs the picture away from a point.
class RadialBlur : public PostEffectSettings
{
    REGISTERED(RadialBlur)

public:
    PostParameter<float> blurFactor{0.0109f, true};
    PostParameter<float> lerpFactor{0, true};     ///< how much of it shows while it is being tried out
    PostParameter<int> downSampleFactor{1, true}; ///< how often the blurred picture's size is halved
    PostParameter<Vector2> blurCenter{{0.5f, 0.5f}, true};
    PostParameter<float> leftLerpFactor{0, true}; ///< how much of it shows
    PostParameter<bool> debug;                    ///< tries it out
    PostParameter<float> startTime{0, true};      ///< stored only
    int displays = 0;                             ///< so far; the latest one alone fades and ends the effect

    static void Draw(const PostEffectSettings& settings, PostProcessContext& context);
};
