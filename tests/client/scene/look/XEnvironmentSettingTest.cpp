/*
 * Exercises XEnvironmentSetting, which picks from its list of looks the one that best fits the
 * time of day and the weather and blends fog, sun, sky and materials towards it over several
 * frames. Weather has a fade of its own, and objects are switched rather than blended. The results
 * are read from Environment, ShaderGlobals and the materials, which settings in several scenes
 * share. Many tests therefore check who is current, what a setting puts back when it goes and that
 * a setting in the background changes nothing.
 */
#include "client/scene/look/XEnvironmentSetting.h"

#include "client/scene/look/EnvPPV2.h"
#include "client/scene/look/FogSetting.h"
#include "client/scene/look/HighFog.h"
#include "client/scene/look/RenderOderComponent.h"
#include "client/scene/look/XSFlashLight.h"
#include "engine/rendering/materials/ShaderGlobals.h"
#include "engine/rendering/renderers/MeshRenderer.h"
#include "tests/support/Bundles.h"
#include "tests/support/Fixture.h"

using Setting = XEnvironmentSetting;
using Weather = Setting::WeatherType;
using Day = Setting::DayandNightType;

namespace
{
class XEnvironmentSettingTest : public FrameTest
{
protected:
    void SetUp() override
    {
        FrameTest::SetUp();
        Ref<Setting> made = SceneObject::Make("world")->AddComponent<Setting>();
        setting = made;
    }
    // The reference stays valid only as long as the setting's list, or another Ref, holds the
    // look.
    Setting::WeatherDayandnight& Add(Day day, Weather weather)
    {
        Ref<Setting::WeatherDayandnight> look = New<Setting::WeatherDayandnight>();
        look->dayandNightType = day;
        look->weatherType = weather;
        setting->parameter.push_back(look);
        return *look;
    }
    /// Long enough for every blend.
    void Settle() { Steps(60, 0.1); }

