// What careless scripts and level designers do. The level may be spoilt by it, the program goes on.

#include "client/minigame/TEventEntities.h"
#include "client/minigame/TinyGameUtility.h"
#include "engine/animation/Timeline.h"
#include "tests/client/Absurd.h"
#include "tests/client/minigame/RunnerFixture.h"

using namespace TinyGame;

namespace
{
// Several of these tests expect nothing of the outcome, because reaching their end is the check.
// The level, the player or the manager may be gone after any step, so Forget looks for the manager
// anew instead of relying on the fixture's pointer.
class CarelessTest : public RunnerTest
{
protected:
    // Each name serves both as the object's name and as its component type in the TinyGame
    // namespace.
    static constexpr const char* c_things[] = {"TBonusEntity", "TDashTrigger", "TTrapEntity",
                                               "TAttackableEntity", "TEventTriggerEntity"};

    /// One of everything on the player's way.
    void OpenAll()
    {
        std::string things;
        float x = 6;
        // The places are 0.8 apart, from 6.8 to 10, so the player meets the things one after
        // another. Each description ends in a comma because the object added after the loop
        // completes the list.
        for (const char* type : c_things)
            things += With(R"({"name": "TYPE", "layer": "Entity", "position": [PLACE, 0.6, 0], "components": [
                {"type": "BoxCollider2D", "fields": {"size": [0.5, 1]}}, {"type": "TinyGame::TYPE"}]},)",
                           {{"TYPE", type}, {"PLACE", ToText(x += 0.8f)}});
        // One entity with events for three different phases: every fixed update, coming within a
        // distance, and contact. Contact sends two events, so the second must cope with whatever a
        // listener did in the first.
        things += R"({"name": "Moments", "position": [11, 0.6, 0], "components": [{"type": "BoxCollider2D"},
            {"type": "TinyGame::TEventCommonTriggerEntity", "fields": {"entityPhaseEvents": [
                {"entityPhase": "OnFixedUpdateBegin", "blockRootEvents": [{"blockRootEventType": "SendLuaEvent"}]},
                {"entityPhase": "OnUpdateDistanceFromPlayer", "floatValue": 2,
                    "blockRootEvents": [{"blockRootEventType": "SendLuaEvent"}]},
                {"entityPhase": "OnTriggerEnter2D", "blockRootEvents": [
                    {"blockRootEventType": "SendLuaEvent"}, {"blockRootEventType": "Camera"}]}]}}]})";
        Open(Block("A", -5, 14, things) + "," + Block("B", 9, 10, {}, "TinyGame::TEventBlock") + "," +
                 Block("C", 19, 10, {}, "TinyGame::TStoryBlock"),
             R"({"blockGenerateMode": "DefaultPrefabs"})");
        // Scripts reach the level by this global name when they destroy it.
        LuaState::Set("level", Ref<SceneObject>(level));
    }
    void Forget()
    {
        // A script may already have destroyed the manager, and then there is nothing left to
        // remove.
        if (TinyGameManager::instance)
            DestroyNow(TinyGameManager::instance->sceneObject());
        Step();
        // Errors in the log are expected here and must not count against the test. An empty part
        // fits any line, so one line is taken per round; the number is read once, before the log
        // shrinks.
        for (std::size_t lines = log().size(); lines > 0; --lines)
            TakeLog("");
    }
};

