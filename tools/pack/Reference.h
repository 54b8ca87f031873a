#pragma once

#include "tools/pack/Headers.h"

#include <string>

namespace lua
{

/// What scripts see under `native`, as a file of annotations that editors of Lua complete from and check against:
/// all classes with their members and types, enumerations, events and the fields that templates set. Names of
/// parameters and comments come from the headers.
std::string Reference(const Headers& headers = {});

} // namespace lua
