/*
 * Plays timelines of story actions and checks what scripts hear and whether the clock stops, jumps
 * or goes on. Clips are written as text, and Play makes a running player of them. Heard returns
 * the messages with their codes and empties the record, so each call shows what came since the
 * last one. The way back is StoryActionControl on the player, where ActionFinish with a clip's
 * code releases it. The last test drives tween clips by a manual clock instead.
 */
#include "tests/client/story/StoryFixture.h"

namespace
{
class ActionsTest : public StoryTest
{
protected:
    TimelinePlayer& Play(const std::string& clips)
    {
        TimelinePlayer& player = Player(Actions(clips));
        Use(player);
        player.Play();
        return player;
    }
};

TEST_F(ActionsTest, APauseLastsUntilTheScriptsAnswerItsCode)
{
    // The second clip has no code or message of its own, so it is told as -1 under the name set
    // with SetMessageName. Its condition Never means that it does not hold the player.
    TimelinePlayer& player =
        Play(Action(0.5, R"("storyAction": "Pause", "condition": "WaitCallBack", "luaActionCode": "12")") +
             "," + Action(2, R"("storyAction": "Pause", "condition": "Never")"));
    Steps(20, 0.1);
    EXPECT_EQ(Heard(), "DO_ACTION 12");
    EXPECT_EQ(player.state(), TimelineState::Paused);
    const double stopped = player.time();
    auto* control = player.GetComponent<StoryActionControl>();
    // The wrong code is stored in finishCode, but the clip waits for 12 and time stands still.
    control->ActionFinish(7);
    Steps(5, 0.1);
    EXPECT_EQ(player.time(), stopped);
    EXPECT_EQ(control->finishCode, 7);
    control->SetMessageName("OVER");
    control->ActionFinish(12);
    Steps(40, 0.1);
    EXPECT_EQ(player.state(), TimelineState::Stopped);
    EXPECT_EQ(Heard(), "OVER -1, FINISH_TOTALTIMELINE -1");
}

TEST_F(ActionsTest, AnAnswerInsideTheEventLetsTheStoryGoOn)
{
    TimelinePlayer& player =
        Play(Action(0.5, R"("storyAction": "Pause", "condition": "WaitCallBack", "luaActionCode": "12")"));
    Step(0.1);
    LuaState::Set("control", Ref<StoryActionControl>(player.GetComponent<StoryActionControl>()));
    // The answer comes from inside the event that announces the pause. The test for code > 0 keeps
    // the -1 of the closing message from being answered too.
    Lua("answer = function(code) if code > 0 then control:ActionFinish(code) end end");
    Steps(20, 0.1);
    EXPECT_EQ(Heard(), "DO_ACTION 12, FINISH_TOTALTIMELINE -1");
}

// The clip at 2 jumps back to the marker at 1 whenever it is reached, until its code arrives. Six
// seconds of play therefore leave room for more than three jumps.
TEST_F(ActionsTest, AJumpComesBackUntilItIsAnswered)
{
    TimelinePlayer& player = Play(
        Action(1, R"("storyAction": "Marker", "markerLabel": "again")", 0.2) + "," +
        Action(2, R"("storyAction": "JumpToMaker", "markerToJumpTo": "again", "condition": "WaitCallBack",
                          "luaActionCode": "5", "messageName": "TALK")") +
        "," + Action(4, R"("storyAction": "JumpToMaker", "markerToJumpTo": "nowhere")"));
    double last = 0;
    int jumps = 0;
    for (int i = 0; i < 60; ++i)
    {
        Step(0.1);
        // Time runs forward except at a jump, so a smaller value than in the last frame counts as
        // one.
        jumps += player.time() < last;
        last = player.time();
    }
    EXPECT_GE(jumps, 3);
    EXPECT_EQ(Heard(), "TALK 5") << "said once";
    player.GetComponent<StoryActionControl>()->ActionFinish(5);
    StepUntil([&] { return player.state() == TimelineState::Stopped; }, 200);
    EXPECT_FALSE(player.GetComponent<StoryActionControl>()->isFinish);
    // No clip carries this marker. That is logged, and the story still plays to its end.
    TakeLog("there is no marker nowhere");
}

// All three clips wait for code 12, so an answer must be used up by the clip it releases. The
// third jumps from 3 to 2.5, behind the pause at 2, and so goes round without stopping.
TEST_F(ActionsTest, EachClipIsAnsweredForItself)
{
    const std::string wait = R"("condition": "WaitCallBack", "luaActionCode": "12", "storyAction": )";
    TimelinePlayer& player =
        Play(Action(0.5, wait + R"("Pause")") + "," + Action(2, wait + R"("Pause")", 0.05) + "," +
             Action(3, wait + R"("JumpToTime", "timeToJumpTo": 2.5)"));
    auto* control = player.GetComponent<StoryActionControl>();
    for (const double line : {0.5, 2.0})
    {
        StepUntil([&] { return player.state() == TimelineState::Paused; }, 200);
        EXPECT_EQ(Heard(), "DO_ACTION 12") << line;
        EXPECT_NEAR(player.time(), line, 0.1);
        control->ActionFinish(12);
    }
    Steps(100, 0.1);
    EXPECT_EQ(Heard(), "DO_ACTION 12");
    EXPECT_EQ(player.state(), TimelineState::Playing) << "it goes round";
    player.Pause(); // a menu opens
    // The answer sets the player going again although Pause, and not a clip, had stopped it, and
    // the jump no longer holds the story.
    control->ActionFinish(12);
    StepUntil([&] { return player.state() == TimelineState::Stopped; }, 100);
}

TEST_F(ActionsTest, AnEarlyAnswerCounts)
{
    for (const char* kind : {"Pause", "JumpToTime"})
    {
        TimelinePlayer& player =
            Play(Action(1, R"("condition": "WaitCallBack", "luaActionCode": "5", "storyAction": ")" +
                               std::string(kind) + '"'));
        Step(0.1);
        // The answer comes at about 0.1, long before the clip at 1 asks for it, and has to be
        // remembered.
        player.GetComponent<StoryActionControl>()->ActionFinish(5);
        Steps(30, 0.1);
        EXPECT_EQ(player.state(), TimelineState::Stopped) << kind;
        DestroyNow(player.sceneObject());
        Heard();
        files.pop_back();
    }
}

