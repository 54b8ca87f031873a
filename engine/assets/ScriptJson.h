#pragma once

#include "engine/io/Result.h"
#include "engine/lua/LuaState.h"

/// JSON of any shape as a table of the scripts: texts, whole and other numbers, flags, lists from 1 and tables.
/// What is null is left out. The text must hold an object or a list.
Result<LuaTable> TableFromJson(std::string_view text);
