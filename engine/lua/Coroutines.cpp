#include "engine/lua/Coroutines.h"

#include "engine/lua/LoopGuard.h"
#include "engine/lua/LuaState.h"

#include <lua.hpp>

namespace
{
/// Goes on with the last so many values of the stack. Leaves the results there and gives their number, or -1 with an
/// error.
int Continue(lua_State* L, lua_State* thread, int count)
{
    LoopGuard::Look(L); // each may end before its own hook has counted far enough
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
    int status;
    {
        LuaState::Running running(thread);
        const LoopGuard::Resumed resumed(L);
        status = lua_resume(thread, L, count);
    }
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

int Resume(lua_State* L)
{
    lua_State* thread = lua_tothread(L, 1);
    luaL_argcheck(L, thread, 1, "coroutine expected");
    const int results = Continue(L, thread, lua_gettop(L) - 1);
    lua_pushboolean(L, results >= 0);
    const int all = results < 0 ? 2 : results + 1;
    lua_insert(L, -all);
    return all;
}

int CallWrapped(lua_State* L)
{
    const int results = Continue(L, lua_tothread(L, lua_upvalueindex(1)), lua_gettop(L));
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

/// The collector calls this in place of a finalizer, which it would run without hooks: a coroutine has its own.
int Finalize(lua_State* L)
{
    lua_settop(L, 1);
    lua_State* thread = lua_newthread(L);
    lua_pushvalue(L, lua_upvalueindex(1));
    lua_xmove(L, thread, 1);
    lua_pushvalue(L, 1);
    return Continue(L, thread, 1) < 0 ? lua_error(L) : 0;
}

int SetMetatable(lua_State* L)
{
    if (lua_istable(L, 2))
    {
        lua_pushliteral(L, "__gc");
        lua_pushliteral(L, "__gc");
        if (lua_rawget(L, 2) == LUA_TFUNCTION && !lua_iscfunction(L, -1))
        {
            lua_pushcclosure(L, &Finalize, 1);
            lua_rawset(L, 2);
        }
        else
            lua_pop(L, 2);
    }
    return lua_tocfunction(L, lua_upvalueindex(1))(L);
}

int Yield(lua_State* L)
{
    if (!lua_isyieldable(L))
        return luaL_error(L, "A callback cannot wait; begin a routine for that (native.util.routine)");
    return lua_yield(L, lua_gettop(L));
}

constexpr luaL_Reg c_functions[] = {
    {"resume", &Resume}, {"wrap", &Wrap}, {"yield", &Yield}, {nullptr, nullptr}};
} // namespace

void lua::OpenCoroutines(lua_State* L)
{
    lua_getglobal(L, "coroutine");
    luaL_setfuncs(L, c_functions, 0);
    lua_pop(L, 1);
    lua_getglobal(L, "setmetatable");
    lua_pushcclosure(L, &SetMetatable, 1);
    lua_setglobal(L, "setmetatable");
}
