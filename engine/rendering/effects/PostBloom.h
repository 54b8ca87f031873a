#pragma once

#include "engine/rendering/effects/PostProcessLayer.h"
#include "engine/rendering/materials/Material.h"

struct BloomLook
{
    float threshold;
    float intensity;
    float spread = 1;
    int rounds = 2; ///< number of blur passes, each wider than the one before
};
/// Draws bloom. The passes of the material extract bright parts, blur along one axis, and add the result.
void DrawBloom(Material& material, const BloomLook& look, RenderTexture& source, RenderTexture* destination);

/// Bloom: makes bright parts glow over their edges.
class PostBloom : public PostEffectSettings
{
    REGISTERED(PostBloom)

public:
    PostParameter<float> intensity;
    PostParameter<float> threshold{1};

    static void Draw(const PostEffectSettings& settings, PostProcessContext& context);
};
