#pragma once

#include "engine/lua/Headers.h"
#include "engine/objects/Class.h"

#include <string>

namespace lua
{

/// What scripts see under `native`, as a file of annotations that editors of Lua complete from and check against:
/// all classes with their members and types, enumerations, events and the fields that templates set. Names of
/// parameters and comments come from the headers.
std::string Reference(const Headers& headers = {});

/// "integer", "native.Vector3", "fun(text: string): boolean", ...
std::string TypeName(const Type& type);

} // namespace lua
