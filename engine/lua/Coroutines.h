#pragma once

struct lua_State;

namespace lua
{
/// Puts `resume`, `wrap` and `yield` in place of the coroutine library's own. They do the same, but the program knows which
/// coroutine runs, and `LoopGuard` can end it.
void OpenCoroutines(lua_State* L);

/// Goes on with a coroutine and so many arguments, which are on its stack. Like `lua_resume`.
int Resume(lua_State* thread, lua_State* from, int count);
/// The same with the arguments on top of the caller's stack. Leaves the results there and gives their number, or -1 with
/// an error.
int Continue(lua_State* L, lua_State* thread, int count);
} // namespace lua
