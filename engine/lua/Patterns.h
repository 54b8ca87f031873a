#pragma once

struct lua_State;

namespace lua
{
/// Puts `find`, `match`, `gmatch` and `gsub` in place of the string library's own. They do the same, but some patterns
/// backtrack practically for ever, and `LoopGuard` can end these.
void OpenPatterns(lua_State* L);
} // namespace lua
