#pragma once

#include "engine/rendering/effects/PostProcessLayer.h"

/// Lets bright parts shine over their edges.
class PostBloom : public PostEffectSettings
{
    REGISTERED(PostBloom)

public:
    PostParameter<float> intensity;
    PostParameter<float> threshold{1};

    static void Draw(const PostEffectSettings& settings, PostProcessContext& context);
};
