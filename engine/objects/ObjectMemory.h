#pragma once

#include <cstddef>

/// Allocator of reference-counted objects. Characters and effects are copied from templates by the hundred, so the main
/// thread keeps freed blocks by size and uses them again.
namespace ObjectMemory
{
void* Allocate(std::size_t size);
void Free(void* block, std::size_t size) noexcept;

/// For containers in objects that come and go as often.
template <class T>
struct Allocator
{
    using value_type = T;

    Allocator() = default;
    template <class U>
    Allocator(const Allocator<U>&)
    {
    }
    T* allocate(std::size_t count) { return static_cast<T*>(Allocate(count * sizeof(T))); }
    void deallocate(T* block, std::size_t count) noexcept { Free(block, count * sizeof(T)); }
    friend bool operator==(const Allocator&, const Allocator&) { return true; }
};
} // namespace ObjectMemory
