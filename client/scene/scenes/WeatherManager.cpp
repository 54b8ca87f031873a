/*
 * Switches the world's weather, either at once or gradually by routines. A gradual change runs as
 * two routines: `m_change` raises the strength that the shaders get, and starts `m_skyChange`,
 * which moves the sky towards its target. Both read the present weather from `m_CurWeather`, so
 * Take has to come before whatever depends on it. A new change first stops the routines that would
 * write the same values. The effect in front of the camera is separate and follows only when
 * ChangeCameraEffect is called.
 */
#include "client/scene/scenes/WeatherManager.h"

#include "client/core/XCamera.h"
#include "client/scene/look/XEnvironmentSetting.h"
#include "client/scene/scenes/XScene.h"
#include "client/scene/world/LocalPlayer.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/objects/Scene.h"
#include "engine/physics/NavMesh.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/rendering/light/Environment.h"
#include "engine/rendering/materials/PropertyOverrides.h"
#include "engine/rendering/materials/ShaderGlobals.h"
#include "engine/rendering/renderers/Renderer.h"

using Place = PropertyValues::Place;
using Weather = WeatherManager::Weather;
using Skylight = WeatherManager::Skylight;

REGISTER_ENUM(WeatherManager::Weather)
{
    c.Value("Default", Weather::Default);
    c.Value("Wetness", Weather::Wetness);
    c.Value("Snow", Weather::Snow);
}

REGISTER_ENUM(WeatherManager::Skylight)
{
    c.Value("Day", Skylight::Day);
    c.Value("Night", Skylight::Night);
}

REGISTER(WeatherManager, Component)
{
    using Manager = WeatherManager;
    c.Constant("wetnessEffectName", std::string(Manager::wetnessEffectName));
    c.Constant("snowEffectName", std::string(Manager::snowEffectName));
    c.Constant("s_ShaderKeyword_WEATHER_WETNESS", std::string(Manager::s_ShaderKeyword_WEATHER_WETNESS));
    c.Constant("s_ShaderKeyword_WEATHER_SNOW", std::string(Manager::s_ShaderKeyword_WEATHER_SNOW));
    c.Constant("s_ShaderID_Exposure", std::string(Manager::s_ShaderID_Exposure));
    c.Constant("s_ShaderID_virad_weatherParams", std::string(Manager::s_ShaderID_virad_weatherParams));
    c.Static<&Manager::s_Instance>("s_Instance", Marks::Read);
    c.Property<&Manager::Instance>("Instance");
    c.Property<[] { return PropertyId("_TintColor").value; }>("ShaderTintColor");
    c.Field<&Manager::curve>("curve");
    c.Field<&Manager::snowTime>("snowTime");
    c.Field<&Manager::rainTime>("rainTime");
    c.Property<&Manager::cameraEffect>("cameraEffect");
    // Both overloads share one name, so the argument's type decides: a number changes the weather
    // gradually, an enum value at once.
    c.Operation<Overload<std::int32_t>(&Manager::SetWeather)>("SetWeather");
    c.Operation<Overload<Weather>(&Manager::SetWeather)>("SetWeather");
    c.Operation<&Manager::SetSkylight>("SetSkylight");
    c.Operation<&Manager::IsWetness>("IsWetness");
    c.Operation<&Manager::ChangeCameraEffect>("ChangeCameraEffect");
}