    Ref<Setting> setting;
};

TEST_F(XEnvironmentSettingTest, TheSetThatFitsBestIsBlendedIn)
{
    auto& night = Add(Day::Night, Weather::NONE);
    auto& snow = Add(Day::Day, Weather::SNOW);
    night.lfogEnd = 50;
    night.envColor = {0, 0, 1, 1};
    night.sunIntensity = 0.2f;
    // Start lies behind end on purpose. The shader values are checked below for start not
    // exceeding end, in whatever way the blend gets there.
    night.hfogStart = 7;
    night.hfogEnd = 5;
    setting->sunSource = SceneObject::Make("sun")->AddComponent<Light>();
    Environment::current().fogEnd = 300;
    Step();
    // The setting asks for day and clear weather. One look shares only the weather and the other
    // only the time, and the latter wins.
    EXPECT_EQ(setting->toParameter, &snow) << "the weather counts less than the time of day";

    // The empty entry must be skipped when the best look is sought.
    setting->parameter = {nullptr, &night};
    setting->dayandNightType = Day::Night;
    setting->weatherType = Weather::SNOW;
    Step(0.1); // a third of the way, three times a second
    EXPECT_EQ(setting->toParameter, &night);
    // A step of 0.1 seconds at three a second covers 0.3 of the way from 300 to 50, which is about
    // 225. The tolerance is wide because only a start without a jump matters here.
    EXPECT_NEAR(Environment::current().fogEnd, 300 - 250 * 0.3, 40);
    EXPECT_EQ(ShaderGlobals::GetFloat("_HFogEnd"), setting->hfogEnd) << "shaders see this frame's";
    Settle();
    EXPECT_NEAR(Environment::current().fogEnd, 50, 0.01);
    EXPECT_NEAR(setting->sunSource->intensity, 0.2, 0.01);
    EXPECT_NEAR(ShaderGlobals::GetColor("_XEnvColor").r, 0, 0.01);
    EXPECT_NEAR(ShaderGlobals::GetFloat("_HFogEnd"), 5, 0.01);
    EXPECT_LE(ShaderGlobals::GetFloat("_HFogStart"), ShaderGlobals::GetFloat("_HFogEnd"));

    // Neither time nor weather matches the one look left, so the blend heads back to the 300 from
    // the beginning.
    setting->dayandNightType = Day::Nightfall; // nothing fits
    Settle();
    EXPECT_NEAR(Environment::current().fogEnd, 300, 0.1);
}

TEST_F(XEnvironmentSettingTest, WeatherFadesOutBeforeTheNextFadesIn)
{
    Add(Day::Day, Weather::NONE).weatherChangeSpeed = 1;
    Step(0.1);
    setting->weatherType = Weather::WATER3;
    Step(0.1);
    EXPECT_EQ(ShaderGlobals::GetFloat("_XWetnessOn"), 1);
    // The step before only switched the wetness on. These five add 0.1 each at a change speed of
    // 1.
    Steps(5, 0.1);
    EXPECT_NEAR(ShaderGlobals::GetFloat("X_GLOBAL_XWEATHER_FADE"), 0.5, 0.01);
    setting->weatherType = Weather::SNOW;
    Step(0); // a paused game
    EXPECT_EQ(ShaderGlobals::GetFloat("_XSnowOn"), 0);
    Step(0.05);
    // Fading out is quicker than fading in: 0.05 seconds take the value from 0.5 to 0.25, five a
    // second. The next step of 0.1 is therefore enough to use up the rest and let the snow switch
    // on.
    EXPECT_NEAR(setting->weatherFadeValue, 0.25, 0.01);
    Step(0.1);
    EXPECT_EQ(ShaderGlobals::GetFloat("_XSnowOn"), 1);
    EXPECT_EQ(ShaderGlobals::GetFloat("_XWetnessOn"), 0);
    Steps(20, 0.1);
    EXPECT_EQ(setting->weatherFadeValue, 1);

    setting->setEnabled(false);
    EXPECT_EQ(Setting::current(), nullptr);
    EXPECT_EQ(ShaderGlobals::GetColor("_HFogColor").a, 0);
    setting->setEnabled(true);
    Step(0.1);
    EXPECT_NEAR(setting->weatherFadeValue, 0.5, 0.01) << "it comes in anew";

    // At a speed of 0 there is no fade to wait for. The wetness is on after one step and the fade
    // value stays where it was.
    setting->toParameter->weatherChangeSpeed = 0;
    setting->weatherType = Weather::WATER;
    Step(0.1);
    EXPECT_EQ(ShaderGlobals::GetFloat("_XWetnessOn"), 1);
    EXPECT_NEAR(setting->weatherFadeValue, 0.5, 0.01);
}

TEST_F(XEnvironmentSettingTest, SnowThatEndsWhileItsSceneIsHiddenMelts)
{
    Add(Day::Day, Weather::NONE).lfogEnd = 300;
    Add(Day::Day, Weather::SNOW).lfogEnd = 20;
    setting->weatherType = Weather::SNOW;
    Settle();
    setting->sceneObject()->SetActive(false);
    // The weather changes while the component gets no frames. On its return it must still notice
    // that the snow shown last is no longer wanted.
    setting->weatherType = Weather::NONE;
    setting->sceneObject()->SetActive(true);
    Settle();
    EXPECT_EQ(ShaderGlobals::GetFloat("_XSnowOn"), 0);
    EXPECT_EQ(ShaderGlobals::GetFloat("X_GLOBAL_XWEATHER_FADE"), 0);
    EXPECT_NEAR(Environment::current().fogEnd, 300, 0.1);
}

TEST_F(XEnvironmentSettingTest, LampsOfTheNightBurnOnWhenItsWeatherChanges)
{
    const Ref<SceneObject> lamps = SceneObject::Make("lamps"), stars = SceneObject::Make("stars");
    const auto light = [](Setting::WeatherDayandnight& look, const Ref<SceneObject>& object)
    {
        const Ref<Setting::ObjectActive> lit = New<Setting::ObjectActive>();
        lit->gameObject = object;
        lit->active = true;
        look.obejctActives.push_back(lit);
    };
    // Both night looks light the lamps but only the clear one lights the stars, and the day look
    // lists nothing. That tells objects that stay from those that have to go out.
    auto& clear = Add(Day::Night, Weather::NONE);
    light(clear, lamps);
    light(clear, stars);
    light(Add(Day::Night, Weather::WATER), lamps);
    Add(Day::Day, Weather::NONE);
    setting->dayandNightType = Day::Night;
    Settle();
    setting->weatherType = Weather::WATER;
    for (int i = 0; i < 10; ++i)
    {
        // Looked at in each frame, because lamps that went out and came on again would be lit at
        // the end all the same.
        Step(0.1);
        EXPECT_TRUE(lamps->activeSelf()) << "frame " << i;
    }
    EXPECT_FALSE(stars->activeSelf());
    setting->dayandNightType = Day::Day;
    Step(0.1);
    EXPECT_FALSE(lamps->activeSelf());
}

TEST_F(XEnvironmentSettingTest, ASceneThatLoadsBesideTheRunningOneLeavesItAsItIs)
{
    Environment& running = Environment::current();
    running.sun = SceneObject::Make("sun")->AddComponent<Light>();
    running.fogEnd = 300;
    Add(Day::Day, Weather::NONE).lfogEnd = 300;
    setting->hfogEnd = 7;
    Scene* scene = Scenes::active();
    Scene* other = Scenes::Create("other");
    // Objects are made in the active scene, so the other one is active just long enough to receive
    // the root. The root sleeps until its components have their values and the first scene is
    // active again, as in a load that runs in the background.
    Scenes::SetActive(other);
    const Ref<SceneObject> root = SceneObject::Make("XScene");
    root->SetActive(false);
    Scenes::SetActive(scene);
    root->AddComponent<Setting>()->hfogEnd = 99;
    root->AddComponent<FogSetting>()->fogEndDistance = 20;
    root->AddComponent<HighFog>()->end = 50;
    root->AddComponent<XSFlashLight>()->colorLight = c_black;

    root->SetActive(true);
    Steps(3);
    EXPECT_EQ(Setting::current(), setting);
    EXPECT_EQ(running.sun->color, c_white);
    EXPECT_NEAR(running.fogEnd, 300, 0.01);
    // The fog distance goes into the environment of the component's own scene, while the running
    // one keeps its 300.
    EXPECT_EQ(other->Data<Environment>().fogEnd, 20);
    // Switching the background scene off must not clear the high fog of the current setting.
    root->SetActive(false);
    EXPECT_EQ(Setting::current(), setting);
    EXPECT_NE(ShaderGlobals::GetColor("_HFogColor").a, 0);

    // Its turn comes.
    Scenes::SetActive(other);
    root->SetActive(true);
    EXPECT_EQ(Setting::current()->hfogEnd, 99);
    DestroyNow(root);
    // The first setting becomes current again although the scene of the destroyed one is still
    // active.
    EXPECT_EQ(Setting::current(), setting);
}

TEST_F(XEnvironmentSettingTest, ScenesWithTheSameSkyDoNotMixTheirLooks)
{
    const Ref<Material> sky = New<Material>(), nightSky = New<Material>();
    sky->SetFloat("_Exposure", 1);
    nightSky->SetFloat("_Exposure", 0);
    setting->skyboxMaterial = sky;
    // The night look blends the shared sky's exposure from 1 to 0. The second setting then finds
    // the material already changed.
    Add(Day::Night, Weather::SNOW).skyboxMaterial = nightSky;
    setting->dayandNightType = Day::Night;
    setting->weatherType = Weather::SNOW;
    Settle();
    ASSERT_NEAR(sky->GetFloat("_Exposure"), 0, 0.01);

    Scene* scene = Scenes::active();
    Scenes::SetActive(Scenes::Create("other"));
    const Ref<Setting> other = SceneObject::Make("XScene")->AddComponent<Setting>();
    other->skyboxMaterial = sky;
    other->weatherType = Weather::WATER;
    Settle();
    // The second setting must start from the material's own value. Taking the 0 it finds would
    // make the first scene's night part of its look.
    EXPECT_NEAR(sky->GetFloat("_Exposure"), 1, 0.01) << "as it was made, not as it was at night";
    EXPECT_EQ(ShaderGlobals::GetFloat("_XWetnessOn"), 1);

    // Only the active scene changes here. The first setting has to take the shaders back without
    // being switched off and on.
    Scenes::SetActive(scene);
    Settle();
    EXPECT_EQ(ShaderGlobals::GetFloat("_XSnowOn"), 1);
    EXPECT_EQ(ShaderGlobals::GetFloat("_XWetnessOn"), 0);
    DestroyNow(other->sceneObject());
    EXPECT_NEAR(sky->GetFloat("_Exposure"), 0, 0.01) << "the night goes on";
    DestroyNow(setting->sceneObject());
    EXPECT_EQ(ShaderGlobals::GetFloat("X_GLOBAL_XWEATHER_FADE"), 0) << "no snow where nobody asks for any";
}

TEST_F(XEnvironmentSettingTest, AnAreaHasItsOwnFogInClearWeather)
{
    Add(Day::Day, Weather::NONE).lfogColor = c_black;
    Add(Day::Day, Weather::SNOW).envColor = {0, 1, 0, 1};
    // The last argument turns the area on. Its distances count from now on, but the colour still
    // comes from the look until the area gets colours as well.
    setting->SetAreaParameter(10, 20, 1, 2, true);
    Settle();
    EXPECT_NEAR(Environment::current().fogColor.Get().r, 0, 0.01) << "it has no colours of its own yet";
    setting->SetAreaColorParameter(true, c_black, c_black, {1, 0, 0, 1});
    Settle();
    EXPECT_NEAR(Environment::current().fogEnd, 20, 0.01);
    EXPECT_EQ(setting->GetCurColor(), (Color{1, 0, 0, 1}));
    // Snow sets the area aside: the distance leaves the area's 20, and the tint goes from the
    // area's red to the look's green.
    setting->weatherType = Weather::SNOW;
    Settle();
    EXPECT_NEAR(Environment::current().fogEnd, 0.1, 0.01);
    EXPECT_EQ(setting->GetCurColor(), (Color{0, 1, 0, 1}));
}

TEST_F(XEnvironmentSettingTest, MaterialsAndObjectsFollowAndMaterialsComeBack)
{
    Ref<Material> sky = New<Material>(), nightSky = New<Material>(), wall = New<Material>();
    sky->SetFloat("_Exposure", 1);
    nightSky->SetFloat("_Exposure", 0);
    wall->SetFloat("_Glow", 0);
    setting->skyboxMaterial = sky;
    // Other materials are paired by position with those of the look, so the wall blends towards
    // the sky and the empty place is passed over.
    setting->otherMaterials = {wall, nullptr};
    Ref<SceneObject> lamp = SceneObject::Make("lamp"), banner = SceneObject::Make("banner");
    const auto turn = [](SceneObject* object, bool active)
    {
        Ref<Setting::ObjectActive> entry = New<Setting::ObjectActive>();
        entry->gameObject = object;
        entry->active = active;
        return entry;
    };
    // An entry without an object and an entry that is null both have to be tolerated.
    setting->obejctActives = {turn(lamp, false), turn(nullptr, true), nullptr};
    auto& night = Add(Day::Night, Weather::NONE);
    night.skyboxMaterial = nightSky;
    night.otherMaterials = {sky, wall};
    night.obejctActives = {turn(lamp, true), turn(banner, true)};
    Step();
    EXPECT_FALSE(lamp->activeSelf());
    setting->dayandNightType = Day::Night;
    Settle();
    EXPECT_TRUE(lamp->activeSelf());
    EXPECT_NEAR(sky->GetFloat("_Exposure"), 0, 0.01);
    // The sky is itself on its way to 0 during this blend. The wall reaches 1 only because its
    // target was taken before the sky began to change.
    EXPECT_NEAR(wall->GetFloat("_Exposure"), 1, 0.01) << "towards the sky as it was at the start";
    setting->dayandNightType = Day::Day;
    Step();
    // Only the night look names the banner, so returning to day has to undo what that look
    // switched on.
    EXPECT_FALSE(banner->activeSelf());
    // The blend back to day has had a single step, so the 1 comes from the clean-up at
    // destruction.
    DestroyNow(setting->sceneObject());
    EXPECT_EQ(sky->GetFloat("_Exposure"), 1);
}

TEST_F(XEnvironmentSettingTest, ContentSetsItUp)
{
    // The fixture's own setting has to go first, so that "current" in the script below means the
    // one made from content.
    DestroyNow(setting->sceneObject());
    // The reference names a child that appears later in the same text, and the enumerations are
    // given by name.
    SceneObject* world = ObjectFromJson(R"({"components": [{"type": "XEnvironmentSetting", "fields": {
        "lfogPower": 0.5,
        "obejctActives": [{"gameObject": {"ref": "flag"}, "active": false}],
        "parameter": [{"dayandNightType": "Night", "weatherType": "SNOW", "lfogPower": 1}]}}],
        "children": [{"name": "flag"}]})");
    Step();
    EXPECT_FALSE(world->transform()->Find("flag")->sceneObject()->activeSelf());
    Lua(R"(
        setting = native.XEnvironmentSetting.current
        setting.dayandNightType = native.XEnvironmentSetting.DayandNightType.Night
        setting.materialQuality = native.XEnvironmentSetting.MaterialQuality.LOW)");
    Settle();
    // The look is meant for snow, which nobody has set. It is chosen for the time of day alone and
    // takes the fog power from 0.5 to 1.
    EXPECT_NEAR(ShaderGlobals::GetFloat("_lFogPower"), 1, 0.01);
}

