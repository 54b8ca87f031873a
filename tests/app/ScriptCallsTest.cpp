#include "engine/io/Files.h"
#include "tests/support/ScratchFolder.h"

#include <gtest/gtest.h>

/// Scripts come from a server and are written by many: whatever they pass, the program goes on.
class ScriptCallsTest : public testing::Test
{
protected:
    /// Ends with an error unless the script says that it has done all. It finds every class by its name in `names`.
    void Run(const std::string& script)
    {
        ASSERT_TRUE(
            Files::Write(scratch / "main.lua", "local log = io.open('" + scratch / "last" + "', 'w')" + R"lua(
            local leave = {"Quit", "Restart", "Exit", "Crash", "CloseApp", "Delete", "Install", "[Uu][Rr][Ll]", "Unload"}
            function isLeft(name)
                for _, part in ipairs(leave) do if name:find(part) then return true end end
            end
            names = {}
            local function collect(from, prefix)
                for key, value in pairs(from) do
                    if type(value) == "table" and key ~= "util" and not names[prefix .. key] then
                        names[prefix .. key] = value
                        names[#names + 1] = prefix .. key
                        if tostring(value):find("^table") then collect(value, prefix .. key .. ".") end -- a namespace
                    end
                end
            end
            collect(native, "")
            table.sort(names)
            function note(...)
                log:seek("set")
                log:write(table.concat({...}), (" "):rep(100), "\n")
                log:flush()
            end
            )lua" + script));
        // Some write files by whatever name they get.
        const std::string command =
            "cd " + scratch.path() +
            " && env -u DISPLAY -u WAYLAND_DISPLAY XDG_RUNTIME_DIR=/tmp timeout 300 " PROGRAM
            " --headless --step 0.02 --content " +
            scratch.path() + " --storage " + scratch / "storage" + " > /dev/null 2>&1";
        EXPECT_EQ(std::system(command.c_str()), 0);
        EXPECT_EQ(Files::ReadText(scratch / "last")->substr(0, 4), "all ") << "the last step is named here";
    }

    ScratchFolder scratch;
};

/// Calls each operation of each class, on a component of an object and on one made by itself.
TEST_F(ScriptCallsTest, NoValueEndsTheProgram)
{
    Run(R"lua(
        local parent = native.SceneObject("parent")
        parent:AddComponent("RectTransform")
        local values = {{}, {0/0, 0/0, 0/0, 0/0, 0/0}, {2147483647, 2147483647, 2147483647, 2147483647}}
        local calls = 0
        for _, name in ipairs(names) do
            local class = names[name]
            local object = native.SceneObject(name)
            object.transform:SetParent(parent.transform)
            local _, added = pcall(object.AddComponent, object, name)
            local _, alone = pcall(function() return class() end)
            local keys = {}
            for key in pairs(class) do keys[#keys + 1] = key end
            table.sort(keys)
            for _, key in ipairs(keys) do
                local operation = class[key]
                if type(operation) == "function" and not isLeft(key) then
                    note(name, ".", key)
                    for _, given in ipairs(values) do
                        pcall(operation, added, table.unpack(given, 1, 5))
                        pcall(operation, added, given[1])
                        pcall(operation, alone, table.unpack(given, 1, 5))
                        pcall(operation, table.unpack(given, 1, 5))
                        calls = calls + 4
                    end
                end
            end
        end
        note(calls > 20000 and "all" or "few", " calls")
        os.exit(0))lua");
}

/// Sets each property to none, lets frames pass, and then asks for all that the object can do.
TEST_F(ScriptCallsTest, NothingThatIsMissingEndsTheProgram)
{
    Run(R"lua(
        local canvas = native.SceneObject("canvas")
        canvas:AddComponent("Canvas")
        local at, set, object, made = 0, 0, nil, {}
        -- These start the game anew or end all timers, this one included.
        local function isLasting(name)
            return name:find("Launcher") or name:find("LuaEnvironment") or name:find("TimerManager")
        end
        local function use(class, name)
            for key, operation in pairs(class) do
                if type(operation) == "function" and not isLeft(key) and not key:find("^Destroy") then
                    for _, one in ipairs(made) do
                        note(name, ".", key, " after none")
                        pcall(operation, one)
                    end
                end
            end
            note(name, " ends")
            native.SceneObject.Destroy(object)
        end
        native.TimerManager.AddFrame(function()
            if object then use(names[names[at]], names[at]) end
            repeat at = at + 1 until not isLasting(names[at] or "")
            local name = names[at]
            if not name then
                note(set > 2000 and "all " or "few ", set)
                os.exit(0)
            end
            note(name, " is made")
            object = native.SceneObject(name)
            object.transform:SetParent(canvas.transform)
            object:AddComponent("RectTransform")
            local _, added = pcall(object.AddComponent, object, name)
            local _, alone = pcall(function() return names[name]() end)
            made = {added, alone}
            for key in pairs(names[name]) do
                for _, one in ipairs(made) do
                    note(name, ".", key, " = nil")
                    if pcall(function() one[key] = nil end) then set = set + 1 end
                end
            end
            note(name, " lives without")
        end, 2, 0))lua");
}

/// Writes values that mean nothing into each property of each component, which lives with each of them for two frames.
TEST_F(ScriptCallsTest, NoPropertyEndsTheProgram)
{
    Run(R"lua(
        local values = {0/0, 1e38, -1, 2147483647, "no such thing", {}, function() end, false}
        local written = 0
        local function live(name, properties, value)
            local object = native.SceneObject(name)
            object:AddComponent("RectTransform")
            local _, component = pcall(object.AddComponent, object, name)
            for _, key in ipairs(properties) do
                if pcall(function() component[key] = value end) then written = written + 1 end
            end
            coroutine.yield()
            coroutine.yield()
            pcall(object.DestroyNow, object)
        end
        native.TimerManager.AddCoroutine(native.util.routine(function()
            for _, name in ipairs(names) do
                local properties = {}
                for key, kind in pairs(names[name]) do
                    if type(kind) == "string" and names[name][key] == nil then -- those of everybody have a value
                        properties[#properties + 1] = key
                    end
                end
                local isComponent = pcall(function() return names[name]().sceneObject.name end)
                for _, value in ipairs(isComponent and values or {}) do
                    note(name, " with ", tostring(value))
                    live(name, properties, value)
                end
            end
            note(written > 5000 and "all " or "few ", written)
            os.exit(0)
        end)))lua");
}
