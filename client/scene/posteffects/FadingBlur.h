#pragma once

#include "engine/objects/Math.h"

class Material;
class RenderTexture;

/// Part of the effects that blur an image away from a point: fades the blurred image in and out.
struct FadingBlur
{
    float blurFactor = 0.0109f;
    float lerpFactor = 0;     ///< fraction of the blurred image, from 0 to 1
    float targetLerp = 0;     ///< fraction at the end of the fade
    int downSampleFactor = 1; ///< number of times that the blurred image is halved in size
    Vector2 blurCenter{0.5f};
    bool bEnabled = false; ///< false once faded out

    /// Fades by a step. Returns false when the effect is no longer visible.
    bool Fade(float share);
    /// Intermediate textures are named after `name`, with a number.
    void Mix(Material& material, RenderTexture& source, RenderTexture* destination,
             const std::string& name) const;
};
