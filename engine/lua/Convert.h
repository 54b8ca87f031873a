#pragma once

#include "engine/lua/Userdata.h"

class ArgumentBuffer;

namespace lua
{

/// Pushes a copy of the value; objects become proxies. `owner` is the stack index of the script value that
/// contains a list or map passed by reference, 0 without one.
void Push(lua_State* L, const Type& type, const void* value, int owner = 0);
/// Pushes a value that stays where it is: lists and maps become live views.
void PushInPlace(lua_State* L, const Type& type, void* at, int owner);
void PushObject(lua_State* L, Counted* object);
void PushEnum(lua_State* L, const Class& kind, std::int64_t value);
void PushCopy(lua_State* L, const Type& type, const void* value);

/// Assigns the script value to a constructed variable that no other code sees yet. Raises a script error when
/// it does not fit. `argument` is its index in messages.
void Read(lua_State* L, int index, const Type& type, void* to, int argument = 0);
/// Names the property in error messages while its value is read.
class PropertyContext
{
public:
    explicit PropertyContext(std::string_view property);
    ~PropertyContext();
    PropertyContext(const PropertyContext&) = delete;

private:
    std::string_view m_before;
};

/// Assigns the script value to a variable in use: after an error it is unchanged.
void Write(lua_State* L, int index, const Type& type, void* to);
/// Reads a parameter and returns its address in the buffer. A list or map may be passed by reference.
void* ReadArgument(lua_State* L, int index, const Type& type, ArgumentBuffer& store);
/// Finds a list or map that is passed by reference again, once all arguments are read: a script may have run for one of
/// them, and dropped the list.
inline void LookUpList(lua_State* L, int index, const Type& type, void* argument)
{
    if (type.kind == Kind::InPlace && At<ViewProxy>(L, index, Holds::View))
        Read(L, index, type, argument, index);
}

/// Warns of a script that passes NaN.
[[gnu::cold]] void WarnOfNaN();

/// Replaces NaN with 0: one such value in a position or a time would spread to all that it meets.
template <class Number>
Number NumberOrZero(Number number)
{
    if (number == number) [[likely]]
        return number;
    WarnOfNaN();
    return 0;
}

/// Rank for overload resolution: 0 for an exact match, higher for conversions, negative for a mismatch.
int ConversionRank(lua_State* L, int index, const Type& type);
constexpr int c_nilRank = 64; ///< rank of nil where null is allowed

/// Whether nil stands for a number, a vector or the like, which means that the argument is left out.
inline bool IsLeftOut(lua_State* L, int index, const Type& type)
{
    return lua_isnil(L, index) && ((type.kind > Kind::Bool && type.kind < Kind::Text) ||
                                   (type.kind >= Kind::Enum && type.kind <= Kind::Record));
}

/// The object of a proxy, null once it is destroyed; a script error for other values.
Counted* ReadObject(lua_State* L, int index, const Class& kind, int argument);
/// The `self` that members of the class expect: the object, or the value's address. Throws if it is gone.
void* CheckSelf(lua_State* L, const Class& kind);

/// The class of a class table; null for other values.
const Class* ClassAt(lua_State* L, int index);

/// The container of a view, looked up again at each use; a script error when its owner is gone.
void* Resolve(lua_State* L, int index, ViewProxy& view);

} // namespace lua
