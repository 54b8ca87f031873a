/*
 * Throws seeded calls from scripts at scene objects and components, with nothing to expect but
 * that the run gets to its end. A seed builds one object with a camera, adds up to four components
 * that it picks, and makes them known to the scripts, which then strike at them between steps.
 * What is left of the object is copied and destroyed.
 */
#include "tests/client/Absurd.h"
#include "tests/client/story/StoryFixture.h"

using ScriptsTest = StoryTest;

TEST_F(ScriptsTest, StoriesAndScenesSurviveWhatScriptsSendThem)
{
    Log::SetSink([](Log::Level, std::string_view) {}); // they are told of it in hundreds of lines
    TimelinePlayer& player = Player(Actions(Action(0, R"("storyAction": "Pause", "luaActionCode": "1")")));
    Use(player);
    Absurd::Learn();
    LuaState::Set("player", Ref<TimelinePlayer>(&player));
    // Some of these fail, hide or destroy the object while a call may still be using it, or strike
    // again from within.
    Lua(R"(callbacks = {function() end, function() error("careless") end, function() object:SetActive(false) end,
                        function() native.Object.DestroyNow(object) end, function() strike(1) end})");
    std::vector<const Class*> components;
    for (const Class* record : Class::All())
        // The end of the scripts' host would close their state.
        if (record->Is(ClassOf<Component>()) && !record->isAbstract() && record->name() != "LuaEnvironment")
            components.push_back(record);
    for (int seed = 1; seed <= 120; ++seed)
    {
        SCOPED_TRACE(seed);
        const Ref<SceneObject> object = SceneObject::Make("it");
        object->AddComponent<Camera>();
        LuaState::Set("object", object);
        Lua("begin(" + std::to_string(seed) + ")");
        Lua("know(object, 'SceneObject') know(object.transform, 'Transform') know(player, 'TimelinePlayer')"
            "know(player.timeline, 'Timeline') know(object:GetComponent('Camera'), 'Camera')");
        for (int i = 0; i < 4 && object; ++i)
        {
            // The picks of one seed follow on those of the last without a gap: seed 1 takes places
            // 4 to 7, seed 2 takes 8 to 11, and the remainder wraps them round.
            const Class& record = *components[(seed * 4 + i) % components.size()];
            const Ref<Component> added = object->AddComponent(record);
            LuaState::Set("added", added);
            Lua("add(added, '" + std::string(record.name()) + "')");
        }
        for (int i = 0; i < 6 && object; ++i)
        {
            Lua("strike(25)");
            Step();
        }
        if (object)
        {
            const Ref<SceneObject> copy = Instantiate(object.get());
            DestroyNow(object);
            Step();
            if (copy)
                DestroyNow(copy);
        }
        Step();
    }
}
