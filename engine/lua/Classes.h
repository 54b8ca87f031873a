#pragma once

#include "engine/lua/Userdata.h"

// Global table `native` with all registered classes. Each class table is made at its first use.
namespace lua
{

void OpenNative(lua_State* L);
void PushClass(lua_State* L, const Class& kind);
void PushMetatable(lua_State* L, const Class& kind);
void PushCallbackMetatable(lua_State* L);
void PushViewMetatable(lua_State* L);

/// Keeps scripts from the metatable on top, whose functions trust what they are called with.
void CloseMetatable(lua_State* L);
/// For a function in the metatable of a class, or of its objects.
inline const Class& ClassOfMetatable(lua_State* L)
{
    return *static_cast<const Class*>(lua_touserdata(L, lua_upvalueindex(2)));
}

} // namespace lua
