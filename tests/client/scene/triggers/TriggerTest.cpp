/*
 * Moves a small body in and out of trigger volumes at the origin and checks what they do to
 * objects, fog, camera, facing and animation. Walking puts the body at a place and runs three
 * frames, so that the physics notices the contact before the test looks. Some tests fire a trigger
 * directly instead. A trigger's count limits how often it fires, and -1 sets no limit. Fog is
 * global and layered: areas and stories cover the values of the scene, which show again once the
 * cover is gone.
 */
#include "client/scene/camera/MMOCamera.h"
#include "client/scene/look/XEnvironmentSetting.h"
#include "client/scene/triggers/CameraRotateFarTrigger.h"
#include "client/scene/triggers/Delay.h"
#include "client/scene/triggers/FogTrigger.h"
#include "client/scene/triggers/ObjActiveTrigger.h"
#include "client/scene/triggers/SceneAnimTrigger.h"
#include "client/scene/triggers/TriggerFaceTo.h"
#include "client/scene/world/LocalPlayer.h"
#include "engine/physics/RigidBody.h"
#include "engine/rendering/light/Environment.h"
#include "tests/engine/physics/PhysicsFixture.h"
#include "tests/support/Bundles.h"

namespace
{
/// A volume of one unit at the origin, and a body that walks.
class TriggerTest : public PhysicsTest
{
protected:
    void SetUp() override
    {
        PhysicsTest::SetUp();
        // Starts ten units away, so that no trigger is touched before the first walk.
        auto* shape = Box({10, 0, 0}, {0.2f, 0.2f, 0.2f}, "walker");
        shape->AddComponent<RigidBody>();
        walker = shape->transform();
    }
    // Every call makes an object of its own, so several triggers can lie over each other at the
    // origin.
    template <class T>
    T* Add()
    {
        return SceneObject::Make("trigger")->AddComponent<T>();
    }
    // A jump, not a path: nothing between the two places is touched.
    void Walk(float x)
    {
        walker->setPosition({x, 0, 0});
        Steps(3);
    }

    Ref<Transform> walker;
};
} // namespace

TEST_F(TriggerTest, CountsHowOftenItFires)
{
    auto* trigger = Add<ObjActiveTrigger>();
    trigger->mode = Trigger::TriggerMode::EnterExit;
    // Entering and leaving are two firings, and after these the trigger is already asleep.
    trigger->triggerCount = 3;
    const Ref<SceneObject> lamp = SceneObject::Make("lamp"), dark = SceneObject::Make("dark");
    // The empty entry must be skipped without harm.
    trigger->showObjs = {lamp, nullptr};
    trigger->hideObjs = {dark};
    LuaState::Set("trigger", Ref<ObjActiveTrigger>(trigger));
    Lua("log = '' trigger.enterCompleted = function() log = log .. 'in ' end "
        "trigger.exitCompleted = function() log = log .. 'out ' end");
    Step();
    Walk(0);
    EXPECT_TRUE(lamp->activeSelf());
    EXPECT_FALSE(dark->activeSelf());
    Walk(10);
    EXPECT_FALSE(lamp->activeSelf());
    EXPECT_TRUE(dark->activeSelf());
    EXPECT_FALSE(trigger->sceneObject()->activeSelf()) << "the next firing would be its last";
    EXPECT_EQ(Lua("return log"), "in out ");
}

TEST_F(TriggerTest, WhoeverIsElsewhereWhenItsSceneComesBackHasLeft)
{
    auto* trigger = Add<ObjActiveTrigger>();
    trigger->mode = Trigger::TriggerMode::EnterExit;
    trigger->triggerCount = -1;
    const Ref<SceneObject> lamp = SceneObject::Make("lamp");
    trigger->showObjs = {lamp};
    Step();
    Walk(0);
    trigger->sceneObject()->SetActive(false); // with its scene
    Steps(3);
    trigger->sceneObject()->SetActive(true);
    // Short frames, checked one by one, so that even a brief flicker of the lamp after waking
    // would be seen.
    for (int i = 0; i < 10; ++i)
    {
        Step(0.005);
        EXPECT_TRUE(lamp->activeSelf()) << "he has not moved";
    }
    trigger->sceneObject()->SetActive(false);
    // He leaves while the trigger sleeps, so no contact tells it. It has to find out after waking
    // and then do what it does on leaving.
    Walk(10);
    trigger->sceneObject()->SetActive(true);
    Steps(5);
    EXPECT_FALSE(lamp->activeSelf());
}

