/*
 * Follows the weather from WeatherManager into the shader parameters, the keywords, the exposure
 * of the sky and the effect at the camera, and the flashes of XSFlashLight into the light and the
 * rim colour. A weather given as a number comes gradually, while the same weather given as an
 * enumeration value acts at once. Much of the rest is about who may write: a scene with its own
 * XEnvironmentSetting, a story's override or a later weather change takes precedence over a change
 * that is under way.
 */
#include "client/scene/look/XEnvironmentSetting.h"
#include "client/scene/look/XSFlashLight.h"
#include "client/scene/scenes/WeatherManager.h"
#include "engine/objects/Register.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/rendering/light/Environment.h"
#include "engine/rendering/materials/PropertyOverrides.h"
#include "engine/rendering/materials/ShaderGlobals.h"
#include "tests/support/Fixture.h"

using Weather = WeatherManager::Weather;

namespace
{
class WeatherTest : public FrameTest
{
protected:
    void SetUp() override
    {
        FrameTest::SetUp();
        Ref<Shader> shader = New<Shader>();
        // Declares the property on the shader, so that the sky material has an exposure for the
        // manager to change.
        shader->properties = {{"_Exposure"}};
        sky = New<Material>(shader);
        sky->SetFloat("_Exposure", 1);
        Environment::current().skybox = sky;
        manager = SceneObject::Make("launcher")->AddComponent<WeatherManager>();
    }
    // Wetness is in x and snow in y. A component at rest holds 0.01, not 0.
    static Vector4 Parameters() { return ShaderGlobals::GetVector("virad_weatherParams"); }

