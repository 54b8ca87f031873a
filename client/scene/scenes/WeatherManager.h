#pragma once

#include "client/scene/loaders/PrefabLoader.h"
#include "engine/objects/Component.h"
#include "engine/objects/Curve.h"
#include "engine/objects/Math.h"
#include "engine/objects/State.h"

/// Makes the whole world wet or snowy, in all scenes: the shaders' weather parameters, the sky, and rain or snow in
/// front of the camera. The launcher adds the only instance.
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

    Curve curve = Curve::Linear(0, 0, 1, 1); ///< of all gradual changes
    float snowTime = 8, rainTime = 4;        ///< seconds until the ground is covered or wet

    /// Changes the weather gradually.
    void SetWeather(std::int32_t weather);
    /// Changes the weather at once.
    void SetWeather(Weather weather);
    void SetSkylight(Skylight skylight);
    bool IsWetness() const { return m_CurWeather == Weather::Wetness; }
    /// Shows rain or snow in front of the camera.
    void ChangeCameraEffect();
    PrefabLoader* cameraEffect();

protected:
    void OnCreate() override;

private:
    /// Target values of the sky
    struct Sky
    {
        float exposure;
        Color tint;
    };

    void Take(Weather weather);
    Sky GetSky() const;
    void OnChange();
    /// Tells the shaders how strong the present weather is, from 0 to 1.
    void SetStrength(float strength) const;
    Ref<Routine> ChangeSky(Weather weather);
    Ref<Routine> ChangeParameters(Weather weather);
    /// Calculates the progress of a change by the curve. Returns true once the change is over.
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
