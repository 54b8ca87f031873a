#include "engine/lua/LoopGuard.h"
#include "tests/support/Fixture.h"

#include <chrono>
#include <ctime>

/// What scripts may not do to the program, by mistake or on purpose.
class ScriptLimitsTest : public FrameTest
{
};

TEST_F(ScriptLimitsTest, AFinalizerFailsAloneAndLater)
{
    // The collector works all the time, also while the program puts values on the stack.
    Lua("collectgarbage('setpause', 0) collectgarbage('setstepmul', 1000000)");
    const LuaValue work = LuaState::Run("function make()\n"
                                        "  setmetatable({}, {__gc = function(self) self.list:Clear() end})\n"
                                        "end\n"
                                        "return function(text, place) make() return text .. place.x end",
                                        "=made")[0];
    for (int i = 0; i < 200; ++i)
        EXPECT_EQ(work.Call<std::string>(std::string(100, 'a'), Vector3(1, 2, 3)).size(), 103u);
    Step();
    EXPECT_THAT(TakeLog("made:2"), testing::HasSubstr("attempt to index a nil value (field 'list')"));
    LuaState::Collect();
    for (const std::string& line : log())
        TakeLog(line);
    EXPECT_EQ(Lua("return 1"), "1");
}

TEST_F(ScriptLimitsTest, FinalizersRunOnceForEachTimeThatTheyAreSet)
{
    EXPECT_EQ(Lua(R"(
        log = ''
        local meta = {__gc = true}
        local function make(name) return setmetatable({name = name}, meta) end
        meta.__gc = function(self) log = log .. self.name kept = self end
        make('a') make('b')
        collectgarbage() collectgarbage()
        setmetatable(kept, meta)
        kept = nil
        collectgarbage() collectgarbage()
        return log .. type(meta.__gc))"),
              "baafunction");
    Lua("setmetatable({}, {__gc = function() log = 'late' end})");
    Step();
    LuaState::Collect();
    EXPECT_EQ(Lua("return log"), "late");
}

TEST_F(ScriptLimitsTest, AFinalizerFindsAllThatItsObjectHas)
{
    Lua(R"(
        collectgarbage('setpause', 130) collectgarbage('setstepmul', 3000) -- finalizers run in the midst of a sweep
        wrong, ended = 0, 0
        local meta = {__gc = function(self)
            ended = ended + 1
            if self.part.name ~= self.name then wrong = wrong + 1 end
        end}
        function make(count)
            for i = 1, count do
                setmetatable({name = i .. 'a', part = {name = i .. 'a'}, routine = native.util.routine(make)}, meta)
            end
        end)");
    for (int frame = 0; frame < 400; ++frame)
    {
        Lua("make(1000)");
        Step();
    }
    EXPECT_EQ(Lua("return wrong"), "0");
    EXPECT_EQ(Lua("ended = 0 make(100000) return ended > 50000"), "true") << "they would keep all memory";
}

TEST_F(ScriptLimitsTest, PatternsMayHaveManyItemsThatDoNotFit)
{
    EXPECT_EQ(Lua("return ('ab'):match('^a' .. ('x?y*z-'):rep(1000) .. 'b$')"), "ab");
}

TEST_F(ScriptLimitsTest, WhatTheCollectorHasEndedIsToldAsSuch)
{
    const std::pair<const char*, const char*> cases[] = {
        {"self.it.name = 'b'", "SceneObject expected, got what the garbage collector has ended"},
        {"self.it:GetComponent('Transform')", "SceneObject expected, got what the garbage collector"},
        {"self.all(1)", "a callback expected"},
        {"seen = tostring(self.it) .. tostring(native.util.isNull(self.it)) error('fine')", "fine"}};
    for (const auto& [use, message] : cases)
    {
        Lua("local function one() end local function two() end\n"
            "setmetatable({it = native.SceneObject('a'), all = native.util.combine(one, two)}, {__gc = "
            "function(self)\n" +
            std::string(use) + " end})");
        LuaState::Collect();
        EXPECT_THAT(TakeLog("test:3"), testing::HasSubstr(message)) << use;
    }
    EXPECT_EQ(Lua("return seen"), "collectedtrue");
}

