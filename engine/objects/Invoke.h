#pragma once

#include "engine/objects/Class.h"

/// Calls an operation by its registered name, as messages, delayed calls and listeners set in content do.
/// False when the class has no such operation that takes these arguments.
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
class CallStore
{
public:
    CallStore() = default;
    CallStore(const CallStore&) = delete;
    ~CallStore()
    {
        while (m_count > 0)
            if (const Slot& slot = m_slots[--m_count]; slot.constructed)
                slot.type->Destroy(slot.at);
    }

    /// A new default value. `constructed` is false for a result, which the call constructs itself.
    void* Make(const Type& type, bool constructed = true)
    {
        m_used = (m_used + type.alignment - 1) & ~std::size_t(type.alignment - 1);
        if (m_count == c_slots || m_used + type.size > sizeof m_room)
            throw std::length_error("Too many arguments for one call");
        void* at = m_room + m_used;
        m_used += type.size;
        if (constructed)
            type.Construct(at);
        m_slots[m_count++] = {&type, at, constructed};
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
    };
    static constexpr int c_slots = 24;

    alignas(16) std::byte m_room[1024];
    Slot m_slots[c_slots];
    std::size_t m_used = 0;
    int m_count = 0;
};