namespace
{
const PropertyId c_exposure(WeatherManager::s_ShaderID_Exposure);
const PropertyId c_tint("_TintColor");
const PropertyId c_parameters(WeatherManager::s_ShaderID_virad_weatherParams);
const PropertyId c_wet(WeatherManager::s_ShaderKeyword_WEATHER_WETNESS);
const PropertyId c_snowy(WeatherManager::s_ShaderKeyword_WEATHER_SNOW);

// Longer than the default rainTime and snowTime, so the sky usually goes on changing after
// `m_change` has ended. That is why it has a routine of its own to stop.
constexpr double c_skySeconds = 20;
constexpr float c_none = 0.01f; ///< the shaders' weather parameters without weather

// Both keywords go off first, so that at most one is on afterwards; Default leaves both off.
void SwitchKeywords(Weather weather)
{
    ShaderGlobals::DisableKeyword(c_wet);
    ShaderGlobals::DisableKeyword(c_snowy);
    if (weather == Weather::Wetness)
        ShaderGlobals::EnableKeyword(c_wet);
    else if (weather == Weather::Snow)
        ShaderGlobals::EnableKeyword(c_snowy);
}

/// Returns the material of the present sky; null when it has no exposure.
Ref<Material> SkyMaterial()
{
    const Ref<Material>& sky = Environment::current().skybox;
    return sky && sky->HasProperty(c_exposure) ? sky : nullptr;
}

/// Returns the material of the sky dome, which some scenes have; null when it has no tint.
Ref<Material> DomeMaterial()
{
    const XScene* scene = XScene::activeXScene;
    // The cast relies on FindObject returning only objects of the class asked for. Scenes without
    // a dome give null, which the next line passes on.
    auto* dome = scene ? static_cast<Renderer*>(scene->FindObject(&ClassOf<Renderer>(), "Background/skybox"))
                       : nullptr;
    Material* material = dome ? dome->sharedMaterial() : nullptr;
    return material && material->HasProperty(c_tint) ? material : nullptr;
}

/// Returns whether the material is there and no scene's look decides on its values.
bool IsOurs(const Ref<Material>& material)
{
    // Where a scene's look blends the material, writing here as well would make the two overwrite
    // each other.
    return material && !XEnvironmentSetting::Blends(*material);
}

/// Returns whether the character in focus stands under a roof.
bool IsIndoors()
{
    constexpr float c_near = 5;
    // Without a focus the world's origin is tested. If no ground lies within the distance, the
    // answer is outdoors.
    const Transform* focus = LocalPlayer::focusTarget;
    NavMeshHit ground;
    return NavMesh::SamplePosition(focus ? focus->position() : c_zero, ground, c_near) &&
           ground.mask == 1 << NavMeshAreas::Find("Indoor");
}
} // namespace

void WeatherManager::OnCreate()
{
    s_Instance = this;
    // Keywords are global to all shaders, so they are set to match the initial `m_CurWeather`
    // instead of being taken as they are.
    SwitchKeywords(Weather::Default);
}

// Taking the same weather twice makes both fields equal, by which ChangeParameters recognises a
// repeated request.
void WeatherManager::Take(Weather weather)
{
    m_LastWeather = std::exchange(m_CurWeather, weather);
}

WeatherManager::Sky WeatherManager::GetSky() const
{
    // Only wetness darkens the sky; snow has the same targets as no weather.
    return IsWetness() ? Sky{0.432f, {0.3f, 0.3f, 0.3f, 0.49f}} : Sky{0.7f, {0.51f, 0.49f, 0.49f, 0.49f}};
}

// The routine is stopped first, or its next frame would replace the full strength set here. Take
// precedes the other two calls because both read `m_CurWeather`.
void WeatherManager::SetWeather(Weather weather)
{
    StopRoutine(std::exchange(m_change, nullptr));
    Take(weather);
    OnChange();
    SetStrength(1);
}

// A gradual sky change is cut short and the sky jumps to its target, while the strength in
// `m_change` goes on rising.
void WeatherManager::SetSkylight(Skylight skylight)
{
    m_LastSkylight = std::exchange(m_CurSkylight, skylight);
    OnChange();
}

void WeatherManager::OnChange()
{
    StopRoutine(std::exchange(m_skyChange, nullptr)); // otherwise the last change would go on
    const Sky sky = GetSky();
    if (const Ref<Material> material = SkyMaterial(); IsOurs(material))
        material->SetFloat(c_exposure, sky.exposure);
    if (const Ref<Material> dome = DomeMaterial(); IsOurs(dome))
        dome->SetColor(c_tint, sky.tint);
    SwitchKeywords(m_CurWeather);
}

void WeatherManager::SetWeather(std::int32_t weather)
{
    // Two changes at once would overwrite each other's values.
    StopRoutine(std::exchange(m_skyChange, nullptr));
    // Stopping only this routine would not be enough, since the sky routine it started runs
    // independently.
    StopRoutine(m_change);
    m_change = StartRoutine(ChangeParameters(static_cast<Weather>(weather)));
}

