#pragma once

#include "engine/objects/Class.h"

#include <lua.hpp>

// Memory layout of the program's values in script values. Only for the binding's own files.
namespace lua
{

enum class Holds : std::uint8_t
{
    Object,
    Value,    ///< copy of a vector or record
    View,     ///< list or map passed by reference
    Callback, ///< copy of a callback with native or several listeners
    Enum
};

/// Header of all our userdata. The mark distinguishes them from those of other libraries.
struct Head
{
    const void* mark;
    Holds holds;
    const Class* kind; ///< for objects, values and enumerations
};

extern const char c_mark;
extern const char c_collectedMark; ///< the collector has ended it, though a finalizer may still hold it

/// For `__gc`, with the userdata at 1. Lua 5.3 may forget to mark what it refers to, although a finalizer keeps it.
inline void MarkCollected(lua_State* L)
{
    static_cast<Head*>(lua_touserdata(L, 1))->mark = &c_collectedMark;
    lua_pushnil(L);
    lua_setuservalue(L, 1);
}

struct ObjectProxy : Head
{
    Handle* handle; ///< holds a strong reference
};

struct ValueBox : Head
{
    const Type* type;

    /// Whether the value lies on the heap, as types with a destructor do. Its address then follows the box.
    bool onHeap() const { return type->destroy; }
    /// Address of the value behind the box, which keeps vectors short.
    void* data() const
    {
        auto* behind = const_cast<ValueBox*>(this + 1);
        return onHeap() ? *reinterpret_cast<void**>(behind) : behind;
    }
};

/// View of a container. An inner one is looked up at each use through its uservalue: {outer view, key}.
struct ViewProxy : Head
{
    const Type* type;
    Handle* owner; ///< holds a strong reference; null for static variables
    void* at;
    bool inner;
};

struct EnumItem : Head
{
    std::int64_t value;
};

inline Head* HeadAt(lua_State* L, int index, const char& mark = c_mark)
{
    // Light userdata has length 0; it may point anywhere.
    auto* head = static_cast<Head*>(lua_touserdata(L, index));
    return head && lua_rawlen(L, index) >= sizeof(Head) && head->mark == &mark ? head : nullptr;
}

template <class T>
T* At(lua_State* L, int index, Holds holds)
{
    Head* head = HeadAt(L, index);
    return head && head->holds == holds ? static_cast<T*>(head) : nullptr;
}

/// Keys of our tables in the registry.
struct Keys
{
    static const char proxies;   ///< handle → proxy, weak
    static const char classes;   ///< class table → its class record
    static const char functions; ///< function → its HeldFunction
    static const char held;      ///< id → function or table that the program holds
};

} // namespace lua
