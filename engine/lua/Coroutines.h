#pragma once

struct lua_State;

namespace lua
{
/// Puts `resume` and `wrap` in place of the coroutine library's own. They do the same, but the program knows which
/// coroutine runs, and `LoopGuard` can end it. Finalizers run in coroutines, too.
void OpenCoroutines(lua_State* L);
} // namespace lua
