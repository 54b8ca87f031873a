// uses engine/lua
// Scripts that move things by vectors, against the same in a Lua state of its own with a binding by hand.

#include "bench/Measure.h"
#include "engine/lua/LuaState.h"
#include "engine/objects/Frame.h"
#include "engine/objects/SceneObject.h"

#include <lua.hpp>

namespace
{
// Runs one small Lua closure for each of 10,000 things, once through the engine's LuaState and
// once through ByHand, a plain Lua state with only the metatables that the closure touches. Both
// sides compile the same source, hand it a vector constructor and a thing, and keep the function
// it returns: as an Action here, as a registry reference there. The last thing on each side is
// checked afterwards, so a ratio between scripts that moved nothing is not accepted.
constexpr int c_count = 10'000;
constexpr const char* c_mover = R"(
    local Vector3, t = ...
    return function() t.localPosition = t.localPosition + Vector3(0, 0.01, 0) end)";

/// What the scripts need and no more: a vector with a sum, and a thing with a place.
class ByHand
{
public:
    ByHand()
    {
        // Both metatables have to exist before the loop below: luaL_setmetatable finds them by
        // name and would otherwise set none.
        Metatable("Vector", {{"__add", [](lua_State* L) { return Push(L, *Vector(L, 1) + *Vector(L, 2)); }}});
        Metatable("Thing", {{"__index",
                             [](lua_State* L)
                             {
                                 if (std::string_view(luaL_checkstring(L, 2)) != "localPosition")
                                     return 0;
                                 // Hands out a copy. The thing itself changes only when the script
                                 // assigns the sum and __newindex writes it back.
                                 return Push(L, *static_cast<Vector3*>(luaL_checkudata(L, 1, "Thing")));
                             }},
                            {"__newindex", [](lua_State* L)
                             {
                                 if (std::string_view(luaL_checkstring(L, 2)) == "localPosition")
                                     *static_cast<Vector3*>(luaL_checkudata(L, 1, "Thing")) = *Vector(L, 3);
                                 return 0;
                             }}});
        for (int i = 0; i < c_count; ++i)
        {
            // The chunk stays on the stack, the constructor and the thing follow as its two
            // arguments, and the call leaves the inner function, which luaL_ref takes off. Each
            // round therefore ends with the stack as it began.
            luaL_loadstring(L, c_mover);
            lua_pushcfunction(L,
                              [](lua_State* L)
                              {
                                  return Push(L,
                                              {float(luaL_checknumber(L, 1)), float(luaL_checknumber(L, 2)),
                                               float(luaL_checknumber(L, 3))});
                              });
            // Lua does not move a userdata, so the pointer stays good while the closure holds the
            // thing as an upvalue.
            m_places.push_back(new (lua_newuserdata(L, sizeof(Vector3))) Vector3(0));
            luaL_setmetatable(L, "Thing");
            lua_call(L, 2, 1);
            m_movers.push_back(luaL_ref(L, LUA_REGISTRYINDEX));
        }
    }
    ~ByHand() { lua_close(L); }

    void Step() const
    {
        for (int mover : m_movers)
        {
            // The call takes the function off again and returns nothing, so 10,000 rounds do not
            // grow the stack.
            lua_rawgeti(L, LUA_REGISTRYINDEX, mover);
            if (lua_pcall(L, 0, 0, 0) != LUA_OK)
                throw std::runtime_error(lua_tostring(L, -1));
        }
    }
    Vector3 last() const { return *m_places.back(); }

private:
    static Vector3* Vector(lua_State* L, int index)
    {
        return static_cast<Vector3*>(luaL_checkudata(L, index, "Vector"));
    }
    // Returns 1, the number of results, so that a C function can end with this call.
    static int Push(lua_State* L, Vector3 value)
    {
        new (lua_newuserdata(L, sizeof value)) Vector3(value);
        luaL_setmetatable(L, "Vector");
        return 1;
    }
    void Metatable(const char* name, std::initializer_list<luaL_Reg> functions)
    {
        luaL_newmetatable(L, name);
        for (const luaL_Reg& function : functions)
        {
            lua_pushcfunction(L, function.func);
            lua_setfield(L, -2, function.name);
        }
        // The registry keeps the metatable under its name, so it can leave the stack.
        lua_pop(L, 1);
    }

    lua_State* L = luaL_newstate();
    std::vector<int> m_movers;
    std::vector<Vector3*> m_places; ///< the things live as long as the functions that move them
};
} // namespace

int main()
{
    LuaState::Open();
    std::vector<Ref<SceneObject>> things;
    std::vector<Action<>> movers;
    // Wraps the source in a function of its own, so that its "..." receives native.Vector3 and t.
    // The text is compiled once, and each call of make gives a separate closure.
    const LuaValue make = LuaState::Run(std::string("return function(t) return (function(...) ") + c_mover +
                                            " end)(native.Vector3, t) end",
                                        "=bench")[0];
    for (int i = 0; i < c_count; ++i)
    {
        things.emplace_back(SceneObject::Make());
        movers.push_back(make.Call<Action<>>(Ref<Transform>(things.back()->transform())));
    }
    const auto step = [&]
    {
        for (const Action<>& mover : movers)
            mover();
        // Part of the timed step, so the engine's side carries its upkeep as well.
        LuaState::Tick();
    };
    const ByHand byHand;
    Report("10,000 callbacks that add a vector to a place, against a binding by hand",
           Ratio(step, [&] { byHand.Step(); }), 1.2);
    // A step adds 0.01 to y, so a place still at 0 means that the callbacks had no effect.
    if (things.back()->transform()->localPosition().y <= 0 || byHand.last().y <= 0)
        throw std::logic_error("Nothing moved");
    Frame::Reset();
    return Verdict();
}
