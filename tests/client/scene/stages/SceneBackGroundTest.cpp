/*
 * Opens the map and the flight scene that serve as backgrounds and checks their camera, fog, heads
 * and presses. Open() builds a background with its click and drag parts, waits until Lua hears
 * loadFinish, and then looks up the camera rig. Drags go straight to XTouchDrag through Push(),
 * and the camera follows over several steps, so a test steps before it reads place(). Fog is state
 * shared by all backgrounds: SetUp turns it on, so that a test can see it go off and come back.
 */
#include "client/gui/touch/XTouchClick.h"
#include "client/gui/touch/XTouchDrag.h"
#include "client/scene/look/CameraNotFog.h"
#include "client/scene/stages/SceneHeads.h"
#include "client/scene/stages/X3DMapBackGround.h"
#include "client/scene/stages/XKelvoranBackGround.h"
#include "engine/objects/Register.h"
#include "engine/tweening/Tweens.h"
#include "tests/client/PackageAssets.h"

using namespace XGUI;

namespace
{
class SceneBackGroundTest : public PackageAssetsTest
{
protected:
    void SetUp() override
    {
        PackageAssetsTest::SetUp();
        Offer({{"ui_ditu.prefab", R"({"children": [{"name": "Scene", "scale": [2, 2, 2]},
                   {"name": "Town", "position": [0, 50, 0], "components": [{"type": "BoxCollider"}]}]})"},
               {"ui_kelvoranbeijing.prefab", R"({"children": [{"name": "avatar_pos"}]})"}});
        Environment::current().fog = true;
    }
    // Starts the Lua count ready at 0 again and replaces the fixture's click, drag, rig and orbit.
    // After a second Open, click and drag belong to the newer background.
    template <class BackGround>
    BackGround& Open()
    {
        SceneObject* object = SceneObject::Make("background");
        click = object->AddComponent<XTouchClick>();
        drag = object->AddComponent<XTouchDrag>();
        auto& back = *object->AddComponent<BackGround>();
        LuaState::Set("back", Ref<BackGround>(&back));
        Lua("ready = 0 back.loadFinish = function(scene) ready = ready + 1 end");
        back.Open();
        StepUntil([&] { return Lua("return ready") == "1"; });
        rig = Scenes::FindComponent<MMOCamera>();
        orbit = rig->GetComponent<MMOCameraRotate>();
        return back;
    }
    void Push(Vector2 pixels)
    {
        event.delta = pixels;
        drag->OnDrag(event);
    }
    Vector3 place() const { return rig->Pivot()->localPosition(); }

    XTouchClick* click = nullptr;
    XTouchDrag* drag = nullptr;
    Ref<MMOCamera> rig;
    Ref<MMOCameraRotate> orbit;
    PointerEvent event;
};
} // namespace

TEST_F(SceneBackGroundTest, AMapIsPushedWithinItsLimits)
{
    auto& map = Open<X3DMapBackGround>();
    EXPECT_FALSE(Environment::current().fog);
    EXPECT_EQ(rig->m_RotateAngles, Vector3(48, 7, 0));
    EXPECT_EQ(rig->m_Target->name(), "Scene");
    // The prefab scales Scene by 2, so opening has to reset it.
    EXPECT_EQ(rig->m_Target->localScale(), c_one);
    EXPECT_TRUE(orbit->enabled());
    int arrived = 0;
    map.onCameraMoveFinish.Add([&] { ++arrived; });
    // Opening sends the camera on its way to the starting place. It has to arrive, and report that
    // once, before pushes can be measured from there.
    Steps(30);
    EXPECT_TRUE(NearlyEqual(place(), {0, 50, -25}));
    EXPECT_EQ(arrived, 1);
    map.SetCameraLimit(-20, 20, -45, -5);

    drag->OnBeginDrag(event);
    // The camera goes against the finger: -40 pixels in x move it 40 / 5 = 8 to the right, and 16
    // in y move it 2 back, from -25 to -27.
    Push({-40, 16});
    EXPECT_FALSE(click->enabled());
    Steps(30);
    EXPECT_TRUE(NearlyEqual(place(), {8, 50, -27}));
    Push({-500, 0}); // counts as 80
    Steps(30);
    // 80 / 5 = 16 more lead from 8 to 24. During a drag the limit of 20 can be passed.
    EXPECT_TRUE(NearlyEqual(place(), {24, 50, -27}));
    Push({-80, 0}); // ever harder beyond the limit
    Steps(30);
    // Beyond the limit the divisor grows with the distance from the middle: 5 + 5 * 24 = 125, so
    // 80 pixels yield only 0.64.
    EXPECT_NEAR(place().x, 24 + 80 / (5 + 5 * 24.0f), 1e-3f);
    rig->Pivot()->setLocalPosition({26, 50, -27});
    Push({-80, 0}); // and no further than that
    Steps(30);
    EXPECT_EQ(place().x, 26);
    // Towards the inside the plain divisor of 5 holds again: 26 - 40 / 5 = 18.
    Push({40, 0}); // back it goes easily
    Steps(30);
    EXPECT_EQ(place().x, 18);

    rig->Pivot()->setLocalPosition({24, 50, -27});
    Step();
    // Letting go beyond the limit draws the camera back to it, from 24 to 20, and turns clicks on
    // again.
    drag->OnEndDrag(event);
    Steps(50);
    EXPECT_EQ(place().x, 20);
    EXPECT_TRUE(click->enabled());
}

