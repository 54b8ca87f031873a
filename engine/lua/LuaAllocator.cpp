#include "engine/lua/LuaAllocator.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <new>
#include <utility>

namespace lua
{

void* LuaAllocator::Take(std::size_t size)
{
    if (size > c_largest)
        return std::malloc(size);
    Free*& list = m_free[ListFor(size)];
    if (list)
        return std::exchange(list, list->next);
    const std::size_t whole = ListFor(size) * c_step;
    if (m_left < whole)
    {
        // Kept for reuse until the program ends.
        auto* page = static_cast<std::byte*>(std::malloc(c_page));
        if (!page)
            return nullptr; // the collector frees some and asks again
        m_next = page;
        m_left = c_page;
    }
    m_left -= whole;
    return std::exchange(m_next, m_next + whole);
}

void LuaAllocator::GiveBack(void* block, std::size_t size)
{
    if (size > c_largest)
        return std::free(block);
    Free*& list = m_free[ListFor(size)];
    list = new (block) Free{list};
}

void* LuaAllocator::Resize(void* self, void* block, std::size_t before, std::size_t size)
{
    auto& blocks = *static_cast<LuaAllocator*>(self);
    if (!block)
        before = 0; // it told what the block is for
    const bool isTooMuch = size > before && blocks.m_used + size - before > c_maxUsed;
    void* resized = isTooMuch ? nullptr : blocks.Change(block, before, size);
    if (resized || !size)
        blocks.m_used += size - before;
    else
    {
        blocks.m_hasRefused = true;
        blocks.m_onLack();
    }
    return resized;
}

void* LuaAllocator::Change(void* block, std::size_t before, std::size_t size)
{
    if (!block)
        return size ? Take(size) : nullptr;
    if (!size)
        return GiveBack(block, before), nullptr;
    if (before > c_largest && size > c_largest)
        return std::realloc(block, size);
    if (ListFor(before) == ListFor(size))
        return block;
    void* moved = Take(size);
    if (!moved)
        return size < before ? block : nullptr; // to shrink never fails
    std::memcpy(moved, block, std::min(before, size));
    GiveBack(block, before);
    return moved;
}

} // namespace lua
