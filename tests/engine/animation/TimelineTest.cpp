/*
 * Runs timelines frame by frame and compares what their clips, mixers and bound objects do with an
 * expected log. The test nodes append to one shared list, s_calls, which TakeCalls empties, so a
 * check sees just what happened since the last one. Most tests describe their tracks in JSON,
 * which Use loads from a bundle and gives to the player; Play, Step and the checks follow. The
 * first step after Play shows the start time without advancing, so the expected times lag one step
 * behind the sum of the steps.
 */
#include "engine/animation/ActivationTrack.h"
#include "engine/animation/AnimationController.h"
#include "engine/animation/AnimationTrack.h"
#include "engine/animation/TimelinePlayer.h"
#include "engine/objects/ActiveOverride.h"
#include "engine/objects/Register.h"
#include "tests/engine/animation/Listener.h"
#include "tests/support/Bundles.h"
#include "tests/support/Fixture.h"

namespace
{
// Shared by the test nodes and Lamp, and outlives a single test, which is why SetUp clears it.
std::vector<std::string> s_calls;

std::string Number(double value)
{
    std::string text = std::to_string(value);
    // Cuts after two decimals. std::to_string has rounded to six before, so a time of 4.0999999999
    // still reads 4.10 and not 4.09.
    return text.substr(0, text.find('.') + 3);
}

/// Writes down what it is told.
class CueNode : public ClipBehaviour
{
public:
    explicit CueNode(std::string cue) : m_cue(std::move(cue)) {}
    void OnGraphStart(Playable&) override { s_calls.push_back("start " + m_cue); }
    void OnPlay(Playable&) override { s_calls.push_back("play " + m_cue); }
    void OnPause(Playable& self) override
    {
        // Tells two reasons for a pause apart: "hold" when the clip is still playing and only the
        // player stands still, "pause" when the clip itself is over.
        s_calls.push_back((self.isPlaying() ? "hold " : "pause ") + m_cue);
    }
    void OnDestroy(Playable&) override { s_calls.push_back("destroy " + m_cue); }

private:
    std::string m_cue;
};

class Cue : public ClipAsset
{
    REGISTERED(Cue)

public:
    std::string cue;
    bool blending = false;

    int capabilities() const override
    {
        // Only clips that can blend fade into each other where they overlap.
        return blending ? ClipCapabilities::Blending : ClipCapabilities::None;
    }
    Ref<Playable> CreatePlayable(Graph& graph, SceneObject*) override
    {
        // Throws while the graph is being built, after the clips before it have already got their
        // nodes.
        if (cue == "broken")
            throw std::runtime_error("This cue is broken");
        return Playable::Make(graph, New<CueNode>(cue));
    }
};

/// Pauses the player when its second clip begins, and writes down the weights.
class CueMixer : public ClipBehaviour
{
public:
    void OnFrame(Playable& self) override
    {
        std::string weights = Number(self.time()) + ":";
        for (int i = 0; i < self.inputCount(); ++i)
            weights += " " + Number(self.GetInputWeight(i));
        s_calls.push_back(weights);
        // The weight of the second clip stays above 0 after Resume, so without m_hasPaused the
        // next frame would pause the player again. The flag belongs to the mixer, and a newly
        // built one may pause once more.
        if (!m_hasPaused && self.inputCount() > 1 && self.GetInputWeight(1) > 0)
        {
            m_hasPaused = true;
            self.graph()->player()->Pause();
        }
    }

private:
    bool m_hasPaused = false;
};

class CueTrack : public Track
{
    REGISTERED(CueTrack)

public:
    Ref<Playable> CreateMixer(Graph& graph, SceneObject*, int inputCount) override
    {
        return Playable::Make(graph, New<CueMixer>(), inputCount);
    }
};

/// Writes down when it is switched on.
class Lamp : public Component
{
    REGISTERED(Lamp)

protected:
    void OnEnable() override { s_calls.push_back("on"); }
};

/// Calls back once while it is evaluated.
class CallTrack : public Track
{
public:
    std::function<void(TimelinePlayer&)> call;

