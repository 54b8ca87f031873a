#include "engine/objects/Event.h"
#include "engine/objects/Register.h"
#include "tests/support/Fixture.h"

namespace Puppets
{
/// An interface that scripts never see by itself.
class Actor
{
public:
    REGISTERED_VALUE(Actor)
    virtual ~Actor() = default;
    virtual std::string role() const = 0;
};

class Puppet : public Component, public Actor
{
    REGISTERED(Puppet)

public:
    std::string role() const override { return "king"; }
    Actor* Partner() { return this; }
    std::string Meet(const Ref<Actor>& one, Actor* other) { return one->role() + other->role(); }
    std::string Move(int steps) { return "steps " + std::to_string(steps); }
    std::string Move(const Ref<SceneObject>& to) { return "to object " + (to ? to->name() : "none"); }
    std::string Move(const Ref<Component>& to) { return "to component " + (to ? to->name() : "none"); }
    std::string Name() const { return "puppet"; }
    std::string Take(const Ref<Puppet>& what) { return what ? what->Name() : "nothing"; }
    std::string Take(const Ref<Component>&) { return "component"; }
    std::string Insert(int index) { return std::to_string(index); }
    std::string Insert(int index, const std::string& text, float x, float y, bool flag)
    {
        return std::to_string(index) + text + std::to_string(static_cast<int>(x + y)) + (flag ? "yes" : "no");
    }
    std::string Walk(int steps, float speed, const std::string& how)
    {
        return std::to_string(steps) + " at " + std::to_string(static_cast<int>(speed)) + how;
    }
    std::string Walk(const Ref<SceneObject>&, int steps, bool back)
    {
        return Walk(back ? -steps : steps, 1, "");
    }
    std::string Line(std::vector<int> numbers) { return std::to_string(numbers.size()) + " numbers"; }
    std::string Line(std::vector<Ref<Puppet>> puppets) { return std::to_string(puppets.size()) + " puppets"; }
    void Split(const std::string& text, std::string& head, std::string& tail, InOut<int> count)
    {
        head = text.substr(0, 1);
        tail = text.substr(1);
        ++count.value;
    }
    std::string Kind(const Class& kind) { return std::string(kind.name()); }
    static std::string Greet(const std::string& name) { return "hello " + name; }
    SceneObject& Home() { return *sceneObject(); }
    std::string NeedsOne(SceneObject& object) { return object.name(); }

    Callback<int, int> onAsk;
    Action<std::string> onSay;
    Ref<Event<int, std::string>> onEvent = New<Event<int, std::string>>();
    std::string Say(Action<std::string> callback)
    {
        callback("said");
        return callback.single() ? "one" : "several";
    }
};

class Marionette : public Puppet
{
    REGISTERED(Marionette)

public:
    struct String
    {
        int length = 2;
        REGISTERED_VALUE(String)
    };
    std::string Name() const { return "marionette"; }
    std::string Move(const std::string& how) { return "how " + how; }
    std::string Move(int steps) { return "strings " + std::to_string(steps); }
};

REGISTER(Actor) {}
REGISTER(Puppet, Component)
{
    c.Interface<Actor>();
    c.Operation<&Puppet::Partner>("Partner");
    c.Operation<&Puppet::Meet>("Meet");
    c.Operation<Overload<int>(&Puppet::Move)>("Move");
    c.Operation<Overload<const Ref<SceneObject>&>(&Puppet::Move)>("Move");
    c.Operation<Overload<const Ref<Component>&>(&Puppet::Move)>("Move");
    c.Operation<&Puppet::Name>("Name");
    c.Operation<Overload<const Ref<Component>&>(&Puppet::Take)>("Take");
    c.Operation<Overload<const Ref<Puppet>&>(&Puppet::Take)>("Take");
    c.Operation<Overload<int>(&Puppet::Insert)>("Insert");
    c.Operation<Overload<int, const std::string&, float, float, bool>(&Puppet::Insert)>("Insert", {true});
    c.Operation<Overload<int, float, const std::string&>(&Puppet::Walk)>("Walk", {3.0, std::string()});
    c.Operation<Overload<const Ref<SceneObject>&, int, bool>(&Puppet::Walk)>("Walk", {std::int64_t(7), true});
    c.Operation<Overload<int, float, const std::string&>(&Puppet::Walk)>("WalkAlone", {3.0, std::string()});
    c.Operation<Overload<std::vector<int>>(&Puppet::Line)>("Line");
    c.Operation<Overload<std::vector<Ref<Puppet>>>(&Puppet::Line)>("Line");
    c.Operation<&Puppet::Split>("Split");
    c.Operation<&Puppet::Kind>("Kind");
    c.Operation<&Puppet::Greet>("Greet");
    c.Operation<&Puppet::Home>("Home");
    c.Operation<&Puppet::NeedsOne>("NeedsOne");
    c.Operation<&Puppet::Say>("Say");
    c.Callback<&Puppet::onAsk>("onAsk");
    c.Callback<&Puppet::onSay>("onSay");
    c.Field<&Puppet::onEvent>("onEvent");
}
REGISTER(Marionette, Puppet)
{
    c.Alias("Strung");
    c.Operation<&Marionette::Name>("Name");
    c.Operation<Overload<const std::string&>(&Marionette::Move)>("Move");
    c.Operation<Overload<int>(&Marionette::Move)>("Move");
}
REGISTER(Marionette::String)
{
    c.Field<&String::length>("length");
}
} // namespace Puppets

