#include "client/core/SportLibrary.h"
#include "client/scene/camera/MMOCamera.h"
#include "client/scene/camera/MMOCameraRotate.h"
#include "client/scene/camera/MultipleFingerScaleTouch.h"
#include "client/scene/camera/RotateFollow.h"
#include "client/scene/camera/ShakeCamera.h"
#include "client/scene/camera/WorldProjection.h"
#include "engine/device/Input.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/GraphicRaycaster.h"
#include "engine/ui/Image.h"
#include "engine/ui/StandaloneInputModule.h"
#include "tests/engine/rendering/RenderFixture.h"

using testing::ElementsAre;
using testing::FloatNear;

namespace
{
class CameraAidsTest : public RenderTest
{
protected:
    /// Below a parent that looks along x.
    ShakeCamera& AddShake()
    {
        Transform* parent = SceneObject::Make("rig")->transform();
        parent->setEulerAngles({0, 90, 0});
        auto* shake = SceneObject::Make("camera", parent)->AddComponent<ShakeCamera>();
        shake->transform()->setLocalPosition({0, 0, -8});
        LuaState::Set("shake", Ref<ShakeCamera>(shake));
        return *shake;
    }
};
} // namespace

TEST_F(CameraAidsTest, ShakesAlongADirectionAndComesToRest)
{
    struct
    {
        int kind;
        Vector3 direction;
    } cases[] = {{1, {1, 0, 0}}, {2, {0, 1, 0}}, {3, {0, 0, 1}}};
    for (auto& [kind, direction] : cases)
    {
        ShakeCamera& shake = AddShake();
        Lua("ends = 0 shake:ShakeScreen(" + std::to_string(kind) +
            ", 2, 1, 5, 1, 0, false, function() ends = ends + 1 end, false)");
        Lua("shake:ShakeScreen(1, 9, 9, 9, 9, 9, false, nil, true)"); // not now
        auto offset = [&] { return shake.transform()->localPosition() - Vector3(0, 0, -8); };
        Step(0.25);
        EXPECT_TRUE(NearlyEqual(offset(), c_zero));
        Step(0.25);
        EXPECT_NEAR(glm::distance(offset(), direction * 4.0f), 0, 1e-3f) << kind;
        Step(0.25);
        Step(0.25);
        EXPECT_NEAR(glm::distance(offset(), direction * -2.0f), 0, 1e-3f) << kind;
        Step(0.25);
        EXPECT_TRUE(NearlyEqual(offset(), c_zero));
        EXPECT_EQ(Lua("return ends .. tostring(shake.mIsShake)"), "1false");
        DestroyNow(shake.sceneObject());
    }
}

TEST_F(CameraAidsTest, AShakeThatIsStoppedStaysWhereItIs)
{
    SportLibrary::sl = New<SportLibrary>();
    const Curve line = Curve::Linear(0, 0, 1, 4);
    const int id = SportLibrary::sl->AddCurve(line, line, line)->curveId;
    ShakeCamera& shake = AddShake();
    int ends = 0;
    shake.ShakeScreenByCurve(id, 1, [&] { ++ends; });
    Step(0.5);
    Step(0.25);
    EXPECT_TRUE(NearlyEqual(shake.transform()->localPosition(), {2, 2, -6}));
    shake.setEnabled(false);
    shake.setEnabled(true);
    Step(0.5);
    EXPECT_TRUE(NearlyEqual(shake.transform()->localPosition(), {2, 2, -6}));
    EXPECT_EQ(ends, 0);

    shake.ShakeScreenByCurve(id, 100, [&] { ++ends; });
    shake.ShakeScreenByCurve(id, 0, {}); // over at once
    Step(0.25);
    EXPECT_EQ(shake.transform()->localPosition(), c_zero);
    EXPECT_EQ(ends, 1);
    SportLibrary::sl = nullptr;
}