TEST_F(SceneBackGroundTest, AMapGlidesOn)
{
    auto& map = Open<X3DMapBackGround>();
    Steps(30);
    map.SetCameraLimit(-20, 20, -45, -5);
    drag->OnBeginDrag(event);
    for (int i = 0; i < 10; ++i)
    {
        Push({-20, 0});
        Step();
    }
    const float released = place().x;
    // The second finger pulls hard the other way. If it counted, it would spoil the glide, and its
    // release would end the drag of the first.
    PointerEvent second;
    second.pointerId = 1;
    second.delta = {400, 0};
    drag->OnBeginDrag(second);
    drag->OnDrag(second);
    drag->OnEndDrag(second);
    EXPECT_FALSE(click->enabled()) << "the first finger still drags";
    drag->OnEndDrag(event);
    StepUntil([&] { return map.velocity.x == 0; });
    // The place may still catch up after the velocity has reached 0, so it is given time to settle
    // before it is compared.
    Steps(30);
    const float end = place().x;
    EXPECT_GT(end, released + 0.5f);
    EXPECT_LE(end, 20);
    Steps(10);
    EXPECT_EQ(place().x, end);
}

TEST_F(SceneBackGroundTest, HeadsStandOnTheMap)
{
    std::vector<std::string> heads;
    // onTarget is static and outlives the test, while the function set here refers to the local
    // heads, so the old one must be put back at the end.
    const auto before = SceneHeads::onTarget;
    SceneHeads::onTarget = [&](int uid, int type, Transform* target)
    { heads.push_back(std::to_string(uid) + " " + std::to_string(type) + " " + target->name()); };
    auto& map = Open<X3DMapBackGround>();
    EXPECT_EQ(SceneHeads::camera(), rig->mcamera());
    // Only spot 5 has been given a place. The binding to 6 finds no target and is not passed on.
    Lua("back:SetHudTargetPos(1, 2, 3, 5) back:SetHudTargetBinding(77, 4, 5) back:SetHudTargetBinding(77, 4, "
        "6)");
    EXPECT_EQ(heads, std::vector<std::string>{"77 4 map_hud_5"});
    const Ref<SceneObject> target = Scenes::FindObject("map_hud_5");
    EXPECT_EQ(target->transform()->localPosition(), Vector3(1, 2, 3));

    map.Close();
    Step();
    EXPECT_FALSE(target);
    EXPECT_EQ(SceneHeads::camera(), nullptr);
    EXPECT_TRUE(Environment::current().fog);
    EXPECT_FALSE(rig);
    map.Open(); // the same scene, at once
    EXPECT_EQ(Lua("return ready"), "2");
    // The earlier target object is gone, so this is a new one, made from the place that the
    // background remembers across Close.
    EXPECT_NE(Scenes::FindObject("map_hud_5"), nullptr);
    // Destroying an open background has to undo the same things as Close.
    Destroy(map.sceneObject());
    Step();
    EXPECT_TRUE(Environment::current().fog);
    EXPECT_EQ(Scenes::FindObject("X3DMapRenderer"), nullptr);
    SceneHeads::onTarget = before;
}

TEST_F(SceneBackGroundTest, TheAirStaysClearUntilTheLastViewCloses)
{
    auto& map = Open<X3DMapBackGround>();
    auto& flight = Open<XKelvoranBackGround>();
    // The flight still needs clear air, so the first background to close must not bring the fog
    // back.
    map.Close();
    EXPECT_FALSE(Environment::current().fog);
    flight.Close();
    EXPECT_TRUE(Environment::current().fog);
}

