#pragma once

struct lua_State;

namespace lua
{
/// Opens the module `native.util`: helpers for scripts that belong to no class.
int OpenUtil(lua_State* L);
} // namespace lua
