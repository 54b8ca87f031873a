#include "engine/objects/Register.h"
#include "tests/support/Fixture.h"

#include <malloc.h>

namespace
{
enum class Mood
{
    Calm = 1,
    Angry = 5
};

struct Ticket
{
    int seat = 0;
    std::string name;
    REGISTERED_VALUE(Ticket)
};

/// Twenty lines of a component, as a game would write it.
class Lamp : public Component
{
    REGISTERED(Lamp)

public:
    float brightness = 0.5f;
    Mood mood = Mood::Calm;
    Ref<SceneObject> partner;
    std::vector<int> codes{10, 20, 30};
    std::map<std::string, Ref<Lamp>> friends;
    Action<int> onBlink;
    int blinks() const { return m_blinks; }

    float Add(float a, float b) { return a + b; }
    std::string Set(int value) { return "int " + std::to_string(value); }
    std::string Set(float) { return "float"; }
    std::string Set(const std::string& text) { return "text " + text; }
    std::string Set(Mood) { return "mood"; }
    std::string Set(bool) { return "flag"; }
    std::string Set(const Ref<Component>&) { return "component"; }
    std::string Set(Action<> callback) { return callback ? "function" : "none"; }
    bool Measure(int factor, int& twice, std::string& text)
    {
        twice = factor * 2;
        text = "x";
        return factor > 0;
    }
    void Grow(InOut<int> value) { value.value += 1; }
    std::string Greet(const std::string& name, int times) { return name + std::to_string(times); }
    std::string Describe(const Ticket& ticket) { return ticket.name + "@" + std::to_string(ticket.seat); }
    void Fail() { throw std::runtime_error("the bulb is broken"); }

protected:
    void Update() override { onBlink(++m_blinks); }

private:
    int m_blinks = 0;
};
} // namespace

ENUMERATION(Mood)

REGISTER_ENUM(Mood)
{
    c.Value("Calm", Mood::Calm);
    c.Value("Angry", Mood::Angry);
}

REGISTER(Ticket)
{
    c.Field<&Ticket::seat>("seat");
    c.Field<&Ticket::name>("name");
}

REGISTER(Lamp, Component)
{
    c.Constructor();
    c.Field<&Lamp::brightness>("brightness");
    c.Field<&Lamp::mood>("mood");
    c.Field<&Lamp::partner>("partner");
    c.Field<&Lamp::codes>("codes");
    c.Field<&Lamp::friends>("friends");
    c.Callback<&Lamp::onBlink>("onBlink");
    c.Property<&Lamp::blinks>("blinks");
    c.Operation<&Lamp::Add>("Add");
    c.Operation<Overload<int>(&Lamp::Set)>("Set");
    c.Operation<Overload<float>(&Lamp::Set)>("Set");
    c.Operation<Overload<const std::string&>(&Lamp::Set)>("Set");
    c.Operation<Overload<Mood>(&Lamp::Set)>("Set");
    c.Operation<Overload<bool>(&Lamp::Set)>("Set");
    c.Operation<Overload<const Ref<Component>&>(&Lamp::Set)>("Set");
    c.Operation<Overload<Action<>>(&Lamp::Set)>("Set");
    c.Operation<&Lamp::Measure>("Measure");
    c.Operation<&Lamp::Grow>("Grow");
    c.Operation<&Lamp::Greet>("Greet", {std::int64_t(3)});
    c.Operation<&Lamp::Describe>("Describe");
    c.Operation<&Lamp::Fail>("Fail");
}

class BindingTest : public FrameTest
{
protected:
    void SetUp() override
    {
        FrameTest::SetUp();
        lamp = SceneObject::Make("lamp")->AddComponent<Lamp>();
        LuaState::Set("lamp", Ref<Lamp>(lamp));
    }
    Lamp* lamp = nullptr;
};

TEST_F(BindingTest, ScriptDrivesAComponentUntilItEndsIt)
{
    LuaState::Run(R"(
        local Lamp = native.SceneObject.Find("lamp"):GetComponent("Lamp")
        seen = {}
        Lamp.onBlink = function(n) seen[#seen + 1] = n end
        local function life(lamp)
            coroutine.yield()
            coroutine.yield(native.Wait.Seconds(0.1))
            lamp.sceneObject:Destroy()
        end
        Lamp:StartRoutine(native.util.routine(life, Lamp))
    )",
                  "=test");
    Ref<Lamp> watched(lamp);
    Steps(3);
    EXPECT_EQ(lamp->blinks(), 3);
    Steps(10);
    EXPECT_FALSE(watched);
    EXPECT_EQ(Lua("return #seen"), "6"); // resumed in frame 1 at 0.02 s, so due at 0.12 s
    EXPECT_EQ(Lua("return tostring(native.util.isNull(lamp)) .. tostring(lamp == nil)"), "truefalse");
    EXPECT_THAT(LuaFails("return lamp:Add(1, 2)"),
                testing::HasSubstr("The Lamp \"lamp\" has been destroyed"));
}

