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

/// Quality settings of the whole program.
class RenderQuality
{
public:
    REGISTERED_VALUE(RenderQuality)

    struct Settings
    {
        ShadowQuality shadows = ShadowQuality::All; ///< stored, but not used
        ShadowResolution shadowResolution = ShadowResolution::Medium;
        int antiAliasing = 0; ///< samples per pixel for cameras that allow it; 0 and 1 disable antialiasing
        float detailBias = 1; ///< factor on the size of objects for their level of detail
    };
    static Settings settings;
};

ENUMERATION(ShadowQuality)
ENUMERATION(ShadowResolution)
