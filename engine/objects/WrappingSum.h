#pragma once

#include <cstdint>

/// Sum that goes on at the other end of the range: scripts can set counters to anything.
constexpr std::int32_t WrappingSum(std::int32_t a, std::int32_t b)
{
    return static_cast<std::int32_t>(static_cast<std::uint32_t>(a) + static_cast<std::uint32_t>(b));
}
