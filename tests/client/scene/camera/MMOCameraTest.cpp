#include "client/scene/camera/MMOCamera.h"

#include "client/core/SportLibrary.h"
#include "client/core/VirtualInputManager.h"
#include "client/scene/camera/ShakeCamera.h"
#include "client/scene/world/LocalPlayer.h"
#include "engine/device/Input.h"
#include "engine/objects/Layers.h"
#include "engine/physics/RigidBody.h"
#include "engine/rendering/renderers/MeshRenderer.h"
#include "tests/engine/physics/PhysicsFixture.h"
#include "tests/support/Bundles.h"

namespace
{
class Player : public Counted, public LocalPlayer
{
public:
    explicit Player(Transform& place) : place(&place) {}

    int cguid() const override { return 1; }
    Transform* transform() const override { return place; }
    Vector3 position() const override { return place->position(); }
    bool skinInitialized() const override { return true; }
    void ShowAvatar(bool visible) override { isVisible = visible; }

    Ref<Transform> place;
    bool isVisible = true;
};

/// A rig at the origin that looks along z, with its camera behind it.
class MMOCameraTest : public PhysicsTest
{
protected:
    void SetUp() override
    {
        PhysicsTest::SetUp();
        rig = MMOCamera::CreateCamera();
        rig->m_Target = target = SceneObject::Make("target")->transform();
        rig->SetControllValuesImmediately(0, 0, 8);
        LuaState::Set("rig", Ref<MMOCamera>(rig));
    }
    /// As if it had always stood there.
    void Settle()
    {
        Steps(200);
        ASSERT_NEAR(rig->currentDist(), rig->m_RotateAngles.z, 1e-3f);
    }
    float yaw() const { return rig->getMMOCameraRotate().y; }
    float pitch() const { return rig->getMMOCameraRotate().x; }

    MMOCamera* rig = nullptr;
    Ref<Transform> target;
};
} // namespace

TEST_F(MMOCameraTest, ControlsStayInTheirRanges)
{
    EXPECT_EQ(rig->mcamera()->tag(), "MainCamera");
    rig->SetControllValues(30, 80, 12);
    EXPECT_EQ(rig->m_RotateAngles, Vector3(73, 30, 10));
    EXPECT_NEAR(yaw(), 0, 1e-3f); // it has not turned yet
    rig->SetControllValuesImmediately(30, 80, 12);
    EXPECT_EQ(rig->m_RotateAngles, Vector3(30, 80, 10));
    EXPECT_NEAR(pitch(), 30, 1e-3f);
    EXPECT_NEAR(yaw(), 80, 1e-3f);
    EXPECT_EQ(rig->mcamera()->transform()->localPosition(), Vector3(0, 0, -10));

    struct
    {
        float least, most, pitch, add, wanted;
    } cases[] = {{-5, 73, 70, 20, 73}, {-5, 73, -5, -20, -5}, {0, 360, 350, 20, 10}, {-5, 73, 10, NAN, -5}};
    for (auto& [least, most, pitch, add, wanted] : cases)
    {
        rig->m_ZoomRotateXMin = least;
        rig->m_ZoomRotateXMax = most;
        rig->m_RotateAngles.x = pitch;
        rig->SimpleControll(0, add, 0);
        EXPECT_EQ(rig->m_RotateAngles.x, wanted);
    }
    rig->m_RotateAngles = {10, 20, 5};
    Lua("rig.ControlType = native.MMOCamera.Control.Horizontal rig:SimpleControll(native.Vector3(5, 5, 1))");
    EXPECT_EQ(rig->m_RotateAngles, Vector3(10, 25, 5));
    Lua("local C = native.MMOCamera.Control rig.ControlType = C.Horizontal | C.Zoom "
        "rig:SimpleControll(5, 5, 1)");
    EXPECT_EQ(rig->m_RotateAngles, Vector3(10, 30, 10)) << "from where the player had it";
}

TEST_F(MMOCameraTest, ATemplateBringsItsOwnSettings)
{
    auto* own =
        ObjectFromJson(R"({"components": [{"type": "MMOCamera", "fields": {"m_Target": {"ref": "Pivot"},
        "m_RotateAngles": [20, 30, 6], "m_TurnSmoothing": 0, "m_IgnoreTag": "Ghost",
        "m_CheckCollideScale": [1, 2, 3]}}],
        "children": [{"name": "Pivot", "children": [{"name": "Camera", "components": [{"type": "Camera"}]}]}]})")
            ->GetComponent<MMOCamera>();
    EXPECT_EQ(own->currentDist(), 6);
    Step();
    EXPECT_TRUE(NearlyEqual(own->mcamera()->transform()->localPosition(), {0, 0, -6}));
    EXPECT_NEAR(own->getMMOCameraRotate().y, 30, 1e-3f);
    SceneObject* copy = Instantiate(own->sceneObject());
    EXPECT_EQ(copy->GetComponent<MMOCamera>()->m_Target, copy->transform()->Find("Pivot"));
}

