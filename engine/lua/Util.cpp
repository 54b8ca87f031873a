#include "engine/lua/Util.h"

#include "engine/lua/Classes.h"
#include "engine/lua/Convert.h"
#include "engine/lua/Held.h"
#include "engine/lua/LuaRoutine.h"
#include "engine/lua/LuaState.h"
#include "engine/lua/Profile.h"

namespace lua
{

namespace
{
/// True for nil and for an object that has been destroyed.
int IsNull(lua_State* L)
{
    auto* proxy = At<ObjectProxy>(L, 1, Holds::Object);
    lua_pushboolean(L, lua_isnoneornil(L, 1) || HeadAt(L, 1, c_collectedMark) ||
                           (proxy && !proxy->handle->object));
    return 1;
}

/// util.routine(f, ...): an unstarted routine.
int MakeRoutine(lua_State* L)
{
    luaL_checktype(L, 1, LUA_TFUNCTION);
    Ref<Routine> routine = LuaRoutine::Make(L);
    PushObject(L, routine);
    return 1;
}

/// Two script functions alone have no kind of callback yet; joined, they fit any.
template <class Change>
int Combined(lua_State* L, Change change)
{
    auto* first = At<ValueBox>(L, 1, Holds::Callback);
    auto* second = At<ValueBox>(L, 2, Holds::Callback);
    if (lua_isnoneornil(L, 1) || lua_isnoneornil(L, 2))
    {
        lua_settop(L, 2);
        lua_pushvalue(L, lua_isnil(L, 1) ? 2 : 1);
        return 1;
    }
    const Type* type = first ? first->type : second ? second->type : &TypeOf<Action<>>();
    ArgumentBuffer store;
    void* result = store.Make(*type);
    void* other = store.Make(*type);
    Read(L, 1, *type, result, 1);
    Read(L, 2, *type, other, 2);
    change(*static_cast<CallbackBase*>(result), *static_cast<CallbackBase*>(other));
    Push(L, *type, result);
    return 1;
}

int Combine(lua_State* L)
{
    return Combined(L, [](CallbackBase& to, const CallbackBase& other) { to.Add(other); });
}

int Remove(lua_State* L)
{
    if (lua_isnoneornil(L, 1))
        return lua_pushnil(L), 1;
    return Combined(L, [](CallbackBase& from, const CallbackBase& other) { from.Remove(other); });
}

int HeldFunctions(lua_State* L)
{
    std::vector<std::string> lines = LuaState::HeldFunctions();
    lua_createtable(L, static_cast<int>(lines.size()), 0);
    for (std::size_t i = 0; i < lines.size(); ++i)
    {
        lua_pushlstring(L, lines[i].data(), lines[i].size());
        lua_rawseti(L, -2, static_cast<lua_Integer>(i) + 1);
    }
    return 1;
}

int PrintHeldFunctions(lua_State* L)
{
    lua_getglobal(L, "print");
    std::string text = "Script functions still held:";
    for (const std::string& line : LuaState::HeldFunctions())
        text += "\n" + line;
    lua_pushlstring(L, text.data(), text.size());
    lua_call(L, 1, 0);
    return 0;
}

int StartProfile(lua_State*)
{
    Profile::Start();
    return 0;
}

/// Seconds by function.
int StopProfile(lua_State* L)
{
    lua_newtable(L);
    for (const auto& [place, seconds] : Profile::Stop())
    {
        lua_pushlstring(L, place.data(), place.size());
        lua_pushnumber(L, seconds);
        lua_rawset(L, -3);
    }
    return 1;
}
} // namespace

int OpenUtil(lua_State* L)
{
    const luaL_Reg functions[] = {{"isNull", &IsNull},
                                  {"routine", &MakeRoutine},
                                  {"combine", &Combine},
                                  {"remove", &Remove},
                                  {"heldFunctions", &HeldFunctions},
                                  {"printHeldFunctions", &PrintHeldFunctions},
                                  {"startProfile", &StartProfile},
                                  {"stopProfile", &StopProfile},
                                  {nullptr, nullptr}};
    luaL_newlib(L, functions);
    return 1;
}

} // namespace lua
