#include "engine/lua/Libraries.h"

#include "engine/lua/Classes.h"
#include "engine/lua/Coroutines.h"
#include "engine/lua/FileLimits.h"
#include "engine/lua/Finalizers.h"
#include "engine/lua/LoopGuard.h"
#include "engine/lua/Patterns.h"
#include "engine/lua/Tables.h"

#include <lua.hpp>

namespace
{
/// What a parser still has to read.
struct Source
{
    std::string_view left;
    bool hasReader; ///< the function at 1 gives more, which is held at 5
};

/// Small pieces: some texts take the parser an age, and between two of them it can be ended.
const char* ReadPiece(lua_State* L, void* from, std::size_t* size)
{
    constexpr std::size_t c_piece = 1 << 14;
    LoopGuard::Look(L);
    auto& [left, hasReader] = *static_cast<Source*>(from);
    if (left.empty() && hasReader)
    {
        luaL_checkstack(L, 2, "too many nested functions");
        lua_pushvalue(L, 1);
        lua_call(L, 0, 1);
        lua_replace(L, 5);
        std::size_t length = 0;
        const char* text = lua_tolstring(L, 5, &length);
        if (!text && !lua_isnil(L, 5))
            luaL_error(L, "reader function must return a string");
        left = {text, length};
    }
    const std::string_view piece = left.substr(0, c_piece);
    left.remove_prefix(piece.size());
    *size = piece.size();
    return piece.data();
}

/// load(text or function, name, mode, environment)
int LoadAny(lua_State* L)
{
    const bool hasEnvironment = !lua_isnone(L, 4);
    std::size_t length = 0;
    const char* text = lua_tolstring(L, 1, &length);
    const char* name = luaL_optstring(L, 2, text ? text : "=(load)");
    luaL_optstring(L, 3, nullptr); // the mode, which is always text; not the environment, as some take it for
    if (!text)
        luaL_checktype(L, 1, LUA_TFUNCTION);
    lua_settop(L, 5);
    Source source{{text, length}, !text};
    if (lua_load(L, &ReadPiece, &source, name, "t") != LUA_OK)
    {
        lua_pushnil(L);
        lua_insert(L, -2);
        return 2;
    }
    if (hasEnvironment)
    {
        lua_pushvalue(L, 4);
        lua_setupvalue(L, -2, 1);
    }
    return 1;
}

/// Texts and numbers alone: functions and the stack would lead to what the program relies on.
int TellsOfCalls(lua_State* L)
{
    const int options = lua_isthread(L, 1) ? 3 : 2;
    std::string wanted = luaL_optstring(L, options, "Slnut");
    std::erase_if(wanted,
                  [](char option) { return std::string_view("fL>").find(option) != std::string_view::npos; });
    lua_settop(L, options - 1);
    lua_pushlstring(L, wanted.data(), wanted.size());
    return lua::CallReplaced(L);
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

int RepeatsSomething(lua_State* L)
{
    std::size_t text = 0, separator = 0;
    luaL_checklstring(L, 1, &text);
    luaL_checkinteger(L, 2);
    luaL_optlstring(L, 3, "", &separator);
    if (text + separator > 0)
        return lua::CallReplaced(L);
    lua_pushliteral(L, "");
    return 1;
}

/// Each conversion in the format takes its time.
int FormatsDate(lua_State* L)
{
    std::size_t format = 0;
    luaL_optlstring(L, 1, "", &format);
    luaL_argcheck(L, format <= 10'000, 1, "format too long");
    return lua::CallReplaced(L);
}

/// All that scripts have. What is missing here reads compiled chunks, starts programs, or reaches into functions, the
/// stack and the binding, from where the program's memory can be written.
constexpr std::pair<const char*, std::string_view> c_libraries[] = {
    {"_G", " _G _VERSION assert collectgarbage error getmetatable ipairs load next pairs pcall print "
           "rawequal rawget rawlen rawset require select setmetatable tonumber tostring type xpcall "
           "bit32 coroutine debug io math os package string table utf8 "},
    {"coroutine", " create isyieldable resume running status wrap yield "},
    {"debug", " getinfo traceback "},
    {"io", " close flush input lines open output read stderr stdin stdout tmpfile type write "},
    {"os", " clock date difftime getenv remove rename setlocale time "},
    {"package", " config cpath loaded path preload searchers "},
    {"string",
     " byte char dump find format gmatch gsub len lower match pack packsize rep reverse sub unpack upper "},
    {"table", " concat insert move pack remove sort unpack "}};

/// Takes out what the list does not name.
void Keep(lua_State* L, std::string_view names)
{
    for (lua_pushnil(L); lua_next(L, -2); lua_pop(L, 1))
        if (names.find(" " + std::string(lua_tostring(L, -2)) + " ") == std::string_view::npos)
        {
            lua_pushvalue(L, -2);
            lua_pushnil(L);
            lua_rawset(L, -5);
        }
}

struct Limit
{
    const char* library;
    const char* name;
    lua_CFunction limited;
};

constexpr Limit c_limits[] = {
    {"string", "rep", &RepeatsSomething}, {"os", "date", &FormatsDate}, {"os", "getenv", &KnowsNoVariable},
    {"os", "setlocale", &HasPlainLocale}, {"_G", "load", &LoadAny},     {"debug", "getinfo", &TellsOfCalls}};

/// Files have their methods in the metatable itself, where scripts would find it as a field.
void CloseFiles(lua_State* L)
{
    luaL_getmetatable(L, LUA_FILEHANDLE);
    lua_newtable(L);
    for (const char* method : {"close", "flush", "lines", "read", "seek", "setvbuf", "write"})
    {
        lua_getfield(L, -2, method);
        lua_setfield(L, -2, method);
    }
    lua_setfield(L, -2, "__index");
    lua::CloseMetatable(L);
    lua_pop(L, 1);
}
} // namespace

void lua::Replace(lua_State* L, const char* name, lua_CFunction function)
{
    if (lua_getfield(L, -1, name) != LUA_TFUNCTION)
        return lua_pop(L, 1);
    lua_pushcclosure(L, function, 1);
    lua_setfield(L, -2, name);
}

int lua::CallReplaced(lua_State* L)
{
    return lua_tocfunction(L, lua_upvalueindex(1))(L);
}

void lua::OpenLibraries(lua_State* L)
{
    luaL_openlibs(L);
    // Whoever reads from the console waits for it.
    luaL_dostring(L, "local none = io.open('/dev/null') io.stdin = none if none then io.input(none) end");
    CloseFiles(L);
    OpenCoroutines(L);
    OpenFinalizers(L);
    OpenPatterns(L);
    OpenTables(L);
    for (const auto& [library, names] : c_libraries)
    {
        lua_getglobal(L, library);
        Keep(L, names);
        lua_pop(L, 1);
    }
    for (const Limit& limit : c_limits)
    {
        lua_getglobal(L, limit.library);
        Replace(L, limit.name, limit.limited);
        lua_pop(L, 1);
    }
    LimitFiles(L);
}

int lua::LoadText(lua_State* L, std::string_view text, const char* name)
{
    Source source{text, false};
    return lua_load(L, &ReadPiece, &source, name, "t");
}