    Ref<Playable> CreateMixer(Graph& graph, SceneObject*, int inputCount) override
    {
        class Mixer : public ClipBehaviour
        {
        public:
            explicit Mixer(CallTrack* track) : m_track(track) {}
            void OnFrame(Playable& self) override
            {
                // Empties the member before calling, so that an evaluation started by the call
                // can't run it again. The function lives on in the local variable even if the
                // track goes away meanwhile, and nothing of the mixer is touched afterwards.
                if (auto once = std::exchange(m_track->call, {}))
                    once(*self.graph()->player());
            }

        private:
            Ref<CallTrack> m_track;
        };
        return Playable::Make(graph, New<Mixer>(this), inputCount);
    }
};
} // namespace

REGISTER(Lamp, Component) {}

// The JSON of the tests refers to these names, so they have to match it.
REGISTER(Cue, ClipAsset)
{
    c.Constructor<>();
    c.Field<&Cue::cue>("cue");
    c.Field<&Cue::blending>("blending");
}

REGISTER(CueTrack, Track)
{
    c.Constructor<>();
}

class TimelineTest : public FrameTest
{
protected:
    void SetUp() override
    {
        FrameTest::SetUp();
        Scenes::Create("Stage");
        // Drops what the end of the previous test may have logged.
        s_calls.clear();
        m_player = SceneObject::Make("Player")->AddComponent<TimelinePlayer>();
        // Added before any handler of a test, so m_stops already counts the current stop when a
        // later handler reads it.
        m_player->onStopped.Add([this](TimelinePlayer*) { ++m_stops; });
    }
    void TearDown() override
    {
        // The base class tears down first, while the bundle is still held.
        FrameTest::TearDown();
        m_bundle = nullptr;
    }

    // Takes the JSON array of tracks and puts the timeline into the player, replacing the one
    // before. The bundle also holds rise.anim, whose height equals its time from 0 to 4, so that
    // tests can read the clip's time off an object's height.
    Timeline* Use(const std::string& tracks)
    {
        m_bundle =
            OpenBundle({{"story.asset", R"({"type": "Timeline", "fields": {"tracks": )" + tracks + "}}"},
                        {"rise.anim", R"({"length": 4, "curves": [{"property": "localPosition.y",
                                   "curve": {"keys": [{"time": 0, "value": 0, "outSlope": 1},
                                                      {"time": 4, "value": 4, "inSlope": 1}]}}]})"}});
        auto* timeline = m_bundle->Load<Timeline>("story");
        m_player->setTimeline(timeline);
        return timeline;
    }
    static std::vector<std::string> TakeCalls() { return std::exchange(s_calls, {}); }

    Ref<Bundle> m_bundle;
    TimelinePlayer* m_player = nullptr;
    int m_stops = 0;
};

using testing::ElementsAre;

TEST_F(TimelineTest, AMixerPausesThePlayerUntilItIsToldToGoOn)
{
    Use(R"([{"type": "CueTrack", "fields": {"name": "Cues", "clips": [
        {"start": 0, "duration": 1, "asset": {"type": "Cue", "fields": {"cue": "a"}}},
        {"start": 1, "duration": 1, "asset": {"type": "Cue", "fields": {"cue": "b"}}}]}}])");
    EXPECT_EQ(m_player->duration(), 2);
    m_player->Play();
    EXPECT_THAT(TakeCalls(), ElementsAre("start a", "start b"));
    Step(0.5);
    EXPECT_THAT(TakeCalls(), ElementsAre("play a", "0.00: 1.00 0.00"));
    // The mixer sees b at 1 and pauses the player from within the frame. That is why "hold b"
    // follows the weights, and the three steps below change neither time nor log.
    Steps(2, 0.5);
    EXPECT_THAT(TakeCalls(),
                ElementsAre("0.50: 1.00 0.00", "pause a", "play b", "1.00: 0.00 1.00", "hold b"));
    EXPECT_EQ(m_player->state(), TimelineState::Paused);
    Steps(3, 0.5);
    EXPECT_EQ(m_player->time(), 1);
    EXPECT_THAT(TakeCalls(), ElementsAre());

    m_player->Resume();
    Step(0.5);
    EXPECT_EQ(m_player->time(), 1.5);
    EXPECT_EQ(m_stops, 0);
    // Would reach 2.25 but is cut to the duration of 2. The last clip still has its full weight
    // there, and only then is the graph taken down.
    Step(0.75);
    EXPECT_THAT(TakeCalls(), ElementsAre("play b", "1.50: 0.00 1.00", "2.00: 0.00 1.00", "pause b",
                                         "destroy a", "destroy b"));
    EXPECT_EQ(m_player->time(), 2) << "for the next step to see";
    EXPECT_EQ(m_player->state(), TimelineState::Stopped);
    EXPECT_EQ(m_stops, 1);
    // Ending by itself left the time at 2. Stop sets it back to 0 but must not report a second
    // stop.
    m_player->Stop();
    EXPECT_EQ(m_stops, 1) << "was not under way";
    EXPECT_EQ(m_player->time(), 0);
}

