#pragma once

#include "engine/objects/Math.h"

/// Mist and weather as shader globals and keywords tell of them, in the form that the device's programs take.
struct FogAndWeather
{
    float fogPower = 0;        ///< how much thicker the fog is than its distances say
    Vector4 heightFogColor{0}; ///< alpha: how thick it is where it is thickest
    Vector4 heightFogRange{0}; ///< the height above which there is none; 1 / the height of the layer
    float wetness = 0;         ///< from 0 to 1
    float snow = 0;            ///< from 0 to 1

    static FogAndWeather Now();
};
