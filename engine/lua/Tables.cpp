#include "engine/lua/Tables.h"

#include "engine/lua/Libraries.h"
#include "engine/lua/LoopGuard.h"

#include <initializer_list>

#include <lua.hpp>

namespace
{
constexpr lua_Unsigned c_maxElements = 100'000'000;  ///< more than fits into the memory
constexpr lua_Unsigned c_maxQuickSort = 100'000;     ///< elements that take a few milliseconds
constexpr lua_Unsigned c_maxQuickBytes = 10'000'000; ///< of their texts

/// Tables, and what behaves like one.
void CheckTable(lua_State* L, int index)
{
    if (lua_istable(L, index))
        return;
    for (const char* event : {"__index", "__newindex", "__len"})
    {
        if (luaL_getmetafield(L, index, event) == LUA_TNIL)
            luaL_checktype(L, index, LUA_TTABLE);
        lua_pop(L, 1);
    }
}

/// A table may claim to be longer than any is.
void CheckCount(lua_State* L, int argument, lua_Integer first, lua_Integer last)
{
    luaL_argcheck(L, last < first || lua_Unsigned(last) - lua_Unsigned(first) < c_maxElements, argument,
                  "too many elements to move");
}

/// Copies an element of the table at 1 to a place in another one.
void Copy(lua_State* L, lua_Integer from, int table, lua_Integer to)
{
    LoopGuard::Look(L);
    lua_geti(L, 1, from);
    lua_seti(L, table, to);
}

int Insert(lua_State* L)
{
    CheckTable(L, 1);
    const lua_Integer end = lua_Integer(lua_Unsigned(luaL_len(L, 1)) + 1);
    lua_Integer at = end;
    if (lua_gettop(L) == 3)
    {
        at = luaL_checkinteger(L, 2);
        luaL_argcheck(L, 1 <= at && at <= end, 2, "position out of bounds");
        CheckCount(L, 1, at, end);
        for (lua_Integer i = end; i > at; --i)
            Copy(L, i - 1, 1, i);
    }
    else if (lua_gettop(L) != 2)
        return luaL_error(L, "wrong number of arguments to 'insert'");
    lua_seti(L, 1, at);
    return 0;
}

int Remove(lua_State* L)
{
    CheckTable(L, 1);
    const lua_Integer size = luaL_len(L, 1);
    lua_Integer at = luaL_optinteger(L, 2, size);
    if (at != size)
        luaL_argcheck(L, 1 <= at && lua_Unsigned(at) <= lua_Unsigned(size) + 1, 1, "position out of bounds");
    CheckCount(L, 1, at, size);
    lua_geti(L, 1, at);
    for (; at < size; ++at)
        Copy(L, at + 1, 1, at);
    lua_pushnil(L);
    lua_seti(L, 1, at);
    return 1;
}

int Move(lua_State* L)
{
    const lua_Integer first = luaL_checkinteger(L, 2), last = luaL_checkinteger(L, 3),
                      to = luaL_checkinteger(L, 4);
    const int table = lua_isnoneornil(L, 5) ? 1 : 5;
    CheckTable(L, 1);
    CheckTable(L, table);
    if (last >= first)
    {
        CheckCount(L, 3, first, last);
        const lua_Integer count = last - first + 1;
        luaL_argcheck(L, to <= LUA_MAXINTEGER - count + 1, 4, "destination wrap around");
        if (to > last || to <= first || (table != 1 && !lua_compare(L, 1, table, LUA_OPEQ)))
            for (lua_Integer i = 0; i < count; ++i)
                Copy(L, first + i, table, to + i);
        else
            for (lua_Integer i = count; i-- > 0;)
                Copy(L, first + i, table, to + i);
    }
    lua_pushvalue(L, table);
    return 1;
}

int IsLess(lua_State* L)
{
    lua_pushboolean(L, lua_compare(L, 1, 2, LUA_OPLT));
    return 1;
}

/// Also true for what only claims to be long, and for gaps, since a metatable may fill them with anything.
bool TakesLongToSort(lua_State* L)
{
    const lua_Unsigned count = lua_istable(L, 1) ? lua_rawlen(L, 1) : 0;
    if (count > c_maxQuickSort || luaL_getmetafield(L, 1, "__len") != LUA_TNIL)
        return true;
    lua_Unsigned bytes = 0;
    for (lua_Unsigned i = 1; i <= count && bytes <= c_maxQuickBytes; ++i, lua_pop(L, 1))
        if (const int type = lua_rawgeti(L, 1, static_cast<lua_Integer>(i)); type == LUA_TSTRING)
            bytes += lua_rawlen(L, -1);
        else if (type == LUA_TNIL)
            return true;
    return bytes > c_maxQuickBytes;
}

/// A long one compares by a function, between whose calls it can be ended.
int Sort(lua_State* L)
{
    if (lua_isnoneornil(L, 2) && TakesLongToSort(L))
    {
        lua_settop(L, 1);
        lua_pushcfunction(L, &IsLess);
    }
    return lua::CallReplaced(L);
}

constexpr luaL_Reg c_functions[] = {
    {"insert", &Insert}, {"remove", &Remove}, {"move", &Move}, {nullptr, nullptr}};
} // namespace

void lua::OpenTables(lua_State* L)
{
    lua_getglobal(L, LUA_TABLIBNAME);
    luaL_setfuncs(L, c_functions, 0);
    Replace(L, "sort", &Sort);
    lua_pop(L, 1);
}