TEST_F(TimelineTest, ALongFrameMissesNoShortClip)
{
    Use(R"([{"type": "CueTrack", "fields": {"name": "Cues", "clips": [
        {"start": 0, "duration": 1, "asset": {"type": "Cue", "fields": {"cue": "a"}}},
        {"start": 1.1, "duration": 0.1, "asset": {"type": "Cue", "fields": {"cue": "b"}}},
        {"start": 1.5, "duration": 0.1, "asset": {"type": "Cue", "fields": {"cue": "c"}}},
        {"start": 2, "duration": 8, "asset": {"type": "Cue", "fields": {"cue": "d"}}}]}}])");
    m_player->Play();
    Step(0.5);
    TakeCalls();
    // From 0 this step would reach 3 and jump over both b and c. Playback halts at 1.1 to show b,
    // and as the mixer pauses there, the rest of the step is dropped.
    Step(3);
    EXPECT_EQ(m_player->time(), 1.1) << "the mixer pauses there";
    EXPECT_THAT(TakeCalls(), ElementsAre("pause a", "play b", "1.10: 0.00 1.00 0.00 0.00", "hold b"));
    m_player->Resume();
    // Goes from 1.1 to 4.1 with an extra frame at 1.5 for c. Clip d needs none, as it is still
    // running at 4.1. Leaving b logs nothing, since it was held already.
    Step(3);
    EXPECT_NEAR(m_player->time(), 4.1, 1e-9);
    EXPECT_THAT(TakeCalls(), ElementsAre("play c", "1.50: 0.00 0.00 1.00 0.00", "pause c", "play d",
                                         "4.10: 0.00 0.00 0.00 1.00"));
    m_player->setTime(0);
    // A jump shows just the new time: the next step neither visits the short clips between 0 and 9
    // nor adds its own 3 seconds.
    m_player->setTime(9);
    Step(3);
    EXPECT_THAT(TakeCalls(), ElementsAre("9.00: 0.00 0.00 0.00 1.00")) << "who jumps there passes none";
}

TEST_F(TimelineTest, OverlappingClipsFadeAndMutedTracksShowAtTheNextBuild)
{
    Timeline* timeline = Use(R"([{"type": "GroupTrack", "fields": {"name": "Group", "tracks": [
        {"type": "CueTrack", "fields": {"name": "Cues", "clips": [
            {"start": 0, "duration": 3, "asset": {"type": "Cue", "fields": {"blending": true}}},
            {"start": 1, "duration": 3, "asset": {"type": "Cue", "fields": {"blending": true}}}]}}]}}])");
    m_player->clock = TimelineClock::Manual;
    // The clips overlap from 1 to 3. At 1.5 a quarter of that has passed, giving 0.75 and 0.25; at
    // 2.5 it is three quarters. The first Advance shows the time just set, the second one moves
    // on.
    m_player->setTime(1.5);
    m_player->Advance(1);
    EXPECT_EQ(s_calls.at(s_calls.size() - 2), "hold ") << "it is not under way";
    EXPECT_THAT(TakeCalls(), testing::Contains("1.50: 0.75 0.25"));
    m_player->Advance(1);
    EXPECT_THAT(TakeCalls(), testing::Contains("2.50: 0.25 0.75"));
    EXPECT_EQ(timeline->outputs().size(), 1u);
    LuaState::Set("timeline", Ref<Timeline>(timeline));
    // Makes the group its own child. Collecting outputs and the duration has to end all the same
    // and count the inner track once.
    Lua("local group = timeline.tracks[0] group.tracks:Add(group)");
    EXPECT_EQ(timeline->outputs().size(), 1u) << "a group may hold itself";
    EXPECT_EQ(timeline->duration(), 4);
    dynamic_cast<GroupTrack&>(*timeline->tracks[0]).tracks.pop_back();
    // Muting changes the duration at once, but the graph already built goes on playing the track
    // until Rebuild.
    timeline->tracks[0]->muted = true;
    EXPECT_EQ(timeline->duration(), 0) << "nobody waits for the end of a muted dialogue";
    m_player->Advance(0);
    EXPECT_THAT(TakeCalls(), testing::Contains("2.50: 0.25 0.75"));
    m_player->Rebuild();
    TakeCalls();
    m_player->Advance(0);
    EXPECT_THAT(TakeCalls(), ElementsAre());
}

