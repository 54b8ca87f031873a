#pragma once

#include "engine/objects/Class.h"

/// Calls an operation by its registered name, as messages, delayed calls and listeners set in content do: the
/// first form that takes these arguments. False when the class has none.
bool InvokeByName(Counted& self, std::string_view operation, std::span<const Value> arguments = {});

/// Assigns the value to a slot of that type; false when it does not fit.
bool Convert(const Value& from, const Type& type, void* to);

/// Assigns what a getter gave to what a setter takes: a text from a view of it, a reference from a pointer.
/// False when the two have nothing in common.
bool Recast(const Type& from, const void* value, const Type& to, void* result);

/// The object's address as its registration expects it.
inline void* SelfOf(Counted& object)
{
    return &object;
}

/// Room on the stack for the arguments and the result of one call.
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

    /// A new default value. `constructed` is false for a result, which the call constructs itself.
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
    /// The same for a parameter. A list or map that is handed over where it lies is an empty one of its own.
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
        bool isLarge; ///< lies on the heap
    };
    alignas(16) std::byte m_room[1024];
    Slot m_slots[c_max];
    std::size_t m_used = 0;
    int m_count = 0;
};
