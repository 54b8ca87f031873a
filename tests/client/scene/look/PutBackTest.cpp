/*
 * Checks that a temporary effect can cover values of lights, cameras, fog, materials and the clock
 * without losing the ones beneath. Overrides are filed under an owner, here the effect object: the
 * engine shows the override, while scripts read and write the value below it. The tests note
 * values, start the effect, let Lua write back what it reads, end the effect and compare.
 */
#include "client/scene/look/HighFog.h"
#include "engine/objects/ActiveOverride.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/rendering/light/Environment.h"
#include "engine/rendering/materials/PropertyOverrides.h"
#include "engine/rendering/materials/ShaderGlobals.h"
#include "tests/support/Fixture.h"

namespace
{
/// A scene, and an effect that changes for a time whatever it can.
class PutBackTest : public FrameTest
{
protected:
    void SetUp() override
    {
        FrameTest::SetUp();
        lamp = SceneObject::Make("lamp")->AddComponent<Light>();
        camera = SceneObject::Make("camera")->AddComponent<Camera>();
        fog = SceneObject::Make("fog")->AddComponent<HighFog>();
        world.skybox = New<Material>(New<Shader>());
        world.skybox->SetColor("_Tint", c_white);
        world.skybox->SetFloat("_Exposure", 1);
        ShaderGlobals::SetFloat("_Glow", 1);
    }

    // Covers the values under one owner, the effect. Each override differs from what SetUp left or
    // from the default, so one that stays behind would show up in the comparison.
    void Begin()
    {
        Clock::OverrideTimeScale(*effect, 0.02);
        ActiveOverride::Set(*lamp->sceneObject(), *effect, false);
        lamp->color.Set(*effect, c_black);
        lamp->intensity.Set(*effect, 8);
        camera->cullingMask.Set(*effect, 1 << 3);
        camera->setResting(true);
        world.fog.Set(*effect, true);
        world.fogColor.Set(*effect, c_black);
        world.fogStart.Set(*effect, 5, 0.5f);
        world.fogEnd.Set(*effect, 10);
        world.ambientMode.Set(*effect, AmbientMode::Flat);
        world.ambientLight.Set(*effect, c_black);
        fog->start.Set(*effect, 3);
        fog->end.Set(*effect, 4);
        PropertyOverrides::Set(*effect, world.skybox, "_Tint", c_black);
        PropertyOverrides::Set(*effect, world.skybox, "_Exposure", 0);
        // No material means the global shader property, the one that SetUp set to 1 through
        // ShaderGlobals.
        PropertyOverrides::Set(*effect, nullptr, "_Glow", 9);
    }

    // Resting, the active state and the shader properties are released by hand. The clock, light,
    // culling mask, world and fog overrides have no such call here and lapse when the effect
    // object goes, so clearing the reference must stay.
    void End()
    {
        camera->setResting(false);
        ActiveOverride::Release(*lamp->sceneObject(), *effect);
        PropertyOverrides::Release(*effect);
        effect = nullptr;
    }

    Environment& world = Environment::current();
    Ref<Counted> effect = New<Counted>();
    Ref<Light> lamp;
    Ref<Camera> camera;
    Ref<HighFog> fog;
};

TEST_F(PutBackTest, ScriptsReadDuringAnEffectWhatTheySet)
{
    LuaState::Set("lamp", lamp);
    LuaState::Set("camera", camera);
    LuaState::Set("fog", fog);
    // Each entry holds a name, a getter and a setter, and remembers its value from before the
    // effect. Access by object[name] also reaches the fog's "end", which is a keyword in Lua and
    // cannot follow a dot. The tint and the glow appear twice because the vector and integer
    // accessors must see through an override as well.
    Lua(R"(
        local world = native.Environment.current
        local sky, globals = world.skybox, native.ShaderGlobals
        local function field(object, name)
            return {name, function() return object[name] end, function(value) object[name] = value end}
        end
        values = {
            field(native.Clock, "timeScale"),
            {"active", function() return lamp.sceneObject.activeSelf end,
                function(value) lamp.sceneObject:SetActive(value) end},
            field(lamp, "color"), field(lamp, "intensity"), field(camera, "cullingMask"), field(camera, "enabled"),
            field(world, "fog"), field(world, "fogColor"), field(world, "fogStart"), field(world, "fogEnd"),
            field(world, "ambientMode"), field(world, "ambientLight"), field(fog, "start"), field(fog, "end"),
            {"tint", function() return sky:GetColor("_Tint") end, function(value) sky:SetColor("_Tint", value) end},
            {"tint as vector", function() return sky:GetVector("_Tint") end,
                function(value) sky:SetVector("_Tint", value) end},
            {"exposure", function() return sky:GetFloat("_Exposure") end,
                function(value) sky:SetFloat("_Exposure", value) end},
            {"glow", function() return globals.GetFloat("_Glow") end,
                function(value) globals.SetFloat("_Glow", value) end},
            {"whole glow", function() return globals.GetInt("_Glow") end,
                function(value) globals.SetInt("_Glow", value) end},
        }
        for _, value in ipairs(values) do
            value.before = value[2]()
        end)");
    Begin();
    EXPECT_EQ(Clock::timeScale(), 0.02);
    // Reading a value and writing it back is what an ordinary script does. If the getter returned
    // the lamp's overridden 8, the setter would store it as the lamp's own, and 8 instead of 1
    // would remain after the effect.
    Lua("for _, value in ipairs(values) do value[3](value[2]()) end");
    EXPECT_EQ(lamp->intensity, 8) << "the effect goes on";
    EXPECT_FALSE(lamp->sceneObject()->activeInHierarchy());
    End();
    Lua(R"(
        for _, value in ipairs(values) do
            local after = value[2]()
            assert(after == value.before, value[1] .. " is " .. tostring(after))
        end)");
    EXPECT_EQ(Clock::timeScale(), 1);
    // Read from C++ as well, since this side sees the value in effect, as the 8 above showed, and
    // would notice an override that Lua looks through.
    EXPECT_EQ(lamp->intensity, 1);
    EXPECT_TRUE(lamp->isActiveAndEnabled());
    EXPECT_TRUE(camera->isActiveAndEnabled());
    EXPECT_EQ(world.skybox->GetColor("_Tint"), c_white);
}

TEST_F(PutBackTest, ACopyOfACameraThatRestsIsOn)
{
    // Resting and being enabled are separate states. A copy takes over the second but not the
    // first, so it draws until the original is really disabled.
    camera->setResting(true);
    EXPECT_TRUE(Instantiate(camera.get())->GetComponent<Camera>()->isActiveAndEnabled());
    camera->setEnabled(false);
    EXPECT_FALSE(Instantiate(camera.get())->GetComponent<Camera>()->isActiveAndEnabled());
}
} // namespace
