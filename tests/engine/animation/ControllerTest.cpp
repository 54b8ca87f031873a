/*
 * Plays small state machines and clips on a model of two bones and reads the result from the
 * height of its hips. Assets come from a bundle written out in c_files or are put together in the
 * test. Setting a parameter or asking for a state changes nothing visible at first; the next Step
 * or Advance picks the state, moves its time on and writes the pose. Expected heights follow from
 * the curves: run climbs by 2 a second, m01_run begins at 10 and climbs by 1. Clip players, spring
 * managers and virtual cameras are tested on the same model.
 */
#include "engine/animation/AnimationController.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/animation/OverrideController.h"
#include "engine/animation/SpringManager.h"
#include "engine/animation/VirtualCamera.h"
#include "engine/assets/BundleWriter.h"
#include "engine/objects/Register.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/rendering/light/Light.h"
#include "engine/rendering/renderers/SpriteRenderer.h"
#include "tests/engine/animation/Listener.h"
#include "tests/support/Bundles.h"
#include "tests/support/Fixture.h"

// The registered names are what others find it by: a clip event calls OnStep, and a script assigns
// its function to heard.
REGISTER(Listener, Component)
{
    c.Callback<&Listener::heard>("heard");
    c.Operation<&Listener::OnStep>("OnStep");
}

namespace
{
/// Puts a flag back when its state is entered.
class Calm : public StateBehaviour
{
    REGISTERED(Calm)

public:
    // The asset starts the parameter at 1, so a 0 proves that the state was entered and its
    // behaviour ran.
    void OnEnter(AnimationController& controller, int) override { controller.Set("angry", 0); }
};
} // namespace

// The content names the behaviour by its type, and it can only be made from that name with a
// constructor registered.
REGISTER(Calm, StateBehaviour)
{
    c.Constructor<>();
}

namespace
{
// Hips at height 1 while it stands, rising by 2 a second while it runs; a jump turns them by 90 degrees.
const std::vector<ContentFile> c_files = {
    {"stand.anim", R"({"length": 1, "loop": true, "curves": [
        {"path": "Hips", "property": "localPosition.y", "curve": {"keys": [{"value": 1}]}},
        {"path": "Tail", "property": "localPosition.y", "curve": {"keys": [{"value": 9}]}}]})"},
    {"run.anim", R"({"length": 2, "loop": true, "curves": [
        {"path": "Hips", "property": "localPosition.y", "curve": {"keys": [
            {"time": 0, "value": 0, "outSlope": 2}, {"time": 2, "value": 4, "inSlope": 2}]}}],
        "events": [{"time": 1.5, "functionName": "OnStep", "text": "right"},
                   {"time": 0.5, "functionName": "OnStep", "text": "left"}]})"},
    {"jump.anim", R"({"length": 1, "curves": [
        {"path": "Hips", "property": "localEulerAngles.y", "curve": {"keys": [{"value": 90}]}},
        {"path": "Hips/Spine", "property": "active", "curve": {"keys": [{"value": 0}]}}]})"},
    {"m01_run.anim", R"({"length": 4, "loop": true, "curves": [
        {"path": "Hips", "property": "localPosition.y", "curve": {"keys": [
            {"time": 0, "value": 10, "outSlope": 1}, {"time": 4, "value": 14, "inSlope": 1}]}}]})"},
    {"body.controller", R"({
        "parameters": [{"name": "move"}, {"name": "jump", "type": 3}, {"name": "angry", "type": 2, "value": 1}],
        "layers": [{"name": "Base", "states": [
            {"name": "stand", "clip": {"asset": "stand.anim"}, "behaviours": [{"type": "Calm"}],
             "transitions": [{"to": "run", "duration": 0.5,
                              "conditions": [{"parameter": "move", "test": 4, "value": 1}]}]},
            {"name": "run", "clip": {"asset": "run.anim"},
             "transitions": [{"to": "stand", "conditions": [{"parameter": "move", "test": 4, "value": 0}]}]},
            {"name": "jump", "clip": {"asset": "jump.anim"}, "transitions": [{"to": "stand", "exitTime": 1}]}],
            "fromAny": [{"to": "jump", "conditions": [{"parameter": "jump"}]}]}]})"},
    {"m01.overrideController", R"({"base": {"asset": "body.controller"}})"},
    {"flicker.anim", R"({"length": 1, "loop": true, "curves": [
        {"path": "Hips", "target": "Light", "property": "intensity", "curve": {"keys": [{"value": 2}]}}]})"},
    {"lamp.controller",
     R"({"layers": [{"name": "Base", "states": [{"name": "on", "clip": {"asset": "flicker.anim"}}]}]})"},
    {"gate.controller", R"({"layers": [{"name": "Base", "states": [{"name": "shut"}]}]})"}};
} // namespace

