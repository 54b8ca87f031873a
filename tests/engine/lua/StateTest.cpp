/*
 * Runs short scripts through LuaState and checks what comes back: results, error texts with their
 * line, log messages, and what a script may open, keep or spend. One fixture, FrameTest, gives
 * Lua, LuaFails, TakeLog and Step; StateTest adds a look at the functions the program still holds,
 * and ScriptRoutineTest adds a script-side log for timing. Globals set in one chunk are still
 * there in the next, so the order of calls inside a test matters. Tests that close the state open
 * it again before they end, and limits or roots that were changed are put back.
 */
#include "engine/io/Files.h"
#include "engine/io/Threads.h"
#include "engine/lua/LoopGuard.h"
#include "engine/objects/Register.h"
#include "tests/support/Fixture.h"
#include "tests/support/ScratchFolder.h"

#include <sys/resource.h>

class StateTest : public FrameTest
{
protected:
    std::string Held() { return Lua("return table.concat(native.util.heldFunctions(), ' ')"); }
};

TEST_F(StateTest, ChunksGiveBackAllTheirResults)
{
    // The nil in the middle must count as a result of its own: three come back, not one that ends
    // at the gap.
    std::vector<LuaValue> results = LuaState::Run("return 1, nil, 'three'", "=numbers");
    ASSERT_EQ(results.size(), 3u);
    EXPECT_TRUE(results[1].isNil());
    EXPECT_EQ(results[2].As<std::string>(), "three");
    try
    {
        LuaState::Run("local x = nil\nx.y = 1", "launcher");
        FAIL();
    }
    catch (const LuaError& error)
    {
        EXPECT_THAT(error.what(), testing::HasSubstr("[string \"launcher\"]:2: attempt to index"));
    }
    Lua("print('a', 1, 2.5, nil)");
    EXPECT_EQ(TakeLog("a"), "a\t1\t2.5\tnil");
}

TEST_F(StateTest, AMisspeltClassIsToldWithTheLine)
{
    // The call stands on the second line of the chunk, so ":2:" shows that the message names the
    // line of the call and not the start of the chunk.
    EXPECT_EQ(Lua("local object = native.SceneObject('a')\nreturn object:GetComponent('Planet')"), "nil");
    EXPECT_THAT(TakeLog("No class"), testing::HasSubstr(":2: No class \"Planet\" to find on \"a\"\nstack"));
    EXPECT_EQ(SceneObject::Make()->GetComponent("Planet"), nullptr) << "the program may ask";
}

TEST_F(StateTest, WhatObjectsCannotDoIsToldWithTheLine)
{
    // b is made a child of a, so giving a the parent b in the first case would close a circle.
    Lua("a = native.SceneObject('a') b = native.SceneObject('b', a.transform)");
    const std::pair<const char*, const char*> cases[] = {
        {"a.transform:SetParent(b.transform)", "Cannot set the parent of \"a\""},
        {"native.Object.Destroy(a.transform)", "The transform of \"a\" goes with its object only"},
        {"a.layer = 32", "The layers go from 0 to 31"},
        {"a:AddComponent('Planet')", "No class \"Planet\" to add to \"a\""}};
    for (const auto& [script, message] : cases)
    {
        Lua("\n" + std::string(script));
        EXPECT_THAT(TakeLog(message), testing::HasSubstr("test:2: " + std::string(message))) << script;
    }
}

TEST_F(StateTest, AnEndlessScriptFailsWhereItStands)
{
    LoopGuard guard(0.02, 0.02);
    guard.Restart();
    for (const char* loop :
         {"while true do end", "while true do pcall(function() while true do end end) end",
          "coroutine.wrap(function() while true do end end)()",
          "while true do coroutine.resume(coroutine.create(function() while true do end end)) end",
          "return setmetatable({}, {__index = function() while true do end end}).x",
          "local function go() coroutine.wrap(go)() end while true do pcall(go) end",
          "setmetatable({}, {__gc = function() while true do end end}) collectgarbage()",
          "local function go() while true do end end\npcall(go)"})
        EXPECT_THAT(LuaFails("local a = 1\n" + std::string(loop)),
                    testing::HasSubstr(":2: This script never comes to an end"));
    // Without a new start the time used up by the loops above could count against this script,
    // which is long but does end.
    guard.Restart();
    EXPECT_EQ(Lua("local a = 0 for i = 1, 3000000 do a = a + 1 end return a"), "3000000")
        << "it is only busy";
}

