#include "engine/objects/Ref.h"

Counted::~Counted()
{
    m_handle->object = nullptr;
    // Whoever deletes an object that still counts its birth reference (a scene object, a local variable)
    // gives that one back here.
    m_handle->Release();
}

void Counted::TakeReferences(Counted& from)
{
    std::swap(m_handle, from.m_handle);
    m_handle->object = this;
    from.m_handle->object = nullptr;
}

bool Handle::TryRetain()
{
    int count = strong.load(std::memory_order_relaxed);
    while (count > 0 && !strong.compare_exchange_weak(count, count + 1, std::memory_order_acq_rel))
    {
    }
    return count > 0;
}

void Handle::LastReleased()
{
    if (Counted* last = object)
    {
        // The destructor may refer to its own object; that must not end it a second time.
        strong.store(1, std::memory_order_relaxed);
        delete last;
        return;
    }
    ReleaseWeak();
}