TEST_F(MMOCameraTest, FollowsAndJumpsToWhatIsFarAway)
{
    Lua("rig.TargetFollowSmooth = 3");
    Step();
    struct
    {
        const char* setting;
        float distance, wanted;
    } cases[] = {{"", 60, 60},
                 {"", 40, 40 * 0.06f},
                 {"rig.IsIgnoreDistance = true", 60, 60 * 0.06f},
                 {"rig.IsIgnoreDistance = false rig.joystickMoveMotion = true", 60, 60 * 0.06f}};
    for (auto& [setting, distance, wanted] : cases)
    {
        Lua(setting);
        rig->transform()->setPosition(c_zero);
        target->setPosition({distance, 0, 0});
        Step();
        EXPECT_NEAR(rig->transform()->position().x, wanted, 1e-3f) << setting;
    }

    // On a curve of its own it gets there in time, wherever the target goes.
    Lua("rig.TargetFollowSmooth = 0 rig.FollowSmooth = 0");
    rig->transform()->setPosition(c_zero);
    rig->SetTweenFollow(0.2f, Curve::Linear(0, 0, 1, 1));
    target->setPosition({10, 0, 0});
    Steps(5);
    EXPECT_NEAR(rig->transform()->position().x, 5, 1e-3f);
    target->setPosition({20, 0, 0});
    Steps(6);
    EXPECT_NEAR(rig->transform()->position().x, 20, 1e-3f);
    Lua("rig:SetTweenFollow(0.2, nil)"); // the last curve holds
    target->setPosition({40, 0, 0});
    Steps(5);
    EXPECT_NEAR(rig->transform()->position().x, 30, 1e-3f);

    // Sent elsewhere halfway, it has all the time again. A script that sends it in each frame sees it arrive.
    rig->SetTweenFollow(0.2f);
    target->setPosition({50, 0, 0});
    Step();
    EXPECT_NEAR(rig->transform()->position().x, 32, 1e-3f);
    for (int i = 0; i < 10; ++i)
    {
        rig->SetTweenFollow(0.2f);
        Step();
    }
    EXPECT_NEAR(rig->transform()->position().x, 50, 1e-3f);
}

TEST_F(MMOCameraTest, ThePivotGoesWhereItWasSentLast)
{
    rig->SetPivot(0, 5, 0, true, 1);
    Steps(3);
    rig->SetPivot(0, 2, 0, false, 0);
    Steps(10);
    EXPECT_EQ(rig->Pivot()->localPosition(), Vector3(0, 2, 0));
    rig->SetPivot(0, 5, 0, true, INFINITY);
    Steps(3);
    EXPECT_EQ(rig->Pivot()->localPosition(), Vector3(0, 2, 0));
}

TEST_F(MMOCameraTest, WallsHoldTheCameraIn)
{
    struct
    {
        const char* what;
        Vector3 place, size;
        std::function<void(BoxCollider&)> change;
        float wanted;
    } cases[] = {
        {"x_cameraHitSign", {0, 1.45f, -4}, {6, 6, 0.2f}, {}, 3.9f},
        {"HitSign", {0, 1.45f, -4}, {6, 6, 0.2f}, {}, 3.9f},
        {"thin wall", {0, 1.45f, -4}, {6, 6, 0.2f}, {}, 8},
        {"house", {0, 1.45f, -7}, {6, 6, 4}, {}, 5},
        {"ghost_cameraHitSign", {0, 1.45f, -4}, {6, 6, 0.2f}, [](auto& box) { box.setTrigger(true); }, 8},
        {"cart_cameraHitSign",
         {0, 1.45f, -4},
         {6, 6, 0.2f},
         [](auto& box) { box.template AddComponent<RigidBody>(); },
         8},
        {"friend_cameraHitSign",
         {0, 1.45f, -4},
         {6, 6, 0.2f},
         [](auto& box) { box.sceneObject()->tag = "Player"; },
         8},
    };
    for (auto& [what, place, size, change, wanted] : cases)
    {
        BoxCollider* box = Box(place, size, what);
        if (change)
            change(*box);
        Steps(200);
        EXPECT_NEAR(rig->currentDist(), wanted, 1e-2f) << what;
        DestroyNow(box->sceneObject());
        Settle();
    }
}

TEST_F(MMOCameraTest, FewFramesDoNotMakeItJerk)
{
    Transform* wall = Box({0, 1.45f, -7}, {6, 6, 0.2f}, "x_cameraHitSign")->transform();
    float distance = 0;
    for (int frame = 0; frame < 60; ++frame)
    {
        wall->setPosition(wall->position() + Vector3(0, 0, 0.05f));
        Step(1.0 / 30);
        const float last = std::exchange(distance, rig->currentDist());
        EXPECT_NEAR(frame > 30 ? last - distance : 0.05, 0.05, 0.01) << frame; // it has to get there first
    }
}

