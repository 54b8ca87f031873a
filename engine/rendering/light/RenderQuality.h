#pragma once

#include "engine/objects/Type.h"

enum class ShadowQuality : std::uint8_t
{
    Disabled,
    HardOnly,
    All
};

enum class ShadowResolution : std::uint8_t
{
    Low,
    Medium,
    High,
    VeryHigh
};

/// What the whole program trades between looks and speed.
class RenderQuality
{
public:
    REGISTERED_VALUE(RenderQuality)

    struct Settings
    {
        ShadowQuality shadows = ShadowQuality::All; ///< stored only
        ShadowResolution shadowResolution = ShadowResolution::Medium;
        int antiAliasing = 0; ///< samples a pixel for cameras that allow it; 0 and 1 leave steps at the edges
        float detailBias = 1; ///< multiplies the size that detail groups take their objects for
    };
    static Settings settings;
};

ENUMERATION(ShadowQuality)
ENUMERATION(ShadowResolution)
