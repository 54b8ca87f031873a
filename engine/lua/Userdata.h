#pragma once

#include "engine/objects/Class.h"

#include <lua.hpp>

// How the program's values lie inside script values. Only the binding's own files need this.
namespace lua
{

enum class Holds : std::uint8_t
{
    Object,
    Value,    ///< a copy of a vector or record
    View,     ///< a list or map where it is
    Callback, ///< a copy of a callback with native or several listeners
    Enum
};

/// Starts every userdata of ours. The mark tells them from those of other libraries.
struct Head
{
    const void* mark;
    Holds holds;
    const Class* kind; ///< of objects, values and enumerations
};

extern const char c_mark;

struct ObjectProxy : Head
{
    Handle* handle; ///< counted
};

struct ValueBox : Head
{
    const Type* type;

    /// When its end has work to do, the value lies on the heap and the place behind the box tells where.
    bool onHeap() const { return type->destroy; }
    /// Behind the box itself, which keeps vectors short.
    void* data() const
    {
        auto* behind = const_cast<ValueBox*>(this + 1);
        return onHeap() ? *reinterpret_cast<void**>(behind) : behind;
    }
};

/// A container inside another one is found anew at each use through its uservalue: {outer view, key}.
struct ViewProxy : Head
{
    const Type* type;
    Handle* owner; ///< counted; none for statics
    void* at;
    bool inner;
};

struct EnumItem : Head
{
    std::int64_t value;
};

inline Head* HeadAt(lua_State* L, int index)
{
    // The length of light userdata, which may point anywhere, is 0.
    auto* head = static_cast<Head*>(lua_touserdata(L, index));
    return head && lua_rawlen(L, index) >= sizeof(Head) && head->mark == &c_mark ? head : nullptr;
}

template <class T>
T* At(lua_State* L, int index, Holds holds)
{
    Head* head = HeadAt(L, index);
    return head && head->holds == holds ? static_cast<T*>(head) : nullptr;
}

/// Names of the registry's tables.
struct Keys
{
    static const char proxies;   ///< handle → proxy, weak
    static const char classOf;   ///< in a class table: its record
    static const char functions; ///< function → its handle in the program
    static const char held;      ///< number → function or table that the program holds
};

} // namespace lua
