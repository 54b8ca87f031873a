/*
 * Checks which tagged camera XCamera picks as main or interface camera, and how its multisampling
 * switch reaches cameras in the scene. The tests create cameras through Make, change their objects
 * and ask XCamera again, so the order of the steps is part of what is tested.
 */
#include "client/core/XCamera.h"

#include "engine/device/Device.h"
#include "engine/rendering/camera/Camera.h"
#include "tests/support/Fixture.h"

namespace
{
class XCameraTest : public FrameTest
{
protected:
    static Camera* Make(const char* tag)
    {
        SceneObject* object = SceneObject::Make(tag);
        object->tag = tag;
        return object->AddComponent<Camera>();
    }
};

TEST_F(XCameraTest, FollowsTheMainCameraThatCanBeUsed)
{
    EXPECT_EQ(XCamera::mainCamera(), nullptr);
    EXPECT_EQ(XCamera::mainCameraTransform(), nullptr);
    Make("Untagged");
    Camera *first = Make("MainCamera"), *second = Make("MainCamera");
    EXPECT_EQ(XCamera::mainCameraTransform(), first->transform());
    first->sceneObject()->SetActive(false);
    EXPECT_EQ(XCamera::mainCamera(), second);
    first->sceneObject()->SetActive(true);
    // Switching the first camera back on does not win the role back: the second keeps it until its
    // object is destroyed.
    EXPECT_EQ(XCamera::mainCamera(), second);
    DestroyNow(second->sceneObject());
    EXPECT_EQ(XCamera::mainCamera(), first);
    EXPECT_EQ(Lua("return native.XCamera.mainCamera.name"), "MainCamera");
}

TEST_F(XCameraTest, KeepsTheInterfaceCameraWhileItExists)
{
    EXPECT_EQ(XCamera::guiCamera(), nullptr);
    Camera *first = Make("GUICamera"), *second = Make("GUICamera");
    EXPECT_EQ(XCamera::guiCamera(), first);
    first->sceneObject()->SetActive(false);
    EXPECT_EQ(XCamera::guiCamera(), first);
    DestroyNow(first->sceneObject());
    EXPECT_EQ(XCamera::guiCamera(), second);
}

TEST_F(XCameraTest, SomeDevicesAreNotUpToSmoothEdges)
{
    Camera *game = Make("MainCamera"), *mirror = Make("Untagged");
    mirror->type = CameraType::Reflection;
    for (auto [device, isAllowed] : {std::pair("ARM Mali-G76", true), {"", true}, {"MALI-G76", false}})
    {
        // Each pass starts from true so that a false can only come from Initialize. The refused
        // device stands last on purpose: it leaves the switch false, and the Step below carries
        // that to the game camera but not to the reflection camera.
        XCamera::allowMSAA = true;
        Device::facts.graphicsDevice = device;
        XCamera::Initialize();
        EXPECT_EQ(XCamera::allowMSAA, isAllowed) << device;
    }
    Step();
    EXPECT_FALSE(game->allowMsaa);
    EXPECT_TRUE(mirror->allowMsaa);
    Lua("native.XCamera.allowMSAA = true");
    Step();
    EXPECT_FALSE(game->allowMsaa); // it no longer asks for them
}
} // namespace