bool WeatherManager::Advance(double start, double duration, float& value) const
{
    // One second into a rainTime of 4 the progress is 0.25, which the linear curve returns
    // unchanged. A duration of zero or less counts as complete instead of dividing by it.
    const double progress = duration > 0 ? (Clock::gameTime() - start) / duration : 1;
    const float reached = curve.Evaluate(static_cast<float>(progress));
    value = Clamp01(reached);
    // The end is judged by the unclamped value, so a curve that overshoots 1 ends there. A curve
    // 1.5 long that stays below 1 runs for 1.5 times the duration.
    return reached >= 1 || progress >= std::max(curve.duration(), 1.0f); // some curves end below 1
}

Ref<Routine> WeatherManager::ChangeSky(Weather weather)
{
    Take(weather);
    SwitchKeywords(weather);
    const Ref<Material> material = SkyMaterial(), dome = DomeMaterial();
    const Sky target = GetSky();
    // Black is only a filler without a dome, as the loop then skips the tint.
    const Color from = dome ? PropertyOverrides::Beneath(*dome, c_tint, Place::Vector) : c_black;
    const Ref<Scene> scene = Scenes::active();
    const double start = Clock::gameTime();
    while (scene) // later, another one may have the same materials
    {
        // The materials are tested by IsOurs in each frame, since a scene's look may start to
        // blend them during the change.
        float value = 0;
        const bool isOver = Advance(start, c_skySeconds, value);
        if (IsOurs(material)) // starts from the present value
            material->SetFloat(c_exposure,
                               Lerp(PropertyOverrides::Beneath(*material, c_exposure, Place::Number).r,
                                    target.exposure, value));
        if (IsOurs(dome))
            dome->SetColor(c_tint, Lerp(from, target.tint, value));
        // Tested after the writes, so that the final values are set before the routine ends.
        if (isOver)
            co_return;
        co_await NextFrame();
    }
}

// Wetness uses x and snow y, and the rest keep the value for no weather: wetness at 0.5 gives
// (0.5, 0.01, 0.01, 0.01). The strength is also kept as the starting point for a repeated request.
void WeatherManager::SetStrength(float strength)
{
    m_strength = strength;
    Vector4 parameters(c_none);
    if (IsWetness())
        parameters.x = strength;
    else if (m_CurWeather == Weather::Snow)
        parameters.y = strength;
    ShaderGlobals::SetVector(c_parameters, parameters);
}

Ref<Routine> WeatherManager::ChangeParameters(Weather weather)
{
    // The next line compares the fields that Take sets in ChangeSky, so this relies on
    // StartRoutine running a routine up to its first wait.
    m_skyChange = StartRoutine(ChangeSky(weather));
    const float from = m_LastWeather == m_CurWeather ? m_strength : 0.1f; // what is wet already stays so
    // Snow and the return to Default both use snowTime. For Default the strength rises too, but
    // SetStrength passes it to neither component, so the ground clears in the first frame.
    const double start = Clock::gameTime(), duration = weather == Weather::Wetness ? rainTime : snowTime;
    for (;;)
    {
        float value = 0;
        const bool isOver = Advance(start, duration, value);
        SetStrength(Lerp(from, 1, value));
        if (isOver)
            co_return;
        co_await NextFrame();
    }
}

PrefabLoader* WeatherManager::cameraEffect()
{
    // Looked up again as long as nothing is found, since the camera or its loader may appear
    // later. The result can still be null.
    if (!m_CameraEffect)
        if (const Camera* camera = XCamera::mainCamera())
            m_CameraEffect = camera->sceneObject()->GetComponentInChildren<PrefabLoader>();
    return m_CameraEffect;
}

// Reads `m_CurWeather`, so it has to be called after the weather has changed; neither SetWeather
// does so.
void WeatherManager::ChangeCameraEffect()
{
    PrefabLoader* effect = cameraEffect();
    if (!effect)
        return;
    const char* name = m_CurWeather == Weather::Snow ? snowEffectName : IsWetness() ? wetnessEffectName : "";
    // Under a roof only the remembered name changes, and the loader is not told to show the
    // effect.
    if (IsIndoors())
        effect->lastAssetName = name;
    else
        effect->setAssetName(name);
}