TEST_F(MMOCameraTest, NeverSeesTheGroundFromBelow)
{
    BoxCollider* hill =
        Box({0, -10, -55}, {200, 20, 100}, "hill"); // begins behind the target, as high as it stands
    hill->sceneObject()->setLayer(Layers::Find("Floor"));
    rig->SetControllValuesImmediately(10, 0, 8);
    target->setPosition({0, 3, 0});
    Steps(100);
    ASSERT_NEAR(rig->currentDist(), 8, 1e-2f);
    hill->sceneObject()->transform()->setPosition({0, -6, -55}); // rises before it: 4 high
    for (int frame = 0; frame < 30; ++frame)
    {
        target->setPosition({0, std::max(3 - 0.3f * float(frame), 0.0f), 0});
        Step();
        const Vector3 eye = rig->mcamera()->transform()->position();
        EXPECT_TRUE(eye.y > 4 || eye.z > -5) << "after " << frame << " frames at " << eye.y << ", " << eye.z;
    }
}

TEST_F(MMOCameraTest, NoFloorOrCeilingComesBetweenItAndItsTarget)
{
    const auto floor = [](Vector3 place, Vector3 size)
    { Box(place, size)->sceneObject()->setLayer(Layers::Find("Floor")); };
    floor({0, -5, 0}, {200, 10, 200});
    floor({0, 3.75f, 0}, {20, 0.5f, 6}); // a bridge
    floor({0, 6, 30}, {20, 6, 20});      // a tunnel
    for (const float height : {0.2f, 0.5f, 1.45f})
        for (const float pitch : {-5.0f, 20.0f, 50.0f})
            for (const int rate : {2, 10, 30})
            {
                const float step = 1 / static_cast<float>(rate);
                rig->SetPivot(0, height, 0, false, 0);
                rig->SetControllValuesImmediately(pitch, 0, 9);
                float hidden = 0; // for so many seconds, while it rises over the end of a bridge
                for (float z = -2; z < 50; z += 6 * step)
                {
                    target->setPosition({0, 0, z});
                    if (z > 30)
                        rig->SimpleControll(200 * step, 0, 0);
                    Step(step);
                    const Vector3 pivot = rig->Pivot()->position(),
                                  eye = rig->mcamera()->transform()->position();
                    RaycastHit hit;
                    const bool isHidden =
                        Physics::Raycast(pivot, eye - pivot, hit, glm::distance(pivot, eye));
                    hidden = isHidden ? hidden + step : 0;
                    ASSERT_LT(hidden, 0.3f)
                        << height << " high, pitch " << pitch << ", " << rate << " frames a second, at " << z;
                    ASSERT_GT(eye.y, 0) << height << " high, pitch " << pitch << ", at " << z;
                }
            }
}

TEST_F(MMOCameraTest, ABoulderThatComesBetweenDoesNotMakeItLeap)
{
    Box({0, -5, 0}, {200, 10, 200})->sceneObject()->setLayer(Layers::Find("Floor"));
    Box({0, 1.25f, -3}, {4, 2.5f, 3}, "boulder")->sceneObject()->setLayer(Layers::Find("Floor"));
    rig->SetPivot(0, 1.5f, 0, false, 0);
    rig->SetControllValuesImmediately(14, 0, 16);
    target->setPosition({-6, 0, 0});
    Steps(100);
    float last = rig->currentDist();
    for (float x = -6; x < 6; x += 5.0f / 30)
    {
        target->setPosition({x, 0, 0});
        Step(1.0f / 30);
        ASSERT_GT(rig->currentDist(), last - 1) << "at " << x;
        last = rig->currentDist();
    }
}

TEST_F(MMOCameraTest, AHillDoesNotTiltItForGoodWhenItRestsMeanwhile)
{
    Box({0, 0, -10}, {200, 9, 6}, "hill")->sceneObject()->setLayer(Layers::Find("Floor"));
    rig->SetControllValuesImmediately(14, 0, 8);
    Steps(100);
    const Transform& eye = *rig->mcamera()->transform();
    ASSERT_GT(eye.eulerAngles().x, 20);
    rig->MoveCamera = false;
    target->setPosition({0, 0, 40});
    Steps(500);
    rig->MoveCamera = true;
    Steps(500);
    EXPECT_NEAR(eye.eulerAngles().x, 14, 0.1f);
}