TEST_F(TriggerTest, SeveralWhoTouchItAtOnceDoNotMakeItFireForEver)
{
    auto* trigger = Add<Trigger>();
    Step();
    // Three entries before any frame runs, with no count set here. A count that simply ran down
    // past zero would reach -1, which stands for no limit.
    for (int i = 0; i < 3; ++i)
        trigger->Execute(Trigger::TriggerMode::Enter, nullptr);
    trigger->sceneObject()->SetActive(false);
    // Waking the object again must not switch the collider back on.
    trigger->sceneObject()->SetActive(true);
    EXPECT_FALSE(trigger->mcollider->enabled());
}

TEST_F(TriggerTest, FogChangesInsideAndComesBack)
{
    Environment& fog = Environment::current();
    fog.fogStart = 60;
    fog.fogEnd = 300;
    auto* trigger = Add<FogTrigger>();
    trigger->triggerCount = -1;
    trigger->targetStartDistance = 35;
    trigger->targetEndDistance = 100;
    trigger->targetColor = {1, 0, 0, 1};
    trigger->fadeSpeed = 3;
    Step();
    Walk(0);
    EXPECT_EQ(fog.fogColor.Get().r, 1);
    // Almost seven seconds. The fade must end exactly on its target, as the comparison allows no
    // tolerance.
    Steps(400, 1 / 60.0);
    EXPECT_EQ(fog.fogStart, 35) << "it gets there, whatever the rounding";
    EXPECT_EQ(fog.fogEnd, 100);
    // Writes the value of the scene while the area covers it. The area's 35 must show again, and
    // after leaving the new 40 comes back instead of the earlier 60.
    fog.fogStart = 40;
    Steps(5);
    EXPECT_EQ(fog.fogStart, 35) << "that of the scene lies beneath";
    Walk(10);
    Steps(400, 1 / 60.0);
    EXPECT_EQ(fog.fogStart, 40);
    EXPECT_EQ(fog.fogEnd, 300);
}

TEST_F(TriggerTest, FogEndsWithItsLastVisitorHoweverHeLeaves)
{
    Environment& fog = Environment::current();
    fog.fogEnd = 300;
    std::vector<FogTrigger*> areas;
    // Both volumes lie at the origin, and the one entered later covers the other: 50 shows over
    // 100.
    for (const float end : {100.0f, 50.0f}) // the second within the first
    {
        areas.push_back(Add<FogTrigger>());
        areas.back()->triggerCount = -1;
        areas.back()->targetEndDistance = end;
    }
    Step();
    // Walks away first, so that the body enters afresh even when it stands inside already.
    const auto enter = [&]
    {
        Walk(10);
        Walk(0);
        Steps(100);
        EXPECT_EQ(fog.fogEnd, 50);
    };
    enter();
    areas[1]->sceneObject()->SetActive(false);
    // A sleeping area gives up its fog at once, without a frame, and the one beneath shows.
    EXPECT_EQ(fog.fogEnd, 100);
    areas[1]->sceneObject()->SetActive(true);
    Steps(100);
    EXPECT_EQ(fog.fogEnd, 50) << "he stands there still";
    walker->sceneObject()->SetActive(false);
    Steps(100);
    EXPECT_EQ(fog.fogEnd, 300);
    walker->sceneObject()->SetActive(true);
    enter();
    walker->sceneObject()->SetActive(false);
    // Moved while it sleeps, so on waking it is no longer inside and no exit is ever reported.
    walker->setPosition({10, 0, 0});
    walker->sceneObject()->SetActive(true);
    Steps(100);
    EXPECT_EQ(fog.fogEnd, 300) << "he has been taken elsewhere";
    enter();
    DestroyNow(walker->sceneObject());
    Steps(100);
    EXPECT_EQ(fog.fogEnd, 300);

    // The last use of a trigger leaves its fog.
    areas[0]->triggerCount = 1;
    // The body has been destroyed, so nobody can leave any more, and the fog stays although the
    // trigger has gone to sleep.
    areas[0]->Execute(Trigger::TriggerMode::Enter, nullptr);
    Steps(100);
    EXPECT_FALSE(areas[0]->sceneObject()->activeSelf());
    EXPECT_EQ(fog.fogEnd, 100);
}

TEST_F(TriggerTest, TheFogOfAStoryCoversThatOfAnArea)
{
    Environment& fog = Environment::current();
    fog.fogEnd = 300;
    auto* area = Add<FogTrigger>();
    area->triggerCount = -1;
    area->targetEndDistance = 100;
    area->targetColor = {1, 0, 0, 1};
    Step();
    // Serves only as the key under which the story's fog is set, kept and released.
    const auto story = New<Counted>();
    // In the first round the story's fog is released and the scene's 300 returns outside. In the
    // second it is kept, which makes its 20 the value of the scene.
    for (const auto& [isKept, outside] : {std::pair(false, 300.0f), {true, 20}})
    {
        fog.fogEnd.Set(*story, 20);
        fog.fogColor.Set(*story, c_black);
        Walk(0);
        Steps(100);
        EXPECT_EQ(fog.fogEnd, 20) << "he enters the area during the story";
        EXPECT_EQ(fog.fogColor, c_black);
        isKept ? fog.Keep(*story) : fog.Release(*story);
        // The area's fog was set underneath during the story, so it shows at once.
        EXPECT_EQ(fog.fogEnd, 100);
        Walk(10);
        Steps(100);
        EXPECT_EQ(fog.fogEnd, outside);
    }
}

