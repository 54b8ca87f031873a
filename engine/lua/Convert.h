#pragma once

#include "engine/lua/Userdata.h"

class ArgumentBuffer;

namespace lua
{

/// Pushes a copy of the value; objects go as their proxies. `owner` is the stack index of the script value that
/// a list or map which came by reference is part of, 0 when it belongs to none.
void Push(lua_State* L, const Type& type, const void* value, int owner = 0);
/// The same for a value that stays where it is: lists and maps go as live views.
void PushInPlace(lua_State* L, const Type& type, void* at, int owner);
void PushObject(lua_State* L, Counted* object);
void PushEnum(lua_State* L, const Class& kind, std::int64_t value);
void PushCopy(lua_State* L, const Type& type, const void* value);

/// Assigns the script value to a constructed slot that nobody else sees yet. Raises a script error when it does
/// not fit. `argument` is its number in messages.
void Read(lua_State* L, int index, const Type& type, void* to, int argument = 0);
/// Lets the messages of reads name the property that the value is for.
class PropertyContext
{
public:
    explicit PropertyContext(std::string_view property);
    ~PropertyContext();
    PropertyContext(const PropertyContext&) = delete;

private:
    std::string_view m_before;
};

/// The same for a value in use: after an error it is as before.
void Write(lua_State* L, int index, const Type& type, void* to);
/// The same for a parameter, whose place in the store it returns. A list or map may go over where it is.
void* ReadArgument(lua_State* L, int index, const Type& type, ArgumentBuffer& store);

/// What is no number, as from 0/0, counts as 0: one such value in a place or a time would spread to all that it meets.
template <class Number>
Number NumberOrZero(Number number)
{
    return number == number ? number : 0;
}

/// How well a script value fits: 0 exactly, more the worse, negative not at all.
int ConversionRank(lua_State* L, int index, const Type& type);
constexpr int c_nilRank = 64; ///< that of nil where there may be none

/// Nil for a number, a vector or the like says that it is left out.
inline bool IsLeftOut(lua_State* L, int index, const Type& type)
{
    return lua_isnil(L, index) && ((type.kind > Kind::Bool && type.kind < Kind::Text) ||
                                   (type.kind >= Kind::Enum && type.kind <= Kind::Record));
}

/// The object behind a proxy, none once it is destroyed; a script error when it is another value.
Counted* ReadObject(lua_State* L, int index, const Class& kind, int argument);
/// The address that members of the class expect: the object's, or the value's. A script error when it is gone.
void* CheckSelf(lua_State* L, const Class& kind);

/// The class that a class table stands for; none for other values.
const Class* ClassAt(lua_State* L, int index);

/// The container of a view, found anew; a script error when its owner is gone.
void* Resolve(lua_State* L, int index, ViewProxy& view);

} // namespace lua