TEST_F(ScriptLimitsTest, NothingGoesOnForEver)
{
    LoopGuard guard(0.02, 0.02);
    const char* const cases[] = {
        "while true do local s = ('x'):rep(3000000) end",
        "return ('a'):rep(40):find(('a?'):rep(40) .. ('a'):rep(40))",
        "return ('a'):rep(1000000):gsub('.-.-.-b', '')",
        "for _ in ('a'):rep(1000000):gmatch('a*a*a*b') do end",
        "return ('a'):rep(100000):match('(a*)(a*)b')",
        "return ('a'):rep(30000):find('[' .. ('b'):rep(30000) .. 'a]*c')",
        "local a = ('\\0'):rep(100000) local b, t = a .. 'b', {} for i = 1, 1000 do t[i] = i * 7 % 13 < 6 "
        "and a or b "
        "end table.sort(t)",
        "xpcall(function() while true do end end, function() while true do end end) while true do end",
        "xpcall(error, function() while true do end end)",
        "coroutine.wrap(function() xpcall(function() while true do end end, function() while true do end "
        "end) "
        "while true do end end)()",
        "while true do local r = native.util.routine(function() while true do end end) "
        "native.SceneObject('a').transform:StartRoutine(r) end",
        "local make = native.util.routine native.SceneObject('a').transform:StartRoutine(make(function() "
        "while true do coroutine.yield(make(function() end)) end end))",
        "local t = {} t = setmetatable(t, {__index = pcall, __call = table.unpack, __len = function() return "
        "100 end}) return table.concat(t, 1, 1) , table.unpack(t)",
        "local t = {} for i = 1, 300000 do t[i] = i * 7919 % 300007 end while true do table.sort(t) end",
        "load(('do local function f() ' .. ('goto b '):rep(4000) .. ' ::b:: end end '):rep(2000)) local b = "
        "2",
        "setmetatable({}, {__gc = pcall, __call = function() while true do end end}) collectgarbage()"};
    for (const char* loop : cases)
    {
        guard.Restart();
        EXPECT_THAT(LuaFails("local a = 1\n" + std::string(loop)),
                    testing::HasSubstr(":2: This script never comes to an end"))
            << loop;
    }
    for (const std::string& line : log())
        if (line.find("never comes") != std::string::npos)
            TakeLog(line);
    guard.Restart();
    EXPECT_EQ(Lua("return 1"), "1");
}

TEST_F(ScriptLimitsTest, TextsLoadInPieces)
{
    const std::pair<const char*, const char*> cases[] = {
        {"return load('return y' .. (' '):rep(40000) .. '+ 1', '=n', 't', {y = 3})()", "4"},
        {"local parts = {'return ', '1', (' '):rep(40000), '+ 2', '', 'junk'} local i = 0 "
         "return load(function() i = i + 1 return parts[i] end)()",
         "3"},
        {"return select(2, load('x y'))", "[string \"x y\"]:1: syntax error near 'y'"},
        {"return select(2, load('\\27Lua'))", "attempt to load a binary chunk (mode is 't')"},
        {"return select(2, pcall(load('error(\\'a\\')', '@file.lua')))", "file.lua:1: a"},
        {"return select(2, pcall(load, 'return x', 'name', {x = 1}))",
         "bad argument #3 to 'load' (string expected, got table)"}};
    for (const auto& [script, expected] : cases)
        EXPECT_EQ(Lua(script), expected) << script;
}

TEST_F(ScriptLimitsTest, ACallbackThatNeverReturnsCostsEachFrameLess)
{
    LoopGuard guard(0.2, 0.2);
    std::vector<double> seconds;
    for (int frame = 0; frame < 5; ++frame)
    {
        guard.Restart();
        const std::clock_t start = std::clock();
        LuaFails("while true do end");
        seconds.push_back(static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC);
    }
    EXPECT_GT(seconds[1], 0.3) << "it may have been an accident";
    EXPECT_LT(seconds[4], 0.2);
    guard.Restart();
    guard.Restart();
    EXPECT_EQ(Lua("local start = os.clock() while os.clock() < start + 0.05 do end return 1"), "1");
}

TEST_F(ScriptLimitsTest, ManyThatNeverReturnShareTheTimeOfOneFrame)
{
    LoopGuard guard(0.1, 0.4);
    guard.Restart();
    const std::clock_t start = std::clock();
    for (int i = 0; i < 20; ++i)
        EXPECT_THAT(LuaFails("while true do end"), testing::HasSubstr("never comes to an end"));
    EXPECT_LT(static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC, 4) << "each alone may take 0.4";
}