TEST_F(MMOCameraTest, RidersOnASlopeAreSeenSteadily)
{
    // Down a steep and uneven hill, which rises behind the rider.
    const auto height = [](float x, float z)
    { return -0.7f * z + 0.7f * std::sin(z * 1.1f) * std::cos(x * 0.3f) + 0.4f * std::sin(z * 2.3f + x); };
    std::vector<Vector3> hill;
    for (int x = -10; x < 10; ++x)
        for (int z = -20; z < 90; ++z)
        {
            const auto corner = [&](int right, int ahead) -> Vector3
            {
                const auto cx = static_cast<float>(x + right), cz = static_cast<float>(z + ahead);
                return {cx, height(cx, cz), cz};
            };
            for (const Vector3& place : Quad(corner(0, 0), corner(0, 1), corner(1, 1), corner(1, 0)))
                hill.push_back(place);
        }
    Surface(hill, "hill")->sceneObject()->setLayer(Layers::Find("Floor"));
    for (const int rate : {5, 8, 15, 30, 60})
    {
        const float step = 1.0f / static_cast<float>(rate);
        target->setPosition({0, height(0, 0), 0});
        rig->SetControllValuesImmediately(14, 0, 9);
        rig->SetFollowSmooth(12, 0, false);
        for (int i = 0; i < rate; ++i)
            Step(step);
        Vector3 last = rig->mcamera()->transform()->position() - rig->Pivot()->position();
        for (float time = 0; time < 6; time += step)
        {
            const float z = target->position().z + 10 * step;
            target->setPosition({0, height(0, z), z});
            Step(step);
            const Vector3 eye = rig->mcamera()->transform()->position();
            const Vector3 way = eye - rig->Pivot()->position();
            RaycastHit ground;
            EXPECT_FALSE(Physics::Raycast(eye + c_up * 20.0f, -c_up, ground, 20))
                << rate << " frames a second, after " << time;
            EXPECT_GT(glm::length(way), 8) << rate << " frames a second, after " << time;
            EXPECT_LT(glm::distance(way, last), 15 * step) << rate << " frames a second, after " << time;
            last = way;
        }
    }
}

TEST_F(MMOCameraTest, ACliffBehindItsTargetLeavesItInPeace)
{
    Box({0, -0.5f, 0}, {200, 1, 200})->sceneObject()->setLayer(Layers::Find("Floor"));
    for (const float height : {1.0f, 3.0f, 5.0f, 8.0f, 30.0f})
        for (const float away : {1.0f, 3.0f, 7.0f})
            for (const int rate : {5, 30})
            {
                BoxCollider* cliff = Box({0, height / 2, -away - 10}, {200, height, 20}, "cliff");
                cliff->sceneObject()->setLayer(Layers::Find("Floor"));
                rig->SetControllValuesImmediately(10, 0, 9);
                for (int i = 0; i < 5 * rate; ++i)
                    Step(1.0 / rate);
                const Vector3 place = rig->mcamera()->transform()->position(),
                              pivot = rig->Pivot()->position();
                RaycastHit hit;
                EXPECT_FALSE(Physics::Raycast(pivot, place - pivot, hit, rig->currentDist() - 0.1f))
                    << height << " high, " << away << " away";
                for (int i = 0; i < 3 * rate; ++i)
                {
                    Step(1.0 / rate);
                    ASSERT_LT(glm::distance(place, rig->mcamera()->transform()->position()), 0.02)
                        << height << " high, " << away << " away";
                }
                DestroyNow(cliff->sceneObject());
            }
}

TEST_F(MMOCameraTest, WhoLandsOnAHillsideIsSeenSteadilyAndFromBehind)
{
    constexpr double c_step = 1.0 / 30;
    for (const float slope : {30.0f, 45.0f, 55.0f, 65.0f})
    {
        const float rise = std::tan(glm::radians(slope)) * 50;
        const auto hill = Quad({-50, rise, -50}, {-50, 0, 0}, {50, 0, 0}, {50, rise, -50});
        const Ref<SceneObject> ground = Surface({hill.begin(), hill.end()}, "hill")->sceneObject();
        ground->setLayer(Layers::Find("Floor"));
        target->setPosition({0, 30, -1});
        rig->SetControllValuesImmediately(14, 0, 9);
        Steps(30, c_step);
        const float floor = rise / 50;
        for (float height = 10, speed = 0; height > 0; speed += 18 * float(c_step))
        {
            height = std::max(height - speed * float(c_step), 0.0f);
            target->setPosition({0, floor + height, -1});
            Step(c_step);
        }
        Steps(90, c_step);
        const Transform& eye = *rig->mcamera()->transform();
        EXPECT_GT(rig->currentDist(), 1.5f) << slope;
        EXPECT_LT(eye.eulerAngles().x, std::max(slope, 35.0f)) << slope;
        for (int i = 0; i < 30; ++i)
        {
            const Vector3 last = eye.position();
            Step(c_step);
            ASSERT_LT(glm::distance(last, eye.position()), 0.02f) << slope;
        }
        const float held = rig->currentDist();
        rig->SimpleControllZ(-0.5f);
        EXPECT_NEAR(rig->m_RotateAngles.z, held - 0.5f, 0.1f) << "a pinch is seen at once, " << slope;
        DestroyNow(ground);
    }
}