class ControllerTest : public FrameTest
{
protected:
    void SetUp() override
    {
        FrameTest::SetUp();
        Scenes::Create("Stage");
        m_bundle = OpenBundle(c_files);
        m_model = SceneObject::Make("Model");
        m_hips = SceneObject::Make("Hips", m_model->transform())->transform();
        // The stand clip also moves a Tail, which this model lacks. A curve without its object has
        // to be passed over.
        m_spine = SceneObject::Make("Spine", m_hips)->transform();
        // The rest pose. Its x of 3 shows that a curve for y leaves the other axes alone, and 0.5
        // differs from the 1 of stand, so rest and pose can be told apart.
        m_hips->setLocalPosition({3, 0.5f, 0});
        m_controller = m_model->AddComponent<AnimationController>();
        m_model->AddComponent<Listener>();
    }

    void TearDown() override
    {
        // Released before the base class tears down what the bundle was opened in.
        m_bundle = nullptr;
        FrameTest::TearDown();
    }

    void Use(ControllerAsset* asset)
    {
        // A fatal assertion leaves just this helper, not the test that called it.
        ASSERT_TRUE(asset);
        m_controller->setController(asset);
    }
    float height() const { return m_hips->localPosition().y; }

    Ref<Bundle> m_bundle;
    SceneObject* m_model = nullptr;
    Transform* m_hips = nullptr;
    Transform* m_spine = nullptr;
    AnimationController* m_controller = nullptr;
};

TEST_F(ControllerTest, ParametersAndTriggersLeadFromStateToState)
{
    Use(m_bundle->Load<StateMachine>("body"));
    EXPECT_EQ(height(), 0.5f) << "at rest until first posed";
    EXPECT_EQ(m_controller->Get("angry"), 1);
    Step(0.1);
    EXPECT_EQ(m_hips->localPosition(), Vector3(3, 1, 0));
    EXPECT_EQ(m_controller->Get("angry"), 0) << "its state's behaviour";

    // The fade takes half a second: after 0.1 s one fifth of run at 0.1 s, 0.8 * 1 + 0.2 * 0.2.
    m_controller->Set("move", 1);
    EXPECT_FALSE(m_controller->IsInTransition());
    Step(0.1);
    EXPECT_NEAR(height(), 0.84f, 1e-5);
    EXPECT_TRUE(m_controller->GetState().IsName("stand"));
    EXPECT_TRUE(m_controller->GetNextState().IsName("run"));
    // With these the fade has had its 0.5 s. Run has played since the fade began, so it stands at
    // 0.5 s and the height is 0.5 * 2 = 1.
    Steps(4, 0.1);
    EXPECT_TRUE(m_controller->GetState().IsName("run"));
    EXPECT_FALSE(m_controller->IsInTransition());
    EXPECT_NEAR(height(), 1, 1e-5);

    // A trigger waits for its transition. What the clip leaves alone goes back to rest.
    m_controller->Set("jump", 1);
    Step(0.1);
    EXPECT_TRUE(m_controller->GetState().IsName("jump"));
    // Taking the transition uses the trigger up; otherwise the jump would start again from any
    // state.
    EXPECT_EQ(m_controller->Get("jump"), 0);
    EXPECT_EQ(height(), 0.5f);
    EXPECT_NEAR(m_hips->localEulerAngles().y, 90, 1e-3);
    EXPECT_FALSE(m_spine->sceneObject()->activeSelf());
    // The clip lasts one second and its exit time is 1, so these steps carry it over the end.
    // Stand has no curve for the spine, which is therefore switched on again.
    Steps(10, 0.1);
    EXPECT_TRUE(m_controller->GetState().IsName("stand"));
    EXPECT_TRUE(m_spine->sceneObject()->activeSelf());
}

