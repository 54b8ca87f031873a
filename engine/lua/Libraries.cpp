#include "engine/lua/Libraries.h"

#include "engine/lua/Coroutines.h"
#include "engine/lua/FileLimits.h"
#include "engine/lua/LoopGuard.h"

#include <lua.hpp>

namespace
{
/// Does what the library's own function does, which is held beside it.
int Original(lua_State* L)
{
    return lua_tocfunction(L, lua_upvalueindex(1))(L);
}

int LoadsText(lua_State* L)
{
    lua_settop(L, std::max(lua_gettop(L), 3));
    lua_pushliteral(L, "t");
    lua_replace(L, 3);
    return Original(L);
}

int TakesScripts(lua_State* L)
{
    luaL_argcheck(L, !lua_iscfunction(L, 1), 1, "a script's function expected");
    return Original(L);
}

/// Functions of the program rely on what they have on the stack while they call scripts.
int SeesScripts(lua_State* L)
{
    const int at = lua_isthread(L, 1) ? 2 : 1;
    lua_State* thread = at == 2 ? lua_tothread(L, 1) : L;
    lua_Debug call{};
    if (lua_isnumber(L, at) && lua_getstack(thread, static_cast<int>(lua_tointeger(L, at)), &call) &&
        lua_getinfo(thread, "S", &call) && *call.what == 'C')
    {
        lua_pushnil(L);
        return 1;
    }
    return Original(L);
}

/// The variables of the player's machine may hold names and keys.
int KnowsNoVariable(lua_State* L)
{
    luaL_checkstring(L, 1);
    lua_pushnil(L);
    return 1;
}

/// Another locale would change how the whole program reads and writes numbers, and the machine's own tells where it is.
int HasPlainLocale(lua_State* L)
{
    const char* wanted = luaL_optstring(L, 1, nullptr);
    if (!wanted || std::string_view(wanted) == "C")
        lua_pushliteral(L, "C");
    else
        lua_pushnil(L);
    return 1;
}

// Functions of the libraries that would go on for ever, where no instruction of the script can be stopped.

constexpr lua_Unsigned c_maxElements = 100'000'000; ///< more than fits into the memory

int RepeatsSomething(lua_State* L)
{
    std::size_t text = 0, separator = 0;
    luaL_checklstring(L, 1, &text);
    luaL_checkinteger(L, 2);
    luaL_optlstring(L, 3, "", &separator);
    if (text + separator > 0)
        return Original(L);
    lua_pushliteral(L, "");
    return 1;
}

int MovesWhatFits(lua_State* L)
{
    const lua_Integer first = luaL_checkinteger(L, 2), last = luaL_checkinteger(L, 3);
    luaL_argcheck(L, last < first || lua_Unsigned(last) - lua_Unsigned(first) < c_maxElements, 3,
                  "too many elements to move");
    return Original(L);
}

/// A script has one hook, and the guard needs it more.
int LeavesTheGuard(lua_State* L)
{
    return LoopGuard::Look(L) ? 0 : Original(L);
}

struct Limit
{
    const char* library;
    const char* name;
    lua_CFunction limited; ///< null: the function is left out
};

/// Compiled chunks and objects that pass for those of another class could write anywhere in the memory.
constexpr Limit c_limits[] = {{"io", "popen", nullptr},
                              {"os", "execute", nullptr},
                              {"string", "rep", &RepeatsSomething},
                              {"table", "move", &MovesWhatFits},
                              {"os", "tmpname", nullptr},
                              {"os", "getenv", &KnowsNoVariable},
                              {"os", "setlocale", &HasPlainLocale},
                              {"package", "loadlib", nullptr},
                              {"package", "searchpath", nullptr},
                              {"_G", "load", &LoadsText},
                              {"_G", "loadfile", nullptr},
                              {"_G", "dofile", nullptr},
                              {"debug", "debug", nullptr}, // waits for the console
                              {"debug", "sethook", &LeavesTheGuard},
                              {"debug", "getupvalue", &TakesScripts},
                              {"debug", "setupvalue", &TakesScripts},
                              {"debug", "getlocal", &SeesScripts},
                              {"debug", "setlocal", &SeesScripts},
                              {"debug", "getregistry", nullptr},
                              {"debug", "getmetatable", nullptr}, // the plain one shows what may be seen
                              {"debug", "setmetatable", nullptr},
                              {"debug", "getuservalue", nullptr},
                              {"debug", "setuservalue", nullptr}};
} // namespace

void lua::OpenLibraries(lua_State* L)
{
    luaL_openlibs(L);
    // Whoever reads from the console waits for it.
    luaL_dostring(L, "local none = io.open('/dev/null') io.stdin = none if none then io.input(none) end");
    OpenCoroutines(L);
    for (const Limit& limit : c_limits)
    {
        lua_getglobal(L, limit.library);
        lua_getfield(L, -1, limit.name);
        if (limit.limited)
            lua_pushcclosure(L, limit.limited, 1);
        else
            lua_pushnil(L);
        lua_setfield(L, limit.limited ? -2 : -3, limit.name);
        lua_settop(L, 0);
    }
    LimitFiles(L);
}