TEST_F(MMOCameraTest, TurnsPastACliffWithoutALeap)
{
    constexpr double c_step = 1.0 / 30;
    Box({0, -0.5f, 0}, {200, 1, 200})->sceneObject()->setLayer(Layers::Find("Floor"));
    Box({0, 1.75f, -4.2f}, {6, 3.5f, 6}, "cliff")->sceneObject()->setLayer(Layers::Find("Floor"));
    const auto height = [this] // degrees above its target
    {
        const Vector3 way = rig->mcamera()->transform()->position() - rig->Pivot()->position();
        EXPECT_LT(glm::dot(way, rig->Pivot()->forward()), 0) << "before its target, at " << yaw();
        return glm::degrees(std::asin(Normalized(way).y));
    };
    for (const float zoom : {4.0f, 9.0f})
    {
        rig->SetControllValuesImmediately(14, 180, zoom);
        Steps(100, c_step);
        for (float last = height(); yaw() >= 180 || yaw() < 170; last = height())
        {
            rig->SimpleControll(1.5f, 0, 0);
            Step(c_step);
            EXPECT_LT(height() - last, 4.5f) << "zoom " << zoom << ", at " << yaw();
        }
    }
}

TEST_F(MMOCameraTest, ACutBeginsAsHighAsItWillStay)
{
    Box({0, 0, -10}, {200, 9, 6}, "hill")->sceneObject()->setLayer(Layers::Find("Floor"));
    target->setPosition({0, 0, 50});
    Steps(100);
    target->setPosition({0, 0, 0});
    rig->SetControllValuesImmediately(14, 0, 8);
    Lua("rig.WallCollisionEnable = false rig:UpdateFunc(0, 0) rig.WallCollisionEnable = true"); // gets there
    Step();
    const float first = rig->mcamera()->transform()->eulerAngles().x;
    EXPECT_GT(first, 20);
    Steps(100);
    EXPECT_NEAR(rig->mcamera()->transform()->eulerAngles().x, first, 2);
    rig->SetControllValues(0, 73, 8);
    for (int i = 0; i < 100; ++i)
    {
        Step();
        EXPECT_GT(rig->mcamera()->transform()->up().y, 0.25f) << "never past straight down";
    }
}

TEST_F(MMOCameraTest, RisesByAndByAlsoWhenItIsSetInEachFrame)
{
    Box({0, 0, -10}, {200, 9, 6}, "hill")->sceneObject()->setLayer(Layers::Find("Floor"));
    float last = 14;
    for (int i = 0; i < 100; ++i)
    {
        target->setPosition({0, 0, i < 20 ? 20.0f : 0.0f});
        rig->SetControllValuesImmediately(14, 0, 9);
        Step();
        const float pitch = rig->mcamera()->transform()->eulerAngles().x;
        EXPECT_LT(pitch - last, 2) << i;
        last = pitch;
    }
    EXPECT_GT(last, 20);
}

TEST_F(MMOCameraTest, AWallHoldsAlsoACameraThatIsSetInEachFrame)
{
    Box({0, 1.45f, -4}, {6, 6, 0.2f}, "x_cameraHitSign");
    Steps(100);
    for (int i = 0; i < 20; ++i)
    {
        rig->SetControllValues(0, 0, 8);
        Step();
        EXPECT_LT(rig->currentDist(), 4) << i;
    }
}

TEST_F(MMOCameraTest, LeavesAWallByAndBy)
{
    BoxCollider* wall = Box({0, 1.45f, -2}, {6, 6, 0.2f}, "x_cameraHitSign");
    Box({0, 1.45f, -5}, {6, 6, 0.2f})->setTrigger(true); // lets all pass
    rig->m_ZoomRangeMin = 6;
    Steps(100);
    ASSERT_LT(rig->currentDist(), 2);
    DestroyNow(wall->sceneObject());
    for (float last = rig->currentDist(); last < 7.9f; last = rig->currentDist())
    {
        Step();
        ASSERT_LT(rig->currentDist() - last, 1);
    }
}

TEST_F(MMOCameraTest, ZoomGoesOnFromTheWall)
{
    Box({0, 1.45f, -3.1f}, {6, 6, 0.2f}, "x_cameraHitSign");
    Steps(100);
    ASSERT_NEAR(rig->currentDist(), 3, 1e-2f);
    while (Clock::frameCount() % 5 != 0)
        Step();
    rig->SimpleControll(0, 0, 1);
    EXPECT_NEAR(rig->m_RotateAngles.z, 4, 1e-2f);
}

TEST_F(MMOCameraTest, ZoomingOutFrameByFrameAddsUp)
{
    const float before = rig->m_RotateAngles.z;
    for (int i = 0; i < 20; ++i)
    {
        rig->SimpleControllZ(-0.1f);
        Step();
    }
    EXPECT_NEAR(rig->m_RotateAngles.z, before - 2, 1e-3f);
    for (int i = 0; i < 20; ++i)
    {
        rig->SimpleControllZ(0.1f);
        Step();
    }
    EXPECT_NEAR(rig->m_RotateAngles.z, before, 1e-3f);
}

TEST_F(MMOCameraTest, ComesNearerAsItLooksFromLower)
{
    Lua("rig.EnabledAngleZoom = true");
    for (auto [pitch, wanted] : {std::pair(30.f, 8.f), {25, 8}, {12.5f, 4}, {5, 1.6f}, {0, 1}})
    {
        rig->m_RotateAngles.x = pitch;
        Steps(200);
        EXPECT_NEAR(rig->currentDist(), wanted, 1e-2f) << pitch;
    }
}

