/*
 * Tests what stories do to the running game, such as its fog, sun, sky, speed of time, camera and
 * the player's seat, and above all how these are put back. A test often builds a component on a
 * fresh object, advances with Steps and compares shared state, such as the current environment or
 * the clock, around the moment the object is hidden or destroyed. Weather that is to be put back
 * gets its fields while its object is inactive, so that they hold when it is activated. The
 * chapter tests add a loaded scene, a player and two stories whose effects overlap.
 */
#include "client/scene/look/HighFog.h"
#include "client/scene/scenes/XScene.h"
#include "client/story/graphs/BehaviourNodes.h"
#include "client/story/stage/StoryComponent.h"
#include "client/story/stage/XSCallEntityFunc.h"
#include "client/story/stage/XSCameraFollow.h"
#include "client/story/stage/XSFog.h"
#include "client/story/stage/XSQte.h"
#include "client/story/stage/XSStoryTalkBuble.h"
#include "client/story/stage/XStoryLineEffect.h"
#include "client/story/stage/XSWeather.h"
#include "client/world/entities/GMEntityManager.h"
#include "engine/device/Input.h"
#include "tests/client/story/StoryFixture.h"

namespace
{
class StageTest : public StoryTest
{
protected:
    // Both helpers ask for the current environment anew at each call, so after a change of the
    // active scene they speak of the new scene's fog.
    void SetFog(float start, float end)
    {
        Environment::current().fogStart = start;
        Environment::current().fogEnd = end;
    }
    Vector2 fog() const { return {Environment::current().fogStart, Environment::current().fogEnd}; }
};

TEST_F(StageTest, FogBlendsInAndBackAndStaysWhereItsBlendWasBrokenOff)
{
    SetFog(30, 200);
    auto* mist = SceneObject::Make("mist")->AddComponent<XSSceneFog>();
    mist->StartUpdate(true, {10, 50}, {0, 0});
    Steps(50);
    // Half of the way for both values: from 30 to 10 gives 20, and from 200 to 50 gives 125. The
    // whole blend thus takes about 100 steps.
    EXPECT_NEAR(fog().x, 20, 0.2);
    EXPECT_NEAR(fog().y, 125, 2);
    // The way back starts in the middle of the blend, yet must end exactly at the fog found before
    // the first one, not at the 20 and 125 it starts from.
    mist->StartUpdate(false, {10, 50}, {0, 0});
    Steps(50);
    EXPECT_GT(fog().x, 20);
    Steps(60);
    EXPECT_EQ(fog(), Vector2(30, 200));
    mist->StartUpdate(true, {10, 50}, {0, 0});
    Steps(20);
    // Destroying the object in mid-blend neither finishes the blend nor takes it back, so the fog
    // must equal this value to the last bit.
    const Vector2 reached = fog();
    EXPECT_LT(reached.x, 30);
    DestroyNow(mist->sceneObject());
    Steps(20);
    EXPECT_EQ(fog(), reached);
}

TEST_F(StageTest, WeatherPutsBackOnlyWhatItFound)
{
    SetFog(30, 200);
    auto* sun = SceneObject::Make("sun")->AddComponent<Light>();
    sun->intensity = 0.8f;
    Environment::current().sun = sun;
    // With 0 frames the weather is switched off before it has changed anything, with 40 while it
    // is dimming the sun. Both must leave the same values behind.
    for (const int frames : {0, 40})
    {
        SceneObject* object = SceneObject::Make("weather");
        // The component is added to an inactive object so that restore and sysFogChange are set
        // before it is first activated.
        object->SetActive(false);
        auto* weather = object->AddComponent<XSWeather>();
        weather->restore = weather->sysFogChange = true;
        object->SetActive(true);
        Steps(frames);
        EXPECT_EQ((sun->intensity < 0.8f), (frames > 0));
        object->SetActive(false);
        EXPECT_EQ(sun->intensity, 0.8f) << frames;
        EXPECT_EQ(fog(), Vector2(30, 200)) << frames;
        // The fog changes while the weather is off. Activated again, it has to note 5 and 50
        // afresh; if it kept the 30 and 200 of its first time, destroying it would bring those
        // back.
        SetFog(5, 50); // evening comes
        object->SetActive(true);
        DestroyNow(object);
        EXPECT_EQ(fog(), Vector2(5, 50)) << frames;
        SetFog(30, 200);
    }
}

TEST_F(StageTest, ChaptersInARowHaveTheirOwnWeatherAndLeaveThatOfTheScene)
{
    using Setting = XEnvironmentSetting;
    // The sun and the sky material are each held twice, by the environment and by the setting, so
    // the story's weather and the scene's own work on the same objects.
    auto* sun = SceneObject::Make("sun")->AddComponent<Light>();
    const auto shader = New<Shader>();
    shader->properties = {{"_Exposure"}, {"_Tint"}};
    const auto sky = New<Material>(shader);
    sky->SetFloat("_Exposure", 1);
    Environment& world = Environment::current();
    world.sun = sun;
    world.skybox = sky;
    auto* setting = SceneObject::Make("XScene")->AddComponent<Setting>();
    setting->sunSource = sun;
    setting->skyboxMaterial = sky;
    const auto night = New<Setting::WeatherDayandnight>();
    night->dayandNightType = Setting::DayandNightType::Night;
    night->sunIntensity = 0.5f;
    night->lfogEnd = 90;
    setting->parameter = {night};
    // Starts a story whose weather aims at the given value for both sun and exposure. The object
    // stays inactive until all is set.
    const auto begin = [](float intensity)
    {
        SceneObject* story = SceneObject::Make("story");
        story->SetActive(false);
        auto* weather = story->AddComponent<XSWeather>();
        weather->restore = weather->sysFogChange = true;
        weather->sumIntensity = weather->skyExposure = intensity;
        weather->sysFog = {1, 20};
        story->SetActive(true);
        return story;
    };
    Steps(2);
    SceneObject* one = begin(0.1f);
    Steps(200);
    EXPECT_EQ(sun->intensity, 0.1f) << "it stays";
    EXPECT_EQ(sky->GetFloat("_Exposure"), 0.1f);
    // No step lies between the end of one story and the start of the next, so the second begins
    // before the scene has had a frame to itself.
    DestroyNow(one);
    SceneObject* two = begin(0.3f);
    // The scene turns to night while the second story runs. The story's 0.3 has to win over the
    // night's 0.5 for as long as it lasts.
    setting->dayandNightType = Setting::DayandNightType::Night;
    Steps(200);
    EXPECT_EQ(sun->intensity, 0.3f);
    EXPECT_EQ(fog(), Vector2(1, 20));
    DestroyNow(two);
    // Checked without a step in between: the end of the story must itself bring the values that
    // hold for the scene now, not the ones the first story found.
    EXPECT_NEAR(sun->intensity, 0.5f, 0.01) << "night has fallen meanwhile";
    EXPECT_NEAR(fog().y, 90, 0.1);
    EXPECT_EQ(sky->GetFloat("_Exposure"), 1);
}

TEST_F(StageTest, WeatherIsPutBackWhereItWasFound)
{
    SetFog(30, 200);
    // Held by reference, because after the change of scene current() returns another environment
    // and this one could no longer be asked.
    const Ref<Environment> first = &Environment::current();
    SceneObject* object = SceneObject::Make("weather");
    object->SetActive(false);
    Scenes::Persist(object); // as stories are
    auto* weather = object->AddComponent<XSWeather>();
    weather->restore = weather->sysFogChange = true;
    object->SetActive(true);
    Steps(40);
    Scenes::SetActive(Scenes::Create("Next"));
    SetFog(1, 2);
    Steps(40);
    EXPECT_EQ(fog(), Vector2(1, 2)) << "another scene is none of its business";
    DestroyNow(object);
    EXPECT_EQ(fog(), Vector2(1, 2));
    // The fog goes back into the environment it was taken from, though that one is no longer
    // current.
    EXPECT_EQ(first->fogEnd, 200);
}

TEST_F(StageTest, TheSkyOfAStoryEndsWithItsSceneAtTheLatest)
{
    const auto shader = New<Shader>();
    shader->properties = {{"_Exposure"}, {"_Tint"}};
    // As the material is shared, an exposure left behind by a story in one scene would show in the
    // next one too. So it must be 1 again at the end of each round.
    const auto sky = New<Material>(shader); // all scenes have the same
    sky->SetFloat("_Exposure", 1);
    const Ref<Scene> next = Scenes::active();
    for (const std::string end :
         {"before its scene", "with its scene", "after its scene", "in another scene"})
    {
        const Ref<Scene> scene = Scenes::Create("Valley");
        Scenes::SetActive(scene);
        Environment::current().skybox = sky;
        SceneObject::Make("XScene")->AddComponent<XEnvironmentSetting>()->skyboxMaterial = sky;
        const Ref<SceneObject> story = SceneObject::Make("story");
        story->AddComponent<XSWeather>();
        // Long enough for the exposure to arrive exactly at the 0.2 that the weather aims at when
        // nothing else is set.
        Steps(250);
        EXPECT_EQ(sky->GetFloat("_Exposure"), 0.2f);
        if (end == "before its scene")
        {
            // This weather was not told to restore, so its end alone changes nothing. It is the
            // unloading of the scene further down that brings back 1.
            DestroyNow(story);
            EXPECT_EQ(sky->GetFloat("_Exposure"), 0.2f) << "it stays";
        }
        else if (end != "with its scene")
            Scenes::Persist(story);
        if (end == "in another scene")
        {
            // With another scene active, the end of the story is enough: the exposure is 1 before
            // its own scene is unloaded.
            Scenes::SetActive(next);
            DestroyNow(story);
            EXPECT_EQ(sky->GetFloat("_Exposure"), 1);
        }
        Scenes::Unload(scene);
        Step();
        // Only a persisted story that has not been destroyed above is still there, which is the
        // case of the story that ends after its scene. The reference is empty in the others.
        if (story)
            DestroyNow(story);
        EXPECT_EQ(sky->GetFloat("_Exposure"), 1) << end;
    }
}

TEST_F(StageTest, AQuickTapCountsOnceAndTimeGoesOnAfterwards)
{
    SceneObject* object = SceneObject::Make("qte");
    auto* qte = object->AddComponent<XSQteStory>();
    TakeLog("m_KuangAnim is null");
    std::vector<bool> answers;
    qte->onQteCallBack.Add([&](bool tapped) { answers.push_back(tapped); });
    // Time is slowed as soon as the component is added, before any step.
    EXPECT_EQ(Clock::timeScale(), 0.02f);
    Steps(50);
    // The button stays down for 200 steps, beyond the time allowed. Still one answer is given, and
    // the end of the time adds no second, false one.
    Input::PostMouseButton(0, true);
    Steps(200);
    Input::PostMouseButton(0, false);
    EXPECT_EQ(answers, std::vector{true});
    EXPECT_TRUE(qte->isSuceess) << "also when the time is over";
    EXPECT_EQ(Clock::timeScale(), 1);
    object->SetActive(false);
    object->SetActive(true);
    TakeLog("m_KuangAnim is null");
    // The listener destroys the object while it is being told of the result. The speed of time
    // must be back at 1 nevertheless. The first listener is still attached after the object was
    // hidden and shown, hence the false added to its answers.
    qte->onQteCallBack.Add([&](bool) { DestroyNow(object); });
    Steps(120);
    EXPECT_EQ(answers, (std::vector{true, false}));
    EXPECT_EQ(Clock::timeScale(), 1);
}

TEST_F(StageTest, AThumbThatRestsHidesNoQuickTap)
{
    // The finger is down before the component exists and never lifts. It must not count as a tap,
    // nor keep the second finger from counting.
    Input::PostTouch(0, TouchPhase::Began, {100, 100});
    Step();
    auto* qte = SceneObject::Make("qte")->AddComponent<XSQteStory>();
    TakeLog("m_KuangAnim is null");
    Steps(10);
    EXPECT_FALSE(qte->isSuceess);
    Input::PostTouch(1, TouchPhase::Began, {900, 100});
    Steps(2);
    EXPECT_TRUE(qte->isSuceess);
}

TEST_F(StageTest, BubblesKeepTheirSizeAndFadeFarAway)
{
    SceneObject* eye = SceneObject::Make("eye");
    SceneObject* object = SceneObject::Make("bubble");
    auto* bubble = object->AddComponent<XSStoryTalkBuble>();
    bubble->canvasGroup = object->AddComponent<CanvasGroup>();
    bubble->fadeSpeed = 0;
    bubble->camera = eye->transform();
    Step();
    bubble->target = SceneObject::Make("speaker")->transform();
    // Each entry gives a distance, the scale and the opacity to expect. The scale grows with the
    // distance, but 35.6 and 40.6 both give 1.8, so it has a limit. Between those two the opacity
    // falls from one half to nothing.
    for (const auto& [distance, size, alpha] :
         {std::array{10.0f, 1.2f, 1.0f}, {40.6f, 1.8f, 0.0f}, {35.6f, 1.8f, 0.5f}})
    {
        eye->transform()->setPosition({0, 2, -distance});
        Step();
        EXPECT_NEAR(object->transform()->localScale().x, size, 1e-4);
        EXPECT_NEAR(bubble->canvasGroup->alpha, alpha, 1e-4);
    }
}

TEST_F(StageTest, ALineLeadsToTheBodyThatIsWornNow)
{
    SceneObject* object =
        ObjectFromJson(R"({"children": [{"name": "target", "components": [{"type": "ParentConstraint"}]}]})");
    auto* line = object->AddComponent<XStoryLineEffect>();
    const Ref<XStoryLineEffect::EffecstNode> node = New<XStoryLineEffect::EffecstNode>();
    node->tran = object->transform();
    line->listNode = {node};
    // The bone is destroyed and replaced by one at another height, as when a body is changed. The
    // constraint must follow the new end: a source kept from the first round would leave the child
    // at 1 instead of 2.
    for (const float height : {1.0f, 2.0f})
    {
        SceneObject* bone = SceneObject::Make("bone");
        bone->transform()->setPosition({0, height, 0});
        node->end = bone->transform();
        Steps(2);
        EXPECT_EQ(object->transform()->GetChild(0)->position().y, height);
        DestroyNow(bone);
    }
}

TEST_F(StageTest, ThePlayerTurnsTheCameraWithinItsLimits)
{
    SceneObject* rig =
        ObjectFromJson(R"({"children": [{"name": "Yaw", "children": [{"name": "Pivot", "children": [
        {"name": "CameraPos", "children": [{"name": "Camera"}]}]}]}]})");
    // The component sits on Yaw, yet it is the rig above that is moved to the hero, and this
    // happens even before start is set.
    auto* follow = rig->transform()->GetChild(0)->sceneObject()->AddComponent<XSCameraFollow>();
    SceneObject* hero = SceneObject::Make("hero");
    SceneObject* view = SceneObject::Make("view");
    hero->transform()->setPosition({5, 0, 5});
    view->transform()->setLocalPosition({0, 0, -15});
    follow->m_Target = hero->transform();
    follow->cameraTarget = view->transform();
    Steps(5);
    EXPECT_TRUE(NearlyEqual(rig->transform()->position(), {5, 0, 5}));
    follow->start = true;
    Steps(100);
    EXPECT_NEAR(rig->transform()->Find("Yaw/Pivot/CameraPos/Camera")->localPosition().z, -15, 0.5);
    follow->SimpleControll(15, 200, 100);
    // The 15 arrives unchanged as y, while 200 and 100 do not get through: x ends at 73 and z at
    // 30.
    EXPECT_EQ(follow->m_RotateAngles, Vector3(73, 15, 30));
    // A NaN that got into the angles would stay in every sum made from them, so such input has to
    // leave them as they were.
    follow->SimpleControll(NAN, INFINITY, NAN);
    EXPECT_EQ(follow->m_RotateAngles, Vector3(73, 15, 30));
}

