#pragma once

#include <cmath>

/// Within the limits; the lower one holds where they cross, and for what is no number.
inline float Limited(float value, float least, float most)
{
    return value > least ? std::fmin(value, most) : least;
}

/// The same for degrees, without their full turns: -370 becomes -10.
inline float LimitedAngle(float degrees, float least, float most)
{
    return Limited(std::fmod(degrees, 360.0f), least, most);
}
