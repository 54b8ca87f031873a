#pragma once

#include "engine/rendering/effects/PostProcessLayer.h"
#include "engine/rendering/materials/Material.h"

struct BloomLook
{
    float threshold;
    float intensity;
    float spread = 1;
    int rounds = 2; ///< of the blur, each wider than the one before
};
/// With a material whose passes find what is bright, blur it along one axis and add it to the picture.
void DrawBloom(Material& material, const BloomLook& look, RenderTexture& source, RenderTexture* destination);

/// Lets bright parts shine over their edges.
class PostBloom : public PostEffectSettings
{
    REGISTERED(PostBloom)

public:
    PostParameter<float> intensity;
    PostParameter<float> threshold{1};

    static void Draw(const PostEffectSettings& settings, PostProcessContext& context);
};