TEST_F(StageTest, StoriesMoveThePlayerThroughItsScriptObject)
{
    const auto call = [](XSCallEntityFunc::EntiyFun func, std::vector<std::string> args)
    {
        SceneObject* object = SceneObject::Make("call");
        auto* component = object->AddComponent<XSCallEntityFunc>();
        component->func = func;
        component->args = std::move(args);
    };
    using Fun = XSCallEntityFunc::EntiyFun;
    call(Fun::SetRotationV, {"90"});
    // The scripts have no player yet. The call is reported in the log and goes no further.
    Step();
    TakeLog("FightRoleData.localPlayer.centity null, funName=SetRotationV");
    Lua(R"(
        log = {}
        local function note(name) return function(self, ...) assert(type(self) == "table")
            log[#log + 1] = name .. table.concat({...}, " ") end end
        FightRoleData = {localPlayer = {SetPosition = note("P"), SendPosToServer = note("S"),
            centity = {SetRotationV = note("R")}}})");
    call(Fun::SetPositionToServer, {"1", "abc", "3"});
    call(Fun::SetRotationV, {"90.5"});
    call(Fun::SetRotationV, {"1", "2"});
    Step();
    // The text "abc" counts as 0.0. A single angle becomes the middle one of three, so 90.5 is
    // passed as 0 90.5 0. The call with two arguments leaves no entry at all.
    EXPECT_EQ(Lua("return table.concat(log, ', ')"), "P1.0 0.0 3.0, S, R0 90.5 0");
}

TEST_F(StageTest, AStoryIsLoadedShownAndGivenBack)
{
    files.push_back({"story.prefab", R"({"components": [{"type": "XStoryAvatarSimpleControl"}],
        "children": [{"name": "Voice_01", "components": [{"type": "AudioSource"}]}, {"name": "seat"},
                     {"name": "sparks", "layer": "Particle_High"}]})"});
    Offer(files);
    SceneObject* holder = SceneObject::Make("StoryHolder");
    LuaState::Set("story", Ref<StoryComponent>(holder->AddComponent<StoryComponent>()));
    Lua(R"(done, last = 0, 0
        story.onComplete = function() done = done + 1 end
        story.onProgress = function(p) last = p end
        story:LoadAsset("missing.prefab"))");
    TakeLog("There is no asset \"missing.prefab\"");
    // A failed load also calls onComplete, so scripts that wait for it are not left hanging. They
    // have to look at error to tell the difference.
    StepUntil([&] { return Lua("return done") == "1"; });
    EXPECT_NE(Lua("return story.error"), "");
    EXPECT_EQ(Lua("return story.curObj"), "nil");
    Lua("story:LoadAsset('story.prefab')");
    StepUntil([&] { return Lua("return done") == "2"; });
    // The text begins with the name, so the error of the failed load has been cleared. The object
    // is loaded but inactive: showing it is a step of its own.
    EXPECT_EQ(
        Lua("return story.error .. story.curObj.name .. ' ' .. last .. tostring(story.curObj.activeSelf)"),
        "story 1.0false");
    EXPECT_EQ(Lua("return story.curObj.transform:Find('sparks').sceneObject.activeSelf"), "false")
        << "the device is too slow for them";
    Lua("story:SetAttachTarget('seat') story:ActiveStoryGameObject()");
    const auto used = AssetManagement::AssetCache::AllInstanceObjectMap().size();
    // Hiding the holder is enough to give the story back: one instance fewer is counted, and
    // curObj is nil at once.
    holder->SetActive(false);
    EXPECT_EQ(AssetManagement::AssetCache::AllInstanceObjectMap().size(), used - 1);
    EXPECT_EQ(Lua("return story.curObj"), "nil");
}

/// Stories that hide the pavilion, which stands in the world's scene. Each slows the game down, and has a seat.
class ChaptersTest : public StageTest
{
protected:
    // Loads the scene and both stories without showing either. The scripts know the stories as one
    // and two.
    void SetUp() override
    {
        StageTest::SetUp();
        files.push_back({"talk.asset",
                         R"({"type": "Timeline", "fields": {"tracks": )" +
                             Actions(Action(0.1, R"("storyAction": "Play")") + "," + Action(9, "")) + "}}"});
        files.push_back({"chapter.prefab", R"({"components": [
            {"type": "TimelinePlayer", "fields": {"timeline": {"asset": "talk.asset"}}},
            {"type": "XSQte", "fields": {"scale": 0.25}},
            {"type": "XSSceneObjectActive", "fields": {
                "objectRelative": "pavilion", "type": "Inactive", "m_Revert": true}}],
            "children": [{"name": "seat"}]})"});
        Offer({{"valley.scene", R"({"objects": [{"name": "XScene", "children": [{"name": "pavilion"}]}]})"}},
              "valley");
        Offer(files);
        XScene::LoadScene("valley.scene", LoadSceneMode::Single);
        // The assignment inside the condition is meant: it keeps the pavilion for the tests once
        // the scene has come.
        StepUntil([&] { return (pavilion = Scenes::FindObject("pavilion")) && XScene::activeXScene; });
        // Neither the usual 1 nor the 0.25 of the stories, so a story that reset the speed to 1
        // instead of the value it found would be noticed.
        Clock::setTimeScale(0.5);
        RirUdero::GMEntityManager::Initialize();
        player = RirUdero::GMEntityManager::CreateEntity(1);
        RirUdero::GMEntityManager::setLocalEntity(player);
        for (const char* name : {"one", "two"})
        {
            auto* story = SceneObject::Make(name)->AddComponent<StoryComponent>();
            LuaState::Set(name, Ref<StoryComponent>(story));
            story->LoadAsset("chapter.prefab");
            StepUntil([&] { return story->curObj() != nullptr; });
        }
    }
    bool isSeated() const { return player->movement.moveMode() == RirUdero::MoveMode::SPECIAL_ATTACHTARGET; }
    // The state that has to hold whenever no story is shown: the pavilion visible, time at one
    // half and the player not seated.
    void ExpectTheGameAsBefore()
    {
        EXPECT_TRUE(pavilion->activeSelf());
        EXPECT_EQ(Clock::timeScale(), 0.5);
        EXPECT_FALSE(isSeated());
    }

    SceneObject* pavilion = nullptr;
    Ref<RirUdero::GMEntity> player;
};

