#pragma once

#include "engine/objects/Class.h"

/// Calls an operation by its registered name, as messages, delayed calls and listeners set in content do: the
/// first overload that takes these arguments. False when there is none.
bool InvokeByName(Counted& self, std::string_view operation, std::span<const Value> arguments = {});

/// Assigns the value to a variable of that type; false when it does not fit.
bool Convert(const Value& from, const Type& type, void* to);

/// Converts a getter's result for a setter: a string from a view of it, a reference from a pointer.
/// False when the types do not match.
bool Recast(const Type& from, const void* value, const Type& to, void* result);

/// Address of the object as its registration expects it.
inline void* SelfOf(Counted& object)
{
    return &object;
}

/// Stack memory for the arguments and the result of one call.
class ArgumentBuffer
{
public:
    static constexpr int c_max = 24; ///< values

    ArgumentBuffer() = default;
    ArgumentBuffer(const ArgumentBuffer&) = delete;
    ~ArgumentBuffer()
    {
        while (m_count > 0)
        {
            const Slot& slot = m_slots[--m_count];
            if (slot.constructed)
                slot.type->Destroy(slot.at);
            if (slot.isLarge)
                ::operator delete(slot.at);
        }
    }

    /// Makes a default value. `constructed` is false for a result, which the call constructs itself.
    void* Make(const Type& type, bool constructed = true)
    {
        if (m_count == c_max)
            throw std::length_error("Too many arguments for one call");
        std::size_t start = (m_used + type.alignment - 1) & ~std::size_t(type.alignment - 1);
        bool isLarge = start + type.size > sizeof m_room;
        void* at = isLarge ? ::operator new(type.size) : m_room + start;
        if (!isLarge)
            m_used = start + type.size;
        m_slots[m_count++] = {&type, at, false, isLarge};
        if (constructed)
        {
            type.Construct(at);
            m_slots[m_count - 1].constructed = true;
        }
        return at;
    }
    /// Makes a default value for a parameter. A list or map passed by reference gets an empty one to use.
    void* MakeParameter(const Type& type)
    {
        void* at = Make(type);
        if (type.kind == Kind::InPlace)
            *static_cast<void**>(at) = Make(*type.element);
        return at;
    }
    void MarkConstructed(void* at)
    {
        for (int i = 0; i < m_count; ++i)
            if (m_slots[i].at == at)
                m_slots[i].constructed = true;
    }

private:
    struct Slot
    {
        const Type* type;
        void* at;
        bool constructed;
        bool isLarge; ///< allocated on the heap
    };
    alignas(16) std::byte m_room[1024];
    Slot m_slots[c_max];
    std::size_t m_used = 0;
    int m_count = 0;
};