// Clips marked breakNeedSendMsg are told in order of time. The break code wins over the usual one
// (30, not 3), a clip without a code gives -1, and so does "over", which is no number. The clip at
// 4 is not marked, so its 9 is missing.
TEST_F(ActionsTest, ASkippedStoryStillSaysWhatMatters)
{
    TimelinePlayer& player = Play(
        Action(
            1,
            R"("breakNeedSendMsg": true, "breakActionCode": "30", "luaActionCode": "3", "messageName": "TALK")") +
        "," + Action(2, R"("breakNeedSendMsg": true, "messageName": "SKIPPED")") + "," +
        Action(3, R"("breakNeedSendMsg": true, "luaActionCode": "4", "messageName": "TALK")") + "," +
        Action(4, R"("luaActionCode": "9")") + "," +
        Action(5, R"("breakNeedSendMsg": true, "luaActionCode": "over")"));
    Step(0.1);
    auto* control = player.GetComponent<StoryActionControl>();
    for (int i = 0; i < 2; ++i)
    {
        control->SendBreakMsg();
        EXPECT_EQ(Heard(), "TALK 30, SKIPPED -1, TALK 4, DO_ACTION -1");
    }
    TakeLog("the action code over is no number");
}

TEST_F(ActionsTest, AScriptMayEndTheStoryFromInsideItsEvent)
{
    // A Ref, because the object is destroyed in the second half and the Ref then reads as false.
    const Ref<TimelinePlayer> player = &Play(Action(0.5, R"("storyAction": "Pause", "luaActionCode": "1")"));
    bool ends = false;
    LuaState::Set("stop", ::Action<>(
                              [&]
                              {
                                  player->Stop();
                                  if (ends)
                                      DestroyNow(player->sceneObject());
                              }));
    Lua("answer = function(code) if code == 1 then stop() end end");
    Steps(10, 0.1);
    EXPECT_EQ(Heard(), "DO_ACTION 1, FINISH_TOTALTIMELINE -1");
    EXPECT_EQ(player->state(), TimelineState::Stopped);
    ends = true;
    player->Play();
    Steps(10, 0.1);
    EXPECT_FALSE(player);
}

// Each clip starts from where Hero stands at that moment. The first leads from x = 2 to 0 between
// 1 and 3, so x is 1 at time 2, and the turn of x * 9 degrees goes from 18 to 9.
TEST_F(ActionsTest, ClipsMoveAnObjectToOthersAndLeaveItThere)
{
    const auto clip = [](double start, const char* end, const char* fields)
    {
        return R"({"start": )" + ToText(start) +
               R"(, "duration": 2, "asset": {"type": "XSTransformTweenClip", "fields": {
            "endLocation": {"name": ")" +
               end + R"("}, "template": {)" + fields + "}}}}";
    };
    TimelinePlayer& player =
        Player(R"([{"type": "XSTransformTweenTrack", "fields": {"name": "Hero", "clips": [)" +
               clip(1, "near", "") + "," + clip(4, "far", R"("tweenType": "Deceleration")") + "]}}]");
    const auto place = [&](const char* name, float x)
    {
        SceneObject* object = SceneObject::Make(name);
        object->transform()->setPosition({x, 0, 0});
        object->transform()->setEulerAngles({0, x * 9, 0});
        // The track and endLocation know their objects by these names.
        player.SetReference(name, object);
        return object->transform();
    };
    const Transform* hero = place("Hero", 2);
    place("near", 0);
    place("far", 10);
    Use(player);
    player.clock = TimelineClock::Manual;
    const auto at = [&](double time)
    {
        player.setTime(time);
        // Time moves through setTime alone; advancing by 0 applies the clips at that time without
        // adding to it.
        player.Advance(0);
        return hero->position().x;
    };
    EXPECT_FLOAT_EQ(at(0.5), 2) << "where it was";
    EXPECT_FLOAT_EQ(at(1), 2);
    EXPECT_FLOAT_EQ(at(2), 1);
    EXPECT_NEAR(hero->eulerAngles().y, 9, 1e-3);
    EXPECT_FLOAT_EQ(at(3.5), 0);
    EXPECT_FLOAT_EQ(at(4), 0) << "the second begins where the first ended";
    // Time 5 is halfway through the second clip, where an even motion would be at exactly 5.
    EXPECT_GT(at(5), 5) << "fast at first";
    EXPECT_FLOAT_EQ(at(6.1), 10);
    EXPECT_FLOAT_EQ(at(0.5), 10) << "there is no way back";
}
} // namespace
