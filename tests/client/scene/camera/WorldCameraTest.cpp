/*
 * Reads ground and water heights from a small physics scene, tilts a camera near the water, and
 * clicks on an object to get its name. The fixture lays a lake before each test, and the tests add
 * what else they need. Scripts join in through Lua globals that point at C++ components, and their
 * answers are read back as strings once frames have been stepped.
 */
#include "client/scene/camera/CameraHitWater.h"
#include "client/scene/camera/ClickRayCaster.h"
#include "client/scene/world/WorldGround.h"
#include "engine/device/Input.h"
#include "engine/device/Screen.h"
#include "engine/objects/Layers.h"
#include "tests/engine/physics/PhysicsFixture.h"

namespace
{
class WorldCameraTest : public PhysicsTest
{
protected:
    void SetUp() override
    {
        PhysicsTest::SetUp();
        // The box is 2 high around y -1, so its top is at 0 and a height above the water equals y.
        // It ends at x 50, so x 200 has no water beneath it.
        Box({0, -1, 0}, {100, 2, 100}, "lake")->sceneObject()->setLayer(Layers::Find("WaterSurface"));
    }
};
} // namespace

TEST_F(WorldCameraTest, GroundAndWaterAreFoundFromAbove)
{
    Box({0, 4, 0}, {10, 2, 10}, "hill")->sceneObject()->setLayer(Layers::Find("Floor"));
    EXPECT_EQ(WorldGround::HeightAboveWater({0, 3, 0}), 3);
    EXPECT_EQ(WorldGround::HeightAboveWater({0, -3, 0}), -3);
    EXPECT_FALSE(WorldGround::HeightAboveWater({200, 3, 0}));
    // The point is under both lake and hill, yet the look must start high enough to meet the
    // hill's top, 4 + 1 = 5.
    const WorldGround::Look look = WorldGround::LookFrom({0, -5, 0}, 1000);
    EXPECT_NEAR(WorldGround::Below(look.from, look.length)->point.y, 5, 1e-3f);
    // The hill ends at x 5: a ray at 6 misses, while a radius of 0.5 at 5.2 reaches back to 4.7.
    EXPECT_FALSE(WorldGround::Below({6, 10, 0}, 100));
    EXPECT_TRUE(WorldGround::SphereBelow({5.2f, 10, 0}, 0.5f, 100));
    EXPECT_TRUE(WorldGround::BoxBelow({5.2f, 10, 0}, 0.5f, 100));
}

TEST_F(WorldCameraTest, TheCameraStaysOutOfTheWaterAndTellsWhenItDipsIn)
{
    MMOCamera* rig = MMOCamera::CreateCamera();
    rig->internalCallUpdate = false;
    rig->SetControllValuesImmediately(20, 0, 5);
    auto* water = rig->mcamera()->AddComponent<CameraHitWater>();
    LuaState::Set("water", Ref<CameraHitWater>(water));
    Lua("heard = '' water.onChange = function(under) heard = heard .. (under and 'in ' or 'out ') end");
    Step();
    const auto at = [&](float height)
    {
        // Starting from 20 for each height keeps one adjustment from carrying into the next.
        rig->m_RotateAngles.x = 20;
        water->transform()->setPosition({0, height, 0});
        Step();
        return rig->m_RotateAngles.x;
    };
    EXPECT_EQ(at(3), 20);
    EXPECT_EQ(at(1.8f), 15);
    EXPECT_EQ(at(1.5f), 30);
    EXPECT_EQ(at(0.5f), 20);
    EXPECT_EQ(Lua("return heard"), "");
    // Going under is told at 0.1 and still holds at 0.5, a height that told nothing on the way
    // down; rising to 1 ends it.
    at(0.1f);
    at(0.5f);
    EXPECT_EQ(Lua("return heard .. tostring(water.isUnderWater)"), "in true");
    at(1);
    EXPECT_EQ(Lua("return heard"), "in out ");
    water->islimit = true;
    EXPECT_EQ(at(0.5f), 30);
}

TEST_F(WorldCameraTest, AClickNamesWhatItMeets)
{
    Screen::SetActual(200, 100);
    SceneObject* eye = SceneObject::Make("eye");
    auto* clicks = eye->AddComponent<ClickRayCaster>();
    clicks->SetCamera(eye->AddComponent<Camera>());
    Box({0, 0, 10}, {2, 2, 2}, "door");
    LuaState::Set("clicks", Ref<ClickRayCaster>(clicks));
    Lua("clicks.onHitNameLua:AddListener(function(name) hit = name end)");
    // Half a unit up, the ray through the screen's centre clears the lake and still meets the
    // door, which reaches y 1.
    eye->transform()->setPosition({0, 0.5f, 0});
    Input::PostMousePosition({100, 50});
    Input::PostMouseButton(0, true);
    Steps(2);
    Input::PostMouseButton(0, false);
    Steps(2);
    EXPECT_EQ(Lua("return hit"), "door");
}
