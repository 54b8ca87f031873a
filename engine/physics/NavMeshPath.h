#pragma once

#include "engine/objects/Math.h"

enum class NavMeshPathStatus : std::uint8_t
{
    Complete,
    Partial, ///< ends at the nearest point that can be reached
    Invalid
};
ENUMERATION(NavMeshPathStatus)

/// A way over the navigation mesh, from corner to corner. May be used again for the next query.
class NavMeshPath : public Counted
{
    REGISTERED(NavMeshPath)

public:
    std::vector<Vector3> corners; ///< the start and the end too; at either end of each link
    NavMeshPathStatus status = NavMeshPathStatus::Invalid;

    void ClearCorners();
};
