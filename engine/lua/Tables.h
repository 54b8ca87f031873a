#pragma once

struct lua_State;

namespace lua
{
/// Puts `insert`, `remove`, `move` and `sort` in place of the table library's own. They do the same, but a table may claim
/// any length, and `LoopGuard` can end them.
void OpenTables(lua_State* L);
} // namespace lua
