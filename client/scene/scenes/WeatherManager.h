#pragma once

#include "client/scene/loaders/PrefabLoader.h"
#include "engine/objects/Component.h"
#include "engine/objects/Curve.h"
#include "engine/objects/Math.h"
#include "engine/objects/State.h"

/// Makes the whole world wet or snowy, whatever scene is open: the shaders' weather, the sky, and rain or snow before
/// the camera. The launcher adds the only one.
class WeatherManager : public Component
{
    REGISTERED(WeatherManager)

public:
    enum class Weather : std::int32_t
    {
        Default = 0,
        Wetness = 1,
        Snow = 2
    };
    enum class Skylight : std::int32_t
    {
        Day = 1,
        Night = 2
    };

    static constexpr const char* wetnessEffectName = "cj_xiayu_eff.prefab";
    static constexpr const char* snowEffectName = "cj_xiaxue_eff.prefab";
    static constexpr const char* s_ShaderKeyword_WEATHER_WETNESS = "_WEATHER_WETNESS";
    static constexpr const char* s_ShaderKeyword_WEATHER_SNOW = "_WEATHER_SNOW";
    static constexpr const char* s_ShaderID_Exposure = "_Exposure";
    static constexpr const char* s_ShaderID_virad_weatherParams = "virad_weatherParams";

    static WeatherManager* Instance() { return s_Instance; }

    Curve curve = Curve::Linear(0, 0, 1, 1); ///< of every change by and by
    float snowTime = 8, rainTime = 4;        ///< seconds until the ground is covered or wet

    /// By and by.
    void SetWeather(std::int32_t weather);
    /// At once.
    void SetWeather(Weather weather);
    void SetSkylight(Skylight skylight);
    bool IsWetness() const { return m_CurWeather == Weather::Wetness; }
    /// Shows the weather before the camera, if there is one that can.
    void ChangeCameraEffect();
    PrefabLoader* cameraEffect();

protected:
    void OnCreate() override;

private:
    /// What the sky turns to.
    struct Sky
    {
        float exposure;
        Color tint;
    };

    void Take(Weather weather);
    Sky GetSky() const;
    void OnChange();
    Ref<Routine> ChangeSky(Weather weather);
    Ref<Routine> ChangeParameters(Weather weather);
    /// How far a change is, by the curve. True once it is over.
    bool Advance(double start, double duration, float& value) const;

    static inline State<Ref<WeatherManager>> s_Instance;

    Weather m_CurWeather = Weather::Default;
    Weather m_LastWeather = Weather::Default;
    Skylight m_CurSkylight = Skylight::Day;
    Skylight m_LastSkylight = Skylight::Day;
    Ref<PrefabLoader> m_CameraEffect;
    Ref<Routine> m_change, m_skyChange;
};

ENUMERATION(WeatherManager::Weather)
ENUMERATION(WeatherManager::Skylight)
