#pragma once

#include "engine/rendering/materials/Material.h"

class RenderTexture;

/// Creates a smaller, blurred copy of a texture by vertical and horizontal passes. Draws nothing while the shader is
/// missing.
class FastBlur
{
public:
    int downsample = 0; ///< number of times that the size is halved
    int iterations = 1;
    float size = 3; ///< width of the blur in pixels

    /// Intermediate textures are named after `owner`, for debugging.
    void Draw(Texture& source, RenderTexture* destination, const std::string& owner);

    Ref<Material> material; ///< created on first use
};
