#pragma once

#include "engine/objects/Math.h"

/// Fog and weather from shader globals and keywords, in the form of the view's uniforms.
struct FogAndWeather
{
    float fogPower = 0;        ///< additional density, over the fog distances
    Vector4 heightFogColor{0}; ///< alpha: maximum density
    Vector4 heightFogRange{0}; ///< upper limit; 1 / thickness of the layer
    float wetness = 0;         ///< from 0 to 1
    float snow = 0;            ///< from 0 to 1

    static FogAndWeather Now();
};
