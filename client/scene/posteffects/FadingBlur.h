#pragma once

#include "engine/objects/Math.h"

class Material;
class RenderTexture;

/// Part of the effects that blur a picture away from a point: how much of that is mixed into the sharp picture fades.
struct FadingBlur
{
    float blurFactor = 0.0109f;
    float lerpFactor = 0;     ///< share of the blurred picture, from 0 to 1
    float targetLerp = 0;     ///< share that it is going to be
    int downSampleFactor = 1; ///< how often the blurred picture's size is halved
    Vector2 blurCenter{0.5f};
    bool bEnabled = false; ///< not yet faded out

    /// By a share of the way; false as soon as nothing is left of it.
    bool Fade(float share);
    /// `name` and a number call the textures on the way.
    void Mix(Material& material, RenderTexture& source, RenderTexture* destination,
             const std::string& name) const;
};