TEST_F(MMOCameraTest, TurnsAtOnceOrByAndBy)
{
    Lua("rig.TurnSmoothing = 0 rig:SetControllValues(120, 40, 8)");
    Step();
    EXPECT_NEAR(yaw(), 120, 1e-2f);
    EXPECT_NEAR(pitch(), 40, 1e-2f);
    rig->SimpleControll(10, 0, 0); // must not wait for a share of nothing
    Step();
    EXPECT_NEAR(yaw(), 130, 1e-2f);

    Lua("rig.TurnSmoothing = 5 rig:SetControllValues(30, 40, 8)");
    Step();
    EXPECT_NEAR(yaw(), 120, 0.1f); // a tenth of the way
    Steps(200);
    EXPECT_NEAR(yaw(), 30, 0.2f);

    // Another share for one turn only, though it is changed on the way.
    Lua("rig:TweenTurnSmoothing(50, 1) rig:SimpleControll(90, 0, 0)");
    Steps(3);
    Lua("rig:TweenTurnSmoothing(100, 1)");
    StepUntil([&] { return std::abs(yaw() - 120) < 0.1f; });
    Step();
    EXPECT_EQ(rig->m_TurnSmoothing, 5);

    Lua("rig:SetControllValues(0, 40, 8) rig:TweenTurnSmoothing(0, 0.1)");
    Steps(10);
    EXPECT_NEAR(DeltaAngle(yaw(), 0), 0, 0.1f);
    EXPECT_EQ(rig->m_TurnSmoothing, 5) << "a turn that ends at once ends its smoothing, too";
    Lua("rig:SetControllValuesImmediately(40, 120, 8)");

    Lua("rig.IsUniformVelocity = true rig.TurnSmoothing = 1 rig:SetControllValues(30, 40, 8)");
    for (int i = 0; i < 4; ++i)
    {
        const float before = yaw();
        Steps(10);
        EXPECT_NEAR(before - yaw(), 18, 3) << i;
    }
    Steps(11);
    EXPECT_NEAR(yaw(), 30, 0.2f);
    EXPECT_FALSE(rig->IsUniformVelocity());
}

TEST_F(MMOCameraTest, SwingsBehindATargetThatWalks)
{
    struct
    {
        float from, to, speed, rest;
    } cases[] = {{0, 50, 0, 0}, {0, 70, 90, 51}, {350, 80, 120, 79}, {80, 350, -120, 351}, {120, 0, -120, 1}};
    for (auto& [from, to, speed, rest] : cases)
    {
        rig->m_TailFollow = false;
        rig->SetControllValuesImmediately(0, from, 8);
        target->setEulerAngles({0, to, 0});
        Step();
        rig->m_TailFollow = true;
        auto walk = [&](int frames)
        {
            for (int i = 0; i < frames; ++i)
            {
                target->Translate({0, 0, 0.1f});
                Step();
            }
        };
        walk(74);
        EXPECT_NEAR(DeltaAngle(from, yaw()), 0, 0.1f) << "too early, to " << to;
        walk(10);
        EXPECT_NEAR(DeltaAngle(from, yaw()), speed * 0.2f, std::abs(speed) * 0.02f + 0.1f) << "to " << to;
        walk(100);
        EXPECT_NEAR(DeltaAngle(rest, yaw()), 0, 2.5f) << "to " << to;
    }
}

TEST_F(MMOCameraTest, KeepsAnOpponentInView)
{
    rig->SetControllValuesImmediately(40, 0, 8);
    const Ref<Transform> opponent = SceneObject::Make("opponent")->transform();
    opponent->setPosition({15, 4, 0});
    rig->m_AttackTarget = opponent;
    Lua("rig.AutoLookAttackTarget = true rig.AutoOptimizeAttackTargetView = true");
    Steps(300);
    EXPECT_NEAR(yaw(), 90, 1);
    EXPECT_EQ(rig->currentDist(), 10); // 12 would be more than the player may have
    EXPECT_LT(pitch(), 39);
    EXPECT_EQ(rig->m_RotateAngles.x, 40); // what the player wants is kept
    const Vector3 seen = rig->mcamera()->WorldToViewportPoint({15, 5, 0});
    EXPECT_TRUE(seen.z > 0 && seen.y > 0 && seen.y < 1.01f) << seen.y;

    opponent->sceneObject()->SetActive(false);
    rig->SimpleControll(-90, 0, 0);
    Steps(300);
    EXPECT_NEAR(DeltaAngle(yaw(), 0), 0, 1);
    EXPECT_NEAR(pitch(), 40, 0.2f);
}

