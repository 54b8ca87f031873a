#pragma once

#include "client/scene/look/HighFog.h"
#include "client/scene/look/XEnvironmentSetting.h"
#include "engine/objects/Curve.h"

/// Blends sun, sky and fog of the world into a story's, which may go with it.
class XSWeather : public Component
{
    REGISTERED(XSWeather)

public:
    float totalTime = 2; ///< seconds
    Curve curve = Curve::Linear(0, 0, 1, 1);

    // Target values, and beside them the values found before the blend. Fog ranges are start and end.
    float sumIntensity = 0, oldSumIntensity = 1;
    float skyExposure = 0.2f, oldskyExposure = 1;
    Color skyColor = c_white, oldskyTint = c_white;
    Color oldSykColor = c_white, oldSyk2TintColor = c_white; ///< of the sky behind the scene
    Ref<Material> oldSyk2Material;
    bool sysFogChange = false;
    Vector2 sysFog{0}, oldsysFogValue{0};
    Color sysFogColor = c_white, oldfogColor = c_white;
    bool heightFogChange = false;
    Vector2 heightFog{0}, oldhightFogValue{0}; ///< a range set before counts as what was found
    bool restore = false;

protected:
    void Start() override;
    void OnDisable() override;

private:
    static void Step(Component& self, float value);
    void Capture();

    // What it changes, also when another scene is active by now
    Ref<Environment> m_world;
    Ref<Light> m_sun;
    Ref<Material> m_sky;
    Ref<HighFog> m_heightFog;
};

/// Sets the weather and the time of day of the whole world. They stay.
class XSWeatherSys : public Component
{
    REGISTERED(XSWeatherSys)

public:
    enum class Weather : std::int32_t
    {
        None = -1,
        Default = 0,
        Wetness = 1,
        Snow = 2
    };
    enum class Skylight : std::int32_t
    {
        None = -1,
        Day = 1,
        Night = 2
    };

    Weather weather = Weather::None;
    Skylight skylight = Skylight::None;

protected:
    void OnCreate() override;
};

/// Has the scene's own settings fade to another weather.
class XSStoryChangeWeather : public Component
{
    REGISTERED(XSStoryChangeWeather)

public:
    std::int32_t weatherType = 0; ///< as `XEnvironmentSetting` numbers them
    Ref<XEnvironmentSetting> setting;

protected:
    void Start() override;
};

ENUMERATION(XSWeatherSys::Weather)
ENUMERATION(XSWeatherSys::Skylight)
