/*
 * Puts triggers, event records and stories on the player's way and checks what they tell Lua and
 * do to the game. Trigger writes the text of one touchable object, which goes into a block of the
 * runner level. Listen must follow Open, since it sets a callback on the global player, and comes
 * before Play so that no early event is missed. What arrives is kept in order in one Lua table and
 * compared as a single text, so a repeated or missing event fails a test too. The story tests read
 * the timeline's own clock instead.
 */
#include "client/minigame/TEventBlock.h"
#include "client/minigame/TEventEntities.h"
#include "tests/client/minigame/RunnerFixture.h"

using namespace TinyGame;

namespace
{
class TriggersTest : public RunnerTest
{
protected:
    // The type also serves as the object's name, which is how a test finds it again. The place is
    // relative to the block: 7 in a block that begins at -5 is 2 in the level. At height 0.6 the
    // running player cannot miss it.
    static std::string Trigger(const std::string& type, float x, const std::string& fields = "{}")
    {
        return With(R"({"name": "TYPE", "layer": "Entity", "position": [PLACE, 0.6, 0], "components": [
            {"type": "BoxCollider2D", "fields": {"size": [0.5, 1]}}, {"type": "TinyGame::TYPE", "fields": FIELDS}]})",
                    {{"TYPE", type}, {"PLACE", ToText(x)}, {"FIELDS", fields}});
    }
    void Listen()
    {
        // Two channels end up in one list. Events for the dispatcher read "77:" with type and
        // parameter, where 77 is a number made up here; those of the player read kind, text and
        // number. The %g drops trailing zeros, so 2.0 is heard as "2".
        Lua(R"(heard = {}
            EventDefine = {TINYGAME_CS_CALL_LUA = 77}
            Dispatcher = {dispatchEvent = function(id, data)
                table.insert(heard, id .. ":" .. data.eventType .. data.eventParam)
            end}
            player.onEntityEvent = function(kind, data)
                table.insert(heard, string.format("%d %s %g", kind, data.stringValue, data.floatValue))
            end)");
    }
    std::string heard() { return Lua("return table.concat(heard, ', ')"); }
};

TEST_F(TriggersTest, ThePlayerMeetsThemOnItsWay)
{
    Open(Block("A", -5, 100,
               Trigger("TBonusEntity", 7, R"({"key": "coin", "value": 2})") + "," +
                   Trigger("TTrapEntity", 9, R"({"key": "thorns"})") + "," +
                   Trigger("TAttackableEntity", 11)));
    Listen();
    Play();
    Run(3);
    // They stand at 2, 4 and 6 in the level, and 3.1 seconds carry the player about 9 units, past
    // them all.
    EXPECT_EQ(heard(), "10 coin 2, 5 thorns 0.25, 11 TAttackableEntity 1");
    EXPECT_EQ(manager->platformBlockRoots.at(0)->ActiveBlocks.at(0)->transform()->Find("TBonusEntity"),
              nullptr);
}

TEST_F(TriggersTest, ADashPadPushes)
{
    Open(Block("A", -5, 100, Trigger("TDashTrigger", 7, R"({"duration": 1})")));
    Listen();
    Play();
    Run(2.5);
    // Without a push, 2.6 seconds at 3 units each would end near 7.8.
    EXPECT_GT(place().x, 9.5f);
    EXPECT_EQ(heard(), "5 TDashTrigger 0");
}

TEST_F(TriggersTest, BonusesFlyToAPlayerThatAttractsThem)
{
    Open(Block("A", -5, 100, Trigger("TBonusEntity", 12, R"({"attractable": true})")));
    Listen();
    Play();
    Lua(R"(local event = native.TinyGame.TActionEvent()
        event.attractBonusDistance = 6
        native.TinyGame.ExtraActionExtension.ExtraActionMapAdd(player, 2, 9).tActionEvent = event)");
    Run(1);
    // The bonus stands at 7, and after 1.1 seconds the player is only near 3.3, but within the
    // distance of 6. The bonus has no key, hence the empty text between the two spaces.
    EXPECT_EQ(heard(), "10  1") << "long before the player comes there";
}

TEST_F(TriggersTest, RecordsRunOnBlocksAndInEachMomentOfATrigger)
{
    // The null comes first so that the records behind it show that an empty entry is skipped and
    // does not end the list.
    const std::string records = R"({"blockRootEvents": [
        null,
        {"blockRootEventType": "SendLuaEvent", "luaEventType": 4, "luaEventParam": "x"},
        {"blockRootEventType": "AddPlayerAction", "playerActionType": "GetHurt", "floatValue": 0.5},
        {"blockRootEventType": "AddPlayerAction", "playerActionType": "AddForce", "duration": 0.5},
        {"blockRootEventType": "ChangeBlockWrapMode", "blockWrapMode": "LoopOne"}]})";
    const std::string moments = R"({"entityPhaseEvents": [
        {"entityPhase": "OnUpdateDistanceFromPlayer", "floatValue": 3, "blockRootEvents": [
            {"blockRootEventType": "SendLuaEvent", "luaEventParam": "near"}]},
        {"entityPhase": "OnCallbackFromLua", "blockRootEvents": [
            {"blockRootEventType": "AddPlayerAction", "playerActionType": "SetTriggerMovePattern", "intValue": 1}]},
        {"entityPhase": "OnTriggerEnter2D", "blockRootEvents": [
            {"blockRootEventType": "ChangeGameState", "intValue": 3}]}]})";
    Open(Block("A", -5, 100, Trigger("TEventCommonTriggerEntity", 12, moments), "TinyGame::TEventBlock",
               records));
    Listen();
    Play();
    // The text "A" in the second event is the name of the block that hurt the player.
    EXPECT_EQ(heard(), "77:4x, 5 A 0.5");
    EXPECT_EQ(manager->blockRoots[0]->blockWrapMode, BlockWrapMode::LoopOne);
    EXPECT_TRUE(ExtraVelocityExtension::ExtendVelocityMapExist(player, "AddForce"));
    // Held as a Ref, which turns false once the object is destroyed; the last check relies on
    // that.
    const Ref<Component> trigger = level->GetComponentInChildren<TEventCommonTriggerEntity>();
    StepUntil([&] { return manager->isPause(); });
    // The player stays within the distance of 3 for many frames, yet "near" is told once.
    EXPECT_EQ(heard(), "77:4x, 5 A 0.5, 77:1near");
    Step();
    EXPECT_FALSE(trigger) << "it goes once it was touched";
}

