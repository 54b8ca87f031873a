#pragma once

#include <array>
#include <cstddef>
#include <utility>

namespace lua
{

/// Allocator of the script state. Small blocks come from free lists by size, since scripts create and drop
/// vectors by the thousand in each frame. They are kept for reuse; large blocks are freed at once. Scripts that want more
/// than there may be fail with an error rather than end the program.
class LuaAllocator
{
public:
    /// `onLack` is called when there is no memory for a script.
    explicit LuaAllocator(void (*onLack)()) : m_onLack(onLack) {}

    /// Allocation function for `lua_newstate`, with a LuaAllocator as the first argument.
    static void* Resize(void* self, void* block, std::size_t before, std::size_t size);

    /// Whether scripts have lacked memory since the last time. What they had got may be garbage by now.
    bool TakeRefusal() { return std::exchange(m_hasRefused, false); }

private:
    struct Free
    {
        Free* next;
    };

    static constexpr std::size_t c_step = 16, c_page = 64 * 1024;
    /// A phone has little more for the whole game.
    static constexpr std::size_t c_maxUsed = std::size_t(1) << 30;
#ifdef __SANITIZE_ADDRESS__
    static constexpr std::size_t c_largest = 0; ///< lets the sanitizer find uses after free
#else
    static constexpr std::size_t c_largest = 256;
#endif

    void* Change(void* block, std::size_t before, std::size_t size);
    void* Take(std::size_t size);
    void GiveBack(void* block, std::size_t size);
    static std::size_t ListFor(std::size_t size)
    {
        return (size + c_step - 1) / c_step;
    }

    std::array<Free*, c_largest / c_step + 1> m_free{};
    std::byte* m_next = nullptr; ///< unused rest of the last page
    std::size_t m_left = 0;
    std::size_t m_used = 0;
    bool m_hasRefused = false;
    void (*m_onLack)();
};

} // namespace lua
