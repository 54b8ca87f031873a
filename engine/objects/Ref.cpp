#include "engine/objects/Ref.h"

#include "engine/io/Threads.h"
#include "engine/objects/Lifetime.h"

#include <cxxabi.h>

void detail::ThrowNullDereference(const std::type_info& type)
{
    const std::unique_ptr<char, decltype(&std::free)> name(
        abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr), std::free);
    throw std::logic_error(std::string(name ? name.get() : type.name()) + " expected, got none");
}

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
    if (!object)
        return ReleaseWeak();
    // Any thread may drop the last reference, but objects end on the main thread alone.
    if (!MainThread::IsCurrent())
    {
        strong.store(1, std::memory_order_relaxed);
        return MainThread::Post([last = Ref<Counted>::Adopt(this)] {});
    }
    // From here on it reads as null, also for those who lock a weak reference on another thread. The one
    // reference left is for the destructor, which may refer to its own object.
    Counted* last = std::exchange(object, nullptr);
    strong.store(1, std::memory_order_release);
    if (CallInProgress::MayUse(madeAt))
        Lifetime::Free(*last);
    else
        delete last;
}