TEST_F(TriggerTest, BeastsChangeNeitherFogNorView)
{
    struct Beast : Counted, LocalPlayer
    {
        int cguid() const override { return 7; }
        Transform* transform() const override { return nullptr; }
        Vector3 position() const override { return c_zero; }
        bool skinInitialized() const override { return false; }
        void ShowAvatar(bool) override {}
    };
    const Ref<Beast> owner = New<Beast>();
    // Static because the lambda below catches nothing and can still use it.
    static Beast* beast;
    beast = owner;
    // The lookup is global, so the former one is stored here and put back at the end; otherwise
    // later tests would go on asking this one.
    const auto before = std::exchange(WorldEntity::FindOwner,
                                      [](const Transform& part) -> WorldEntity*
                                      { return part.name() == "walker" ? beast : nullptr; });
    const float end = Environment::current().fogEnd;
    auto* fog = Add<FogTrigger>();
    // Half the present value, so that a change is sure to be seen.
    fog->targetEndDistance = end / 2;
    fog->triggerCount = -1;
    auto* view = Add<CameraRotateFarTrigger>();
    auto* lamp = Add<ObjActiveTrigger>();
    Step();
    Walk(0);
    Steps(10);
    EXPECT_EQ(Environment::current().fogEnd, end);
    // Still 1, so the view trigger has not used up its firing on somebody who is not the player.
    EXPECT_EQ(view->triggerCount, 1);
    EXPECT_EQ(lamp->triggerCount, 0) << "the others hear everybody";

    // Nobody enters anew. The triggers must notice by themselves that the one inside has become
    // the player, and below that he no longer is.
    LocalPlayer::current = beast; // it stands there already
    Steps(100);
    EXPECT_EQ(Environment::current().fogEnd, end / 2);
    EXPECT_EQ(view->triggerCount, 0);
    LocalPlayer::current = nullptr;
    Steps(100);
    EXPECT_EQ(Environment::current().fogEnd, end);
    WorldEntity::FindOwner = before;
}

TEST_F(TriggerTest, FogHoldsAgainstTheLookOfItsSceneAndLeavesItTheNextOne)
{
    using Setting = XEnvironmentSetting;
    Environment& fog = Environment::current();
    auto* setting = SceneObject::Make("XScene")->AddComponent<Setting>();
    const Ref<Setting::WeatherDayandnight> night = New<Setting::WeatherDayandnight>();
    night->dayandNightType = Setting::DayandNightType::Night;
    night->lfogEnd = 90;
    setting->parameter = {night};
    auto* trigger = Add<FogTrigger>();
    trigger->triggerCount = -1;
    trigger->targetEndDistance = 12;
    trigger->targetColor = {1, 0, 0, 1};
    Step();
    Walk(0);
    // The look of the scene changes while the player stands in the area. The new values go beneath
    // the area's fog, which still shows 12, and appear only after he has left.
    setting->dayandNightType = Setting::DayandNightType::Night;
    Steps(200);
    EXPECT_EQ(fog.fogEnd, 12);
    EXPECT_EQ(fog.fogColor, trigger->targetColor);
    Walk(10);
    Steps(400);
    EXPECT_NEAR(fog.fogEnd, 90, 0.1);
    // The area's red has no green at all, so green close to 1 shows that its colour has gone.
    EXPECT_NEAR(fog.fogColor.Get().g, 1, 0.01);
}

TEST_F(TriggerTest, ScriptsTurnTheCameraOfTheGame)
{
    auto* camera = SceneObject::Make("camera")->AddComponent<Camera>();
    auto* trigger = Add<CameraRotateFarTrigger>();
    trigger->rotateAxis = {1, 2, 3};
    LuaState::Set("camera", Ref<Camera>(camera));
    // The camera and the turning function belong to the class and not to one trigger, so a script
    // sets them once for all.
    Lua("Far = native.CameraRotateFarTrigger Far.GameCamera = camera "
        "Far.SetGameCameraRotate = function(axis) turned = axis.z end");
    Step();
    Walk(0);
    // The script gets the trigger's own axis, whose z is 3.
    EXPECT_EQ(Lua("return turned"), "3.0");
    Steps(400);
    EXPECT_EQ(camera->fieldOfView, 35);
    EXPECT_FALSE(trigger->sceneObject()->activeSelf());
}