TEST_F(TimelineTest, ItsAnimationWinsOverTheControllerAndObjectsComeAndGo)
{
    Use(R"([{"type": "AnimationTrack", "fields": {"name": "Hero", "clips": [
               {"start": 1, "duration": 2, "asset": {"type": "AnimationClipAsset",
                                                     "fields": {"clip": {"asset": "rise.anim"}}}}]}},
            {"type": "ActivationTrack", "fields": {"binding": {"name": "lamp"}, "clips": [
               {"start": 0, "duration": 1}, {"start": 2, "duration": 2}]}}])");
    SceneObject* hero = SceneObject::Make("Hero");
    SceneObject* lamp = SceneObject::Make("Lamp");
    auto machine = New<StateMachine>();
    auto still = New<AnimationClip>();
    // A single key, so the controller holds the height at 7 wherever the timeline doesn't animate
    // it.
    still->curves.push_back({"", "", "localPosition.y", {{{0, 7}}}, {}});
    machine->layers.push_back({"Base", 1, "", {{"still", still}}});
    machine->OnAfterRead();
    hero->AddComponent<AnimationController>()->setController(machine);
    const Ref<Track> rise = m_player->GetOutputs()[0].track;
    // The fallback serves only until a reference of the track's name is set; after that, hero
    // takes its place. The other track is looked up by its binding name, "lamp".
    rise->binding.fallback = lamp;
    EXPECT_EQ(m_player->GetBinding(rise), lamp) << "nobody is called like the track";
    m_player->SetReference("Hero", hero);
    m_player->SetReference("lamp", lamp);
    EXPECT_EQ(m_player->GetOutputs()[0].bound, hero);
    EXPECT_EQ(m_player->GetOutputs()[1].bound, lamp);
    m_player->wrap = TimelineWrap::Hold;
    m_player->Play();

    // One row a second for the times 0, 1, 2, 3, 4 and 4 again. The animation runs from 1 to 3
    // without its end, so 3 is back at the controller's 7. The lamp's last clip ends at 4 together
    // with the timeline and stays lit, because the held end still counts as part of it.
    struct
    {
        float height;
        bool isLit;
    } expected[] = {{7, true}, {0, false}, {1, true}, {7, true}, {7, true}, {7, true}};
    for (int second = 0; second < 6; ++second)
    {
        Step(1);
        EXPECT_NEAR(hero->transform()->localPosition().y, expected[second].height, 1e-5) << second;
        EXPECT_EQ(lamp->activeSelf(), expected[second].isLit) << second;
    }
    EXPECT_EQ(m_player->state(), TimelineState::Playing) << "holds its end";
    EXPECT_EQ(m_stops, 0);
    m_player->Play();
    EXPECT_EQ(m_player->time(), 0) << "from the end to the start";
    Steps(5, 1);
    // Made while the timeline controls the lamp, so it doesn't last: once the player lets go, the
    // lamp returns to how it was before Play.
    lamp->SetActive(false);
    // Counts as a stop but, unlike Stop, keeps the time.
    m_player->sceneObject()->SetActive(false);
    EXPECT_EQ(m_stops, 1);
    EXPECT_EQ(m_player->time(), 4) << "kept";
    EXPECT_TRUE(lamp->activeSelf()) << "as before";
}