TEST_F(StateTest, RoutinesThatStartEachOtherHaveOneLimit)
{
    // A started routine runs at once up to its first yield, so go starts the next one from inside
    // itself and the calls nest. Each coroutine has a fresh Lua stack, hence only a limit shared
    // by all of them can stop this.
    Lua("local host = native.SceneObject('a').transform "
        "local function go() host:StartRoutine(native.util.routine(go)) end go()");
    EXPECT_THAT(TakeLog("overflow"), testing::HasSubstr("C stack overflow"));
}

TEST_F(StateTest, AScriptThatWantsTooMuchFails)
{
    // The first script asks for a text of 1 GiB. The second asks to move maxinteger - 1 elements
    // out of an empty table, which takes no memory but would practically never end, so it has to
    // be refused before the first step.
    const std::pair<const char*, const char*> cases[] = {
        {"return ('x'):rep(1 << 30)", "not enough memory"},
        {"table.move({}, 1, math.maxinteger - 1, 2)", "too many elements"}};
    for (const auto& [script, message] : cases)
        EXPECT_THAT(LuaFails(script), testing::HasSubstr(message)) << script;
    // 'ab' three times with a comma between is "ab,ab,ab", 8 characters, so the other operand must
    // give 0 in spite of its huge count instead of failing for its size.
    EXPECT_EQ(Lua("return #(''):rep(math.maxinteger) + #('ab'):rep(3, ',')"), "8");
    LuaState::Tick();
    // Under 2000 kilobytes after a Tick means that nothing of the refused gigabyte has stayed
    // behind.
    EXPECT_LT(LuaState::memoryKilobytes(), 2000);
}

