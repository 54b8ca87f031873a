#pragma once

#include "engine/lua/Held.h"
#include "engine/lua/LuaState.h"
#include "engine/lua/MemoryLimit.h"

#include <lua.hpp>

namespace lua
{
/// Finds the line of the script at work, below whatever library function it has called. False while there is none.
inline bool FindLine(lua_State* L, lua_Debug& at)
{
    for (int level = 0; L && lua_getstack(L, level, &at); ++level)
        if (lua_getinfo(L, "Sl", &at) && at.currentline > 0)
            return true;
    return false;
}

/// "file:line: ", or nothing.
inline void PushWhere(lua_State* L)
{
    lua_Debug at{};
    if (FindLine(L, at))
        lua_pushfstring(L, "%s:%d: ", at.short_src, at.currentline);
    else
        lua_pushliteral(L, "");
}

inline void PushError(lua_State* L, const char* message)
{
    PushWhere(L);
    lua_pushstring(L, message);
    lua_concat(L, 2);
}

/// Runs C++ code in a function that scripts call, and turns exceptions into script errors.
template <class F>
int Guarded(lua_State* L, F&& call)
{
    try
    {
        if (s_hasDroppedMany) [[unlikely]]
            ReleaseDropped();
        LuaState::Running running(L);
        MemoryLimit::Operation operation;
        return call();
    }
    catch (const std::exception& error)
    {
        PushError(L, error.what());
    }
    return lua_error(L);
}
} // namespace lua
