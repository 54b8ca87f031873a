/*
 * Calls the scriptable members of the registered classes with made-up values and checks that the
 * process still exits with code 0. The calls run in a child process started by a death test, since
 * they change global state and may crash it. C++ sets up a scene per class and seed, and Lua
 * creates the objects and makes the calls. The name of the current call goes to a file that the
 * parent reads if the child fails.
 */
#include "engine/io/Files.h"
#include "tests/client/Absurd.h"
#include "tests/client/fight/FightFixture.h"
#include "tests/engine/ui/UIFixture.h"

#include <iostream>

/// Scripts come from a server and are written by many: whatever they pass, the program goes on.
class ScriptCallsTest : public UITestOf<FightTest>
{
protected:
    /// Ends the process: much of what is set belongs to the whole program.
    [[noreturn]] void UseAll()
    {
        Log::SetSink([](Log::Level, std::string_view) {}); // it is told of it in thousands of lines
        Offer(files);
        std::filesystem::current_path(folder.path()); // some write files by whatever name they get
        Absurd::Learn();
        // The variable must be set by now, because a std::string can't be built from a null
        // pointer. The test sets it before it starts the child.
        LuaState::Set("lastCall", std::string(std::getenv("LAST_CALL")));
        // Takes minutes with some seeds: what has lost its lists leaves objects behind.
        LuaState::Set("meddles", GTEST_FLAG_GET(random_seed) > 0);
        // The chunk opens lastCall and keeps the current give as it runs, so both must exist
        // before it. note() rewrites the file from its start and flushes, so the name survives a
        // crash; the 100 spaces cover what is left of a longer earlier name. With seed 1, give
        // returns nothing, so constructors get 0 to 4 nils; other seeds pass generated numbers.
        Lua(R"(
            -- These end the program or its scripts, as they should, or leave it.
            local left = {"Quit", "Restart", "^Exit$", "Crash", "CloseApp", "Install", "Open.*Url"}
            local function isLeft(name)
                for _, part in ipairs(left) do if name:find(part) then return true end end
            end
            local log = io.open(lastCall, "w")
            local class, depth = "", 0
            function note(name)
                log:seek("set")
                log:write(class, ".", name, (" "):rep(100), "\n")
                log:flush()
            end
            callbacks = {function() end, function() error("careless") end,
                function() native.Object.DestroyNow(object) end,
                function() object:SetActive(false) object:SetActive(true) end,
                function() coroutine.wrap(useAny)() end,
                function()
                    native.TimerManager.AddCoroutine(native.util.routine(function()
                        coroutine.yield()
                        useAny()
                    end))
                end,
                function()
                    depth = depth + 1
                    if depth < 4 then useAny() end
                    depth = depth - 1
                end}
            local give_ = give
            --- What the class makes, and as a component among others that it may look for.
            function live(name, seed)
                begin(seed)
                class = name
                note("begins")
                give = seed == 1 and function() end or give_
                object = native.SceneObject(name, parent)
                for _, beside in ipairs({"RectTransform", "Camera", "MeshFilter", "MeshRenderer"}) do
                    know(object:AddComponent(beside), beside)
                end
                know(object, "SceneObject")
                know(object.transform, "Transform")
                local made = native
                for part in name:gmatch("[^:]+") do made = made[part] end
                add(made, name)
                local _, added = pcall(object.AddComponent, object, name)
                if type(added) == "userdata" then add(added, name) add(added, "Component") end
                for count = 0, 4 do
                    local numbers = {give("number"), give("number"), give("number"), give("number")}
                    local isMade, alone = pcall(made, table.unpack(numbers, 1, count))
                    if isMade then add(alone, name) end
                end
            end
            function useAny()
                local victim = any(victims)
                local member = victim.members[math.random(0, #victim.members)]
                if member and not isLeft(member.name) then use(victim.thing, member) end
            end
            function useAll()
                for _, victim in ipairs(victims) do
                    for _, member in ipairs(victim.members) do
                        if not isLeft(member.name) then use(victim.thing, member) end
                    end
                end
            end)");
        // The factor 3 keeps the seeds of different runs apart: flag 0 gives 1, 2, 3, 4 and flag 7
        // gives 1, 23, 24, 25. Seed 1 is in every run, as it is the case without values.
        const int others = 3 * GTEST_FLAG_GET(random_seed); // --gtest_random_seed=7 tries others
        for (const Class* record : Class::All())
            for (int seed : {1, others + 2, others + 3, others + 4})
            {
                if (record->name() == "LuaEnvironment") // with which the scripts end
                    continue;
                const Ref<SceneObject> screen = SceneObject::Make("screen");
                screen->AddComponent<Canvas>();
                LuaState::Set("parent", Ref(screen->transform()));
                Lua(Format("live('{0}', {1})", std::string(record->name()), seed));
                // Later rounds meet objects already changed by earlier ones, and the steps between
                // let coroutines started by callbacks go on.
                for (int i = 0; i < 3; ++i)
                {
                    Lua("useAll()");
                    Steps(2, 1 / 30.0);
                }
                // The calls may have destroyed the object. If not, its copy has to outlive it for
                // a step, which shows whether the copy still leans on the original.
                if (const auto object = LuaState::Get<Ref<SceneObject>>("object"))
                {
                    const Ref<SceneObject> copy = Instantiate(object.get());
                    DestroyNow(object);
                    Step();
                    if (copy)
                        DestroyNow(copy);
                }
                if (screen)
                    DestroyNow(screen);
                Step();
            }
        // _Exit runs neither destructors nor TearDown, so the folder has to be removed by hand
        // first.
        std::filesystem::remove_all(folder.path());
        std::_Exit(0);
    }
};

TEST_F(ScriptCallsTest, NoneEndsTheProgram)
{
    // The 0 keeps a value that is already there. The threadsafe style runs this test again from
    // its start in the child, which would otherwise replace the inherited path with one of its
    // own.
    setenv("LAST_CALL", (folder / "last").c_str(), 0); // the process that calls them has it from this one
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto last = [this]
    {
        const std::string text = *Files::ReadText(folder / "last");
        // The name ends at the first space, where the padding written by note() begins.
        return text.substr(0, text.find(' '));
    };
    const auto useAll = [this]
    {
        try
        {
            UseAll();
        }
        catch (const std::exception& error)
        {
            // The message reaches the parent through stderr, and code 1 fails the expectation
            // below.
            std::cerr << error.what();
            std::_Exit(1);
        }
    };
    // last() is evaluated only on failure, so the file isn't read when the child exits with 0.
    EXPECT_EXIT(useAll(), testing::ExitedWithCode(0), "") << "The last call was " << last();
    unsetenv("LAST_CALL");
}
