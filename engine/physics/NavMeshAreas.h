#pragma once

#include <array>
#include <string_view>

/// The kinds of ground. Content and baked meshes store their numbers, so their order never changes.
namespace NavMeshAreas
{
constexpr int c_count = 16;

/// By exact name; -1 when there is none.
int Find(std::string_view name);
/// What a way through it costs, as a factor on its length.
float Cost(int area);
void SetCost(int area, float cost);
} // namespace NavMeshAreas
