#pragma once

#include <string_view>

struct lua_State;

namespace lua
{
/// The standard libraries, as scripts may have them that arrive over a line which others may hold: without a shell,
/// others' files, the machine's variables, compiled chunks and what takes the binding apart.
void OpenLibraries(lua_State* L);
/// Pushes the chunk, or an error message and returns its status. Text only; the loop guard may end it.
int LoadText(lua_State* L, std::string_view text, const char* name);
} // namespace lua
