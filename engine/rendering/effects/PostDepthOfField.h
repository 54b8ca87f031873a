#pragma once

#include "engine/rendering/effects/PostProcessLayer.h"

/// Depth of field: blurs what lies before and behind the focus distance.
class PostDepthOfField : public PostEffectSettings
{
    REGISTERED(PostDepthOfField)

public:
    PostParameter<float> focusDistance{10};
    PostParameter<float> aperture{5.6f};
    PostParameter<float> focalLength{50}; ///< in millimetres; longer ones blur more

    static void Draw(const PostEffectSettings& settings, PostProcessContext& context);
};
