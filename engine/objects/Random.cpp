#include "engine/objects/Random.h"

#include <random>

namespace
{
std::mt19937_64& Source()
{
    static std::mt19937_64 source{std::random_device{}()};
    return source;
}
} // namespace

void Random::Seed(std::uint64_t seed)
{
    Source().seed(seed);
}

float Random::Range(float low, float high)
{
    constexpr std::uint32_t c_steps = 1u << 24; // all that a float can tell apart
    auto step = std::uniform_int_distribution<std::uint32_t>(0, c_steps)(Source());
    return low + (high - low) * (static_cast<float>(step) / c_steps);
}

int Random::Range(int low, int high)
{
    return high <= low ? low : std::uniform_int_distribution<int>(low, high - 1)(Source());
}