class CallsTest : public FrameTest
{
protected:
    void SetUp() override
    {
        FrameTest::SetUp();
        puppet = SceneObject::Make("puppet")->AddComponent<Puppets::Puppet>();
        LuaState::Set("p", Ref<Puppets::Puppet>(puppet));
        LuaState::Set("q", Ref<Puppets::Puppet>(SceneObject::Make("q")->AddComponent<Puppets::Marionette>()));
    }
    void Check(std::initializer_list<std::pair<const char*, const char*>> cases)
    {
        for (auto [chunk, expected] : cases)
            EXPECT_EQ(Lua(chunk), expected) << chunk;
    }
    Puppets::Puppet* puppet = nullptr;
};

TEST_F(CallsTest, NilLeavesOutWhatHasADefault)
{
    Check(
        {{"return p:WalkAlone(1, nil, '!') .. p:WalkAlone(1, nil) .. p:WalkAlone(1)", "1 at 3!1 at 31 at 3"},
         {"return p:Walk(1, nil, '!') .. ', ' .. p:Walk(p.sceneObject, nil, false)", "1 at 3!, 7 at 1"}});
    EXPECT_THAT(LuaFails("p:WalkAlone(nil, 2)"), testing::HasSubstr("number expected, got nil"));
}

TEST_F(CallsTest, AClassAddsItsFormsToThoseOfItsBases)
{
    Check({{"return q:Move('slowly')", "how slowly"},
           {"return q:Move(2)", "strings 2"}, // hides the one with the same parameter
           {"return p:Move(2)", "steps 2"},
           {"return q:Move(p)", "to component puppet"},
           {"return q:Move(p.sceneObject)", "to object puppet"},
           {"return q:Name() .. p:Name()", "marionettepuppet"},
           {"return native.Puppets.Puppet.Name(q)", "puppet"},
           {"return p:Take(q) .. p:Take(p.transform)", "puppetcomponent"}, // the closest base
           {"return p:Line({3}) .. p:Line({p, q}) .. p:Line(nil)", "1 numbers2 puppets0 numbers"},
           {"return p:Insert(3)", "3"},
           {"return p:Insert(3, 'a', 1, 2)", "3a3yes"},
           {"return p:Insert(3, 'a', 1, 2, false)", "3a3no"}});
    EXPECT_THAT(LuaFails("p:Insert(3, 'a')"),
                testing::HasSubstr("No form of Puppets::Puppet.Insert takes (number, string), but ("));
}

TEST_F(CallsTest, ResultsComeBackInOrder)
{
    Check({{"return table.concat({p:Split('abc', 4)}, ',')", "a,bc,5"},
           {"return p:Home() == p.sceneObject", "true"},
           {"return p:Meet(p:Partner(), q)", "kingking"},
           {"return p.Greet('you') .. native.Puppets.Puppet.Greet('me')", "hello youhello me"}});
}

