#pragma once

#include <array>
#include <cstddef>
#include <memory>
#include <vector>

namespace lua
{

/// Gives a script state its memory. Small blocks come out of lists by their size, since scripts make and drop vectors
/// by the thousand in each frame. They stay here for the next use; large ones go back at once.
class LuaAllocator
{
public:
    /// As `lua_newstate` wants it, with a LuaAllocator as the first argument.
    static void* Resize(void* self, void* block, std::size_t before, std::size_t size);

private:
    struct Free
    {
        Free* next;
    };

    static constexpr std::size_t c_step = 16, c_page = 64 * 1024;
#ifdef __SANITIZE_ADDRESS__
    static constexpr std::size_t c_largest = 0; ///< so that the use of a block that has gone is found
#else
    static constexpr std::size_t c_largest = 256;
#endif

    void* Take(std::size_t size);
    void GiveBack(void* block, std::size_t size);
    static std::size_t ListFor(std::size_t size)
    {
        return (size + c_step - 1) / c_step;
    }

    std::array<Free*, c_largest / c_step + 1> m_free{};
    std::vector<std::unique_ptr<std::byte[]>> m_pages;
    std::byte* m_next = nullptr; ///< what the last page has left
    std::size_t m_left = 0;
};

} // namespace lua
