#include "engine/lua/Finalizers.h"

#include "engine/lua/Coroutines.h"
#include "engine/lua/Libraries.h"
#include "engine/lua/LoopGuard.h"
#include "engine/lua/Protected.h"

namespace lua
{

namespace
{
// Each table with a finalizer has a witness, which the collector ends together with it, and which brings it back: a userdata
// that keeps an entry {object, next entry that has ended}. The witness itself must not live on: Lua 5.3 may forget to mark
// what an object refers to that it has ended.
const char c_witnesses = 0; ///< registry: object → its witness, while the object can be reached otherwise
const char c_ended = 0;     ///< registry: {first, last} of those that have ended
const char c_witness = 0;   ///< registry: their metatable

int s_endedCount = 0;
constexpr int c_maxWaiting = 1000; ///< finalizers, and with them the memory of what they are for
bool s_isRunning = false;

/// For a state that closes: no frame follows. The collector runs without the guard's hook, but a coroutine has its own.
void FinalizeNow(lua_State* L)
{
    lua_State* thread = lua_newthread(L);
    lua_rawgeti(L, 1, 1);
    if (luaL_getmetafield(L, -1, "__gc") != LUA_TFUNCTION)
        return;
    lua_xmove(L, thread, 1);
    Continue(L, thread, 1);
}

/// Called by the collector, so it must not need memory: all places are there already.
int OnEnd(lua_State* L)
{
    lua_getuservalue(L, 1);
    lua_replace(L, 1);
    if (!LuaState::generation())
        return FinalizeNow(L), 0;
    lua_rawgetp(L, LUA_REGISTRYINDEX, &c_ended);
    lua_rawgeti(L, 2, 2);
    lua_pushvalue(L, 1);
    if (s_endedCount++ == 0)
        lua_rawseti(L, 2, 1);
    else
        lua_rawseti(L, 3, 2);
    lua_pushvalue(L, 1);
    lua_rawseti(L, 2, 2);
    return 0;
}

/// Gives the table at 1 a witness, unless it has one.
void Watch(lua_State* L)
{
    lua_rawgetp(L, LUA_REGISTRYINDEX, &c_witnesses);
    lua_pushvalue(L, 1);
    if (lua_rawget(L, -2) == LUA_TNIL)
    {
        lua_pushvalue(L, 1);
        lua_newuserdata(L, 0);
        lua_createtable(L, 2, 0);
        lua_pushvalue(L, 1);
        lua_rawseti(L, -2, 1);
        lua_setuservalue(L, -2);
        lua_rawgetp(L, LUA_REGISTRYINDEX, &c_witness);
        lua_setmetatable(L, -2);
        lua_rawset(L, -4);
    }
    lua_pop(L, 2);
}

int SetMetatable(lua_State* L)
{
    luaL_checktype(L, 1, LUA_TTABLE);
    luaL_argcheck(L, lua_istable(L, 2) || lua_type(L, 2) == LUA_TNIL, 2, "nil or table expected");
    if (luaL_getmetafield(L, 1, "__metatable") != LUA_TNIL)
        return luaL_error(L, "cannot change a protected metatable");
    lua_settop(L, 2);
    lua_pushliteral(L, "__gc");
    lua_pushvalue(L, 3);
    if (lua_isnil(L, 2) || lua_rawget(L, 2) == LUA_TNIL)
    {
        lua_settop(L, 2);
        lua_setmetatable(L, 1);
        return 1;
    }
    Watch(L);
    // The collector itself gets to see no finalizer. Nothing can fail until it is back.
    lua_pushvalue(L, 3);
    lua_pushnil(L);
    lua_rawset(L, 2);
    lua_pushvalue(L, 2);
    lua_setmetatable(L, 1);
    lua_pushvalue(L, 3);
    lua_pushvalue(L, 4);
    lua_rawset(L, 2);
    lua_settop(L, 1);
    if (s_endedCount >= c_maxWaiting)
        RunFinalizers();
    return 1;
}

/// A script that asks for it expects its finalizers to have run.
int CollectGarbage(lua_State* L)
{
    const bool isWhole = std::string_view(luaL_optstring(L, 1, "collect")) == "collect";
    const int results = CallReplaced(L);
    if (isWhole)
        RunFinalizers();
    return results;
}

/// Takes the object that ended first out of the list, and pushes it.
void PushEnded(lua_State* L)
{
    lua_rawgetp(L, LUA_REGISTRYINDEX, &c_ended);
    lua_rawgeti(L, -1, 1);
    lua_rawgeti(L, -1, 2);
    lua_rawseti(L, -3, 1);
    if (--s_endedCount == 0)
    {
        lua_pushnil(L);
        lua_rawseti(L, -3, 2);
    }
    lua_rawgeti(L, -1, 1);
    // It may get another finalizer from now on.
    lua_rawgetp(L, LUA_REGISTRYINDEX, &c_witnesses);
    lua_pushvalue(L, -2);
    lua_pushnil(L);
    lua_rawset(L, -3);
    lua_pop(L, 1);
}
} // namespace

void RunFinalizers()
{
    if (s_isRunning || !LuaState::isOpen())
        return;
    s_isRunning = true;
    // Those that end meanwhile have time until the next frame.
    for (int left = s_endedCount; left > 0; --left)
        try
        {
            Protected(
                [](lua_State* L)
                {
                    PushEnded(L);
                    if (luaL_getmetafield(L, -1, "__gc") != LUA_TFUNCTION)
                        return;
                    lua_insert(L, -2);
                    lua_call(L, 1, 0);
                });
        }
        catch (const std::exception& error)
        {
            if (LoopGuard::isEnding()) // the script that has asked for them meets the error itself
                break;
            ReportCallbackError(error);
        }
    s_isRunning = false;
}

void OpenFinalizers(lua_State* L)
{
    s_endedCount = 0;
    lua_createtable(L, 2, 0);
    lua_rawsetp(L, LUA_REGISTRYINDEX, &c_ended);
    lua_newtable(L);
    lua_pushcfunction(L, &OnEnd);
    lua_setfield(L, -2, "__gc");
    lua_rawsetp(L, LUA_REGISTRYINDEX, &c_witness);
    lua_newtable(L);
    lua_createtable(L, 0, 1);
    lua_pushliteral(L, "k");
    lua_setfield(L, -2, "__mode");
    lua_setmetatable(L, -2);
    lua_rawsetp(L, LUA_REGISTRYINDEX, &c_witnesses);

    lua_pushcfunction(L, &SetMetatable);
    lua_setglobal(L, "setmetatable");
    lua_pushglobaltable(L);
    Replace(L, "collectgarbage", &CollectGarbage);
    lua_pop(L, 1);
}

} // namespace lua
