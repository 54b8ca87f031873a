/*
 * Prepares a game whose script events can be read back as text, and builds timelines for it from
 * JSON. Action makes one clip, Actions wraps joined clips into a track list, and Player puts that
 * list into the offered files beside a new player. Use then loads the timeline into the player, so
 * it comes after Player and with the same name. What the clips send to the script's Dispatcher
 * gathers in a Lua table until Heard takes it.
 */
#pragma once

#include "client/assets/AssetUtility.h"
#include "client/story/stage/XSInterfaceImpl.h"
#include "client/story/tracks/AvatarControlTrack.h"
#include "client/story/tracks/StoryActionControl.h"
#include "engine/animation/TimelinePlayer.h"
#include "engine/io/Text.h"
#include "tests/client/avatar/AvatarFixture.h"

/// The game with its scripts, which note every event, and a wardrobe whose characters have a neck.
class StoryTest : public AvatarTest
{
protected:
    void SetUp() override
    {
        AvatarTest::SetUp();
        XSInterface::gameInterface = New<XSInterfaceImpl>();
        Scenes::Create("Stage");
        // Two objects joined by a comma, without brackets, because they are pasted into the neck's
        // list of children ahead of the head.
        const std::string shoulders =
            R"({"name": "Bip001 L Clavicle", "children": [{"name": "L Arm", "position": [-0.3, 0, 0]}]},
                                         {"name": "Bip001 R Clavicle", "children": [{"name": "R Arm", "position": [0.3, 0, 0]}]})";
        for (const char* name : {"knight", "mage"})
            files.push_back({name + std::string(".prefab"), R"({"children": [{"name": "Root", "children": [
                {"name": "Hand", "position": [1, 1, 0]},
                {"name": "Bip001 Neck", "position": [0, 1.5, 0], "children": [)" +
                                                                shoulders + R"(,
                    {"name": "Bip001 Head", "position": [0, 0.3, 0]}]}]},
                {"name": "skin_body"}, {"name": "skin_hair"}, {"name": "skin_face"}]})"});
        // Listeners note an event first and then call answer, a global that is nil unless a test
        // sets it. An action code with a fraction becomes nil in math.tointeger, so joining the
        // text fails.
        Lua(R"(
            heard = {}
            EventDefine = {DO_ACTION = 1, TALK = 2, SKIPPED = 3, FINISH_TOTALTIMELINE = 4, OVER = 5}
            names = {"DO_ACTION", "TALK", "SKIPPED", "FINISH_TOTALTIMELINE", "OVER"}
            Dispatcher = {dispatchEvent = function(id, data, more)
                assert(data.isCSCall and more == nil)
                heard[#heard + 1] = names[id] .. " " .. math.tointeger(data.actionCode)
                if answer then answer(data.actionCode) end
            end}
            function take() local all = table.concat(heard, ", "); heard = {}; return all end)");
    }
    void TearDown() override
    {
        AvatarTest::TearDown();
        // Cleared after the base has ended, so that whatever still runs there finds the interface
        // in place.
        XSInterface::gameInterface = nullptr;
    }
    // Empties the list as it reads, so a second call tells just what came since the first, such as
    // "TALK 7, OVER 7".
    std::string Heard() { return Lua("return take()"); }

    /// On an object of its own, not yet playing.
    TimelinePlayer& Player(const std::string& tracks, const std::string& name = "story.asset")
    {
        // The tracks must be a whole JSON array, as Actions returns it.
        files.push_back({name, R"({"type": "Timeline", "fields": {"tracks": )" + tracks + "}}"});
        return *SceneObject::Make("Player")->AddComponent<TimelinePlayer>();
    }
    static std::string Action(double start, const std::string& fields, double duration = 1)
    {
        // The three braces at the end close the fields, the asset and the clip. Several clips have
        // to be joined with commas by the caller.
        return R"({"start": )" + ToText(start) + R"(, "duration": )" + ToText(duration) +
               R"(, "asset": {"type": "XStoryActionClip", "fields": {)" + fields + "}}}";
    }
    static std::string Actions(const std::string& clips)
    {
        return R"([{"type": "XStoryActionTrack", "fields": {"name": "actions", "clips": [)" + clips + "]}}]";
    }
    /// Loads what is in the wardrobe, and the timeline into the player.
    void Use(TimelinePlayer& player, const std::string& name = "story.asset")
    {
        Offer(files);
        const Ref<AssetManagement::AssetInternalLoader> loader =
            AssetManagement::AssetUtility::LoadAsset<Timeline>(name);
        StepUntil([&] { return loader->IsDone(); });
        // Cleared before the timeline is given, so that the start is left to the test.
        player.playOnActivation = false;
        player.setTimeline(loader->GetRawObject<Timeline>());
        ASSERT_TRUE(player.timeline());
    }
};