TEST_F(BindingTest, ChoosesOverloadsByKind)
{
    const std::pair<const char*, const char*> cases[] = {{"lamp:Set(3)", "int 3"},
                                                         {"lamp:Set(3.5)", "float"},
                                                         {"lamp:Set('a')", "text a"},
                                                         {"lamp:Set(native.Mood.Angry)", "mood"},
                                                         {"lamp:Set(true)", "flag"},
                                                         {"lamp:Set(lamp)", "component"},
                                                         {"lamp:Set(print)", "function"},
                                                         {"lamp:Set(lamp.transform)", "component"},
                                                         {"lamp:Greet('a')", "a3"},
                                                         {"lamp:Greet('a', 7)", "a7"},
                                                         {"lamp:Add(1, 2.5)", "3.5"},
                                                         {"select('#', lamp:Measure(4))", "3"},
                                                         {"select(2, lamp:Measure(4))", "8"},
                                                         {"lamp:Grow(41)", "42"},
                                                         {"lamp:Describe{seat = 4, name = 'Li'}", "Li@4"}};
    for (auto [call, expected] : cases)
        EXPECT_EQ(Lua(std::string("return (") + call + ")"), expected) << call;
    EXPECT_THAT(LuaFails("lamp:Set({})"), testing::HasSubstr("No form of Lamp.Set takes"));
    EXPECT_THAT(LuaFails("lamp:Add('x', 2)"), testing::HasSubstr("number expected"));
    EXPECT_THAT(LuaFails("lamp:Fail()"), testing::HasSubstr("the bulb is broken"));
    EXPECT_EQ(Lua("return (pcall(lamp.Fail, lamp))"), "false");
}

TEST_F(BindingTest, MembersReadAndWriteAsTheirKind)
{
    const std::pair<const char*, const char*> cases[] = {
        {"lamp.brightness = 2 return lamp.brightness", "2.0"},
        {"lamp.mood = native.Mood.Angry return tostring(lamp.mood == native.Mood.Angry) .. lamp.mood.value",
         "true5"},
        {"return lamp.mood == 1", "false"},
        {"return lamp.nothing", "nil"},
        {"lamp.partner = lamp.sceneObject return lamp.partner == lamp.sceneObject", "true"},
        {"lamp.partner = nil return lamp.partner", "nil"},
        {"lamp.codes[1] = 21 lamp.codes:Add(40) return lamp.codes[1] + lamp.codes[3] + #lamp.codes", "65"},
        {"lamp.friends.me = lamp return lamp.friends.me == lamp", "true"},
        {"local n = 0 for k, v in pairs(lamp.codes) do lamp.codes:Clear() n = n + 1 end return n", "1"},
        {"local p = native.Vector3(1, 2, 3) lamp.transform.position = p * 2 return lamp.transform.position.z",
         "6.0"},
        {"return tostring(native.Vector3.up + native.Vector3.right)", "(1.0, 1.0, 0.0)"}};
    for (auto [chunk, expected] : cases)
        EXPECT_EQ(Lua(chunk), expected) << chunk;
    EXPECT_THAT(LuaFails("lamp.blinks = 3"), testing::HasSubstr("can only be read"));
    EXPECT_THAT(LuaFails("lamp.nothing = 3"), testing::HasSubstr("has no member nothing"));
}

TEST_F(BindingTest, CallbacksJoinRemoveAndGoInert)
{
    int native = 0;
    lamp->onBlink.Add([&](int) { ++native; });
    Lua(R"(
        count = 0
        function f() count = count + 1 end
        lamp.onBlink = native.util.combine(lamp.onBlink, f)
    )");
    Step();
    EXPECT_EQ(native, 1);
    EXPECT_EQ(Lua("return count"), "1");
    Lua("lamp.onBlink = native.util.remove(lamp.onBlink, f)");
    Step();
    EXPECT_EQ(native, 2);
    EXPECT_EQ(Lua("return count"), "1");
    EXPECT_EQ(Lua("lamp.onBlink = f return lamp.onBlink == f"), "true");
    EXPECT_EQ(Lua("lamp.onBlink = native.util.combine(f, f) lamp.onBlink(1) return count"), "3");
    EXPECT_EQ(Lua("return #native.util.heldFunctions()"), "1");
    Lua("lamp.onBlink = nil");
    Step(); // until a frame's end it may still be running
    LuaState::Collect();
    LuaState::Tick();
    EXPECT_EQ(Lua("return #native.util.heldFunctions()"), "0");

    Lua("lamp.onBlink = f");
    Ref<Lamp> kept(lamp);
    LuaState::Close();
    EXPECT_TRUE(lamp->onBlink.empty());
    lamp->onBlink(1);
    LuaState::Open();
    EXPECT_TRUE(lamp->onBlink.empty());
}

