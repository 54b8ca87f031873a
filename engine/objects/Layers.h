#pragma once

#include <cstdint>
#include <string>
#include <string_view>

/// The 32 layers that cameras, lights and casts choose by.
namespace Layers
{
constexpr int c_default = 0;
constexpr int c_ui = 5;

/// By exact name; -1 when there is none.
int Find(std::string_view name);
/// Empty for an unnamed layer.
const std::string& Name(int layer);
/// The number's low five bits count, so -1 means the last layer.
constexpr std::int32_t Bit(int layer)
{
    return static_cast<std::int32_t>(1u << (layer & 31));
}

/// Pairs that pass each other by in triggers and character moves.
void SetIgnored(int a, int b, bool ignored);
bool Ignored(int a, int b);
} // namespace Layers
