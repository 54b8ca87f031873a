#pragma once

struct lua_State;

namespace lua
{
/// The standard libraries, as scripts may have them that arrive over a line which others may hold: without a shell,
/// others' files, the machine's variables, compiled chunks and what takes the binding apart.
void OpenLibraries(lua_State* L);
} // namespace lua