TEST_F(BindingTest, TablesReadByPathAndWalkSafely)
{
    Lua("config = {a = {b = 7, name = 35.0}, ['x.y'] = 'dotted', list = {3, 4, 'five'}}");
    EXPECT_EQ(LuaState::Get<int>("config.a.b"), 7);
    EXPECT_EQ(LuaState::Get<std::string>("config.a.name"), "35");
    EXPECT_EQ(LuaState::Get<int>("config.missing.b"), 0);
    EXPECT_EQ(LuaState::Get<LuaTable>("config").Get<std::string>("x.y"), "dotted");
    LuaState::Set("made.on.the.way", 5);
    EXPECT_EQ(Lua("return made.on.the.way"), "5");
    int sum = 0;
    LuaTable list = LuaState::Get<LuaTable>("config.list");
    list.ForEach<int, int>(
        [&](int key, int value)
        {
            sum += value;
            list.Set(key + 100, 1); // a new key must not end the walk
        });
    EXPECT_EQ(sum, 7);
}

TEST_F(BindingTest, ModulesComeFromLoadersAlone)
{
    LuaState::AddLoader(
        [](std::string& name) -> std::optional<std::string>
        {
            if (name != "game.main")
                return std::nullopt;
            name = "scripts/game/main.lua";
            return "\xEF\xBB\xBFreturn {answer = 42}";
        });
    EXPECT_EQ(Lua("return require('game.main').answer"), "42");
    EXPECT_THAT(LuaFails("require 'os.execute'"), testing::HasSubstr("not found"));
    EXPECT_EQ(Lua("return type(require('socket.core').tcp)"), "function");
    EXPECT_THAT(LuaFails("\x1bLua"), testing::HasSubstr("attempt to load"));
}

TEST_F(BindingTest, AComponentMadeByItselfHasAnObjectOfItsOwn)
{
    EXPECT_EQ(Lua("alone = native.Lamp(nil) return alone:Add(1, 2)"), "3.0");
    EXPECT_EQ(Lua("alone.transform.localPosition = native.Vector3(1, 2, 3) "
                  "return alone.transform.position.z .. alone.sceneObject.name .. "
                  "tostring(alone.isActiveAndEnabled)"),
              "3.0Lampfalse");
    EXPECT_EQ(Scenes::FindObject("Lamp"), nullptr);
    Weak<Lamp> made = LuaState::Get<Ref<Lamp>>("alone").get();
    Lua("alone = nil collectgarbage() collectgarbage()");
    Steps(2);
    EXPECT_FALSE(made) << "it goes with its last use in a script";
}

TEST_F(BindingTest, WhatIsNoNumberCountsAsZero)
{
    Lua("lamp.brightness = 0/0 lamp.transform.position = native.Vector3(1, 0/0, 2) + native.Vector3(0/0, 1, "
        "0)");
    EXPECT_EQ(lamp->brightness, 0);
    EXPECT_EQ(lamp->transform()->position(), Vector3(1, 1, 2));
    EXPECT_THAT(TakeLog("NaN"), testing::HasSubstr(":1: NaN"));
    Lua("\nfor i = 1, 3 do lamp.brightness = 0/0 end");
    TakeLog("NaN"); // told once for each line
}

TEST_F(BindingTest, MessagesNameTheProperty)
{
    EXPECT_THAT(LuaFails("lamp.brightness = {}"),
                testing::HasSubstr("brightness: number expected, got table"));
    EXPECT_THAT(LuaFails("lamp.transform.position = 5"),
                testing::HasSubstr("position: Vector3 expected, got number"));
    EXPECT_THAT(LuaFails("lamp.transform.position = {5, 6, 7}"),
                testing::HasSubstr("position: Vector3 has no field 1"));
}

TEST_F(BindingTest, MessagesSayHowToWait)
{
    EXPECT_THAT(LuaFails("lamp:StartRoutine(print)"), testing::HasSubstr("native.util.routine makes one"));
    EXPECT_THAT(LuaFails("lamp.onBlink = function() coroutine.yield() end lamp.onBlink(1)"),
                testing::HasSubstr("test:1: A callback cannot wait"));
    EXPECT_EQ(Lua("return select('#', coroutine.resume(coroutine.create(coroutine.yield), 1, nil))"), "3");
}

TEST_F(BindingTest, ScriptsSeeWhatThereIs)
{
    EXPECT_EQ(Lua("local seen = {} for name, value in pairs(native) do seen[name] = value end "
                  "return tostring(seen.Lamp == native.Lamp and seen.util == native.util)"),
              "true");
    EXPECT_EQ(Lua("local seen = {} for name, value in pairs(native.Lamp) do seen[name] = value end "
                  "return seen.onBlink .. type(seen.Greet) .. seen.enabled"),
              "fun(integer: integer)functionboolean");
}

TEST_F(BindingTest, WhatALongScriptDropsGoesWhileItRuns)
{
    Lua("function f() end");
    for (const char* step : {"lamp.onBlink = f", "lamp.onBlink = function() end", "lamp:Set(f)"})
    {
        const std::size_t before = mallinfo2().uordblks;
        const double scripts = LuaState::memoryKilobytes();
        Lua("for i = 1, 200000 do " + std::string(step) + " end");
        EXPECT_LT(mallinfo2().uordblks, before + (30 << 20)) << step;
        EXPECT_LT(LuaState::memoryKilobytes(), scripts + 30'000) << step;
        Step();
    }
}
