#include "engine/lua/Coroutines.h"

#include "engine/lua/LoopGuard.h"
#include "engine/lua/LuaState.h"
#include "engine/lua/Profile.h"

#include <lua.hpp>

int lua::Resume(lua_State* thread, lua_State* from, int count)
{
    Profile::Join(thread);
    const LuaState::Running running(thread);
    return lua_resume(thread, from, count);
}

int lua::Continue(lua_State* L, lua_State* thread, int count)
{
    if (!lua_checkstack(thread, count))
    {
        lua_pushliteral(L, "too many arguments to resume");
        return -1;
    }
    if (lua_status(thread) == LUA_OK && lua_gettop(thread) == 0)
    {
        lua_pushliteral(L, "cannot resume dead coroutine");
        return -1;
    }
    lua_xmove(L, thread, count);
    const int status = Resume(thread, L, count);
    LoopGuard::Look(L); // ends the caller, too, which may go on with the next coroutine
    if (status != LUA_OK && status != LUA_YIELD)
    {
        lua_xmove(thread, L, 1);
        return -1;
    }
    const int results = lua_gettop(thread);
    if (!lua_checkstack(L, results + 1))
    {
        lua_pop(thread, results);
        lua_pushliteral(L, "too many results to resume");
        return -1;
    }
    lua_xmove(thread, L, results);
    return results;
}

namespace
{
int ResumeSafely(lua_State* L)
{
    lua_State* thread = lua_tothread(L, 1);
    luaL_argcheck(L, thread, 1, "coroutine expected");
    const int results = lua::Continue(L, thread, lua_gettop(L) - 1);
    lua_pushboolean(L, results >= 0);
    const int all = results < 0 ? 2 : results + 1;
    lua_insert(L, -all);
    return all;
}

int CallWrapped(lua_State* L)
{
    const int results = lua::Continue(L, lua_tothread(L, lua_upvalueindex(1)), lua_gettop(L));
    if (results >= 0)
        return results;
    if (lua_type(L, -1) == LUA_TSTRING)
    {
        luaL_where(L, 1);
        lua_insert(L, -2);
        lua_concat(L, 2);
    }
    return lua_error(L);
}

int Wrap(lua_State* L)
{
    luaL_checktype(L, 1, LUA_TFUNCTION);
    lua_State* thread = lua_newthread(L);
    lua_pushvalue(L, 1);
    lua_xmove(L, thread, 1);
    lua_pushcclosure(L, &CallWrapped, 1);
    return 1;
}

int Yield(lua_State* L)
{
    if (!lua_isyieldable(L))
        return luaL_error(L, "A callback cannot wait; begin a routine for that (native.util.routine)");
    return lua_yield(L, lua_gettop(L));
}

constexpr luaL_Reg c_functions[] = {
    {"resume", &ResumeSafely}, {"wrap", &Wrap}, {"yield", &Yield}, {nullptr, nullptr}};
} // namespace

void lua::OpenCoroutines(lua_State* L)
{
    lua_getglobal(L, "coroutine");
    luaL_setfuncs(L, c_functions, 0);
    lua_pop(L, 1);
    // `lua_resume` makes these texts where no error can be caught, not even a lack of memory: they are there before.
    for (const char* message : {"cannot resume dead coroutine", "cannot resume non-suspended coroutine",
                                "C stack overflow", "error in error handling"})
    {
        lua_pushstring(L, message);
        luaL_ref(L, LUA_REGISTRYINDEX);
    }
}
