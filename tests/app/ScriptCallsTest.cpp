#include "engine/io/Files.h"
#include "tests/support/ScratchFolder.h"

#include <gtest/gtest.h>

/// Scripts come from a server and are written by many: whatever they pass, the program goes on. Calls each operation
/// of each class, on a component of an object and on one made by itself, with values that mean nothing to it.
TEST(ScriptCallsTest, NoValueEndsTheProgram)
{
    ScratchFolder scratch;
    ASSERT_TRUE(Files::Write(scratch / "main.lua", R"lua(
        local leave = {"Quit", "Restart", "Exit", "Crash", "CloseApp", "Delete", "Install", "[Uu][Rr][Ll]", "Unload"}
        local function isLeft(name)
            for _, part in ipairs(leave) do if name:find(part) then return true end end
        end
        local names = {}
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

        local log = io.open(arg_log, "w")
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
                    log:seek("set")
                    log:write(name, ".", key, (" "):rep(80), "\n")
                    log:flush()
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
        log:seek("set")
        log:write(calls > 20000 and "all" or "few", (" "):rep(100))
        log:close()
        os.exit(0))lua"));
    const std::string script = *Files::ReadText(scratch / "main.lua");
    ASSERT_TRUE(Files::Write(scratch / "main.lua", "arg_log = '" + scratch / "last" + "'\n" + script));
    // Some write files by whatever name they get.
    const std::string command =
        "cd " + scratch.path() +
        " && env -u DISPLAY -u WAYLAND_DISPLAY XDG_RUNTIME_DIR=/tmp timeout 300 " PROGRAM
        " --headless --content " +
        scratch.path() + " --storage " + scratch / "storage" + " > /dev/null 2>&1";
    EXPECT_EQ(std::system(command.c_str()), 0);
    EXPECT_EQ(Files::ReadText(scratch / "last")->substr(0, 4), "all ") << "the last call is named here";
}