TEST_F(MMOCameraTest, ThePlayerIsNotSeenFromWithin)
{
    Ref<Player> player = New<Player>(*target);
    LocalPlayer::current = player.get();
    Settle();
    rig->m_ZoomRangeMin = 0;
    for (auto [distance, isVisible] : {std::pair(1.2f, true), {0.8f, false}, {1, false}, {1.5f, true}})
    {
        rig->SetControllValues(0, 0, distance);
        Steps(200);
        EXPECT_EQ(player->isVisible, isVisible) << distance;
    }
    rig->MoveCamera = false;
    rig->SetControllValues(0, 0, 0.5f);
    Steps(200);
    EXPECT_TRUE(player->isVisible) << "a script has left the camera where it was";
}

TEST_F(MMOCameraTest, APostBesideThePlayerDoesNotDragTheCameraIntoHim)
{
    Ref<Player> player = New<Player>(*target);
    LocalPlayer::current = player.get();
    Settle();
    Box({0.7f, 1.5f, -0.3f}, {0.3f, 4, 0.3f}, "post_cameraHitSign");
    Box({-0.6f, 1.5f, -10}, {0.2f, 4, 20}, "fence_cameraHitSign"); // along the whole view
    Steps(60);
    EXPECT_NEAR(rig->currentDist(), 8, 0.01f);
    EXPECT_TRUE(player->isVisible);
    Box({0, 1.5f, -5}, {4, 4, 0.2f}, "wall_cameraHitSign");
    Steps(60);
    EXPECT_NEAR(rig->currentDist(), 4.9f, 0.05f) << "walls behind them count";
}

TEST_F(MMOCameraTest, APlayerWhomTheCameraHasHiddenIsShownWhenItLooksElsewhere)
{
    Ref<Player> player = New<Player>(*target);
    LocalPlayer::current = player.get();
    struct
    {
        const char* what;
        std::function<void()> leave;
    } cases[] = {{"free look", [&] { Lua("rig:StartJoystickMove(nil)"); }},
                 {"nobody is followed", [&] { rig->m_Target = nullptr; }},
                 {"the rig rests", [&] { rig->setEnabled(false); }},
                 {"the scene's camera ends", [&] { DestroyNow(rig->sceneObject()); }}};
    for (auto& [what, leave] : cases)
    {
        rig->setEnabled(true);
        rig->m_Target = target;
        rig->m_ZoomRangeMin = 0;
        rig->SetControllValues(0, 0, 0.5f);
        Steps(100);
        ASSERT_FALSE(player->isVisible) << what;
        leave();
        Step();
        EXPECT_TRUE(player->isVisible) << what;
    }

    // The next camera may be as near from its first frame on, whichever way the two overlap.
    const auto nearRig = [&]
    {
        MMOCamera* next = MMOCamera::CreateCamera();
        next->m_Target = target;
        next->m_ZoomRangeMin = 0;
        next->SetControllValues(0, 0, 0.5f);
        Steps(100);
        return next;
    };
    MMOCamera *first = nearRig(), *second = nearRig();
    DestroyNow(first->sceneObject());
    Step();
    EXPECT_FALSE(player->isVisible);
    DestroyNow(second->sceneObject());
    EXPECT_TRUE(player->isVisible);
}

TEST_F(MMOCameraTest, FreeLookMovesOverGroundOfAnyHeight)
{
    for (const float height : {40.0f, 0.5f, 0.0f, -3.0f, -60.0f})
    {
        SceneObject* ground = Box({0, height - 0.5f, 0}, {100, 1, 100}, "ground")->sceneObject();
        ground->setLayer(Layers::Find("Floor"));
        target->setPosition({0, height, 0});
        Ref<Player> player = New<Player>(*target);
        LocalPlayer::current = player.get();
        Lua("rig:StartJoystickMove(nil)");
        VirtualInputManager::SetAxisPositive("Horizontal");
        Lua("rig:UpdateJoystickMove(0.1)");
        EXPECT_NEAR(rig->JoystickFollowTarget()->position().x, 3, 1e-3f) << height;
        VirtualInputManager::UnRegisterVirtualAxis("Horizontal");
        DestroyNow(ground);
        Step();
    }
}

TEST_F(MMOCameraTest, AShakingCameraZoomsAndNeverEndsWithinThePlayer)
{
    Settle();
    const Transform& eye = *rig->mcamera()->transform();
    LuaState::Set("shake", Ref(eye.sceneObject()->AddComponent<ShakeCamera>()));
    Lua("shake:ShakeScreen(1, 4, 1, 0.2, 0.1, 0, false, nil, true)"); // to rest in the end
    rig->SetControllValues(0, 0, 4);
    for (int i = 0; i < 60; ++i)
    {
        Step();
        EXPECT_NEAR(eye.localPosition().z, -rig->currentDist(), 1e-3f) << i;
        EXPECT_LE(std::abs(eye.localPosition().x), 0.2f) << i;
    }
    EXPECT_EQ(Lua("return shake.mIsShake"), "false");
    EXPECT_NEAR(eye.localPosition().z, -4, 0.05f);
}