TEST_F(TimelineTest, AnObjectOfTwoTimelinesIsAsBeforeTheFirst)
{
    Timeline* timeline =
        Use(R"([{"type": "ActivationTrack", "fields": {"binding": {"name": "lamp"}, "clips": [
        {"start": 5, "duration": 1}]}}])");
    SceneObject* lamp = SceneObject::Make("Lamp");
    auto* next = SceneObject::Make("Next")->AddComponent<TimelinePlayer>();
    next->setTimeline(timeline);
    // Both show times before 5, where the clip begins, so both hide the lamp. The second one
    // starts when it is hidden already and must not take that for the lamp's own state.
    for (TimelinePlayer* player : {m_player, next})
    {
        player->SetReference("lamp", lamp);
        player->Play();
        Step(1);
        EXPECT_FALSE(lamp->activeSelf());
    }
    m_player->Stop();
    EXPECT_FALSE(lamp->activeSelf()) << "the second one still hides it";
    next->Stop();
    EXPECT_TRUE(lamp->activeSelf());

    // The same with an override from elsewhere: next begins while the story hides the lamp, and
    // after both have let go, the lamp is active as at first.
    const auto story = New<Counted>();
    ActiveOverride::Set(*lamp, *story, false);
    next->Play();
    Step(1);
    next->Stop();
    ActiveOverride::Release(*lamp, *story);
    EXPECT_TRUE(lamp->activeSelf());
}

TEST_F(TimelineTest, ATimelineShowsWhatItsStoryAndAnotherOneHide)
{
    Timeline* timeline =
        Use(R"([{"type": "ActivationTrack", "fields": {"binding": {"name": "lamp"}, "clips": [
        {"start": 5, "duration": 1}]}}])");
    SceneObject* lamp = SceneObject::Make("Lamp");
    lamp->AddComponent<Lamp>();
    auto* next = SceneObject::Make("Next")->AddComponent<TimelinePlayer>();
    next->setTimeline(timeline);
    // Starts inside the clip, so this player shows the lamp while m_player, at 0, hides it. The
    // six short steps only bring it to 5.05, well before the end at 6.
    next->initialTime = 5;
    for (TimelinePlayer* player : {m_player, next})
    {
        player->SetReference("lamp", lamp);
        player->Play();
    }
    Step(0.01);
    // Drops the "on" of the start. Another one below would mean that the lamp had been switched
    // off and on between frames.
    s_calls.clear();
    const auto story = New<Counted>();
    ActiveOverride::Set(*lamp, *story, false);
    for (int i = 0; i < 5; ++i)
    {
        EXPECT_TRUE(lamp->activeSelf());
        Step(0.01);
    }
    EXPECT_TRUE(s_calls.empty()) << "it does not blink";
    // With the only one that shows it gone, the first player and the story, which both hide it,
    // decide.
    next->Stop();
    EXPECT_FALSE(lamp->activeSelf());
}

TEST_F(TimelineTest, AScriptSeesWhatItShowsButNotWhatAStoryDoes)
{
    Use(R"([{"type": "ActivationTrack", "fields": {"binding": {"name": "door"}, "clips": [
        {"start": 1, "duration": 1}]}}])");
    SceneObject* door = SceneObject::Make("Door");
    door->SetActive(false);
    const auto story = New<Counted>();
    // The story shows the door, yet a script goes on reading the door's own state, which is
    // inactive.
    ActiveOverride::Set(*door, *story, true);
    LuaState::Set("door", Ref<SceneObject>(door));
    EXPECT_EQ(Lua("return door.activeSelf"), "false");
    m_player->SetReference("door", door);
    m_player->Play();
    // The times are 0, 1 and 2. At 2 the timeline is over and lets go of the door, so the script
    // reads its own state again.
    for (const char* isShown : {"false", "true", "false"})
    {
        Step(1);
        EXPECT_EQ(Lua("return door.activeSelf"), isShown) << "at " << m_player->time();
    }
}

