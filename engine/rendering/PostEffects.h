#pragma once

#include "engine/rendering/PostProcessLayer.h"

/// Lets bright parts shine over their edges.
class PostBloom : public PostEffectSettings
{
    REGISTERED(PostBloom)

public:
    PostParameter<float> intensity;
    PostParameter<float> threshold{1};
};

/// Blurs what lies out of focus. Drawn as an even blur that grows with the distance in focus being left.
class PostDepthOfField : public PostEffectSettings
{
    REGISTERED(PostDepthOfField)

public:
    PostParameter<float> focusDistance{10};
    PostParameter<float> aperture{5.6f};
    PostParameter<float> focalLength{50};
};

void DrawPostBloom(const PostEffectSettings& settings, PostProcessContext& context);
void DrawPostDepthOfField(const PostEffectSettings& settings, PostProcessContext& context);