TEST_F(SceneBackGroundTest, TellsWhatIsPressedInTheScene)
{
    auto& map = Open<X3DMapBackGround>();
    std::string heard;
    map.onPointerDown.Add([&](Transform* hit) { heard += "down " + hit->name() + " "; });
    map.onPointerUp.Add([&](Transform* hit) { heard += "up " + hit->name() + " "; });
    // Puts the camera straight in front of Town, so that a press in the middle of the screen hits
    // its collider.
    map.SetCameraPosition(0, 50, -25, false, 0);
    event.position = {640, 360};
    click->OnPointerDown(event);
    // The release is looked up at its own position, not that of the press. Nothing is hit here, so
    // no up is heard.
    event.position = {100, 360};
    click->OnPointerUp(event);
    EXPECT_EQ(heard, "down Town ");
}

TEST_F(SceneBackGroundTest, AFlightOpensTheScene)
{
    auto& back = Open<XKelvoranBackGround>();
    EXPECT_NE(rig->mcamera()->GetComponent<CameraNotFog>(), nullptr);
    // The second round runs on the reopened scene, which has to start its flight from the
    // beginning again.
    for (int round = 0; round < 2; ++round)
    {
        EXPECT_TRUE(NearlyEqual(rig->transform()->localPosition(), {11.47f, 0, 0}));
        Steps(100);
        // This falls into the flight, where a drag must not change the angles.
        Push({40, 0});
        EXPECT_EQ(rig->m_RotateAngles, Vector3(10, -33, 15)) << "not during the flight";
        EXPECT_EQ(rig->m_Target, nullptr);
        Steps(160);
        EXPECT_TRUE(NearlyEqual(rig->transform()->localPosition(), c_zero));
        // The angle of -33 reads as 360 - 33 = 327.
        EXPECT_NEAR(rig->transform()->eulerAngles().y, 327, 1); // it orbits already
        EXPECT_EQ(rig->m_Target->name(), "avatar_pos");
        Push({40, 160});
        // The push would carry the angle from 10 to below 0, but it stops at 0.
        EXPECT_EQ(rig->m_RotateAngles.x, 0);
        EXPECT_GT(rig->m_RotateAngles.y, -25);
        back.Close();
        Step();
        back.Open();
        // Close can take the old rig with it, so both references are fetched again. No wait is
        // needed, since the scene is at hand.
        rig = Scenes::FindComponent<MMOCamera>();
        orbit = rig->GetComponent<MMOCameraRotate>();
    }
    Lua("back:SetCameraPos() back:rotate_camera(true)");
    EXPECT_EQ(rig->mcamera()->transform()->localPosition(), Vector3(68, -16, -204));
    EXPECT_TRUE(orbit->enabled());
}

TEST_F(SceneBackGroundTest, ClosingOneThatNeverOpenedChangesNothing)
{
    // Here the fog is off for reasons that are not the background's. One that never opened has
    // taken nothing over and must give nothing back.
    Environment::current().fog = false;
    SceneObject* object = SceneObject::Make("background");
    object->AddComponent<X3DMapBackGround>();
    Step();
    Destroy(object);
    Step();
    EXPECT_FALSE(Environment::current().fog);
}

TEST_F(SceneBackGroundTest, AMapThatEndsWhileItsCameraMovesIsForgotten)
{
    auto& map = Open<X3DMapBackGround>();
    // No steps since Open, so the camera is still moving when the background is destroyed. A
    // movement left running would shift the pivot during the steps below.
    const Ref<Transform> pivot = rig->Pivot();
    DestroyNow(map.sceneObject());
    const Vector3 left = pivot ? pivot->localPosition() : c_zero;
    Steps(40);
    EXPECT_TRUE(!pivot || pivot->localPosition() == left);

    auto& next = Open<X3DMapBackGround>(); // the scene is at hand now
    next.Close();
    EXPECT_TRUE(Environment::current().fog);
    // With the scene at hand loadFinish runs inside Open, so Close comes before Open has returned.
    // The rest of Open must not clear the fog again.
    Lua("back.loadFinish = function() back:Close() end back:Open()");
    EXPECT_TRUE(Environment::current().fog) << "closed while it opened";
    // The handlers have to get by with no open scene and no event; returning without a crash is
    // the whole check.
    Lua("back:OnDrag(nil) back:OnPointerUp(nil)");
}
