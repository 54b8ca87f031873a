#pragma once

struct lua_State;

namespace lua
{
/// Puts `setmetatable` and `collectgarbage` in place of the library's own. The collector works in the midst of anything:
/// what it ends waits for `RunFinalizers`, and only then runs the `__gc` that scripts have set.
void OpenFinalizers(lua_State* L);
/// Each fails alone, with its error in the log.
void RunFinalizers();
} // namespace lua
