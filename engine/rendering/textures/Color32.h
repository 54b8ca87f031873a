#pragma once

#include "engine/objects/Math.h"

/// A colour in four bytes, as pixels and vertices hold it.
struct Color32
{
    std::uint8_t r = 255, g = 255, b = 255, a = 255;

    REGISTERED_VALUE(Color32)

    Color ToColor() const { return {r / 255.0f, g / 255.0f, b / 255.0f, a / 255.0f}; }
    friend bool operator==(const Color32&, const Color32&) = default;
};

/// Leaves what it makes as the memory was, for lists that are filled at once.
template <class T>
struct DefaultInitAllocator : std::allocator<T>
{
    template <class U>
    struct rebind
    {
        using other = DefaultInitAllocator<U>;
    };
    template <class U, class... A>
    void construct(U* at, A&&... arguments)
    {
        if constexpr (sizeof...(A) > 0)
            new (at) U(std::forward<A>(arguments)...);
    }
};

/// Many pixels. Those that `resize` adds hold anything until they are written.
using Pixels = std::vector<Color32, DefaultInitAllocator<Color32>>;

/// Clamps each part and takes the nearest byte; ties go to the even one.
Color32 ToColor32(Color color);
