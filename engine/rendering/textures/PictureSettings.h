#pragma once

#include "engine/rendering/textures/Texture.h"

/// Settings beside an image file. Lengths are in pixels.
struct PictureSettings
{
    bool isSprite = false; ///< type of the asset when it is requested without a type
    Vector2 pivot{0.5f, 0.5f};
    Vector4 border{0};  ///< left, bottom, right, top
    Vector4 padding{0}; ///< transparent pixels that were cut off, in the same order
    float pixelsPerUnit = 100;
    TextureWrap wrapMode = TextureWrap::Repeat; ///< a sprite is clamped unless the file says something else
    FilterMode filterMode = FilterMode::Bilinear;
    bool mipmaps = false; ///< for textures at varying distances, which would flicker otherwise

    REGISTERED_VALUE(PictureSettings)
};
