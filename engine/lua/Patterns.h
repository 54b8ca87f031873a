#pragma once

struct lua_State;

namespace lua
{
/// Puts `find`, `match`, `gmatch` and `gsub` in place of the string library's own. They do the same, but `LoopGuard` can
/// end them: some patterns try for ever.
void OpenPatterns(lua_State* L);
} // namespace lua
