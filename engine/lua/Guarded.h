#pragma once

#include "engine/lua/Held.h"
#include "engine/lua/LuaState.h"
#include "engine/lua/MemoryLimit.h"

#include <lua.hpp>

namespace lua
{
/// "file:line: " of the script at work, below whatever library function it has called.
inline void PushWhere(lua_State* L)
{
    lua_Debug at{};
    int level = 0;
    while (lua_getstack(L, level, &at) && lua_getinfo(L, "l", &at) && at.currentline < 0)
        ++level;
    luaL_where(L, level);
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
