// Memory that this program frees is overwritten and rests for a while before it is used again, so that whoever still
// uses it fails. The sanitizers do the same by themselves.
#if !defined(__SANITIZE_ADDRESS__) && !defined(__SANITIZE_THREAD__)

#include <array>
#include <cstdlib>
#include <cstring>
#include <mutex>
#include <new>

#include <malloc.h>

namespace
{
constexpr unsigned char c_freed = 0xDB; // a pointer made of these leads nowhere

struct Resting
{
    std::mutex mutex;
    std::array<void*, 1 << 17> blocks{};
    std::size_t next = 0;
};
constinit Resting s_resting;

void* Allocate(std::size_t size)
{
    if (void* memory = std::malloc(size ? size : 1))
        return memory;
    throw std::bad_alloc();
}
} // namespace

void* operator new(std::size_t size)
{
    return Allocate(size);
}

void operator delete(void* memory) noexcept
{
    if (!memory)
        return;
    const std::size_t size = malloc_usable_size(memory);
    std::memset(memory, c_freed, size);
    if (constexpr std::size_t c_large = 1 << 14; size < c_large)
    {
        std::lock_guard lock(s_resting.mutex);
        std::swap(memory, s_resting.blocks[s_resting.next++ % s_resting.blocks.size()]);
    }
    std::free(memory);
}

void operator delete(void* memory, std::size_t) noexcept
{
    operator delete(memory);
}

#endif
