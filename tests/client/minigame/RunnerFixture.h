/*
 * Builds a whole runner level from JSON text and drives it, so that a test needs no asset files.
 * Block writes the text of one stretch of floor, and Open joins such blocks with the cameras and
 * the player, creates the objects and hands the manager and the player to Lua as the globals game
 * and player. Open has to come first, as the other steps use the pointers it sets; Play then
 * starts the game, and Run and Press move it on at 50 frames to a second of game time.
 */
#pragma once

#include "client/minigame/TBlockRoot.h"
#include "client/minigame/TPlayerEntity.h"
#include "engine/device/Input.h"
#include "engine/io/Text.h"
#include "tests/client/ClientFixture.h"
#include "tests/support/Bundles.h"

/// A level as content has it: a long floor at height 0, a player on it, a camera that follows.
class RunnerTest : public ClientTest
{
protected:
    // Both running cameras share an offset of 3 ahead and 1 up; the story camera stands nearer, at
    // -6, and does not look ahead.
    static constexpr const char* c_cameras = R"({"name": "Cameras", "children": [
        {"name": "CameraSpot"},
        {"name": "Camera", "position": [0, 0, -10], "components": [
            {"type": "Camera", "fields": {"orthographic": true, "orthographicSize": 5}}, {"type": "CameraBrain"}]},
        {"name": "RunningCamera", "components": [{"type": "VirtualCamera", "fields": {"offset": [3, 1, -10]}}]},
        {"name": "ZoomOutRunningCamera",
            "components": [{"type": "VirtualCamera", "fields": {"offset": [3, 1, -10]}}]},
        {"name": "StoryCamera", "components": [{"type": "VirtualCamera", "fields": {"offset": [0, 1, -6]}}]}]})";

    // The capsule's half sizes, 0.3 and 0.625, are what the tests' expected distances to walls and
    // floors come from. Changing the size here shifts those numbers.
    static constexpr const char* c_player = R"({"name": "Player", "tag": "Player", "layer": "Entity",
        "components": [
            {"type": "RigidBody2D", "fields": {"gravityScale": 0, "freezeRotation": true, "simulated": false}},
            {"type": "CapsuleCollider2D", "fields": {"size": [0.6, 1.25]}},
            {"type": "TinyGame::TPlayerEntity", "fields": {"simulatedX": false}}]})";

    /// A block of so many units, with a floor unless told otherwise.
    static std::string Block(const std::string& name, float from, float length, const std::string& more = {},
                             const std::string& type = "TinyGame::TPlatformBlock",
                             const std::string& fields = "{}", const std::string& floor = c_floor)
    {
        // These follow the Tail object in a JSON array, so each part brings its own comma, and an
        // empty one must bring none.
        std::string children = floor.empty() ? "" : "," + floor;
        children += more.empty() ? "" : "," + more;
        // CHILDREN has to be filled first, because the floor texts put in there carry the marks
        // LENGTH and HALF, which later passes replace. With a length of 400 the ground is 400 wide
        // and centred at 200, so it begins exactly where the block does.
        return With(
            R"({"name": "NAME", "position": [FROM, 0, 0], "components": [{"type": "TYPE", "fields": FIELDS}],
            "children": [{"name": "Heap"}, {"name": "Tail", "position": [LENGTH, 0, 0]}CHILDREN]})",
            {{"CHILDREN", children},
             {"NAME", name},
             {"FROM", ToText(from)},
             {"TYPE", type},
             {"FIELDS", fields},
             {"LENGTH", ToText(length)},
             {"HALF", ToText(length / 2)}});
    }
    // One unit thick and centred at -0.5, which puts its top at height 0.
    static constexpr const char* c_floor =
        R"({"name": "Ground", "layer": "Floor", "position": [HALF, -0.5, 0],
        "components": [{"type": "BoxCollider2D", "fields": {"size": [LENGTH, 1]}}]})";
    // A line without thickness, for floors the player can drop through and hang from.
    static constexpr const char* c_thinFloor = R"({"name": "Thin", "layer": "Floor",
        "components": [{"type": "EdgeCollider2D", "fields": {"points": [[0, 0], [LENGTH, 0]]}}]})";

    /// The row's fields and its blocks.
    void Open(const std::string& blocks, const std::string& row = "{}", const std::string& entities = {})
    {
        // The row's fields go to the block root. Origin, at height 0.7, is where the player stands
        // once the level is open, a little above its resting height.
        const std::string text =
            R"({"components": [{"type": "TinyGame::TinyGameManager"}], "children": [)" +
            std::string(c_cameras) +
            R"(, {"name": "BlockRequire", "children": [{"name": "Heap"},
                {"name": "Tail", "position": [20, 0, 0]}, {"name": "Origin", "position": [0, 0.7, 0]}]},
            {"name": "Entitys", "children": [)" +
            c_player + (entities.empty() ? "" : "," + entities) +
            R"(]}, {"name": "Blocks", "components": [{"type": "TinyGame::TBlockRoot", "fields": )" + row +
            R"(}], "children": [)" + blocks + "]}]}";
        level = ObjectFromJson(text, "Level");
        manager = TinyGame::TinyGameManager::instance;
        // A fatal assertion returns from the function it stands in, which is why Open returns
        // void.
        ASSERT_TRUE(manager);
        player = manager->player();
        ASSERT_TRUE(player);
        LuaState::Set("game", Ref<TinyGame::TinyGameManager>(manager));
        LuaState::Set("player", Ref<TinyGame::TPlayerEntity>(player));
    }
    void Play()
    {
        // The five frames run here count: a test that runs one second afterwards has played 1.1.
        manager->SetState(TinyGame::GameState::Running);
        Run(0.1);
    }
    /// Game time in frames as the level holds them.
    void Run(double seconds) { Steps(std::lround(seconds * 50)); }
    void Press(Key key)
    {
        // Down and up are posted before a frame is stepped, so this is a tap and not a held key.
        // It costs 0.04 seconds of game time.
        Input::PostKey(key, true);
        Input::PostKey(key, false);
        Steps(2);
    }
    Vector3 place() const { return player->transform()->position(); }

    // Plain pointers that own nothing. After a test destroys the level they are stale until the
    // next Open sets them.
    SceneObject* level = nullptr;
    TinyGame::TinyGameManager* manager = nullptr;
    TinyGame::TPlayerEntity* player = nullptr;

    /// The text with values in place of its marks.
    static std::string With(std::string text, const std::vector<std::pair<const char*, std::string>>& values)
    {
        // Marks are replaced in the order given, so a value may contain marks that come later in
        // the list. The search goes on behind the inserted value, so a value that contains its own
        // mark cannot loop for ever.
        for (const auto& [mark, value] : values)
            for (std::size_t at = 0; (at = text.find(mark, at)) != std::string::npos; at += value.size())
                text.replace(at, std::strlen(mark), value);
        return text;
    }
};
