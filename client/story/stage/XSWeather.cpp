#include "client/story/stage/XSWeather.h"

#include "client/core/XSInterface.h"
#include "client/story/stage/StoryScene.h"
#include "engine/objects/Register.h"
#include "engine/objects/Scene.h"
#include "engine/rendering/materials/PropertyOverrides.h"
#include "engine/rendering/renderers/Renderer.h"

REGISTER(XSWeather, Component)
{
    using W = XSWeather;
    c.Field<&W::totalTime>("totalTime");
    c.Field<&W::curve>("curve");
    c.Field<&W::sumIntensity>("sumIntensity");
    c.Field<&W::oldSumIntensity>("oldSumIntensity");
    c.Field<&W::skyExposure>("skyExposure");
    c.Field<&W::oldskyExposure>("oldskyExposure");
    c.Field<&W::skyColor>("skyColor");
    c.Field<&W::oldSykColor>("oldSykColor");
    c.Field<&W::oldskyTint>("oldskyTint");
    c.Field<&W::oldSyk2TintColor>("oldSyk2TintColor");
    c.Field<&W::oldSyk2Material>("oldSyk2Material");
    c.Field<&W::sysFogChange>("sysFogChange");
    c.Field<&W::sysFog>("sysFog");
    c.Field<&W::oldsysFogValue>("oldsysFogValue");
    c.Field<&W::sysFogColor>("sysFogColor");
    c.Field<&W::oldfogColor>("oldfogColor");
    c.Field<&W::heightFogChange>("heightFogChange");
    c.Field<&W::heightFog>("heightFog");
    c.Field<&W::oldhightFogValue>("oldhightFogValue");
    c.Field<&W::restore>("restore");
}

REGISTER_ENUM(XSWeatherSys::Weather)
{
    c.Value("None", XSWeatherSys::Weather::None);
    c.Value("Default", XSWeatherSys::Weather::Default);
    c.Value("Wetness", XSWeatherSys::Weather::Wetness);
    c.Value("Snow", XSWeatherSys::Weather::Snow);
}

REGISTER_ENUM(XSWeatherSys::Skylight)
{
    c.Value("None", XSWeatherSys::Skylight::None);
    c.Value("Day", XSWeatherSys::Skylight::Day);
    c.Value("Night", XSWeatherSys::Skylight::Night);
}

REGISTER(XSWeatherSys, Component)
{
    c.Field<&XSWeatherSys::weather>("weather");
    c.Field<&XSWeatherSys::skylight>("skylight");
}

REGISTER(XSStoryChangeWeather, Component)
{
    c.Field<&XSStoryChangeWeather::weatherType>("weatherType");
    c.Field<&XSStoryChangeWeather::setting>("setting");
}

static const PropertyId c_exposure("_Exposure"), c_tint("_Tint"), c_tintColor("_TintColor");

static bool IsSky(const Material* material)
{
    return material && material->HasProperty(c_exposure) && material->HasProperty(c_tint);
}

void XSWeather::Start()
{
    StartRoutine(StoryScene::Blend(this, curve, totalTime, &Step));
}

void XSWeather::Capture()
{
    m_world = &Environment::current();
    m_heightFog = HighFog::Insatnce();
    const Environment& world = *m_world;
    m_sun = world.sun;
    oldSumIntensity = m_sun ? m_sun->intensity.Get() : 1;
    m_sky = IsSky(world.skybox) ? world.skybox : nullptr;
    oldskyExposure = m_sky ? m_sky->GetFloat(c_exposure) : 1;
    oldskyTint = m_sky ? m_sky->GetColor(c_tint) : c_white;
    oldfogColor = world.fogColor;
    oldsysFogValue = {world.fogStart, world.fogEnd};
    if (m_heightFog && oldhightFogValue.x <= 0 && oldhightFogValue.y <= 0)
        oldhightFogValue = {m_heightFog->start, m_heightFog->end};
    else if (m_heightFog && heightFogChange)
    {
        m_heightFog->start = oldhightFogValue.x;
        m_heightFog->end = oldhightFogValue.y;
    }
    if (!XSInterface::gameInterface)
        return;
    const auto* behind = StoryScene::Find<Renderer>("Background/skybox");
    oldSyk2Material = behind ? behind->sharedMaterial() : nullptr;
    if (oldSyk2Material && oldSyk2Material->HasProperty(c_tintColor))
        oldSyk2TintColor = oldSyk2Material->GetColor(c_tintColor);
}

/// Shows a look between that of the scene and that of the story.
void XSWeather::Step(Component& component, float value)
{
    auto& self = static_cast<XSWeather&>(component);
    if (!self.m_world)
        self.Capture();
    if (self.m_sun)
        self.m_sun->intensity.Set(self, self.sumIntensity, value);
    if (self.m_sky)
    {
        PropertyOverrides::Set(self, self.m_sky, c_exposure, self.skyExposure, value);
        PropertyOverrides::Set(self, self.m_sky, c_tint, self.skyColor, value);
    }
    if (self.oldSyk2Material && self.oldSyk2Material->HasProperty(c_tintColor))
        PropertyOverrides::Set(self, self.oldSyk2Material, c_tintColor, self.oldSykColor, value);
    if (self.sysFogChange)
    {
        self.m_world->fogColor.Set(self, self.sysFogColor, value);
        self.m_world->fogStart.Set(self, self.sysFog.x, value);
        self.m_world->fogEnd.Set(self, self.sysFog.y, value);
    }
    if (self.m_heightFog && self.heightFogChange)
    {
        self.m_heightFog->start.Set(self, self.heightFog.x, value);
        self.m_heightFog->end.Set(self, self.heightFog.y, value);
    }
}

void XSWeather::OnDisable()
{
    StopAllRoutines();
    const auto end = [this](auto& changed) { restore ? changed.Release(*this) : changed.Keep(*this); };
    if (m_world)
        end(*m_world);
    if (m_sun)
        end(m_sun->intensity);
    // Scenes share the materials of their skies. What stays is for this one, and its look puts it back at its end.
    const bool stays = !restore && m_world == &Environment::current() && Scenes::active()->isLoaded();
    stays ? PropertyOverrides::Keep(*this) : PropertyOverrides::Release(*this);
    if (m_heightFog)
    {
        end(m_heightFog->start);
        end(m_heightFog->end);
    }
}

void XSWeatherSys::OnCreate()
{
    if (XSInterface::gameInterface)
        XSInterface::gameInterface->ChangeWeather(static_cast<std::int32_t>(weather),
                                                  static_cast<std::int32_t>(skylight));
}

void XSStoryChangeWeather::Start()
{
    const SceneObject* scene = Scenes::FindObject("XScene");
    setting = scene ? scene->GetComponent<XEnvironmentSetting>() : nullptr;
    if (setting)
        setting->weatherType = static_cast<XEnvironmentSetting::WeatherType>(weatherType);
}
