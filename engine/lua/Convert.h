#pragma once

#include "engine/lua/Userdata.h"

namespace lua
{

/// Pushes the value. `owner` is the object inside which a list or map lies, so that its view can tell when
/// that is gone.
void Push(lua_State* L, const Type& type, const void* value, Handle* owner = nullptr);
void PushObject(lua_State* L, Counted* object);
void PushEnum(lua_State* L, const Class& kind, std::int64_t value);
void PushCopy(lua_State* L, const Type& type, const void* value);

/// Assigns the script value to a constructed slot. Raises a script error when it does not fit. `argument` is
/// its number in messages.
void Read(lua_State* L, int index, const Type& type, void* to, int argument = 0);

/// How well a script value fits: 0 exactly, more the worse, negative not at all.
int Fit(lua_State* L, int index, const Type& type);

/// The object behind a proxy; a script error when it is another value or destroyed.
Counted* CheckObject(lua_State* L, int index, const Class& kind, int argument);
/// The address that members of the class expect: the object's, or the value's.
void* CheckSelf(lua_State* L, const Class& kind);

/// The class that a class table stands for; none for other values.
const Class* ClassAt(lua_State* L, int index);

/// The container of a view, found anew; a script error when its owner is gone.
void* Resolve(lua_State* L, int index, ViewProxy& view);

std::int64_t ReadEnum(const Type& type, const void* at);
void WriteEnum(const Type& type, void* at, std::int64_t value);

} // namespace lua
