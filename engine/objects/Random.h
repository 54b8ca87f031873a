#pragma once

#include <cstdint>

/// The one source of chance. Main thread only.
namespace Random
{
void Seed(std::uint64_t seed);
/// Both ends included.
float Range(float low, float high);
/// Without the upper end; the lower one when the range is empty.
int Range(int low, int high);
inline float Value()
{
    return Range(0.0f, 1.0f);
}
} // namespace Random