TEST_F(TriggersTest, AStoryRunsInStepWithTheGame)
{
    // The clip ends the story by pausing the game: nothing more may come of it then.
    const std::string story = R"({"name": "Story", "components": [{"type": "TimelinePlayer", "fields": {
        "playOnActivation": false, "timeline": {"tracks": [
            {"type": "TGPlayerActionTrack", "fields": {"clips": [
                {"start": 0, "duration": 2, "asset": {"type": "TGPlayerActionClip", "fields": {"runningFactor": 0.5}}}]}},
            {"type": "TGManagerTrack", "fields": {"clips": [
                {"start": 1, "duration": 1, "asset": {"type": "TGManagerClip",
                    "fields": {"changeType": "GameState", "state": "Pause"}}}]}}]}}}]})";
    Open(Block("A", -5, 100, story, "TinyGame::TStoryBlock"));
    Play();
    auto* block = level->GetComponentInChildren<TStoryBlock>();
    Run(0.5);
    EXPECT_EQ(player->runningFactor, 0.5f);
    // The 0.1 seconds of Play() and the 0.5 after it: the story began with the game, though
    // playOnActivation is false.
    EXPECT_NEAR(block->playableDirector->time(), 0.6, 0.05);
    Run(2);
    EXPECT_TRUE(manager->isPause());
    // The clip paused the game at 1, and the timeline stood still with it for the rest of the two
    // seconds.
    EXPECT_NEAR(block->playableDirector->time(), 1, 0.05);
    manager->SetState(GameState::Running);
    Run(2);
    // The remaining second fits into these two. If the clip paused the game again on resuming, the
    // story would not reach its end.
    EXPECT_EQ(block->playableDirector->state(), TimelineState::Stopped);
}

TEST_F(TriggersTest, AStorysPaceEndsWithItUnlessItsLastClipDoes)
{
    // The clip lasts one second. With an end of 1.5 it is over before the timeline, and the factor
    // of 1.2 set before the game comes back; with an end of 1 both stop together and its 0.5
    // remains.
    for (const bool isLast : {false, true})
    {
        Open(
            Block("A", -5, 100,
                  With(R"({"name": "Story", "components": [{"type": "TimelinePlayer", "fields": {"timeline": {
                            "fixedDuration": END, "tracks": [{"type": "TGPlayerActionTrack", "fields": {"clips": [
                            {"duration": 1, "asset": {"type": "TGPlayerActionClip",
                                "fields": {"runningFactor": 0.5}}}]}}]}}}]})",
                       {{"END", isLast ? "1" : "1.5"}}),
                  "TinyGame::TStoryBlock"));
        player->runningFactor = 1.2f;
        Play();
        Run(0.5);
        EXPECT_EQ(player->runningFactor, 0.5f);
        Run(1.5);
        EXPECT_EQ(player->runningFactor, isLast ? 0.5f : 1.2f);
        DestroyNow(level);
    }
}

TEST_F(TriggersTest, AStoryWaitsForThePlayer)
{
    const std::string story = R"({"name": "Story", "components": [{"type": "TimelinePlayer", "fields": {
        "timeline": {"tracks": [{"type": "TGPlayerActionTrack", "fields": {"clips": [
            {"start": 0, "duration": 9, "asset": {"type": "TGPlayerActionClip"}}]}}]}}}]})";
    // Block B begins at 5, which the player reaches after about 1.7 seconds: not yet at 0.6, but
    // well before 2.6.
    Open(Block("A", -5, 10) + "," +
             Block("B", 5, 100, story, "TinyGame::TStoryBlock", R"({"storyTriggerType": "OnPassHeap"})"),
         R"({"blockGenerateMode": "DefaultPrefabs"})");
    Play();
    Run(0.5);
    const TimelinePlayer& director = *level->GetComponentInChildren<TStoryBlock>()->playableDirector;
    EXPECT_EQ(director.state(), TimelineState::Stopped);
    Run(2);
    EXPECT_EQ(director.state(), TimelineState::Playing);
    // A story started together with the game would stand at 2.6 by now; this one has played for
    // about 0.9.
    EXPECT_LT(director.time(), 1.5);
}
} // namespace
