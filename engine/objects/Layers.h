#pragma once

#include <cstdint>
#include <string>
#include <string_view>

/// Layers of cameras, lights and ray casts, 32 in all.
namespace Layers
{
constexpr int c_default = 0;
constexpr int c_ui = 5;

/// Index of the layer with exactly this name; -1 when there is none.
int Find(std::string_view name);
/// Empty for an unnamed layer.
const std::string& Name(int layer);
/// Bit mask of a layer. Only the low five bits count, so -1 means the last layer.
constexpr std::int32_t Bit(int layer)
{
    return static_cast<std::int32_t>(1u << (layer & 31));
}

/// Sets whether triggers and character moves ignore each other on the two layers.
void SetIgnored(int a, int b, bool ignored);
bool Ignored(int a, int b);
} // namespace Layers
