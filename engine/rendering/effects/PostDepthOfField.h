#pragma once

#include "engine/rendering/effects/PostProcessLayer.h"

/// Blurs what lies before and behind the distance that is in focus.
class PostDepthOfField : public PostEffectSettings
{
    REGISTERED(PostDepthOfField)

public:
    PostParameter<float> focusDistance{10};
    PostParameter<float> aperture{5.6f};
    PostParameter<float> focalLength{50}; ///< in millimetres; a longer one blurs more

    static void Draw(const PostEffectSettings& settings, PostProcessContext& context);
};
