#pragma once

#include "engine/objects/Class.h"

struct lua_State;

// How scripts call what the classes offer.
namespace lua
{

/// All forms of the operation that instances of the class have, as one function.
void PushFunction(lua_State* L, const Class& kind, std::string_view name);
/// native.X(...)
int Construct(lua_State* L);
/// Raises the event as a script does: event:Invoke(...)
int InvokeEvent(lua_State* L);

} // namespace lua
