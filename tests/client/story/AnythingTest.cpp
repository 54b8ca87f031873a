/*
 * Lets Lua set and call the members of the story classes with values picked by a seed, while a
 * dressed character and a paused action are in play. No result is compared: the test is that the
 * program gets through.
 */
#include "tests/client/Anything.h"

#include "tests/client/story/StoryFixture.h"

using AnythingTest = Anything::Test<StoryTest>;

TEST_F(AnythingTest, ScriptsSetAndCallWhatTheyLike)
{
    Log::SetSink([](Log::Level, std::string_view) {}); // they are told of it in hundreds of lines
    TimelinePlayer& player = Player(R"([
        {"type": "XStoryActionTrack", "fields": {"name": "actions", "clips": [)" +
                                    Action(0, R"("storyAction": "Pause", "luaActionCode": "1")") + R"(]}},
        {"type": "GroupTrack", "fields": {"name": "player", "tracks": [
            {"type": "AvatarControlTrack", "fields": {"name": "player", "clips": [
                {"displayName": "player", "start": 0, "duration": 5, "asset": {"type": "AvatarControlClip", "fields": {
                    "parts": [{"ptype": "Body", "sklPrefab": {"asset": "knight.prefab"}}]}}}]}}]}}])");
    Use(player);
    LuaState::Set("player", Ref<TimelinePlayer>(&player));
    Lua(R"(friends = {player, player.gameObject, player.timeline, player.timeline.tracks[0], 'player', 'knight.prefab',
                      'story.asset', 'Hand', 'a_body_skin.prefab'})");
    // Seeds 1 to 6 give each class six different runs, all against the same player, so what one
    // run changes is still there for the next.
    for (const Class* record : Anything::ClassesOf("client/story"))
        for (int seed = 1; seed < 7; ++seed)
            Play(*record, seed);
}
