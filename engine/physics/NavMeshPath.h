#pragma once

#include "engine/objects/Math.h"

enum class NavMeshPathStatus : std::uint8_t
{
    Complete,
    Partial, ///< ends at the nearest point that can be reached
    Invalid
};
ENUMERATION(NavMeshPathStatus)

/// Path over the navigation mesh. Can be reused for the next query.
class NavMeshPath : public Counted
{
    REGISTERED(NavMeshPath)

public:
    std::vector<Vector3> corners; ///< with the start, the end, and both ends of each link
    NavMeshPathStatus status = NavMeshPathStatus::Invalid;

    void ClearCorners();
};
