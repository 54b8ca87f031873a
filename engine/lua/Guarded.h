#pragma once

#include "engine/lua/Held.h"
#include "engine/lua/LuaState.h"

#include <lua.hpp>

namespace lua
{
/// Runs C++ code in a function that scripts call, and turns exceptions into script errors.
template <class F>
int Guarded(lua_State* L, F&& call)
{
    try
    {
        if (s_hasDroppedMany) [[unlikely]]
            ReleaseDropped(L);
        LuaState::Running running(L);
        return call();
    }
    catch (const std::exception& error)
    {
        luaL_where(L, 1);
        lua_pushstring(L, error.what());
        lua_concat(L, 2);
    }
    return lua_error(L);
}
} // namespace lua
