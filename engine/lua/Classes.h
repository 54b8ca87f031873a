#pragma once

#include "engine/lua/Userdata.h"

// The global table `native` and what scripts see of each class, made from its registration at first use.
namespace lua
{

void OpenNative(lua_State* L);
void PushClass(lua_State* L, const Class& kind);
void PushMetatable(lua_State* L, const Class& kind);
void PushCallbackMetatable(lua_State* L);
void PushViewMetatable(lua_State* L);

} // namespace lua
