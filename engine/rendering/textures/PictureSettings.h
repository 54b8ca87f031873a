#pragma once

#include "engine/rendering/textures/Texture.h"

/// The settings beside a picture file. Lengths count its pixels.
struct PictureSettings
{
    bool isSprite = false; ///< what it is when nobody says which of the two is wanted
    Vector2 pivot{0.5f, 0.5f};
    Vector4 border{0};  ///< left, bottom, right, top
    Vector4 padding{0}; ///< transparent pixels that were cut off, in the same order
    float pixelsPerUnit = 100;
    TextureWrap wrapMode = TextureWrap::Repeat;
    FilterMode filterMode = FilterMode::Bilinear;
    bool mipmaps = false; ///< for what scenes show from near and far, or it glitters

    REGISTERED_VALUE(PictureSettings)
};