TEST_F(CallsTest, ClassesAreFoundByEveryName)
{
    Check({{"return p:Kind(native.Puppets.Marionette)", "Puppets::Marionette"},
           {"return p:Kind(native.Strung)", "Puppets::Marionette"},
           {"return p:Kind('Puppets.Puppet')", "Puppets::Puppet"},
           {"return native.Puppets.Marionette.String().length", "2"},
           {"return native.Puppets.Nothing", "nil"},
           {"return native.Puppets.Marionette.Nothing", "nil"},
           {"return q.sceneObject:GetComponent(native.Puppets.Puppet) == q", "true"},
           {"return tostring(native.Puppets.Marionette)", "Puppets::Marionette"}});
}

TEST_F(CallsTest, AnEndedObjectArrivesAsNone)
{
    Lua("gone = native.SceneObject('gone') gone:DestroyNow()");
    Check({{"return p:Move(gone)", "to object none"}, {"return p:Move(nil)", "to object none"}});
    EXPECT_THAT(LuaFails("p:NeedsOne(gone)"), testing::HasSubstr("SceneObject expected, got none"));
    EXPECT_THAT(LuaFails("gone:SetActive(true)"),
                testing::HasSubstr("The SceneObject \"gone\" has been destroyed"));
    EXPECT_THAT(LuaFails("p.Name(3)"),
                testing::HasSubstr("Puppets::Puppet expected, got number; call it with a colon"));
    EXPECT_THAT(LuaFails("native.Puppets.Puppet:Greet('you')"),
                testing::HasSubstr("string expected, got table; call it with a dot"));
}

TEST_F(CallsTest, ScriptFunctionsAnswer)
{
    Lua("p.onAsk = function(n) return n * 2 end");
    EXPECT_EQ(puppet->onAsk(4), 8);
    Check({{"return p.onAsk(5)", "10"}});
    Lua("p.onAsk = function(n) end");
    EXPECT_EQ(puppet->onAsk(4), 0);
    Lua("p.onAsk = function(n) return {} end");
    EXPECT_THROW(puppet->onAsk(4), LuaError);
    Lua("p.onAsk = function(n) error('no idea') end");
    try
    {
        puppet->onAsk(4);
        FAIL();
    }
    catch (const LuaError& error)
    {
        EXPECT_THAT(error.what(),
                    testing::AllOf(testing::HasSubstr("no idea"), testing::HasSubstr("traceback")));
    }
    puppet->onAsk = [](int n) { return n + 1; };
    Check({{"return p.onAsk(1)", "2"},
           {"heard = '' local f = function(t) heard = heard .. t end "
            "return p:Say(f) .. p:Say(native.util.combine(f, f)) .. heard",
            "oneseveralsaidsaidsaid"}});
}

TEST_F(CallsTest, EventsTakeScriptListeners)
{
    Check({{"heard = '' function f(n, t) heard = heard .. n .. t end "
            "p.onEvent:AddListener(f) p.onEvent:AddListener(f) p.onEvent:RemoveListener(f) "
            "p.onEvent:Invoke(3, 'a') return heard",
            "3a"}});
    puppet->onEvent->Invoke(4, "b");
    Check({{"return heard", "3a4b"},
           {"p.onEvent:RemoveAllListeners() p.onEvent:Invoke(5, 'c') return heard", "3a4b"},
           {"p.onEvent:AddListener(p.onMisspelt) p.onEvent:Invoke(6, 'd') return heard", "3a4b"},
           {"p.onEvent = nil return p.onEvent", "nil"}});
    EXPECT_THAT(TakeLog("AddListener"),
                testing::HasSubstr(":1: AddListener got nil in place of a function\nstack"));
}

TEST_F(CallsTest, ErrorsPassThroughBothLanguages)
{
    puppet->onSay = [](const std::string& text) { throw std::runtime_error("cannot say " + text); };
    Check({{"local ok, message = pcall(p.onSay, 'x') return message:match('cannot say x')", "cannot say x"}});
    puppet->onSay.Clear();
    Lua("p.onSay = function(t) p:Split(nil, {}) end");
    EXPECT_THROW(puppet->onSay("x"), LuaError);
    EXPECT_THAT(LuaFails("error({code = 5})"), testing::StartsWith("{code = 5}\nstack traceback"));
    // In a coroutine of the scripts' own, too.
    Check({{"return select(2, coroutine.resume(coroutine.create(function() p:Split('a', {}) end)))"
            ":match('number expected')",
            "number expected"},
           {"local c = coroutine.wrap(function() coroutine.yield(p:Name()) end) return c()", "puppet"}});
}