TEST_F(TimelineTest, ItsAnimationFadesInOverWhatTheControllerLeavesAlone)
{
    Use(R"([{"type": "AnimationTrack", "fields": {"name": "Hero", "clips": [
               {"duration": 4, "blendIn": 4, "asset": {"type": "AnimationClipAsset",
                                                       "fields": {"clip": {"asset": "rise.anim"}}}}]}}])");
    SceneObject* hero = SceneObject::Make("Hero");
    // An empty state machine writes no height, so the clip fades in from the object's own 0. At 3
    // seconds the clip gives 3 with a weight of 0.75, hence 2.25.
    hero->AddComponent<AnimationController>()->setController(New<StateMachine>());
    m_player->SetReference("Hero", hero);
    m_player->Play();
    for (float height : {0.0f, 0.25f, 1.0f, 2.25f}) // the second times a quarter of it
    {
        Step(1);
        EXPECT_NEAR(hero->transform()->localPosition().y, height, 1e-5);
    }
}

TEST_F(TimelineTest, AnInactivePlayerKeepsItsTimeAndTakesItsGraphAlong)
{
    Timeline* timeline = Use(R"([{"type": "AnimationTrack", "fields": {"clips": [{"duration": 4}]}},
        {"type": "CueTrack", "fields": {"clips": [{"asset": {"type": "Cue", "fields": {"cue": "a"}}}]}}])");
    // The player keeps 3 whether or not its object is ever active; NAN, and advancing while
    // inactive, leave it alone.
    for (bool isEverActive : {true, false})
    {
        SceneObject* object = SceneObject::Make("Waiting");
        object->SetActive(false);
        auto* player = object->AddComponent<TimelinePlayer>();
        player->setTimeline(timeline);
        player->setTime(3);
        player->setTime(NAN);
        object->SetActive(isEverActive);
        EXPECT_EQ(player->time(), 3);
        object->SetActive(false);
        player->Advance(0);
        player->Advance(INFINITY);
        EXPECT_EQ(player->time(), 3);
        TakeCalls();
        DestroyNow(object);
        Steps(2);
        // The bool serves as a count: one destroy for the player that was active, none for the
        // other.
        EXPECT_THAT(TakeCalls(), testing::Contains("destroy a").Times(isEverActive));
    }
}

TEST_F(TimelineTest, ItsAnimationRaisesTheEventsThatPlaybackPasses)
{
    Use(R"([{"type": "AnimationTrack", "fields": {"name": "Hero", "clips": [
               {"start": 1, "duration": 2, "asset": {"type": "AnimationClipAsset"}}]}}])");
    auto steps = New<AnimationClip>();
    steps->length = 2;
    // Times within the clip, which starts at 1, so on the timeline they fall at 1, 2.5 and 3. The
    // last lies exactly on the end, where looping could lose it.
    steps->events = {{0, "OnStep", "first"}, {1.5f, "OnStep", "late"}, {2, "OnStep", "last"}};
    auto& clip = *m_player->timeline()->tracks[0]->clips[0];
    static_cast<AnimationClipAsset&>(*clip.asset).clip = steps;
    SceneObject* hero = SceneObject::Make("Hero");
    std::vector<std::string> heard;
    hero->AddComponent<Listener>()->heard.Add([&](const std::string& foot) { heard.push_back(foot); });
    m_player->SetReference("Hero", hero);
    m_player->wrap = TimelineWrap::Loop;
    m_player->Play();
    Steps(4, 0.6); // shows 0, 0.6, 1.2 and 1.8
    EXPECT_THAT(std::exchange(heard, {}), ElementsAre("first"));
    Steps(2, 0.6); // 2.4 and, at the end, the start again
    EXPECT_THAT(std::exchange(heard, {}), ElementsAre("late", "last"));
    // Lands behind the event at 2.75 - 1 = 1.75 in the clip, so "late" at 1.5 has been jumped over
    // and must stay silent.
    m_player->setTime(2.75);
    Step(0.5);
    EXPECT_THAT(heard, ElementsAre()) << "playback did not pass what it jumped over";
}