TEST_F(TriggerTest, TheLastWishForTheViewCounts)
{
    MMOCamera* rig = MMOCamera::CreateCamera();
    Camera* camera = rig->mcamera();
    rig->m_Target = walker;
    CameraRotateFarTrigger::GameCamera = camera;
    // Fires a new trigger directly, without the walker, so that each wish for the view has an
    // object of its own.
    const auto turn = [&](float fieldOfView)
    {
        auto* trigger = Add<CameraRotateFarTrigger>();
        trigger->fieldOfView = fieldOfView;
        trigger->Execute(Trigger::TriggerMode::Enter, nullptr);
        return trigger;
    };
    rig->ControllFieldOfView(50, 100, true);
    Steps(10);
    const CameraRotateFarTrigger* first = turn(35);
    Steps(10);
    // Comes while the change to 35 is still running. The newer wish wins, and the first trigger
    // must still finish and go to sleep.
    turn(60);
    Steps(400);
    EXPECT_EQ(camera->fieldOfView, 60);
    EXPECT_FALSE(first->sceneObject()->activeSelf());
    turn(35);
    Steps(3);
    // The same the other way round: a wish made through the rig stops the trigger's change after
    // three frames.
    rig->ControllFieldOfView(50, 100, true);
    Steps(100);
    EXPECT_EQ(camera->fieldOfView, 50);
}

TEST_F(TriggerTest, FacesWhoEntersAndTurnsBack)
{
    auto* trigger = Add<TriggerFaceTo>();
    SceneObject* group = SceneObject::Make("group");
    group->transform()->setEulerAngles({0, 90, 0});
    trigger->transform()->SetParent(group->transform()); // it goes on looking ahead
    trigger->triggerCount = -1;
    trigger->mode = Trigger::TriggerMode::EnterExit;
    Step();
    // Inside the volume, which ends at 0.5, but off its middle, so that there is a direction to
    // face: positive x.
    Walk(0.4f);
    Steps(100);
    EXPECT_GT(trigger->transform()->forward().x, 0.99f);
    trigger->Execute(Trigger::TriggerMode::Exit, Box({0, 0, 5}, {1, 1, 1}, "passer-by"));
    Steps(20);
    EXPECT_GT(trigger->transform()->forward().x, 0.99f) << "another one has left";
    Walk(10);
    Steps(200);
    // Back to its own former direction along z, and not to that of the group, which looks along x.
    EXPECT_GT(trigger->transform()->forward().z, 0.99f);
}

TEST_F(TriggerTest, AnAnimationWaitsForTheOneInFocus)
{
    SceneObject* gate =
        ObjectFromJson(R"({"components": [{"type": "ClipPlayer", "fields": {"playOnActivation": false}}]})");
    auto* player = gate->GetComponent<ClipPlayer>();
    const Ref<AnimationClip> clip = New<AnimationClip>();
    clip->length = 1;
    player->AddClip(clip, "open");
    auto* trigger = gate->AddComponent<SceneAnimTrigger>();
    LuaState::Set("gate", Ref<SceneAnimTrigger>(trigger));
    // The first argument, 7, is what the callback receives, so the sum grows by 7 with each
    // firing.
    Lua("calls = 0 gate:SetTriggerLocal(7, 'open', 2, true, '', 5) "
        "gate:SetCallback(function(id) calls = calls + id end)");
    // The trigger watches whoever is in focus, here the walker.
    LocalPlayer::focusTarget = walker;
    Walk(1);
    EXPECT_EQ(Lua("return calls"), "0") << "the task is not finished";
    Lua("gate:SetFinishTask(true, false)");
    Steps(2);
    EXPECT_EQ(Lua("return calls"), "7");
    EXPECT_TRUE(player->isPlaying());
    Steps(100);
    EXPECT_EQ(Lua("return calls"), "7") << "once a stay";
    Walk(5);
    // Leaving and coming back starts a new stay, so the sum grows from 7 to 14.
    Walk(1);
    EXPECT_EQ(Lua("return calls"), "14");
    Walk(5);
    // With 0 in place of the 2 and the 5, coming to the same place starts nothing.
    Lua("gate:SetTriggerLocal(7, 'open', 0, true, '', 0)");
    Walk(1);
    EXPECT_EQ(Lua("return calls"), "14");
}

TEST_F(TriggerTest, ADelayOutlivesItsObjectsSleep)
{
    auto* delay = Add<Delay>();
    delay->delayTime = 0.5f;
    Steps(2);
    // The object has put itself to sleep for the wait, so the time must be counted from outside
    // it: 30 further frames outlast the half second and wake it.
    EXPECT_FALSE(delay->sceneObject()->activeSelf());
    Steps(30);
    EXPECT_TRUE(delay->sceneObject()->activeSelf());
}