TEST_F(ControllerTest, NamesAndHashesMeanTheSameAndUnknownOnesNothing)
{
    Use(m_bundle->Load<StateMachine>("body"));
    EXPECT_EQ(NameHash::Of("123456789"), static_cast<int>(0xCBF43926)); // the published check value
    m_controller->Set(NameHash::Of("move"), 7);
    EXPECT_EQ(m_controller->Get("move"), 7);
    // Writing to a parameter that does not exist does not create it, and reading it gives 0.
    m_controller->Set("nothing", 3);
    EXPECT_EQ(m_controller->Get("nothing"), 0);

    // With move at 2 the transition back to stand is not taken, and run can be watched for as long
    // as needed.
    m_controller->Set("move", 2);
    m_controller->Play("run", -1, 2.25);
    EXPECT_TRUE(m_controller->GetState().IsName("stand")) << "acts in the next phase";
    m_controller->Advance(0);
    // Whole rounds are kept in the count and the fraction gives the pose: 0.25 of 2 s is 0.5 s, at
    // height 1.
    EXPECT_EQ(m_controller->GetState().normalizedTime, 2.25);
    EXPECT_EQ(height(), 1) << "a quarter of the clip";
    // Without a time, asking for the state that already plays does not restart it. Half a second
    // is a quarter of the clip: 2.25 + 0.25 = 2.5.
    m_controller->Play("run");
    m_controller->Advance(0.5);
    EXPECT_EQ(m_controller->GetState().normalizedTime, 2.5) << "goes on";
}

TEST_F(ControllerTest, AnOverrideTakesOverWhileItsSlotPlays)
{
    auto* shared = m_bundle->Load<OverrideController>("m01");
    Use(shared);
    m_controller->Set("move", 2);
    m_controller->Play("run");
    Step(0.5);
    EXPECT_NEAR(height(), 1, 1e-5);

    std::vector<ClipOverride> slots = shared->GetOverrides();
    // One slot for each clip of the base: stand, run and jump in the order of the states. An empty
    // slot means that the base clip plays.
    ASSERT_EQ(slots.size(), 3u);
    EXPECT_EQ(slots[1].base->name(), "run");
    EXPECT_FALSE(slots[1].clip);
    EXPECT_EQ(shared->GetClip("run"), slots[1].base) << "reading by name hides an empty slot";
    EXPECT_FALSE(shared->GetClip("swim"));

    // A quarter of run was over, and so is a quarter of the new clip, which lasts 4 s.
    slots[1].clip = m_bundle->Load<AnimationClip>("m01_run");
    shared->ApplyOverrides(slots);
    // No time passes here, so the jump in height comes from the exchange alone. The state keeps
    // its 0.25, which is 1 s into the new clip: 10 + 1 = 11.
    m_controller->Advance(0);
    EXPECT_EQ(m_controller->GetState().normalizedTime, 0.25);
    EXPECT_NEAR(height(), 11, 1e-5);
    Step(1);
    EXPECT_NEAR(height(), 12, 1e-5);
    EXPECT_EQ(m_controller->clips()[1]->name(), "m01_run");

    // Emptying the slot brings the base clip back at the same fraction. The state stood at 2 of 4
    // s, so run goes on at 1 of its 2 s.
    shared->SetClip("run", nullptr);
    m_controller->Advance(0);
    EXPECT_NEAR(height(), 2, 1e-5) << "half of the base clip";
}