TEST_F(ScriptLimitsTest, AScriptThatTakesAllMemoryFailsAlone)
{
    LuaState::Set("object", Ref<SceneObject>(SceneObject::Make("host")));
    const LuaValue echo = LuaState::Run("function work() return {('y'):rep(5000)} end "
                                        "local routine = native.util.routine(work) "
                                        "function start() object.transform:StartRoutine(routine) end return "
                                        "function(text) return text .. '!' end",
                                        "=code")[0];
    Lua(R"(
        hoard = {}
        local size, block = 1 << 18, ('x'):rep(1000)
        while size > 0 do
            if not pcall(function() hoard[#hoard + 1] = block:rep(size) end) then size = size >> 1 end
        end)");
    EXPECT_THROW(echo.Call<std::string>(std::string(5000, 'a')), LuaError);
    EXPECT_THROW(LuaState::Get<std::string>(std::string(5000, 'n')), LuaError);
    EXPECT_THAT(LuaFails("work()"), testing::HasSubstr("code:1: not enough memory"));
    EXPECT_THAT([] { LuaState::Get<LuaValue>("start").Call(); },
                testing::ThrowsMessage<LuaError>(testing::HasSubstr("code:1: not enough memory")));
    Steps(3);
    LuaState::Close();
    LuaState::Open();
    EXPECT_EQ(Lua("return 1"), "1");
}

TEST_F(ScriptLimitsTest, WhatTheProgramGivesIsClosed)
{
    const std::pair<const char*, const char*> cases[] = {
        {"return getmetatable(native)", "native"},
        {"return getmetatable(native.SceneObject)", "native"},
        {"return getmetatable(native.SceneObject('a'))", "native"},
        {"return getmetatable(io.stdout)", "native"},
        {"return io.stdout.__index or io.stdout.__gc", "nil"},
        {"return getmetatable(require('socket.core').udp())", "native"},
        {"return require('socket.core').tcp().setfd", "nil"},
        {"return package.preload['socket.core']() == require('socket.core')", "true"},
        {"local names = {} for name in pairs(debug) do names[#names + 1] = name end table.sort(names) return "
         "table.concat(names, ' ')",
         "getinfo traceback"},
        {"return os.exit or os.execute or io.popen or package.loadlib or "
         "require('debug').sethook",
         "nil"},
        {"for _, value in pairs(debug.getinfo(1, 'nSltufL')) do assert(type(value) ~= 'function' and "
         "type(value) "
         "~= 'table') end return debug.getinfo(1, 'f').func",
         "nil"},
        {"return pcall(debug.getinfo, coroutine.create(print), 0, '>S')", "true"},
        {"return debug.getinfo(1).currentline", "1"},
        {"return pcall(pairs(native), 1)", "false"},
        // A table with all that a class has is no class.
        {"local object, copy = native.SceneObject('a'), {} for k, v in next, native.Transform do copy[k] = v "
         "end "
         "return object:GetComponent(native.Transform) == object.transform and pcall(object.GetComponent, "
         "object, "
         "copy)",
         "false"},
        {"local found = false for name in pairs(native) do found = found or name == 'SceneObject' end return "
         "found",
         "true"}};
    for (const auto& [script, expected] : cases)
        EXPECT_EQ(Lua(script), expected) << script;
}

TEST_F(ScriptLimitsTest, WaitingHasAnEnd)
{
    const auto start = std::chrono::steady_clock::now();
    LoopGuard guard;
    guard.Restart();
    Lua("socket = require 'socket.core' server = socket.tcp() server:bind('127.0.0.1', 0) server:listen()");
    for (const char* seconds : {"1000", "0/0", "1/0"})
        EXPECT_THAT(LuaFails("\nsocket.sleep(" + std::string(seconds) + ")"),
                    testing::HasSubstr("test:2: bad argument #1 to 'sleep' (too long for a frame)"));
    EXPECT_EQ(
        Lua("socket.sleep(0.001) server:settimeout(0.01) local _, problem = server:accept() return problem"),
        "timeout");
    EXPECT_EQ(Lua("server:settimeout(0.5, 't') server:settimeout(0.01) server:accept() return "
                  "select(2, server:gettimeout())"),
              "0.5");
    LoopGuard::CountWaiting(4.9);
    EXPECT_EQ(Lua("server:settimeout() local _, problem = server:accept() return problem"), "timeout");
    LoopGuard::CountWaiting(0.1);
    EXPECT_THAT(LuaFails("\nsocket.select({server}, nil)"),
                testing::HasSubstr("test:2: Scripts cannot wait"));
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(30));
    guard.Restart();
    EXPECT_EQ(Lua("local _, port = server:getsockname() local one = socket.connect('127.0.0.1', port) "
                  "one:send('hi\\n') "
                  "return server:accept():receive()"),
              "hi");
}

TEST_F(ScriptLimitsTest, FramesThatScriptsHoldUpMustNotGoOnForEver)
{
    constexpr const char* c_work =
        "\nlocal start = os.clock() while os.clock() < start + 1.3 do end return 1";
    LoopGuard guard(1, 0.5);
    for (int frame = 0; frame < 2; ++frame)
    {
        guard.Restart();
        EXPECT_EQ(Lua(c_work), "1") << "a game that loads on a slow phone";
    }
    guard.Restart();
    EXPECT_THAT(LuaFails(c_work),
                testing::HasSubstr("test:2: This script never comes to an end, or too late: "
                                   "scripts have held up the game before"));
    for (int frame = 0; frame < 5; ++frame)
        guard.Restart();
    EXPECT_EQ(Lua(c_work), "1");
}

TEST_F(ScriptLimitsTest, ASocketCannotHoldUpFrameAfterFrame)
{
    LoopGuard guard;
    guard.Restart();
    Lua("socket = require 'socket.core' receiver = socket.udp() receiver:setsockname('127.0.0.1', 0) "
        "function wait() return select(2, receiver:receive()) end");
    for (int frame = 0; frame < 5; ++frame, guard.Restart())
        LoopGuard::CountWaiting(5);
    const auto start = std::chrono::steady_clock::now();
    for (int frame = 0; frame < 20; ++frame, guard.Restart())
        EXPECT_EQ(Lua("\nreturn wait()"), "timeout");
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(2));
    EXPECT_THAT(TakeLog("Scripts have held up"), testing::StartsWith("test:1: "));
    EXPECT_THAT(log(), testing::Not(testing::Contains(testing::HasSubstr("Scripts have held up"))));
    for (int frame = 0; frame < 20; ++frame)
        guard.Restart();
    EXPECT_EQ(Lua("socket.sleep(0.1) return 1"), "1");
}

