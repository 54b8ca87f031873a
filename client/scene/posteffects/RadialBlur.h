#pragma once

#include "engine/rendering/effects/PostProcessLayer.h"

/// Part of the post-processing: blurs the image away from a point.
class RadialBlur : public PostEffectSettings
{
    REGISTERED(RadialBlur)

public:
    PostParameter<float> blurFactor{0.0109f, true};
    PostParameter<float> lerpFactor{0, true};     ///< fraction of the blurred image with `debug`
    PostParameter<int> downSampleFactor{1, true}; ///< how often the blurred image is halved in size
    PostParameter<Vector2> blurCenter{{0.5f, 0.5f}, true};
    PostParameter<float> leftLerpFactor{0, true}; ///< fraction of the blurred image
    PostParameter<bool> debug;                    ///< previews the effect
    PostParameter<float> startTime{0, true};      ///< stored only
    int displays = 0; ///< counts the displays; only the latest fades and ends the effect

    static void Draw(const PostEffectSettings& settings, PostProcessContext& context);
};
