#pragma once

#include "engine/objects/Type.h"

/// Default value of a registered type, destroyed at the end of the block.
class TemporaryValue
{
public:
    explicit TemporaryValue(const Type& type) : m_type(type), m_at(::operator new(type.size + 1))
    {
        type.Construct(m_at);
    }
    ~TemporaryValue()
    {
        m_type.Destroy(m_at);
        ::operator delete(m_at);
    }
    TemporaryValue(const TemporaryValue&) = delete;

    void* get() const { return m_at; }

private:
    const Type& m_type;
    void* m_at;
};