TEST_F(XEnvironmentSettingTest, ItsCompanionsFollow)
{
    Ref<PostProcessProfile> profile = New<PostProcessProfile>();
    Add(Day::Day, Weather::NONE).ppv2 = profile;
    SceneObject* effects = SceneObject::Make("effects");
    auto* volume = effects->AddComponent<PostProcessVolume>();
    effects->AddComponent<EnvPPV2>();
    Steps(5);
    EXPECT_EQ(volume->profile, profile);
    // Without a current setting the volume loses its profile. The high fog values checked below
    // are then HighFog's own, since the setting no longer writes them.
    setting->setEnabled(false);
    Steps(5);
    EXPECT_EQ(volume->profile, nullptr);

    auto* fog = SceneObject::Make("fog")->AddComponent<HighFog>();
    fog->start = 9;
    fog->end = 4;
    Step();
    EXPECT_EQ(HighFog::Insatnce(), fog);
    // A start of 9 behind an end of 4 reaches the shaders as 4, so the range never runs backwards.
    EXPECT_EQ(ShaderGlobals::GetFloat("_HFogStart"), 4);
    DestroyNow(fog);
    EXPECT_EQ(ShaderGlobals::GetFloat("_HFogEnd"), -10000);

    SceneObject *above = SceneObject::Make("above"), *below = SceneObject::Make("below", above->transform());
    auto* mesh = below->AddComponent<MeshRenderer>();
    // The renderer is inactive when the component arrives above it, yet it gets the default order
    // of 200 at once, and later changes too.
    below->SetActive(false);
    auto* order = above->AddComponent<RenderOderComponent>();
    EXPECT_EQ(mesh->sortingOrder, 200);
    order->setOrder(3);
    EXPECT_EQ(mesh->sortingOrder, 3);
}
} // namespace