TEST_F(ChaptersTest, NothingActsBeforeTheStoryIsShown)
{
    Steps(5);
    ExpectTheGameAsBefore();
    EXPECT_EQ(Heard(), "");
    Lua("one.curObj:GetComponent('StoryActionControl'):SetMessageName('OVER') one:ActiveStoryGameObject()");
    EXPECT_FALSE(pavilion->activeSelf());
    EXPECT_EQ(Clock::timeScale(), 0.25);
    Steps(50);
    EXPECT_EQ(Heard(), "DO_ACTION -1");
    Lua("one:Destory()");
    // The message is there right after the call, with no step between. DO_ACTION is not repeated,
    // as Heard gives only what came since it was last asked.
    EXPECT_EQ(Heard(), "OVER -1, FINISH_TOTALTIMELINE -1") << "scripts may listen for the next story by now";
    ExpectTheGameAsBefore();
}

TEST_F(ChaptersTest, OneFollowsTheOther)
{
    Lua("one:ActiveStoryGameObject() one:SetAttachTarget('seat')");
    Steps(5);
    // The second story starts while the first still runs, so it finds the pavilion hidden, time at
    // 0.25 and the seat taken. It also attaches before it is shown, the other way round from the
    // first.
    Lua("two:SetAttachTarget('seat') two:ActiveStoryGameObject()");
    Steps(5);
    Lua("one:Destory()");
    // The end of the first story must not undo what the second still needs. The first round looks
    // at once, the second five steps later, in case something is put back late.
    for (int i = 0; i < 2; ++i)
    {
        EXPECT_FALSE(pavilion->activeSelf());
        EXPECT_EQ(Clock::timeScale(), 0.25);
        EXPECT_TRUE(isSeated());
        Steps(5);
    }
    // Now the game's own state has to return, not the one the second story found when it began.
    Lua("two:Destory()");
    ExpectTheGameAsBefore();
    Steps(5);
    ExpectTheGameAsBefore();
}

