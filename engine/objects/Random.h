#pragma once

#include <cstdint>

/// Random numbers, all from one generator. Main thread only.
namespace Random
{
void Seed(std::uint64_t seed);
/// Includes both ends.
float Range(float low, float high);
/// Excludes the upper end; returns the lower one when the range is empty.
int Range(int low, int high);
inline float Value()
{
    return Range(0.0f, 1.0f);
}
} // namespace Random
