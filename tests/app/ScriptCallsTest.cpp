#include "engine/io/Files.h"
#include "tests/support/ScratchFolder.h"

#include <gtest/gtest.h>

/// Scripts come from a server and are written by many: whatever they pass, the program goes on.
class ScriptCallsTest : public testing::Test
{
protected:
    /// Runs the script in the real program, which gets all classes as `names` and by them. `note` writes down what
    /// comes next, so that the last note is what ended the program. Gives that note.
    std::string Play(const std::string& script)
    {
        EXPECT_TRUE(
            Files::Write(scratch / "main.lua", "local log = io.open('" + scratch / "last" + R"lua(', "w")
            function note(text)
                log:seek("set")
                log:write(text, (" "):rep(80), "\n")
                log:flush()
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
            )lua" + script));
        // Some write files by whatever name they get.
        const std::string command =
            "cd " + scratch.path() +
            " && env -u DISPLAY -u WAYLAND_DISPLAY XDG_RUNTIME_DIR=/tmp timeout 300 " PROGRAM
            " --headless --size 320x180 --content " +
            scratch.path() + " --storage " + scratch / "storage" + " > /dev/null 2>&1";
        EXPECT_EQ(std::system(command.c_str()), 0);
        const std::string last = Files::ReadText(scratch / "last").ValueOr("");
        return last.substr(0, last.find("  "));
    }

    ScratchFolder scratch;
};

/// Calls each operation of each class, on a component of an object and on one made by itself, with values that mean
/// nothing to it.
TEST_F(ScriptCallsTest, NoArgumentEndsTheProgram)
{
    EXPECT_EQ(Play(R"lua(
        local leave = {"Quit", "Restart", "Exit", "Crash", "CloseApp", "Delete", "Install", "[Uu][Rr][Ll]", "Unload"}
        local function isLeft(name)
            for _, part in ipairs(leave) do if name:find(part) then return true end end
        end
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
                    note(name .. "." .. key)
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
        note(calls > 20000 and "all" or "few")
        os.exit(0))lua"),
              "all");
}

/// Writes values that mean nothing into each property of each component, and lets it live with each for some frames.
TEST_F(ScriptCallsTest, NoPropertyEndsTheProgram)
{
    EXPECT_EQ(Play(R"lua(
        local values = {0/0, 1e38, -1, 2147483647, "no such thing", {}, function() end, false}
        local written = 0
        local function live(name, properties, value)
            local object = native.SceneObject(name)
            object:AddComponent("RectTransform")
            local isComponent, component = pcall(object.AddComponent, object, name)
            if isComponent and component then
                for _, key in ipairs(properties) do
                    if pcall(function() component[key] = value end) then written = written + 1 end
                end
                coroutine.yield()
                coroutine.yield()
                pcall(function() component[properties[1]] = nil end)
            end
            pcall(object.DestroyNow, object)
            return isComponent and component
        end
        native.TimerManager.AddCoroutine(native.util.routine(function()
            for _, name in ipairs(names) do
                local properties = {}
                for key, kind in pairs(names[name]) do
                    if type(kind) == "string" and names[name][key] == nil then properties[#properties + 1] = key end
                end
                table.sort(properties)
                for i, value in ipairs(values) do
                    note(name .. " with " .. tostring(value))
                    if #properties == 0 or not live(name, properties, value) then break end
                end
            end
            note(written > 5000 and "all" or "few")
            os.exit(0)
        end)))lua"),
              "all");
}
