/*
 * Finds area types by name and keeps their costs in one table for the whole program, filled with 1
 * at the start and in the Reset phase.
 */
#include "engine/physics/NavMeshAreas.h"

#include "engine/objects/AtStart.h"
#include "engine/objects/Frame.h"

namespace
{
constexpr std::array<std::string_view, NavMeshAreas::c_count> c_names{
    "Walkable", "WalkableLow", "Jump", "Water", "Shoal", "Roof", "Indoor"};

std::array<float, NavMeshAreas::c_count> s_costs;
void ResetCosts()
{
    s_costs.fill(1);
}
const AtStart s_set = []
{
    ResetCosts();
    Frame::Add(Phase::Reset, &ResetCosts);
};
} // namespace

int NavMeshAreas::Find(std::string_view name)
{
    // Places without a name stay empty, and an empty name must not find them.
    for (int i = 0; i < c_count; ++i)
        if (!name.empty() && c_names[i] == name)
            return i;
    return -1;
}

float NavMeshAreas::Cost(int area)
{
    return area >= 0 && area < c_count ? s_costs[area] : 1;
}

void NavMeshAreas::SetCost(int area, float cost)
{
    if (area >= 0 && area < c_count)
        s_costs[area] = cost;
}
