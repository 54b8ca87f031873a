#pragma once

#include "engine/physics/NavMeshAreas.h"
#include "engine/physics/NavMeshPath.h"

/// A place on the navigation mesh.
struct NavMeshHit
{
    Vector3 position{0};
    Vector3 normal{0};  ///< of the edge that was met
    float distance = 0; ///< from the point asked for
    int mask = 0;       ///< the bit of the area there
    bool hit = false;

    REGISTERED_VALUE(NavMeshHit)
};

/// The areas that a path may cross, and what a way through each costs.
class NavMeshQueryFilter : public Counted
{
    REGISTERED(NavMeshQueryFilter)

public:
    int areaMask = -1;

    float GetAreaCost(int area) const;
    void SetAreaCost(int area, float cost);

private:
    std::array<float, NavMeshAreas::c_count> m_costs{}; ///< 0 for what the area costs anyway
};

/// Questions to the navigation meshes of all open scenes together. Mask -1 means all areas.
class NavMesh
{
public:
    REGISTERED_VALUE(NavMesh)

    /// False exactly when there is no path at all. Both ends must lie on the mesh, or within 0.5 to its side and
    /// 1 above or below it.
    static bool CalculatePath(Vector3 from, Vector3 to, int mask, NavMeshPath& path);
    static bool CalculatePath(Vector3 from, Vector3 to, const NavMeshQueryFilter& filter, NavMeshPath& path);

    /// The mesh's point that is nearest to the given one, if there is one within the radius.
    static bool SamplePosition(Vector3 point, NavMeshHit& hit, float radius, int mask = -1);
    /// Only for a point that would do as the end of a path.
    static bool FindClosestEdge(Vector3 point, NavMeshHit& hit, int mask = -1);
    /// Whether something is in the way along the ground. The end's height does not matter. A ray that starts off
    /// the mesh is not stopped.
    static bool Raycast(Vector3 from, Vector3 to, NavMeshHit& hit, int mask = -1);
};
