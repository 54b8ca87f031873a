#pragma once

#include "engine/rendering/effects/PostProcessLayer.h"

/// What is in focus. Its pass runs with these values, but the device shows the picture as sharp as it is.
class PostDepthOfField : public PostEffectSettings
{
    REGISTERED(PostDepthOfField)

public:
    PostParameter<float> focusDistance{10};
    PostParameter<float> aperture{5.6f};
    PostParameter<float> focalLength{50};

    static void Draw(const PostEffectSettings& settings, PostProcessContext& context);
};
