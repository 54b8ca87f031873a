// uses engine/lua
// Objects, the frame and the script binding against the plainest code that does the same.

#include "bench/Measure.h"
#include "engine/lua/LuaState.h"
#include "engine/objects/Frame.h"
#include "engine/objects/Register.h"
#include "engine/objects/Scene.h"

#include <lua.hpp>

// A component small enough that the engine's own cost shows. Scripts read its value and call Add
// and Meet, the frame measurement drives Update, and the copies use the reference in other.
class Counter : public Component
{
    REGISTERED(Counter)

public:
    float value = 1;
    float Add(float a, float b) { return value + a + b; }
    // The first argument is there only so that a call carries two objects in and one out. The
    // assignment yields the member itself, so the returned reference stays valid after the call.
    const Ref<SceneObject>& Meet(const Ref<Counter>&, SceneObject* object) { return other = object; }
    int steps = 0;
    Ref<SceneObject> other;

    void Update() override { ++steps; }
};

// The names that the chunks below use. The field steps is not among them, so scripts cannot see
// it.
REGISTER(Counter, Component)
{
    c.Field<&Counter::value>("value");
    c.Field<&Counter::other>("other");
    c.Operation<&Counter::Add>("Add");
    c.Operation<&Counter::Meet>("Meet");
}

namespace
{
struct Plain
{
    float value = 1;
};

// Does the same sum as Counter::Add with the bare Lua interface: for i = 1 and 2 it gives 1 + 1 +
// 2 = 4. A first argument of another type raises a Lua error.
int PlainAdd(lua_State* L)
{
    auto* self = static_cast<Plain*>(luaL_checkudata(L, 1, "Plain"));
    lua_pushnumber(L, self->value + luaL_checknumber(L, 2) + luaL_checknumber(L, 3));
    return 1;
}

// Looks the key up by comparing text, with nil for an unknown one.
int PlainIndex(lua_State* L)
{
    auto* self = static_cast<Plain*>(luaL_checkudata(L, 1, "Plain"));
    std::string_view key = luaL_checkstring(L, 2);
    if (key == "value")
        lua_pushnumber(L, self->value);
    else
        lua_pushnil(L);
    return 1;
}

void OpenPlain()
{
    lua_State* L = LuaState::running();
    luaL_newmetatable(L, "Plain");
    lua_pushcfunction(L, &PlainIndex);
    lua_setfield(L, -2, "__index");
    // Lua owns this memory and frees it. Plain has nothing to destroy, so the metatable needs no
    // finalizer.
    new (lua_newuserdata(L, sizeof(Plain))) Plain();
    // lua_setmetatable pops the table it sets. The copy leaves the first one on the stack, and the
    // pop below takes it off, so the stack ends as it began.
    lua_pushvalue(L, -2);
    lua_setmetatable(L, -2);
    lua_setglobal(L, "plain");
    lua_pop(L, 1);
    lua_pushcfunction(L, &PlainAdd);
    lua_setglobal(L, "plainAdd");
}

// Runs the source once and keeps the function it returns. Locals declared before that function
// become its upvalues, so the measured loops look up no globals.
std::function<void()> Chunk(const std::string& source)
{
    return [function = LuaState::Run(source, "=bench")[0]] { function.Call<>(); };
}

void Scripts()
{
    auto* counter = SceneObject::Make("counter")->AddComponent<Counter>();
    LuaState::Set("counter", Ref<Counter>(counter));
    OpenPlain();
    // 10,000 turns within one call make the cost of entering the script vanish.
    std::string loop = " for i = 1, 10000 do ";
    auto call =
        Chunk("local c, add = counter, counter.Add return function()" + loop + "add(c, i, 2) end end");
    auto plainCall =
        Chunk("local c, add = plain, plainAdd return function()" + loop + "add(c, i, 2) end end");
    Report("script calls an operation with two numbers", Ratio(call, plainCall), 1);
    auto read = Chunk("local c = counter return function() local x" + loop + "x = c.value end end");
    auto plainRead = Chunk("local c = plain return function() local x" + loop + "x = c.value end end");
    Report("script reads a property", Ratio(read, plainRead), 1);
    // With 20,000 turns in the two chunks, a limit of 4 fails as soon as a single call or read
    // allocates each time.
    ReportAllocations("10,000 calls and reads", AllocationsOf(call) + AllocationsOf(read), 4);
    // The object that Meet returns is the argument of the next turn, so results are used and not
    // just dropped.
    auto tell = Chunk("local c, o = counter, counter.sceneObject return function()" + loop +
                      "o = c:Meet(c, o) end end");
    // The other way: a script function that C++ calls with an object and a number, and that hands
    // back the number.
    auto listen = LuaState::Run("return function(counter, number) return number end", "=bench")[0]
                      .As<Callback<int, Counter*, int>>();
    int answer = 0;
    auto ask = [&]
    {
        for (int i = 1; i <= 10'000; ++i)
            answer = listen(counter, i);
    };
    ReportAllocations("10,000 calls with objects, both ways", AllocationsOf(tell) + AllocationsOf(ask), 4);
    // Proves that both directions did their work: the last answer must be the last number sent,
    // and Meet must have stored its object.
    if (answer != 10'000 || !counter->other)
        throw std::logic_error("The calls did not arrive");
}

void Frames()
{
    std::vector<Counter*> all;
    for (int i = 0; i < 100'000; ++i)
        all.push_back(SceneObject::Make()->AddComponent<Counter>());
    // A first frame before measuring keeps what new components cost once out of the ratio.
    Frame::Run(0.01);
    Report("a frame of 100,000 components with one step",
           Ratio([] { Frame::Run(0.01); },
                 [&]
                 {
                     for (Counter* one : all)
                         one->Update();
                 }),
           1.5);
    ReportAllocations("the same frame", AllocationsOf([] { Frame::Run(0.01); }));
    Frame::Reset();
}

void Copies()
{
    Ref<SceneObject> source = SceneObject::MakeTemplate("root");
    for (int i = 0; i < 50; ++i)
    {
        // Number 0 is the root itself, so there are 49 children below it and 50 objects in all.
        SceneObject* child =
            i ? SceneObject::Make("child" + std::to_string(i), source->transform()) : source.get();
        // Each component points at the root, which gives the copy references within the template
        // to deal with. The version by hand sets the same field to its own new root.
        for (int j = 0; j < 2; ++j)
            child->AddComponent<Counter>()->other = source;
    }
    auto copy = [&]
    {
        DestroyNow(Instantiate(source));
        // A frame in which no time passes, run by both versions, so that whatever is left to a
        // frame is paid within the measurement.
        Frame::Run(0);
    };
    auto byHand = [&]
    {
        SceneObject* root = SceneObject::Make("root(Clone)");
        for (int i = 0; i < 50; ++i)
        {
            SceneObject* child = i ? SceneObject::Make("child" + std::to_string(i), root->transform()) : root;
            for (int j = 0; j < 2; ++j)
                child->AddComponent<Counter>()->other = root;
        }
        DestroyNow(root);
        Frame::Run(0);
    };
    Report("a template of 50 objects and 100 components", Ratio(copy, byHand), 3);
}
} // namespace

int main()
{
    // Scripts takes the running state from here, so this has to come first.
    LuaState::Open();
    Scripts();
    Frames();
    Copies();
    return Verdict();
}