TEST_F(ScriptLimitsTest, SelectTakesSocketsAlone)
{
    LoopGuard guard;
    guard.Restart();
    Lua("socket = require 'socket.core' a, b = socket.udp(), socket.udp() a:setsockname('127.0.0.1', 0) "
        "b:setpeername(a:getsockname()) b:send('x') "
        "function try(...) local r, s, problem = socket.select(...) "
        "return #r .. #s .. tostring(r[1] == a and r[a] == 1) .. tostring(s[1] == b and s[b] == 1) .. "
        "tostring(problem) end");
    const std::pair<const char*, const char*> cases[] = {
        {"return try({a}, {b}, 1)", "11truetruenil"},
        {"return try({b, a, nil, a}, nil, 1)", "10truefalsenil"},
        {"return try(nil, {}, 0)", "00falsefalsetimeout"},
        {"return try({nil, a}, nil, 0)", "00falsefalsetimeout"}};
    for (const auto& [script, expected] : cases)
        EXPECT_EQ(Lua(script), expected) << script;
    for (const char* list :
         {"{getfd = function() return 2^31 end, dirty = function() end}", "io.stdout", "5"})
        EXPECT_THAT(LuaFails("socket.select({a, " + std::string(list) + "}, nil, 0)"),
                    testing::HasSubstr("bad argument #1 to 'select' (sockets expected)"));
}

TEST_F(ScriptLimitsTest, NoFileGrowsWithoutTakingRoom)
{
    EXPECT_EQ(Lua("file = io.tmpfile() file:write('abc') "
                  "local place, problem = file:seek('set', 1 << 43) return tostring(place) .. problem"),
              "nilFile too large");
    EXPECT_EQ(Lua("file:seek('end', 2) file:write('f') file:seek('set') return #file:read('a')"), "6");
}

TEST_F(ScriptLimitsTest, AProfileTellsWhereTheTimeGoes)
{
    Lua(R"(
        local function slow() local text = '' for i = 1, 300 do text = ('x'):rep(100000) end end
        local function quick() for i = 1, 3000 do end end
        native.util.startProfile()
        coroutine.wrap(function() slow() quick() end)()
        seconds = native.util.stopProfile()
        busiest, most = '', 0
        for place, time in pairs(seconds) do if time > most then busiest, most = place, time end end)");
    EXPECT_EQ(Lua("return busiest"), "test:2");
    EXPECT_EQ(Lua("for i = 1, 1000 do end return next(native.util.stopProfile())"), "nil");
}