TEST_F(MMOCameraTest, FreeLookMovesATargetOfItsOwnAndHidesWhatIsBetween)
{
    Ref<Player> player = New<Player>(*target);
    Box({-89.5f, -0.5f, 0}, {200, 1, 200}, "ground")->sceneObject()->setLayer(Layers::Find("Floor"));
    target->setPosition({3, 1, 0});
    Lua("rig:StartJoystickMove(nil)");
    EXPECT_EQ(rig->m_Target, target) << "without a player it does nothing";
    LocalPlayer::current = player.get();
    Lua("rig:StartJoystickMove(nil) rig.joystickMoveMotion = true");
    EXPECT_EQ(rig->m_Target, rig->JoystickFollowTarget());
    EXPECT_EQ(rig->m_Target->position(), Vector3(3, 1, 0));
    VirtualInputManager::SetAxisPositive("Horizontal");
    Lua("rig:UpdateJoystickMove(0.1)");
    EXPECT_TRUE(NearlyEqual(rig->m_Target->position(), {6, 1, 0}));
    Lua("rig:UpdateJoystickMove(0.1) rig:UpdateJoystickMove(0.1)");
    EXPECT_TRUE(NearlyEqual(rig->m_Target->position(), {9, 1, 0})) << "there is no floor farther on";
    EXPECT_EQ(Lua("return rig:ConverstDirectionZ(3, 4, 2).y"), "2.0");
    VirtualInputManager::UnRegisterVirtualAxis("Horizontal");
    Input::PostAxis("Vertical", -0.3f);
    Step();
    Lua("rig:UpdateJoystickMove(0.1)");
    EXPECT_TRUE(NearlyEqual(rig->m_Target->position(), {9, 1, -3}));

    auto wall = [&](Vector3 place)
    {
        SceneObject* object = SceneObject::Make("wall");
        auto* renderer = SceneObject::Make("look", object->transform())->AddComponent<MeshRenderer>();
        SceneObject::Make("shape", object->transform())->AddComponent<BoxCollider>();
        object->transform()->setPosition(place);
        rig->SetHideGo(object);
        return renderer;
    };
    MeshRenderer *near = wall({9, 1, -6}), *second = wall({500, 0, 0});
    Steps(30);
    EXPECT_FALSE(near->enabled());
    near->transform()->parent()->setPosition({9, 1, 200});
    Steps(30);
    EXPECT_TRUE(near->enabled());
    second->transform()->parent()->setPosition({9, 1, -6});
    Steps(30);
    EXPECT_FALSE(near->enabled()) << "those of one name share the first one's looks";
    EXPECT_TRUE(second->enabled());
    Lua("rig:StopJoystickMove()");
    EXPECT_TRUE(near->enabled());
    EXPECT_EQ(rig->m_Target, target);
}

TEST_F(MMOCameraTest, FliesAlongACurveAndThenFollowsAgain)
{
    SportLibrary::sl = New<SportLibrary>();
    const int id =
        SportLibrary::sl
            ->AddCurve(Curve::Linear(0, 0, 1, 10), Curve::Linear(0, 0, 1, 0), Curve::Linear(0, 0, 1, 0))
            ->curveId;
    Step();
    rig->StartCurveMove(id, 1);
    Steps(26);
    EXPECT_NEAR(rig->transform()->position().x, 5, 1e-3f);
    Steps(30);
    EXPECT_EQ(rig->transform()->position(), c_zero);
    for (int flight = 0; flight < 2; ++flight) // the first one is skipped
    {
        rig->StartCurveMove(id, 1);
        Steps(11);
        EXPECT_NEAR(rig->transform()->position().x, 2, 1e-3f) << flight;
        rig->m_SimulateCurveMotion = false;
        Step();
    }
    rig->StartCurveMove(id + 1, 1);
    TakeLog("曲线数据不存在！ curveId=" + std::to_string(id + 1));
    Step();
    EXPECT_FALSE(rig->m_SimulateCurveMotion);
    SportLibrary::sl = nullptr;
}

TEST_F(MMOCameraTest, ScriptsHearOfEachStepAndTheirErrorsStopNothing)
{
    Lua("heard = 0 rig.onControllEvent = function() heard = heard + 1 error('oops') end "
        "rig:ControllFieldOfView(50, 20, true)");
    Steps(10);
    EXPECT_EQ(Lua("return heard"), "10");
    for (int i = 0; i < 10; ++i)
        TakeLog("oops");
    EXPECT_NEAR(rig->mcamera()->fieldOfView, 56, 1e-3f);
    Lua("rig.internalCallUpdate = false");
    Step();
    EXPECT_EQ(Lua("return heard"), "10");
    Lua("rig.onControllEvent = nil rig:SetPivot(0, 3, 0, true, 0.1)");
    Steps(10);
    EXPECT_EQ(rig->Pivot()->localPosition(), Vector3(0, 3, 0));
    DestroyNow(rig->Pivot()->sceneObject());
    Lua("rig:SetPivot(0, 3, 0, false, 0) rig:UpdateFunc(0.1, 0)");
    TakeLog("Camera Pivot is null");
}
