#pragma once

#include "engine/physics/NavMeshAreas.h"
#include "engine/physics/NavMeshPath.h"

/// Point on the navigation mesh.
struct NavMeshHit
{
    Vector3 position{0};
    Vector3 normal{0};  ///< of the edge
    float distance = 0; ///< from the requested point
    int mask = 0;       ///< bit of the area type
    bool hit = false;

    REGISTERED_VALUE(NavMeshHit)
};

/// Area types that a path may cross, with their costs.
class NavMeshQueryFilter : public Counted
{
    REGISTERED(NavMeshQueryFilter)

public:
    int areaMask = -1;

    float GetAreaCost(int area) const;
    void SetAreaCost(int area, float cost);

private:
    std::array<float, NavMeshAreas::c_count> m_costs{}; ///< 0 for the default cost of the area type
};

/// Queries on the navigation mesh of all open scenes. Mask -1 means all area types.
class NavMesh
{
public:
    REGISTERED_VALUE(NavMesh)

    /// Finds a path. False when there is none. Both ends must lie on the mesh, or within 0.5 to its side and
    /// 1 above or below it.
    static bool CalculatePath(Vector3 from, Vector3 to, int mask, NavMeshPath& path);
    static bool CalculatePath(Vector3 from, Vector3 to, const NavMeshQueryFilter& filter, NavMeshPath& path);

    /// Finds the nearest point of the mesh within a radius.
    static bool SamplePosition(Vector3 point, NavMeshHit& hit, float radius, int mask = -1);
    /// Finds the nearest edge. The point must be valid as the end of a path.
    static bool FindClosestEdge(Vector3 point, NavMeshHit& hit, int mask = -1);
    /// Whether an edge blocks the straight way along the ground. The height of the end is ignored. A ray that
    /// starts outside the mesh is never blocked.
    static bool Raycast(Vector3 from, Vector3 to, NavMeshHit& hit, int mask = -1);
};