TEST_F(CarelessTest, ScriptsSetAndCallWhatTheyLike)
{
    Absurd::Learn();
    // The functions do nothing, fail, pause the game, or destroy the player or the level. Lua
    // looks up the global names when a function is called, so the same functions work on the
    // objects of each new level.
    Lua(R"(callbacks = {function() end, function() error("careless") end, function() game:SetState(3) end,
                        function() player.transform.sceneObject:DestroyNow() end, function() native.Object.Destroy(level) end})");
    for (int seed = 1; seed <= 60; ++seed)
    {
        // The seed appears in the message of a failure, so that the same sequence can be run again
        // alone.
        SCOPED_TRACE(seed);
        OpenAll();
        Play();
        Lua("begin(" + std::to_string(seed) + ")");
        const auto add = [&](const char* thing, const Class& kind)
        { Lua(Format("add({0}, '{1}')", thing, std::string(kind.name()))); };
        for (const Class* kind : Class::All())
            if (kind->name().starts_with("TinyGame::"))
            {
                // The prefix "TinyGame::" has ten characters, so "TinyGame::TBlock" becomes
                // "TBlock", the name under which scripts find the class. This adds the classes
                // themselves; the loop below adds the living components.
                LuaState::Set("name", std::string(kind->name()).substr(10));
                add("native.TinyGame[name]", *kind);
            }
        level->ForEachInChildren<Component>(true,
                                            [&](Component& component)
                                            {
                                                // The global is overwritten for each component. That
                                                // works because its value is passed to add at once.
                                                LuaState::Set("one", Ref(&component));
                                                add("one", component.classRecord());
                                            });
        // Frames run between the strikes, so that the game has to go on with whatever state they
        // left behind.
        for (int i = 0; i < 6; ++i)
        {
            Lua("strike(40)");
            Steps(5);
        }
        Forget();
    }
}

TEST_F(CarelessTest, ARowOfOddBlocksStaysSmall)
{
    const std::string good = Block("A", -5, 10) + ",";
    // Blocks without one or both end marks, with no length, a negative or an enormous one, and
    // with settings that connect or stretch them beyond reason. Each follows a good block, so the
    // player has a floor to start on.
    const std::string odd[] = {
        R"({"name": "NoMarks", "position": [5, 0, 0], "components": [{"type": "TinyGame::TPlatformBlock"}]})",
        R"({"name": "OnlyTail", "position": [5, 0, 0], "components": [{"type": "TinyGame::TPlatformBlock"}],
            "children": [{"name": "Tail", "position": [9, 0, 0]}]})",
        R"({"name": "OnlyHeap", "position": [5, 0, 0], "components": [{"type": "TinyGame::TPlatformBlock"}],
            "children": [{"name": "Heap"}]})",
        Block("NoLength", 5, 0),
        Block("Backwards", 5, -8),
        Block("Endless", 5, 1e30f),
        Block("Chained", 5, 2, {}, "TinyGame::TPlatformBlock", R"({"needConnectBlock": true})"),
        Block("Stretched", 5, 2, {}, "TinyGame::TPlatformBlock", R"({"extendTailScale": 1e30})"),
    };
    for (const std::string& block : odd)
    {
        SCOPED_TRACE(block);
        Open(good + block, R"({"blockGenerateMode": "DefaultPrefabs"})");
        Play();
        Run(10);
        // A block that does not move the end of the row forward could make the row add blocks
        // without end. The limit is far above what a sound level needs.
        EXPECT_LT(manager->blockRoots.at(0)->ActiveBlocks.size(), 300u);
        // Enormous lengths can turn positions into infinity or NaN, which must not reach the
        // player.
        EXPECT_TRUE(IsFinite(place()));
        Forget();
    }
}