TEST_F(ChaptersTest, ScriptsMayGoOnAsSoonAsTheyHearOfTheEnd)
{
    Lua("one:ActiveStoryGameObject() one:SetAttachTarget('seat')");
    Steps(50);
    // The listener clears itself first, so that a further -1 cannot start it again. It then shows
    // the second story and loads the first anew, although it was the loading of the first that set
    // it off. That new load must win, and the seat must stay with the second story.
    Lua(R"(answer = function(code)
            if code == -1 then
                answer = nil
                two:ActiveStoryGameObject() two:SetAttachTarget('seat')
                one:LoadAsset('chapter.prefab')
            end
        end
        one:LoadAsset(''))");
    Steps(5);
    EXPECT_FALSE(pavilion->activeSelf());
    EXPECT_TRUE(isSeated());
    EXPECT_EQ(Lua("return one.curObj.name"), "chapter");
    Lua("one:Destory() two:Destory()");
    ExpectTheGameAsBefore();
}

TEST_F(ChaptersTest, NobodyKeepsTheSeatOfAStoryThatAScriptHasDestroyed)
{
    // Two ways past the usual end: the shown object is destroyed before its story is told to end,
    // or the object that holds the story component is destroyed with no call to Destory.
    for (const auto& [story, end] : {std::pair("one", "native.Object.DestroyNow(one.curObj) one:Destory()"),
                                     {"two", "native.Object.Destroy(two.sceneObject)"}})
    {
        Lua(story + std::string(":ActiveStoryGameObject() ") + story + ":SetAttachTarget('seat')");
        Steps(5);
        EXPECT_TRUE(isSeated()) << end;
        Lua(end);
        Steps(5);
        EXPECT_FALSE(isSeated()) << end;
    }
}

