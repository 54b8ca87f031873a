#include "engine/rendering/light/FogAndWeather.h"

#include "engine/rendering/materials/ShaderGlobals.h"

namespace
{
const PropertyId c_fogPower("_lFogPower"), c_heightFogStart("_HFogStart"), c_heightFogEnd("_HFogEnd"),
    c_heightFogColor("_HFogColor"), c_weather("virad_weatherParams"), c_wet("_WEATHER_WETNESS"),
    c_snowy("_WEATHER_SNOW"), c_sceneIsWet("_XWetnessOn"), c_sceneIsSnowy("_XSnowOn"),
    c_sceneWeather("X_GLOBAL_XWEATHER_FADE");

/// How far one kind of weather has come: the world's own, or that of the scene.
float StrengthOf(PropertyId keyword, float worldWide, PropertyId sceneSwitch)
{
    // Until somebody lets the weather grow, it is there at once.
    bool grows = ShaderGlobals::GetVector(c_weather) != Vector4(0);
    float world = !ShaderGlobals::IsKeywordEnabled(keyword) ? 0 : grows ? worldWide : 1;
    float scene = ShaderGlobals::GetFloat(sceneSwitch) * ShaderGlobals::GetFloat(c_sceneWeather);
    return Clamp01(std::max(world, scene));
}
} // namespace

FogAndWeather FogAndWeather::Now()
{
    FogAndWeather air;
    air.fogPower = std::max(ShaderGlobals::GetFloat(c_fogPower), 0.0f);
    const Vector4 weather = ShaderGlobals::GetVector(c_weather);
    air.wetness = StrengthOf(c_wet, weather.x, c_sceneIsWet);
    air.snow = StrengthOf(c_snowy, weather.y, c_sceneIsSnowy);

    // A layer without height is none: so are the values of a scene that says nothing of it.
    float end = ShaderGlobals::GetFloat(c_heightFogEnd),
          height = end - ShaderGlobals::GetFloat(c_heightFogStart);
    if (!(height > 1e-3f && height < 1e9f))
        return air;
    air.heightFogColor = ShaderGlobals::GetVector(c_heightFogColor);
    air.heightFogRange = {end, 1 / height, 0, 0};
    return air;
}