TEST_F(CarelessTest, WhatAScriptKeptOfAnEndedBlockDoesNothing)
{
    for (const char* kind : {"TStoryBlock", "TEventBlock", "TPlatformBlock", "TEventTriggerEntity"})
    {
        // The script takes the handlers from the block, destroys its object and then calls them. A
        // handler that a kind lacks is nil, and storing nil leaves the list as it was. A Lua error
        // is acceptable and caught by pcall.
        Lua("kind = native.TinyGame." + std::string(kind) + R"(
            local object = native.SceneObject("block")
            local block = object:AddComponent(kind)
            local kept = {}
            for _, name in ipairs({"onInit", "onPassHeap", "onTailEnterSight", "onTriggerEnter2D"}) do
                kept[#kept + 1] = block[name]
            end
            native.Object.DestroyNow(object)
            for _, handler in ipairs(kept) do pcall(handler) end)");
        Step();
    }
}

TEST_F(CarelessTest, ListenersEndTheLevelOrChangeItsState)
{
    // Each of these 22 callbacks is combined with each of the ten deeds below, which makes 220
    // levels. A new callback or deed is covered by adding it to its list.
    const char* callbacks[] = {"native.TinyGame.TinyGameManager.onStateChange",
                               "native.TinyGame.TBonusEntity.onBonus",
                               "player.onEntityEvent",
                               "player.onGroundedChange",
                               "player.onCurrentFloorColliderChange",
                               "player.onActionControlBegin",
                               "player.onActionControlUpdate",
                               "player.onActionControlComplete",
                               "player.onActionControlRemove",
                               "player.onFallBegin",
                               "player.onOutOfSight",
                               "player.onFixedUpdateBegin",
                               "player.onUpdateDistanceFromPlayer",
                               "player.onCollisionEnter2D",
                               "player.onCollisionExit2D",
                               "player.onTriggerEnter2D",
                               "block.onInit",
                               "block.onEnterSight",
                               "block.onOutOfSight",
                               "block.onPassHeap",
                               "block.onTailEnterSight",
                               "Dispatcher.dispatchEvent"};
    const char* deeds[] = {"level:DestroyNow()",
                           "native.Object.Destroy(level)",
                           "player.transform.sceneObject:DestroyNow()",
                           "block.transform.sceneObject:DestroyNow()",
                           "game:SetState(3)",
                           "game:SetState(2) game:SetState(1)",
                           "native.TinyGame.TinyGameUtility.ClearLevel()",
                           "game.blockRoots = nil",
                           "error('broken')",
                           "native.TinyGame.ExtraActionExtension.UnregisterExtraActionMap(player)"};
    for (const char* callback : callbacks)
        for (const char* deed : deeds)
        {
            // Names the pair in a failure, as in "block.onInit: error('broken')".
            SCOPED_TRACE(With("CALLBACK: DEED", {{"CALLBACK", callback}, {"DEED", deed}}));
            OpenAll();
            Step(); // the player takes its own listeners first
            // One of the deeds clears the current level, so there has to be one.
            TinyGameUtility::currentLevel = Ref(level);
            LuaState::Set("block",
                          manager->blockRoots.at(0)->transform()->children()[0]->GetComponent<TBlock>());
            // The deed is done on the first four calls and then no more. Without that limit a deed
            // such as setting the state from the state listener would call itself forever. The
            // tables for the dispatcher are created here because one callback is a field of them.
            Lua(With(R"(count = 0 Dispatcher = {} EventDefine = {TINYGAME_CS_CALL_LUA = 1}
                CALLBACK = function() count = count + 1 if count < 5 then DEED end end)",
                     {{"CALLBACK", callback}, {"DEED", deed}}));
            // The game starts after the listener is in place, so even this first change of state
            // reaches it.
            manager->SetState(GameState::Running);
            // The keys make the player act, so that more of the callbacks come up. The loop does
            // not touch the manager or the player directly, since a deed may have ended them by
            // now.
            for (const Key key : {Key::Space, Key::K, Key::Space, Key::Down})
            {
                Press(key);
                Run(0.7);
            }
            Forget();
        }
}

TEST_F(CarelessTest, AListenerEndsTheLevelWhileABlockEnds)
{
    // A second floor collider inside the first block, so the player has more than one contact
    // there and several go when the block does.
    const std::string second = R"({"name": "Second", "layer": "Floor", "position": [0, -0.5, 0],
        "components": [{"type": "BoxCollider2D"}]})";
    Open(Block("A", -5, 10, second) + "," + Block("B", 5, 100), R"({"blockGenerateMode": "DefaultPrefabs"})");
    LuaState::Set("level", Ref<SceneObject>(level));
    Play();
    // The first block ends at x = 5. The level is destroyed at the first change of grounding after
    // x = 9, from inside the callback, while the game is still dealing with what caused it.
    Lua(R"(player.onGroundedChange = function()
        if player.transform.position.x > 9 then level:DestroyNow() end end)");
    Run(6);
    // The manager must have given up its global entry, or later code would find a destroyed object
    // there.
    EXPECT_FALSE(TinyGameManager::instance);
}
} // namespace