TEST_F(CameraAidsTest, ZoomsByWheelAndTwoFingers)
{
    SceneObject* events = SceneObject::Make("events");
    events->AddComponent<EventSystem>();
    events->AddComponent<StandaloneInputModule>();
    SceneObject* canvas = SceneObject::Make("canvas");
    canvas->AddComponent<Canvas>();
    canvas->AddComponent<GraphicRaycaster>();
    auto* button = SceneObject::Make("button", canvas->transform())->AddComponent<Image>();
    button->rectTransform()->setSizeDelta({100, 100}); // in the middle of the screen

    std::vector<float> pinches;
    auto* pinch = SceneObject::Make("pinch")->AddComponent<MultipleFingerScaleTouch>();
    pinch->onPinch = [&](float amount) { pinches.push_back(amount); };
    Input::PostMouseScroll({0, -3});
    Step();
    EXPECT_THAT(std::exchange(pinches, {}), ElementsAre(-1));
    Input::PostMousePosition({640, 360}); // over the button, which may be a list
    Input::PostMouseScroll({0, -3});
    Step();
    EXPECT_THAT(pinches, ElementsAre());

    auto touch = [&](int finger, TouchPhase phase, float x) { Input::PostTouch(finger, phase, {x, 360}); };
    touch(0, TouchPhase::Began, 100);
    Step();
    touch(1, TouchPhase::Began, 200);
    Step();
    touch(1, TouchPhase::Moved, 300);
    Step();
    EXPECT_THAT(std::exchange(pinches, {}), ElementsAre(FloatNear(1, 1e-4f)));
    touch(1, TouchPhase::Moved, 640); // across the button, which it did not go down on
    Step();
    touch(1, TouchPhase::Moved, 400);
    Step();
    EXPECT_THAT(std::exchange(pinches, {}), ElementsAre(FloatNear(3.4f, 1e-4f), FloatNear(-2.4f, 1e-4f)));
    touch(2, TouchPhase::Began, 1200);
    Step();
    touch(1, TouchPhase::Ended, 400);
    Step();
    Step();
    EXPECT_THAT(pinches, ElementsAre()); // the third finger was no spreading of the second
    touch(2, TouchPhase::Ended, 1200);
    touch(0, TouchPhase::Ended, 100);
    Step();

    // A thumb on the button is none of its business, wherever it goes, nor is its end.
    pinches.clear();
    touch(0, TouchPhase::Began, 640);
    touch(1, TouchPhase::Began, 200);
    Step();
    touch(0, TouchPhase::Moved, 900);
    touch(1, TouchPhase::Moved, 300);
    Step();
    touch(0, TouchPhase::Ended, 900);
    Step();
    Step();
    touch(0, TouchPhase::Began, 640);
    touch(2, TouchPhase::Began, 400);
    Step();
    EXPECT_THAT(pinches, ElementsAre());
    touch(2, TouchPhase::Moved, 500);
    touch(2, TouchPhase::Ended, 500);
    Step();
    EXPECT_THAT(pinches, ElementsAre(FloatNear(1, 1e-4f))) << "the way in its last frame counts";
}

TEST_F(CameraAidsTest, OrbitsBetweenTheLimits)
{
    MMOCamera* rig = MMOCamera::CreateCamera();
    auto* orbit = rig->AddComponent<MMOCameraRotate>();
    orbit->m_XSpeed = 10;
    rig->SetControllValues(0, 20, 5);
    Step();
    EXPECT_NEAR(rig->m_RotateAngles.x, 20 + 10 * orbit->m_YCurve.Evaluate(0.02f), 1e-4f);
    float least = 90, most = -90;
    for (int i = 0; i < 3000; ++i)
    {
        Step(0.1);
        least = std::min(least, rig->m_RotateAngles.x);
        most = std::max(most, rig->m_RotateAngles.x);
    }
    EXPECT_NEAR(least, 5, 3);
    EXPECT_NEAR(most, 43, 3);
}

TEST_F(CameraAidsTest, HoldsAnAngleWithAnOffset)
{
    SceneObject* object = SceneObject::Make("follower");
    LuaState::Set("follow", Ref<RotateFollow>(object->AddComponent<RotateFollow>()));
    Lua("follow:SetControllValues(100, 400)");
    Step();
    EXPECT_NEAR(glm::distance(object->transform()->localEulerAngles(), {73, 40, 0}), 0, 1e-3f);
}

TEST_F(CameraAidsTest, AWindowShowsAnotherPlaceWhenThereIsSomethingNew)
{
    Camera* player = AddCamera("player", 0, {0, 0, -5});
    player->sceneObject()->tag = "MainCamera";
    player->transform()->setEulerAngles({10, 0, 0});
    MeshRenderer* surface = AddCube("window");
    auto* window = surface->AddComponent<WorldProjection>();
    window->targetRenderer = surface;
    window->eyepos = {100, 0, 0};
    auto drawn = [&]
    {
        Step();
        return std::any_of(Record().begin(), Record().end(),
                           [&](const RecordedStep& step) {
                               return step.kind == RecordedStep::CameraBegin &&
                                      step.camera == window->renderCamera();
                           });
    };
    EXPECT_TRUE(drawn());
    EXPECT_FALSE(drawn()) << "nothing new";
    Texture* picture = surface->material()->mainTexture();
    ASSERT_NE(picture, nullptr);
    EXPECT_EQ(picture->width(), 256);
    EXPECT_EQ(window->renderCamera()->transform()->position(), Vector3(100, 0, 0));

    player->transform()->setEulerAngles({10, 2, 0});
    EXPECT_TRUE(drawn());
    EXPECT_FALSE(drawn());
    window->textureSize = 64;
    EXPECT_TRUE(drawn());
    EXPECT_EQ(surface->material()->mainTexture()->width(), 64);
    window->renderDistance = 10;
    EXPECT_TRUE(drawn());
    EXPECT_TRUE(drawn()) << "near by";
    player->transform()->setEulerAngles({0, 180, 0});
    EXPECT_FALSE(drawn()) << "behind the player";
    window->setEnabled(false);
    EXPECT_EQ(surface->material()->mainTexture(), nullptr);
}