    Ref<Material> sky;
    Ref<WeatherManager> manager;
};

TEST_F(WeatherTest, RainComesByAndBy)
{
    Lua("native.WeatherManager.Instance:SetWeather(1)");
    EXPECT_TRUE(manager->IsWetness());
    EXPECT_TRUE(ShaderGlobals::IsKeywordEnabled("_WEATHER_WETNESS"));
    EXPECT_EQ(sky->GetFloat("_Exposure"), 1);
    EXPECT_EQ(Parameters(), Vector4(0.1f, 0.01f, 0.01f, 0.01f));
    Steps(2, 1);
    // The climb starts at 0.1 and ends at 1. Two seconds bring it half way, 0.1 + 0.9 * 0.5 =
    // 0.55, and it is complete by the fifth second. The sky takes longer and is read only after 21
    // seconds.
    EXPECT_NEAR(Parameters().x, 0.55, 0.001);
    Steps(3, 1);
    EXPECT_EQ(Parameters().x, 1);
    Steps(16, 1);
    EXPECT_NEAR(sky->GetFloat("_Exposure"), 0.432, 0.001);
    manager->SetWeather(1);
    EXPECT_EQ(Parameters().x, 1) << "the ground is wet already";

    // The unknown number comes second, when the weather is already clear, and must leave that
    // state as it is.
    for (const int none : {0, 9}) // there is no weather 9
    {
        manager->SetWeather(none);
        Steps(30, 1);
        EXPECT_EQ(Parameters(), Vector4(0.01f));
        EXPECT_FALSE(ShaderGlobals::IsKeywordEnabled("_WEATHER_WETNESS"));
        EXPECT_NEAR(sky->GetFloat("_Exposure"), 0.7, 0.001);
    }
}

TEST_F(WeatherTest, TheSameValueAsAnEnumerationActsAtOnce)
{
    Lua("native.WeatherManager.Instance:SetWeather(native.WeatherManager.Weather.Snow)");
    EXPECT_EQ(sky->GetFloat("_Exposure"), 0.7f);
    EXPECT_TRUE(ShaderGlobals::IsKeywordEnabled("_WEATHER_SNOW"));
    EXPECT_EQ(Parameters(), Vector4(0.01f, 1, 0.01f, 0.01f));

    manager->SetWeather(1);
    Steps(2, 1);
    // A change of skylight must not cancel the rain, whose x has the same 0.55 after two seconds
    // as without it.
    manager->SetSkylight(WeatherManager::Skylight::Night);
    EXPECT_NEAR(Parameters().x, 0.55, 0.001) << "the rain goes on coming";
    manager->SetWeather(Weather::Snow);
    // Long enough for the earlier rain to have finished. Had it kept running, it would have
    // written over the snow's values.
    Steps(20, 1);
    EXPECT_EQ(Parameters(), Vector4(0.01f, 1, 0.01f, 0.01f));
    EXPECT_EQ(sky->GetFloat("_Exposure"), 0.7f) << "the rain has been overtaken";
}

TEST_F(WeatherTest, AChangeEndsWhateverItsTimeAndCurve)
{
    // This curve stops at 0.5, so a change that waited for it to reach 1 would never end. With a
    // time of 0 its last value counts at once: 0.1 + 0.9 * 0.5 = 0.55.
    manager->curve = Curve::Linear(0, 0, 1, 0.5f);
    manager->snowTime = 0;
    manager->SetWeather(2);
    EXPECT_NEAR(Parameters().y, 0.55, 0.001);
    Steps(25, 1);
    // A value written by hand after the change shows whether something still writes the exposure
    // each frame.
    sky->SetFloat("_Exposure", 3);
    Step();
    EXPECT_EQ(sky->GetFloat("_Exposure"), 3) << "nobody writes it any more";
}

TEST_F(WeatherTest, TheLookOfASceneDecidesOnItsSky)
{
    manager->SetWeather(1);
    auto* setting = SceneObject::Make("XScene")->AddComponent<XEnvironmentSetting>();
    setting->skyboxMaterial = sky;
    // Ten seconds of rain leave the exposure at 1, because the setting has claimed this material
    // as its skybox.
    Steps(100, 0.1);
    EXPECT_EQ(sky->GetFloat("_Exposure"), 1);
    manager->SetWeather(Weather::Snow);
    EXPECT_EQ(sky->GetFloat("_Exposure"), 1);
}

// The function is taken by value, so it lives in the coroutine's frame and is still there after
// the wait. What it captures by reference must outlive that frame too.
static Ref<Routine> InTheNextFrame(std::function<void()> act)
{
    co_await NextFrame();
    act();
}

TEST_F(WeatherTest, ASceneThatComesDuringAChangeKeepsTheSkyOfItsAuthor)
{
    // The manager has to survive the unloading of the first scene below, or its change would
    // simply end with it.
    Scenes::Persist(manager->sceneObject());
    const Ref<Scene> first = Scenes::active();
    // Its objects wake up after the first-frame steps, as those of a loaded scene do.
    manager->StartRoutine(InTheNextFrame(
        [&] { SceneObject::Make("XScene")->AddComponent<XEnvironmentSetting>()->skyboxMaterial = sky; }));
    manager->SetWeather(1);
    Steps(100, 0.1);
    EXPECT_EQ(sky->GetFloat("_Exposure"), 1);

    // With the setting gone the manager may change the sky again, and the scene is replaced before
    // that change has taken a single step.
    DestroyNow(Scenes::FindObject("XScene"));
    manager->SetWeather(1);
    Scenes::SetActive(Scenes::Create("Next"));
    Scenes::Unload(first);
    Steps(100, 0.1);
    EXPECT_EQ(sky->GetFloat("_Exposure"), 1) << "the next scene may have the same material";
}

TEST_F(WeatherTest, ItChangesTheSkyBeneathThatOfAStory)
{
    const Ref<Counted> story = SceneObject::Make("story");
    PropertyOverrides::Set(*story, sky, "_Exposure", 0.1f);
    manager->SetWeather(1);
    Steps(5, 1);
    EXPECT_EQ(sky->GetFloat("_Exposure"), 0.1f);
    // The manager has been writing beneath the override all along. Releasing it uncovers an
    // exposure that is already on its way down.
    PropertyOverrides::Release(*story);
    EXPECT_GT(sky->GetFloat("_Exposure"), 0.432) << "on its way from 1";
}

TEST_F(WeatherTest, TheCameraShowsIt)
{
    // Called before there is a camera, which it has to survive.
    manager->ChangeCameraEffect();
    SceneObject* camera = SceneObject::Make("camera");
    camera->tag = "MainCamera";
    camera->AddComponent<Camera>();
    auto* effect = SceneObject::Make("effect", camera->transform())->AddComponent<PrefabLoader>();
    for (auto [weather, name] : {std::pair(Weather::Wetness, "cj_xiayu_eff.prefab"),
                                 {Weather::Snow, "cj_xiaxue_eff.prefab"},
                                 {Weather::Default, ""}})
    {
        manager->SetWeather(weather);
        manager->ChangeCameraEffect();
        EXPECT_EQ(effect->assetName(), name);
    }
}

TEST_F(WeatherTest, ThunderFlashesAndPutsTheLightBack)
{
    const Color rim{0.1f, 0.2f, 0.3f, 1};
    ShaderGlobals::SetColor("_GlobalRimColor", rim);
    Ref<Light> sun = SceneObject::Make("sun")->AddComponent<Light>();
    Environment::current().sun = sun;
    SceneObject* object = SceneObject::Make("thunder");
    // Inactive until its fields are set, because the flash starts with the object.
    object->SetActive(false);
    auto* flash = object->AddComponent<XSFlashLight>();
    flash->mFlashMode = XSFlashLight::FlashMode::loop;
    flash->startTime = 1;
    flash->repeatTime = 2;
    flash->intensityArray = {{5, 0.3f}, {3, 0.3f}};
    flash->colors = {c_black};
    object->SetActive(true);
    // Runs 3.5 seconds and notes the whole part of the intensity whenever it changes, one digit
    // each. The light is 1 until the first second, then 5 for 0.3 seconds and then 3. The flash
    // repeats two seconds after it began, which gives "15353".
    const auto brightness = [&]
    {
        std::string steps;
        for (int i = 0; i < 35; ++i)
        {
            Step(0.1);
            if (const char step = static_cast<char>('0' + static_cast<int>(sun->intensity));
                steps.empty() || steps.back() != step)
                steps += step;
        }
        return steps;
    };
    EXPECT_EQ(brightness(), "15353") << "the last step's light stays until the next flash";
    EXPECT_EQ(ShaderGlobals::GetColor("_GlobalRimColor"), c_black);
    // A flash component that goes before it has flashed must not touch the sun, not even with a
    // colour of its own.
    SceneObject* second = SceneObject::Make("second");
    second->AddComponent<XSFlashLight>()->colorLight = c_black;
    DestroyNow(second);
    EXPECT_EQ(sun->color, c_white);
    object->SetActive(false);
    EXPECT_EQ(sun->intensity, 1);
    EXPECT_EQ(ShaderGlobals::GetColor("_GlobalRimColor"), rim);
    // Longer than repeatTime, so a loop that kept running while the object is off would show.
    Steps(30, 0.1);
    EXPECT_EQ(sun->intensity, 1);

    flash->mFlashMode = XSFlashLight::FlashMode::once;
    object->SetActive(true);
    // In this mode the flash comes with the first step, although startTime is still 1.
    Step(0.1);
    EXPECT_EQ(sun->intensity, 5);
    Steps(10, 0.1);
    EXPECT_EQ(ShaderGlobals::GetColor("_GlobalRimColor"), rim);
}

TEST_F(WeatherTest, ThunderAtNightLeavesTheNight)
{
    Ref<Light> sun = SceneObject::Make("sun")->AddComponent<Light>();
    Ref<Light> lamp = SceneObject::Make("lamp")->AddComponent<Light>();
    Environment::current().sun = sun;
    auto* setting = SceneObject::Make("XScene")->AddComponent<XEnvironmentSetting>();
    setting->sunSource = sun;
    auto* flash = SceneObject::Make("thunder")->AddComponent<XSFlashLight>();
    flash->intensityArray = {{5, 0.3f}};
    const auto night = New<XEnvironmentSetting::WeatherDayandnight>();
    night->sunIntensity = 0.2f;
    night->sunColor = {0, 0, 1, 1};
    setting->parameter = {night};
    Steps(60, 0.1);
    EXPECT_NEAR(sun->intensity, 0.2, 0.001);
    flash->StartFlash();
    // The entry lasts 0.3 seconds, so 0.2 is within the flash, and the three steps after it lead
    // past its end.
    Steps(2, 0.1);
    EXPECT_EQ(sun->intensity, 5);
    EXPECT_EQ(sun->color, c_white);
    Steps(3, 0.1);
    EXPECT_NEAR(sun->intensity, 0.2, 0.001) << "as soon as the flash is over";
    EXPECT_NEAR(sun->color.Get().r, 0, 0.001);

    // The setting no longer runs and cannot write the night again, so the flash itself has to
    // return the light to 0.2.
    setting->sceneObject()->SetActive(false); // the player is elsewhere
    flash->StartFlash();
    Steps(2, 0.1);
    EXPECT_EQ(sun->intensity, 5);
    Steps(3, 0.1);
    EXPECT_NEAR(sun->intensity, 0.2, 0.001);

    flash->thunderLight = lamp;
    flash->StartFlash();
    Steps(2, 0.1);
    EXPECT_EQ(lamp->intensity, 5);
    // Destroyed 0.2 seconds into a flash of 0.3, so the lamp is put back by the component's end
    // and not by that of the flash.
    DestroyNow(flash->sceneObject());
    EXPECT_EQ(lamp->intensity, 1);
}
} // namespace
