#pragma once

#include "engine/objects/Math.h"

/// Colour of 8 bits per channel, as in pixels and vertices.
struct Color32
{
    std::uint8_t r = 255, g = 255, b = 255, a = 255;

    REGISTERED_VALUE(Color32)

    Color ToColor() const { return {r / 255.0f, g / 255.0f, b / 255.0f, a / 255.0f}; }
    friend bool operator==(const Color32&, const Color32&) = default;
};

/// Allocator that leaves new elements uninitialised, for lists that are filled at once.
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

/// List of pixels. Those that `resize` adds are uninitialised.
using Pixels = std::vector<Color32, DefaultInitAllocator<Color32>>;

/// Clamps and rounds each channel; ties go to the even value.
Color32 ToColor32(Color color);