TEST_F(StageTest, BehaviourGraphsBecomeScripts)
{
    const auto graph = New<EntityNodeGraph>();
    const auto root = New<RootNode>();
    const auto move = New<NpcMoveNode>();
    const auto check = New<NpcTaskConditionNode>();
    const auto say = New<LogNode>();
    // Sets both directions of a link, since the export reads outputs and inputs separately.
    const auto link = [](BehaviourNode& from, BehaviourNode& to)
    {
        from.children.emplace_back(&to);
        to.parents.emplace_back(&from);
    };
    link(*root, *move);
    link(*root, *check);
    link(*move, *say);
    link(*check, *say);
    // This closes a circle, so the export must stop at nodes it has already met or it would never
    // end.
    link(*say, *root); // back to the start
    move->point = {1, 2.5f, 0};
    check->conditionType = TaskCondition::TaskAccepted;
    say->log = "say \"hi\"\n";
    graph->nodes = {root, move, check, say};
    EXPECT_EQ(graph->FileName(), "");
    graph->ExportLua();
    const auto text = Files::ReadText(EntityNodeGraph::Outpath() + ".lua");
    ASSERT_TRUE(text);
    LuaState::Set("tab", LuaTable(LuaState::Run(*text, "bt").at(0)));
    // Nodes are numbered by following the links from the root, not by their order in graph->nodes:
    // root 1, move 2, say 3, check 4. So root leads to 2 and 4, and check leads to 3. The input of
    // say names only move, though check links to it too. As Lua counts from 1, point[2] is the
    // 2.5.
    EXPECT_EQ(
        Lua(R"(local n = tab.nodes; return #n .. n[1].nodeType .. n[2].nodeType .. n[2].point[2] .. n[3].log ..
        n[4].conditionType .. "|" .. table.concat(n[1].output, ",") .. "|" .. table.concat(n[3].input, ",") .. "|" ..
        table.concat(n[4].output, ","))"),
        "4RootNodeNpcMoveNode2.5say \"hi\"\n1|2,4|2|3");
    // A second root is refused with a message in the log.
    graph->nodes.push_back(New<RootNode>());
    graph->ExportLua();
    TakeLog("不能有两个root");
}
} // namespace
