/*
 * Checks the two components that tie an element to a target in the scene. The first test walks one
 * label through missing cameras, an offset, moves of camera and target, a new parent and a target
 * out of sight; the second hands one component two targets in turn. Each step builds on the state
 * left by the one before, so their order matters.
 */
#include "client/gui/screen/UIParentConstraint.h"
#include "client/gui/screen/UIParentConstraint3D.h"
#include "tests/engine/ui/UIFixture.h"

namespace
{
class AnchorTest : public UITest
{
protected:
    static Camera& AddCamera(const char* name) { return *SceneObject::Make(name)->AddComponent<Camera>(); }
};
} // namespace

TEST_F(AnchorTest, AnElementStaysWhereItsTargetIsSeen)
{
    Camera& scene = AddCamera("scene");
    scene.transform()->setPosition({0, 0, -10});
    Camera& screen = AddCamera("screen");
    screen.orthographic = true;
    canvas->setRenderMode(RenderMode::ScreenCamera);
    canvas->setWorldCamera(&screen);

    auto& element = Add<RectTransform>("label");
    auto& anchor = *element.AddComponent<UIParentConstraint>();
    anchor.target = SceneObject::Make("monster")->transform();
    Step();
    EXPECT_EQ(element.anchoredPosition(), Vector2(0)) << "no camera sees the target";
    // With a scene camera but no interface camera the label is parked 1000 units up, as it is for
    // a target behind the camera.
    anchor.SceneCamera = &scene;
    Step();
    EXPECT_EQ(element.anchoredPosition(), Vector2(0, 1000));
    anchor.UICamera = &screen;
    anchor.offsetRef = {0, 30, 0};
    // Turned on purpose: the constraint has to reset the rotation as well as the position.
    element.setLocalEulerAngles({0, 0, 45});
    Step();
    EXPECT_NEAR(element.anchoredPosition().x, 0, 0.01f);
    EXPECT_NEAR(element.anchoredPosition().y, 30, 0.01f);
    EXPECT_EQ(element.localRotation(), c_identity);
    // Half the height of the picture is 10 * tan(30 degrees) there.
    anchor.target->setPosition({1, 0, 0});
    Step();
    // 360 is half the height of the canvas, so one unit of the scene becomes about 360 / 5.77 =
    // 62.4 units here.
    const float right = 360 / (10 * std::tan(glm::radians(30.0f)));
    EXPECT_NEAR(element.anchoredPosition().x, right, 0.1f);
    scene.transform()->setPosition({1, 0, -10});
    Step(0.001);
    EXPECT_NEAR(element.anchoredPosition().x, 0, 0.1f) << "it follows the camera in each frame";
    scene.transform()->setPosition({0, 0, -10});
    auto& page = Add<RectTransform>("page", {100, 100}, {200, 0});
    element.SetParent(&page, false);
    Step();
    EXPECT_NEAR(element.anchoredPosition().x, right - 200, 0.1f);
    anchor.target->setPosition({1, 0, -20});
    Step();
    EXPECT_EQ(element.anchoredPosition(), Vector2(0, 1000)) << "behind the camera";
}

TEST_F(AnchorTest, AnElementOfTheWorldFollowsOneTargetOnly)
{
    auto& tie = *SceneObject::Make("label")->AddComponent<UIParentConstraint3D>();
    EXPECT_EQ(tie.TryConstraint(canvas->transform(), nullptr), nullptr);
    for (float x : {3.0f, 7.0f})
    {
        Transform* target = SceneObject::Make("monster")->transform();
        target->setPosition({x, 0, 0});
        ParentConstraint* constraint = tie.TryConstraint(canvas->transform(), target);
        ASSERT_TRUE(constraint);
        // The second target has to replace the first. As a further source it would raise the count
        // to 2 and pull the label between 3 and 7.
        EXPECT_EQ(constraint->sourceCount(), 1);
        Step();
        EXPECT_TRUE(NearlyEqual(tie.transform()->position(), target->position()));
    }
    EXPECT_EQ(tie.transform()->parent(), canvas->transform());
}
