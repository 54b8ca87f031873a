#pragma once

struct lua_State;

namespace lua
{
/// Keeps the functions of `io` and `os` that take a path to what `engine/io/Files` allows, and the number of files that
/// scripts hold open to a part of what the system gives the program.
void LimitFiles(lua_State* L);
/// Calls any function that `Replace` has replaced, within that number of files.
int CallWithinShare(lua_State* L);
} // namespace lua
