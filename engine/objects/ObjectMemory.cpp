#include "engine/objects/ObjectMemory.h"

#include "engine/io/Threads.h"

#include <array>
#include <new>
#include <utility>

namespace
{
struct FreeBlock
{
    FreeBlock* next;
};

struct FreeList
{
    FreeBlock* first = nullptr;
    std::size_t bytes = 0;
};

constexpr std::size_t c_step = 16;
constexpr std::size_t c_maxKept = 64 * 1024; ///< bytes of each size
#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)
constexpr std::size_t c_largest = 0; ///< lets the sanitizer find uses after free
#else
constexpr std::size_t c_largest = 1024;
#endif

/// By size in steps, for the main thread.
std::array<FreeList, c_largest / c_step + 1> s_lists;

std::size_t WholeSteps(std::size_t size)
{
    return (size + c_step - 1) / c_step * c_step;
}

FreeList* ListFor(std::size_t size)
{
    return size <= c_largest && MainThread::IsCurrent() ? &s_lists[WholeSteps(size) / c_step] : nullptr;
}
} // namespace

void* ObjectMemory::Allocate(std::size_t size)
{
    if (FreeList* list = ListFor(size); list && list->first)
    {
        list->bytes -= WholeSteps(size);
        return std::exchange(list->first, list->first->next);
    }
    return ::operator new(WholeSteps(size)); // on any thread, since the main one may free it
}

void ObjectMemory::Free(void* block, std::size_t size) noexcept
{
    FreeList* list = ListFor(size);
    if (!list || list->bytes >= c_maxKept)
        return ::operator delete(block);
    list->first = new (block) FreeBlock{list->first};
    list->bytes += WholeSteps(size);
}
