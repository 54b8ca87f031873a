#pragma once

struct lua_State;

namespace lua
{
/// The module `native.util`: helpers for scripts that no class offers.
int OpenUtil(lua_State* L);
} // namespace lua
