#pragma once

#include <string_view>

#include <lua.hpp>

namespace lua
{
/// The standard libraries, as scripts may have them that arrive over a line which others may hold: without a shell,
/// others' files, the machine's variables, compiled chunks and what takes the binding apart.
void OpenLibraries(lua_State* L);
/// Replaces a function of the table on top, if there is one, by another that can call it with `CallReplaced`.
void Replace(lua_State* L, const char* name, lua_CFunction function);
/// Does what the library's own function does, as if the script had called that one.
int CallReplaced(lua_State* L);
/// Pushes the chunk, or an error message and returns its status. Text only; the loop guard may end it.
int LoadText(lua_State* L, std::string_view text, const char* name);
} // namespace lua