TEST_F(ControllerTest, AScriptHearsTheEventsThatPlaybackPasses)
{
    Use(m_bundle->Load<StateMachine>("body"));
    LuaState::Set("model", Ref<SceneObject>(m_model));
    Lua(R"(
        heard = {}
        model:GetComponent('Listener').heard = function(foot)
            heard[#heard + 1] = foot .. model.transform:Find('Hips').localPosition.y
        end
        controller = model:GetComponent('AnimationController')
        controller:SetFloat('move', 2)
        controller:Play('run'))");
    // Ends exactly on the event at 0.5, which counts as passed. The handler reads the height while
    // it runs and finds 1.0, the pose of this very step.
    Step(0.5);
    EXPECT_EQ(Lua("return table.concat(heard, ' ')"), "left1.0") << "after the pose is written";
    Step(0.25);
    // From 0.75 to 2.75 s one long step crosses the end of the loop. It passes "right" at 1.5 and
    // "left" at 0.5 of the next round, in one go.
    Step(2);
    EXPECT_EQ(Lua("return #heard"), "3") << "both once more in the next round";

    // Added to the clip that all share; nobody has to hear it.
    auto* clip = m_bundle->Load<AnimationClip>("run");
    clip->AddEvent({1, "NoSuchThing", "", false});
    clip->AddEvent({1, "NorThis", "", true});
    // Goes from 2.75 to 3.25 s and so passes time 1 of the second round. The last argument tells
    // the two events apart: a line in the log is expected for the one given true.
    Step(0.5);
    TakeLog("NorThis");
}

TEST_F(ControllerTest, ADeactivatedObjectStartsAnewAndADisabledControllerFreezes)
{
    Use(m_bundle->Load<StateMachine>("body"));
    m_controller->Set("move", 2);
    m_controller->Play("run");
    Step(0.5);
    m_controller->setEnabled(false);
    Step(0.5);
    m_controller->setEnabled(true);
    Step(0.25);
    // Half a second before and a quarter after the pause make 0.75 of 2 s. The time spent disabled
    // is not caught up.
    EXPECT_EQ(m_controller->GetState().normalizedTime, 0.375);

    m_controller->keepState = true;
    m_model->SetActive(false);
    m_model->SetActive(true);
    EXPECT_TRUE(m_controller->GetState().IsName("run"));
    m_controller->keepState = false;
    // Makes going inactive put the bones back to rest, which the height of 0.5 shows before the
    // object returns.
    m_controller->writeDefaults = true;
    m_model->SetActive(false);
    EXPECT_EQ(height(), 0.5f);
    m_model->SetActive(true);
    EXPECT_TRUE(m_controller->GetState().IsName("stand"));
    EXPECT_EQ(m_controller->Get("move"), 0);

    // Disabled it keeps its state, until its object goes too.
    m_controller->Set("move", 2);
    m_controller->Play("run");
    Step(0.25);
    m_controller->setEnabled(false);
    Step(0.25);
    EXPECT_TRUE(m_controller->GetState().IsName("run"));
    m_model->SetActive(false); // as a pool does, within one frame
    // No step lies between off and on. Being disabled must not hide the change from the
    // controller, or the next user of a pooled object would find the old state.
    m_model->SetActive(true);
    EXPECT_TRUE(m_controller->GetState().IsName("stand"));
    EXPECT_EQ(m_controller->Get("move"), 0);
}

TEST_F(ControllerTest, WithoutItsAssetItHasNoStatesAndNoParameters)
{
    // Three ways to lose the states: no asset, an empty machine given while the object is
    // inactive, and a bundle unloaded together with its assets. Afterwards setting and playing
    // must do nothing, and reading must give empty answers.
    const std::function<void()> losses[] = {[&] { m_controller->setController(nullptr); },
                                            [&]
                                            {
                                                m_model->SetActive(false);
                                                m_controller->setController(New<StateMachine>());
                                            },
                                            [&] { m_bundle->Unload(true); }};
    for (const auto& lose : losses)
    {
        // The second loss leaves the model inactive, so each round switches it on first.
        m_model->SetActive(true);
        // Each round loads from the bundle, so the loss that unloads it stands last in the list.
        Use(m_bundle->Load<StateMachine>("body"));
        Step();
        lose();
        m_controller->Set("move", 1);
        m_controller->Play("run");
        EXPECT_EQ(m_controller->Get("move"), 0);
        EXPECT_EQ(m_controller->GetState().name, "");
        EXPECT_FALSE(m_controller->GetClip());
        EXPECT_FALSE(m_controller->usable());
        Step();
    }
}

TEST_F(ControllerTest, WhatOnlyTheFormerAssetMovedGoesToRestAndIsLetGo)
{
    Use(m_bundle->Load<StateMachine>("body"));
    Step();
    auto turning = New<StateMachine>();
    turning->layers.push_back({"Base", 1, "", {{"jump", m_bundle->Load<AnimationClip>("jump")}}});
    // Content from a bundle is prepared after reading. A machine put together by hand needs the
    // same call before it is used.
    turning->OnAfterRead();
    Use(turning);
    EXPECT_EQ(height(), 1) << "the pose stays until the next phase";
    Step();
    // Stand moved the height and the new machine's clip turns the hips only. So the height goes
    // back to rest once, and from then on belongs to whoever sets it, as the 7 below shows.
    EXPECT_EQ(height(), 0.5f);
    m_hips->setLocalPosition({0, 7, 0});
    Step();
    EXPECT_EQ(height(), 7);
}

TEST_F(ControllerTest, TimesThatAreNoNumbersMoveNothing)
{
    Use(m_bundle->Load<StateMachine>("body"));
    m_controller->Set("move", 2);
    for (double nonsense : {double(NAN), double(INFINITY)})
    {
        // A start that is no number counts as 0. Then 0.25 s bring run to 0.5, and neither the
        // next Advance nor the frame at a nonsensical speed may add to that.
        m_controller->Play("run", 0, nonsense);
        m_controller->Advance(0.25);
        m_controller->Advance(nonsense);
        m_controller->speed = static_cast<float>(nonsense);
        Step();
        m_controller->speed = 1;
        EXPECT_NEAR(height(), 0.5f, 1e-5) << nonsense;
    }
    m_controller->Advance(1e30); // more loops than a number can count one by one
    EXPECT_TRUE(std::isfinite(height()));
}

TEST_F(ControllerTest, AnotherBaseStartsAnewWithoutOverrides)
{
    auto* shared = m_bundle->Load<OverrideController>("m01");
    Use(shared);
    shared->SetClip("stand", m_bundle->Load<AnimationClip>("m01_run"));
    m_controller->Set("move", 2);
    m_controller->Play("jump", 0, 0.5);
    Step(0.1);
    auto small = New<StateMachine>();
    small->layers.push_back({"Base", 1, "", {{"run", m_bundle->Load<AnimationClip>("run")}}});
    small->OnAfterRead();
    // Replacing the base drops the override for stand, the running jump and the parameters along
    // with the old states. The new machine begins with its first state: 0.25 s of run give 0.5.
    shared->setBase(small);
    EXPECT_FALSE(m_controller->GetClip()) << "until the next phase";
    Step(0.25);
    EXPECT_TRUE(m_controller->GetState().IsName("run"));
    EXPECT_NEAR(height(), 0.5, 1e-5);
    EXPECT_EQ(m_controller->Get("move"), 0);
    // An override that is its own base would look for its clips without end.
    EXPECT_THROW(shared->setBase(shared), std::invalid_argument);
}

TEST_F(ControllerTest, AnotherModelGoesOnWhereTheOldOneWas)
{
    Use(m_bundle->Load<StateMachine>("body"));
    m_controller->Set("move", 1);
    // At double speed each step of 0.1 s counts as 0.2, so after two steps the fade of 0.5 s is
    // still going on. The speed is part of what is handed over.
    m_controller->speed = 2;
    Step(0.1);
    Step(0.1); // in the middle of the transition
    const auto before = m_controller->progress();
    SceneObject* next = SceneObject::Make("Next");
    const Transform* hips = SceneObject::Make("Hips", next->transform())->transform();
    next->AddComponent<Listener>();
    auto* controller = next->AddComponent<AnimationController>();
    controller->Continue(before); // it has no states yet
    // An override whose slots are empty has the states and clips of its base, so progress taken
    // from the plain machine fits it.
    controller->setController(m_bundle->Load<OverrideController>("m01"));
    controller->Continue(before);
    for (int i = 0; i < 8; ++i)
    {
        Step(0.1);
        // Both models step together, through the rest of the fade and beyond. Comparing after each
        // step would reveal a lost fade weight or time, not just a different end.
        EXPECT_FLOAT_EQ(hips->localPosition().y, height()) << i;
    }
    EXPECT_EQ(controller->GetState().name, "run");

    // States of another machine mean nothing to it.
    controller->setController(m_bundle->Load<StateMachine>("gate"));
    controller->Continue(before);
    EXPECT_EQ(controller->GetState().name, "shut");
    EXPECT_EQ(controller->speed, 2);
}

TEST_F(ControllerTest, ASpringManagerTellsAFrameLaterThatItIsReady)
{
    auto* manager = m_model->AddComponent<SpringManager>();
    int calls = 0;
    manager->onInitialised.Add([&] { ++calls; });
    EXPECT_EQ(calls, 0);
    Step();
    EXPECT_EQ(calls, 1);
    manager->setEnabled(false);
    manager->waitForInit = true;
    // Enabling it anew makes it ready anew, but waitForInit holds the call back through three
    // frames. Clearing the flag lets it out in the next one.
    manager->setEnabled(true);
    Steps(3);
    EXPECT_EQ(calls, 1);
    manager->waitForInit = false;
    Step();
    EXPECT_EQ(calls, 2);
    // It is on for a moment between two frames. The call that was due must be dropped with the
    // last switch, not come late.
    for (bool enabled : {false, true, false})
        manager->setEnabled(enabled);
    Step();
    EXPECT_EQ(calls, 2) << "switched off before it was ready";
}

TEST_F(ControllerTest, ScriptsDriveItByHashOrName)
{
    Use(m_bundle->Load<StateMachine>("body"));
    LuaState::Set("controller", Ref<AnimationController>(m_controller));
    Lua("controller:SetInteger(native.NameHash.Of('move'), 2) controller:Play('run', -1, 0) "
        "controller:Advance(0.5)");
    const std::pair<const char*, const char*> cases[] = {{"controller:GetInteger('move')", "2"},
                                                         {"controller:GetBool('nothing')", "false"},
                                                         {"controller:GetState():IsName('run')", "true"},
                                                         {"controller:GetState().normalizedTime", "0.25"},
                                                         {"controller:GetClip().name", "run"},
                                                         {"#controller.clips", "3"},
                                                         {"controller.usable", "true"}};
    for (const auto& [call, expected] : cases)
        EXPECT_EQ(Lua(std::string("return ") + call), expected) << call;
}

TEST_F(ControllerTest, ANameThatNobodyHasIsToldOnceWithTheLine)
{
    // The name "wave" belongs to this machine, not to the one in use. It is known to some
    // controller, so asking for it is no slip of the pen and is not logged.
    const Ref<StateMachine> other = New<StateMachine>();
    other->layers = {{.name = "Base", .states = {{.name = "wave"}}}};
    other->OnAfterRead();
    Use(m_bundle->Load<StateMachine>("body"));
    LuaState::Set("controller", Ref<AnimationController>(m_controller));
    m_controller->Play("jmup"); // the program may ask
    Lua("for i = 1, 2 do\ncontroller:Play('jmup')\ncontroller:SetTrigger(native.NameHash.Of('jupm')) end\n"
        "controller:Play('wave') controller:SetInteger('move', 1)\n"
        "local player, block = native.SceneObject('p'):AddComponent('ClipPlayer'), native.PropertyBlock()\n"
        "for i = 1, 2 do\nplayer:Play('wlak')\nblock:SetFloat('_Exposrue', 1)\nblock:SetFloat('_Exposure', "
        "1) end");
    std::string told;
    for (const std::string& line : log())
        told += line + "\n";
    EXPECT_EQ(told, "test:2: No animation controller has a state \"jmup\"\n"
                    "test:3: No animation controller has a parameter \"jupm\"\n"
                    "test:7: No clip player has a clip \"wlak\"\n"
                    "test:8: No shader has a property \"_Exposrue\"\n");
}

TEST_F(ControllerTest, EachUpdateModeHasItsClock)
{
    Use(m_bundle->Load<StateMachine>("body"));
    m_controller->Set("move", 2);
    Clock::setTimeScale(0.5);
    Clock::setFixedStep(0.125);
    // Half a second at half speed; two fixed steps fit into it.
    const std::pair<AnimationClock, double> cases[] = {
        {AnimationClock::Game, 0.125}, {AnimationClock::Unscaled, 0.25}, {AnimationClock::Fixed, 0.125}};
    for (const auto& [mode, expected] : cases)
    {
        m_controller->updateMode = mode;
        m_controller->Play("run", 0, 0.0);
        Step(0.5);
        EXPECT_NEAR(m_controller->GetState().normalizedTime, expected, 1e-6) << static_cast<int>(mode);
    }
}

TEST_F(ControllerTest, ARecordingIsScrubbed)
{
    Use(m_bundle->Load<StateMachine>("body"));
    m_controller->Set("move", 2);
    m_controller->Play("run");
    // Room for five poses. Seven advances of 0.25 s follow, and the recording ends with the fifth,
    // at 5 * 0.25 = 1.25 s.
    m_controller->StartRecording(5);
    for (int i = 0; i < 7; ++i)
        m_controller->Advance(0.25);
    m_controller->StopRecording();
    EXPECT_EQ(m_controller->recorderStopTime(), 1.25) << "no more than five poses";
    m_controller->StartPlayback();
    // The times go forwards and back, and 0.375 lies between the poses kept for 0.25 and 0.5, so
    // it has to be blended: halfway from 0.5 to 1 is 0.75.
    for (float time : {0.5f, 1.0f, 0.375f})
    {
        m_controller->playbackTime = time;
        m_controller->Advance(0);
        EXPECT_NEAR(height(), 2 * time, 1e-5);
    }
    // Scrubbing moves the bones but not the state, which stays where the seven advances left it:
    // 1.75 of 2 s.
    EXPECT_EQ(m_controller->GetState().normalizedTime, 0.875) << "stands still";
}

TEST_F(ControllerTest, DamagedContentIsRefusedWithAReason)
{
    const std::tuple<ContentFile, std::string> cases[] = {
        {{"bad.anim", R"({"length": -1})"}, "length"},
        {{"bad.anim", R"({"curves": [{"property": "localScale.x", "curve": [[0, "NaN"]]}]})"},
         "localScale.x"},
        {{"bad.anim", R"({"length": 1, "events": [{"time": "NaN", "functionName": "Hit"}]})"}, "Hit"},
        {{"bad.controller", R"({"layers": [{"states": [{"name": "fly", "speed": "Infinity"}]}]})"}, "fly"},
        {{"bad.controller", R"({"layers": [{"states": [{"name": "a", "transitions": [{"to": "b"}]}]}]})"},
         "\"b\""},
        {{"bad.controller", R"({"layers": [{"name": "Top"}]})"}, "Top"}};
    // The content is refused when the bundle is written, and the error has to name the culprit: a
    // field, a property, an event, a state or a layer.
    for (const auto& [file, reason] : cases)
    {
        BundleWriter writer;
        writer.Add("bad", file.name, file.content);
        EXPECT_THAT(writer.Write("bad").error(), testing::HasSubstr(reason));
    }
}

TEST_F(ControllerTest, AClipPlayerPlaysByNameBothWays)
{
    // Off, so that the clip player alone writes to the hips.
    m_controller->setEnabled(false);
    auto* player = m_model->AddComponent<ClipPlayer>();
    auto* run = m_bundle->Load<AnimationClip>("run");
    run->loop = false;
    run->events.clear();
    player->AddClip(run, "run");
    EXPECT_FALSE(player->Play("swim"));
    EXPECT_TRUE(player->Play("run"));
    Step(0.5);
    EXPECT_NEAR(height(), 1, 1e-5);
    // Runs past the end of a clip that does not loop. The state stops and its time returns to 0,
    // but the hips stay at the final height of 4.
    Step(5);
    EXPECT_FALSE(player->isPlaying());
    EXPECT_EQ(player->GetState("run")->time(), 0);
    EXPECT_NEAR(height(), 4, 1e-5) << "the last pose stays";

    player->GetState("run")->speed = -1;
    player->GetState("run")->setTime(2);
    player->Play("run");
    // Backwards from 2 s it reaches 1.5 s, at height 3.
    Step(0.5);
    EXPECT_NEAR(height(), 3, 1e-5);
    m_model->SetActive(false);
    m_model->SetActive(true);
    EXPECT_FALSE(player->isPlaying());
    player->GetState("run")->setTime(0.25);
    // Poses at the time just set although nothing plays: 0.25 s give 0.5.
    player->Sample();
    EXPECT_NEAR(height(), 0.5, 1e-5);

    // A state whose time was set does not mix into the one that plays.
    player->AddClip(m_bundle->Load<AnimationClip>("m01_run"), "other");
    player->GetState("other")->setTime(1);
    player->GetState("run")->speed = 1;
    player->Play("run");
    // Run goes on from 0.25 to 0.5 s and gives 1. The other state stands at 1 s, where its clip
    // has height 11, so even a small share of it would show.
    Step(0.25);
    EXPECT_NEAR(height(), 1, 1e-5);

    player->setEnabled(false);
    EXPECT_TRUE(player->isPlaying()) << "frozen";
    // Disabling just froze it; with the object gone the state is wound back too.
    m_model->SetActive(false);
    EXPECT_EQ(player->GetState("run")->time(), 0);
}

TEST_F(ControllerTest, TheBrainTakesTheHighestCameraRaisedLast)
{
    SceneObject* eye = SceneObject::Make("Eye");
    auto* camera = eye->AddComponent<Camera>();
    auto* brain = eye->AddComponent<CameraBrain>();
    auto* near = SceneObject::Make("Near")->AddComponent<VirtualCamera>();
    auto* far = SceneObject::Make("Far")->AddComponent<VirtualCamera>();
    near->follow = m_hips;
    near->offset = {0, 0, -2};
    near->fieldOfView = 30;
    Step();
    EXPECT_EQ(brain->activeCamera(), far);
    // The value does not change, but setting it counts as raising the camera, which puts it ahead
    // of its equals.
    near->setPriority(near->priority());
    Step();
    EXPECT_EQ(brain->activeCamera(), near) << "the one set last among equals";
    far->setPriority(0);
    Step();
    // The followed hips at (3, 0.5, 0) plus the offset of -2 along z. The lens comes from the same
    // camera.
    EXPECT_EQ(eye->transform()->position(), Vector3(3, 0.5f, -2));
    EXPECT_EQ(camera->fieldOfView, 30);
    far->setPriority(10);
    Step();
    EXPECT_EQ(brain->activeCamera(), far);
    brain->setEnabled(false);
    far->transform()->setPosition({7, 7, 7});
    Step();
    // The eye stays where the far camera had put it, since a disabled brain does not follow that
    // camera's move to 7.
    EXPECT_EQ(eye->transform()->position(), Vector3(0));
}

TEST_F(ControllerTest, ItPosesTheModelWhoseSkeletonItTookOver)
{
    // A story's anchor plays; the model below it brings its own controller, which is off.
    Ref<Asset> skeleton = New<AnimationClip>();
    auto wear = [&](const char* name)
    {
        Transform* model = SceneObject::Make(name, m_model->transform())->transform();
        auto* own = model->sceneObject()->AddComponent<AnimationController>();
        own->setSkeleton(skeleton);
        own->setEnabled(false);
        return SceneObject::Make("Hips", model)->transform();
    };
    Use(m_bundle->Load<ControllerAsset>("body"));
    Step();
    Transform* first = wear("First");
    m_controller->setSkeleton(skeleton);
    Step();
    m_hips->setLocalPosition({0, 7, 0});
    Step();
    EXPECT_EQ(first->localPosition().y, 1);
    EXPECT_EQ(m_hips->localPosition().y, 7) << "the anchor's own bones are left alone";

    first->parent()->sceneObject()->SetActive(false);
    Transform* second = wear("Second");
    // Set to the same value again, this makes the controller look for the model that now wears the
    // skeleton. The first one is inactive by then and is let go.
    m_controller->setSkeleton(skeleton);
    Step();
    EXPECT_EQ(second->localPosition().y, 1) << "a part was changed while it runs";
    EXPECT_EQ(first->localPosition().y, 0) << "back at rest for whoever wears it next";
}

TEST_F(ControllerTest, OutOfSightBonesRestWhileTimeAndEventsGoOn)
{
    SceneObject::Make("Camera")->AddComponent<Camera>()->transform()->setPosition({0, 0, -10});
    m_model->AddComponent<SpriteRenderer>();
    int steps = 0;
    m_model->GetComponent<Listener>()->heard = Action<std::string>([&](std::string) { ++steps; });
    m_controller->cullingMode = AnimationCulling::SkipTransforms;
    Use(m_bundle->Load<ControllerAsset>("body"));
    m_controller->Set("move", 1);
    m_controller->Play("run");
    Step(0.1);
    Step(0.1);
    EXPECT_NEAR(height(), 0.4f, 1e-4f);
    // Behind the camera, which stands at z = -10 and looks along +z.
    m_model->transform()->setPosition({0, 0, -50});
    Step(0.1);
    Step(1.4);
    EXPECT_NEAR(height(), 0.4f, 1e-4f);
    // The time ran on to 1.7 s while the height stayed that of 0.2 s. On the way it passed the
    // events at 0.5 and 1.5.
    EXPECT_EQ(steps, 2);
    m_controller->Play("jump");
    Step(0.02);
    EXPECT_FALSE(m_spine->sceneObject()->activeSelf()) << "what is switched off does not wait";
    m_controller->Play("run", 0, 0.75);
    m_model->transform()->setPosition({0, 0, 0});
    Step(0.02);
    Step(0.02);
    // Started at 0.75 of 2 s, run is at 1.5 s and height 3, and climbs on. In sight again, the
    // bones catch up with the time.
    EXPECT_GT(height(), 3);
}

TEST_F(ControllerTest, ALampThatBeginsToFlickerInAFlashDoesNotKeepItsBrightness)
{
    auto* lamp = m_hips->sceneObject()->AddComponent<Light>();
    m_controller->writeDefaults = true;
    auto flash = New<Counted>();
    // The 8 lies over the lamp's own value for as long as flash lives.
    lamp->intensity.Set(*flash, 8);
    Use(m_bundle->Load<StateMachine>("lamp"));
    Step();
    EXPECT_EQ(lamp->intensity, 8);
    flash = nullptr;
    // The clip wrote its 2 beneath the flash all along, and it shows once the flash is gone.
    EXPECT_EQ(lamp->intensity, 2);
    m_controller->setEnabled(false);
    // Back at rest the lamp has its own 1. The 8 that could be read when the animation began must
    // not be taken for the rest value.
    EXPECT_EQ(lamp->intensity, 1);
}
