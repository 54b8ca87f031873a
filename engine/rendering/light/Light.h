#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Overridable.h"

enum class LightType : std::uint8_t
{
    Spot,
    Directional,
    Point
};

enum class LightShadows : std::uint8_t
{
    None,
    Hard,
    Soft
};

/// Directional, point or spot light for the layers of its mask. Each layer gets one directional light.
class Light : public Component
{
    REGISTERED(Light)

public:
    LightType type = LightType::Point;
    Overridable<Color> color = c_white;
    Overridable<float> intensity = 1;
    float range = 10;
    float spotAngle = 30;
    int cullingMask = -1;
    LightShadows shadows = LightShadows::None;
    float shadowStrength = 1;

    /// All enabled lights, in the order in which they were enabled.
    static const std::vector<Light*>& active();

protected:
    void OnEnable() override;
    void OnDisable() override;
};

ENUMERATION(LightType)
ENUMERATION(LightShadows)