TEST_F(StateTest, ScriptsLeaveTheProgramFilesToOpen)
{
    rlimit before{};
    getrlimit(RLIMIT_NOFILE, &before);
    // Only the soft limit goes down to 200. The hard limit stays as it was, because a process
    // without privileges could not raise it again afterwards.
    const rlimit less{200, before.rlim_max};
    setrlimit(RLIMIT_NOFILE, &less);
    // Four ways to use up a descriptor are tried up to 300 times each, more than the limit of 200
    // allows, and each stops at its first refusal. A refusal is nil, or a text where pcall hands
    // over the error of io.lines. The table kept is global so that the collector cannot close
    // files while they are being counted.
    const std::string opened = Lua(R"(
        local tcp = require("socket.core").tcp4
        kept = {}
        for _, open in ipairs({function() return io.open("/dev/null") end, tcp,
                               function() return select(2, pcall(io.lines, "/dev/null")) end, io.tmpfile}) do
            for i = 1, 300 do
                local file = open()
                if not file or type(file) == "string" then break end
                kept[#kept + 1] = file
            end
        end
        return #kept)");
    std::vector<std::unique_ptr<FILE, int (*)(FILE*)>> own;
    // Counts what is left for the program by opening until fopen fails. This has to happen before
    // the old limit returns, or the loop would run on up to that one.
    while (std::FILE* file = std::fopen("/dev/null", "r"))
        own.emplace_back(file, &std::fclose);
    setrlimit(RLIMIT_NOFILE, &before);
    // At most 175 of 200 for scripts leaves the 25 that the next check asks for. The lower bound
    // of 150 leaves room for descriptors that the process had open before.
    EXPECT_THAT(std::stoi(opened), testing::AllOf(testing::Gt(150), testing::Le(175)));
    EXPECT_GE(own.size(), 25u);
    // What io.lines gave is a function without a close method, so those files are only dropped
    // with the table and left to the collector.
    Lua("for _, file in ipairs(kept) do if type(file) == 'userdata' then file:close() end end kept = nil");
}

TEST_F(StateTest, ScriptsFromOutsideKeepToTheGame)
{
    ScratchFolder scratch;
    const Files::Roots before = Files::roots();
    ASSERT_TRUE(Files::CreateFolders(scratch / "game/data"));
    ASSERT_TRUE(Files::Write(scratch / "private", "secret"));
    std::filesystem::create_symlink(scratch / "private", scratch / "game/data/link");
    // The target does not exist. Opening this link for writing would create the file "new" outside
    // the root, which is what the Exists check near the end looks for.
    std::filesystem::create_symlink(scratch / "new", scratch / "game/data/linkToNone");
    Files::SetRoots({.persistentData = scratch / "game/data"});
    Files::KeepToRoots({});
    LuaState::Set("own", scratch / "game/data/");
    // Paths that leave game/data by different ways: upwards, through a link to a file, through a
    // link to nothing, and through a folder that does not exist. "../data2" begins with the same
    // letters as the root, so comparing the paths as mere text would let it pass.
    for (const std::string path :
         {"../../private", "link", "linkToNone", "none/../../../private", "../data2"})
    {
        LuaState::Set("path", path);
        // The third result of io.open is the error number, and 13 is EACCES. A plain "no such
        // file" would have another number, so the test tells a refusal from a file that is just
        // missing.
        EXPECT_EQ(Lua("return (select(3, io.open(own .. path)))"), "13") << path;
        EXPECT_EQ(Lua("return io.open(own .. path, 'w')"), "nil") << path;
        EXPECT_EQ(Lua("return os.remove(own .. path)"), "nil") << path;
        EXPECT_EQ(Lua("return os.rename(own .. path, own .. 'mine')"), "nil") << path;
        EXPECT_THAT(LuaFails("io.lines(own .. path)"), testing::HasSubstr("denied")) << path;
        EXPECT_THAT(LuaFails("io.output(own .. path)"), testing::HasSubstr("denied")) << path;
    }
    // "../data/b" goes up and comes back into the root, so it is allowed, while "../b" ends
    // outside and is not. The path counts by where it leads, not by whether it has dots in it.
    EXPECT_EQ(Lua(R"(
        local file = io.open(own .. "a", "w")
        file:write("one\ntwo")
        file:close()
        assert(os.rename(own .. "a", own .. "../data/b"))
        assert(not os.rename(own .. "b", own .. "../b"))
        local lines = {}
        for line in io.lines(own .. "b") do lines[#lines + 1] = line end
        assert(os.remove(own .. "b"))
        return table.concat(lines, "+"))"),
              "one+two");
    // What the program trusts later can only be read.
    ASSERT_TRUE(Files::Write(scratch / "game/data/list", "proper"));
    Files::SetRoots({.persistentData = scratch / "game/data"});
    Files::KeepToRoots({}, {{scratch / "game/data", "list"}});
    // Each of these modes can write, also "r+" and "rb+", although they begin like a mode for
    // reading.
    for (const std::string mode : {"w", "a", "r+", "rb+"})
        EXPECT_EQ(Lua("return (select(3, io.open(own .. 'list', '" + mode + "')))"), "13") << mode;
    EXPECT_EQ(Lua("return io.open(own .. 'list'):read('a') .. io.lines(own .. 'list')()"), "properproper");
    // Each call gives nil when it is refused, so the chain of "or" reaches its end only if all
    // three were. The last one tries to move the whole folder, which would take the list along
    // with it.
    EXPECT_EQ(Lua("return os.remove(own .. 'list') or os.rename(own .. 'list', own .. 'other') "
                  "or os.rename(own .. '../data', own .. '../data2')"),
              "nil");
    EXPECT_THAT(LuaFails("io.output(own .. 'list')"), testing::HasSubstr("denied"));
    Files::SetRoots(before);
    EXPECT_EQ(*Files::ReadText(scratch / "private"), "secret");
    EXPECT_FALSE(Files::Exists(scratch / "new"));

    EXPECT_EQ(Lua("return os.execute or io.popen or package.loadlib or loadfile or dofile"), "nil");
    // os.getenv and os.setlocale must still be there as functions that answer nil, since calling a
    // missing one would raise an error and not return "nil".
    EXPECT_EQ(Lua("return package.searchpath or debug.debug or os.getenv('PATH') or os.setlocale('')"),
              "nil");
    // Both search paths must be empty, as the expected text consists of nothing but the locale "C"
    // and the host name "localhost".
    EXPECT_EQ(Lua("return package.path .. package.cpath .. os.setlocale() .. "
                  "require('socket.core').dns.gethostname()"),
              "Clocalhost");
    EXPECT_EQ(Lua("return io.read() or io.stdin:read()"), "nil");
    // The loaded function returns 1 and 2, but the helper Lua shows the first result only. That is
    // why other tests put select in parentheses to get at a later one.
    EXPECT_EQ(Lua("return load('return 1, ...')(2)"), "1");
    EXPECT_EQ(Lua("return load(function() end, 'name', nil, {}) ~= nil"), "true");
    // Mode 'b' asks for precompiled code explicitly and is still refused. The text comes as the
    // second result of load.
    EXPECT_THAT(Lua("return (select(2, load(string.dump(function() end), 'name', 'b')))"),
                testing::HasSubstr("binary chunk"));
}

TEST_F(StateTest, CollectorSettingsReadBack)
{
    LuaState::setPause(100);
    LuaState::setStepMultiplier(5000);
    EXPECT_EQ(LuaState::pause(), 100);
    EXPECT_EQ(LuaState::stepMultiplier(), 5000);
    // The script's own collectgarbage and the program's setters work on the same setting, so the
    // program reads the 150 of the script.
    Lua("collectgarbage('setpause', 150)");
    EXPECT_EQ(LuaState::pause(), 150);
    EXPECT_GT(LuaState::memoryKilobytes(), 10);
}

TEST_F(StateTest, LoadersBelongToTheirState)
{
    std::string asked;
    // A loader has three ways to answer: a text is the source of the module, nullopt means that it
    // has none of that name, and an exception must reach the script as an ordinary error.
    auto loader = [&](std::string& name) -> std::optional<std::string>
    {
        asked += name + " ";
        if (name == "broken")
            return "return +";
        if (name == "angry")
            throw std::runtime_error("not today");
        // The source "return ..." gives back what require passes to it, and the first of that is
        // the module name, hence "mine".
        return name == "mine" ? std::optional<std::string>("return ...") : std::nullopt;
    };
    LuaState::AddLoader(loader);
    EXPECT_EQ(Lua("return require 'mine'"), "mine");
    EXPECT_EQ(Lua("return require 'mine'"), "mine");
    EXPECT_THAT(LuaFails("require 'other'"), testing::HasSubstr("no script 'other'"));
    EXPECT_THAT(LuaFails("require 'broken'"), testing::HasSubstr("broken:1"));
    EXPECT_THAT(LuaFails("require 'angry'"), testing::HasSubstr("not today"));
    // "mine" stands here once though it was required twice, so the second answer came from the
    // modules already loaded. The exchange also empties the record, so that a call after reopening
    // would show.
    EXPECT_EQ(std::exchange(asked, {}), "mine other broken angry ");
    LuaState::Close();
    LuaState::Open();
    EXPECT_THAT(LuaFails("require 'mine'"), testing::HasSubstr("not found"));
    EXPECT_EQ(asked, "");
}

TEST_F(StateTest, ModulesThatRequireEachOtherAreTold)
{
    LuaState::AddLoader(
        [](std::string& name) -> std::optional<std::string>
        {
            return name == "egg"   ? "\nreturn require 'hen'"
                   : name == "hen" ? "return require 'egg'"
                   : name == "wary"
                       ? "if begun then return 'seen' end begun = true return require 'wary' .. 'twice'"
                       : std::optional<std::string>();
        });
    EXPECT_THAT(LuaFails("require 'egg'"), testing::StartsWith("hen:1: egg requires this module, too"));
    EXPECT_EQ(Lua("return require 'wary'"), "seentwice");
}

TEST_F(StateTest, HeldFunctionsAreLetGoByWhoeverDropsThem)
{
    LuaValue function = LuaState::Run("function f() return 7 end return f", "=code")[0];
    Action<> first = function.As<Action<>>(), second = function.As<Action<>>();
    // From here on only the two actions hold the function on the side of the program. They share
    // one entry, so Held shows "code:1" once.
    function = {};
    EXPECT_EQ(Held(), "code:1");
    // Both actions were converted separately from one Lua function, and Remove must still find
    // them equal.
    second.Remove(first);
    EXPECT_TRUE(second.empty());
    second = first;
    // The last one goes on another thread.
    Threads::Run([held = std::move(first)]() mutable { held.Clear(); }).Wait();
    EXPECT_EQ(Held(), "code:1");
    // A Lua state must not be used by two threads at once, so the result of a drop on another
    // thread is checked only after a Step on this one.
    Threads::Run([held = std::move(second)]() mutable { held.Clear(); }).Wait();
    Step();
    EXPECT_EQ(Held(), "");

    LuaValue table =
        LuaState::Run("return setmetatable({}, {__gc = function() ended = true end})", "=code")[0];
    Threads::Run([held = std::move(table)]() mutable { held = {}; }).Wait();
    Step();
    // The Step comes first so that the reference is gone when the collector looks. In the other
    // order the table could still count as held, and its finalizer would not set ended.
    LuaState::Collect();
    EXPECT_EQ(Lua("return ended"), "true");
}

TEST_F(StateTest, ClosingMakesAllInert)
{
    LuaValue table = LuaState::Run("return {a = 1, f = function() return 5 end}", "=old")[0];
    Callback<int> callback = LuaTable(table).Get<Callback<int>>("f");
    LuaState::Set("last", callback); // the state holds what holds the state's own
    // Lua runs outstanding finalizers when a state closes, at the latest, so this one may make an
    // object while everything is being taken down.
    Lua("setmetatable({}, {__gc = function() native.SceneObject('late') end})");
    EXPECT_EQ(callback(), 5);
    LuaState::Close();
    // The first turn checks the old values while no state is open. Between the turns a new state
    // opens and closes, and the second turn shows that the old values have not come to life
    // through it.
    for (int state = 0; state < 2; ++state)
    {
        EXPECT_TRUE(callback.empty() && table.isNil());
        EXPECT_EQ(callback(), 0);
        EXPECT_EQ(LuaTable(table).Get<int>("a"), 0);
        EXPECT_EQ(LuaTable(table).length(), 0);
        EXPECT_EQ(table.Call<int>(), 0);
        LuaState::Open();
        EXPECT_EQ(Lua("return last"), "nil");
        LuaState::Close();
    }
    // With no state open, reading gives the default value, while running a chunk throws.
    EXPECT_EQ(LuaState::Get<int>("a.b"), 0);
    EXPECT_THROW(LuaState::Run("return 1", "=test"), LuaError);
    LuaState::Open();
}

TEST_F(StateTest, ClosingInsideACallIsRefused)
{
    // Close has to throw here, since returning into a state that is gone would be fatal. The error
    // reaches the script, and the state goes on working as the next line shows.
    LuaState::Set("close", Action<>([] { LuaState::Close(); }));
    EXPECT_THAT(LuaFails("close()"), testing::HasSubstr("cannot close inside a script call"));
    EXPECT_EQ(Lua("return 1"), "1");
}

// Gives scripts a log of which step ran in which frame. The function note adds its word and the
// frame count, and start runs a function as a routine on the transform of the host.
class ScriptRoutineTest : public FrameTest
{
protected:
    void SetUp() override
    {
        FrameTest::SetUp();
        LuaState::Set("object", Ref<SceneObject>(SceneObject::Make("host")));
        Lua(R"(
            log = ''
            function note(what) log = log .. what .. native.Clock.frameCount .. ' ' end
            function start(f, ...)
                local r = native.util.routine(f, ...)
                object.transform:StartRoutine(r)
                return r
            end
        )");
        // This Step makes the tests begin in frame 1, the number at the start of the logs they
        // expect.
        Step();
    }
};

TEST_F(ScriptRoutineTest, WaitsByTheSameRules)
{
    Lua(R"(
        start(function(name)
            note(name)
            coroutine.yield() note('nothing')
            coroutine.yield(5) note('number')
            coroutine.yield(native.Wait.Seconds(0.04)) note('seconds')
            coroutine.yield(native.Wait.EndOfFrame()) note('end')
            coroutine.yield(native.util.routine(function() note('in') coroutine.yield() note('in') end)) note('out')
        end, 'go')
    )");
    Steps(8);
    // An empty yield goes on in the next frame, and so does the yield of a number after its
    // message. The 0.04 seconds begin in frame 3 and end in frame 5. The end of the frame and the
    // start of the inner routine still belong to frame 5, and the outer one goes on in frame 6,
    // the same in which the inner one ends.
    EXPECT_EQ(Lua("return log"), "go1 nothing2 number3 seconds5 end5 in5 in6 out6 ");
    TakeLog("test:5: A routine cannot wait for a number");
}

TEST_F(ScriptRoutineTest, EndsByStopErrorAndClose)
{
    // The first routine runs to its first yield inside start, so 'a' is noted once before Stop.
    // Its endless loop would write again in the next frame if it had not been stopped.
    Lua(R"(
        stopped = start(function() while true do note('a') coroutine.yield() end end)
        stopped:Stop()
        start(function() coroutine.yield() error('tripped') end)
        start(function() coroutine.yield() error({reason = 'a stone'}) end)
        waits = start(function() coroutine.yield(native.Wait.Seconds(9)) end)
    )");
    EXPECT_EQ(Lua("return tostring(stopped.done) .. tostring(waits.done)"), "truefalse");
    Step();
    EXPECT_THAT(TakeLog("tripped"), testing::HasSubstr("traceback"));
    // An error may be a table instead of a text. The log then shows its fields and still has a
    // traceback.
    EXPECT_THAT(TakeLog("{reason = a stone}"), testing::HasSubstr("traceback"));
    EXPECT_EQ(Lua("return log"), "a1 ");
    LuaState::Close();
    Steps(2); // what still waits just ends
    LuaState::Open();
}
