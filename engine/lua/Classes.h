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

} // namespace lua
