#pragma once

#include <array>
#include <string_view>

/// Area types of the navigation mesh. Content and baked meshes store indices, so their order never changes.
namespace NavMeshAreas
{
constexpr int c_count = 16;

/// Index of the area type with exactly this name; -1 when there is none.
int Find(std::string_view name);
/// Cost of a path through it, as a factor of its length.
float Cost(int area);
void SetCost(int area, float cost);
} // namespace NavMeshAreas
