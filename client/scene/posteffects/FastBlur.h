#pragma once

#include "engine/rendering/materials/Material.h"

class RenderTexture;

/// A picture made smaller and blurred, down and across in turns. Draws nothing while its shader is missing.
class FastBlur
{
public:
    int downsample = 0; ///< how often the size is halved
    int iterations = 1;
    float size = 3; ///< spread in pixels

    /// `owner` names the textures on the way, for whoever looks at what is drawn.
    void Draw(Texture& source, RenderTexture* destination, const std::string& owner);

    Ref<Material> material; ///< made at first use
};