TEST_F(TimelineTest, ItsClockMayStandStillLoopOrWaitForTheEndOfTheFrame)
{
    Use(R"([{"type": "CueTrack", "fields": {"clips": [{"duration": 2, "asset": {"type": "Cue"}}]}}])");
    m_player->wrap = TimelineWrap::Loop;
    m_player->Play();
    // Shows 0, 0.75, 1.5 and then 2.25, which wraps around the duration of 2 to 0.25.
    Steps(4, 0.75);
    EXPECT_NEAR(m_player->time(), 0.25, 1e-9);
    EXPECT_EQ(m_stops, 0);

    Clock::setTimeScale(0);
    Step(0.5);
    EXPECT_NEAR(m_player->time(), 0.25, 1e-9);
    m_player->clock = TimelineClock::Unscaled;
    Step(0.5);
    EXPECT_NEAR(m_player->time(), 0.75, 1e-9);
    Clock::setTimeScale(1);

    m_player->clock = TimelineClock::Manual;
    m_player->setTime(1);
    TakeCalls();
    // Only asks for an evaluation: nothing runs until the next step, which shows 1 without
    // advancing the manual clock.
    m_player->EvaluateLater();
    EXPECT_THAT(TakeCalls(), ElementsAre());
    Step(0.5);
    EXPECT_THAT(TakeCalls(), ElementsAre("1.00: 1.00"));
    Step(0.5);
    EXPECT_THAT(TakeCalls(), ElementsAre()) << "only once";
}

TEST_F(TimelineTest, AStoppedHandlerMayPlayAgainAndABrokenClipLeavesItStopped)
{
    Use(R"([{"type": "CueTrack", "fields": {"clips": [{"duration": 1, "asset": {"type": "Cue"}}]}}])");
    m_player->onStopped.Add(
        [this](TimelinePlayer* player)
        {
            // Plays again after the first stop only; at the second, m_stops is 2 and the player
            // stays stopped.
            if (m_stops == 1)
                player->Play();
        });
    m_player->Play();
    Steps(3, 0.5);
    EXPECT_EQ(m_stops, 1);
    EXPECT_EQ(m_player->state(), TimelineState::Playing);
    Steps(3, 0.5);
    EXPECT_EQ(m_stops, 2);

    Use(R"([{"type": "CueTrack", "fields": {"clips": [
        {"duration": 1, "asset": {"type": "Cue", "fields": {"cue": "a"}}},
        {"duration": 1, "asset": {"type": "Cue", "fields": {"cue": "broken"}}}]}}])");
    TakeCalls();
    // Building fails at the second clip. The node of the first is destroyed without ever having
    // started, and as playback never began, no stop is reported.
    m_player->Play();
    TakeLog("This cue is broken");
    EXPECT_THAT(TakeCalls(), ElementsAre("destroy a"));
    EXPECT_EQ(m_player->state(), TimelineState::Stopped);
    EXPECT_EQ(m_stops, 2);
}

TEST_F(TimelineTest, WhoeverItCallsMayEndIt)
{
    // Each is called back from the depth of an evaluation.
    const std::function<void(TimelinePlayer&)> ends[] = {
        [](TimelinePlayer& player) { player.Stop(); }, [](TimelinePlayer& player) { player.Rebuild(); },
        [](TimelinePlayer& player) { DestroyNow(player.sceneObject()); }};
    for (const auto& end : ends)
    {
        auto timeline = New<Timeline>();
        auto track = New<CallTrack>();
        track->call = end;
        track->clips = {New<TimelineClip>(), New<TimelineClip>()};
        track->clips[0]->duration = track->clips[1]->duration = 1;
        timeline->tracks = {track};
        // Held by a Ref because the last of the ends destroys the player's object, and the check
        // below has to notice that.
        Ref<TimelinePlayer> player = SceneObject::Make("Short")->AddComponent<TimelinePlayer>();
        player->setTimeline(timeline);
        player->Play();
        // Covers 2 seconds after the first frame, enough for the rebuilt player to play to its end
        // as well.
        Steps(6, 0.4);
        EXPECT_TRUE(!player || player->state() == TimelineState::Stopped);
    }
}
