#pragma once

#include "engine/objects/State.h"
#include "engine/physics/NavMesh.h"
#include "engine/physics/RaycastHit.h"

namespace RirUdero
{

/// Queries of the shared world: ground, water, paths, and the entities under a finger. Height queries start high above
/// the point, so that a point below the ground finds it, too. When nothing is found, the result keeps the value that
/// was passed in.
class RirUderoUtility
{
public:
    REGISTERED_VALUE(RirUderoUtility)

    static inline State<float> navMeshInvalidRaidus{2.0f}; ///< used by the scripts
    static inline State<std::vector<std::int32_t>> clickEntityIds;

    static bool GetFloorHeight(float x, float y, float z, float& result);
    static bool GetFloorHeight(float x, float y, float z, Vector3& result, float size, float maxdistance);
    static bool GetFloorHeight(float x, float y, float z, float len, float& result);
    static bool GetFloorHeightWithOffset(float x, float y, float z, float Offset, float& result);
    static bool GetWaterSurfaceHeight(float x, float y, float z, float& result);
    /// Returns the height of the point above the water.
    static bool CalculateWaterSurface(float x, float y, float z, float& dis);
    static bool GetFloorHeightEx(float x, float y, float z, float& result, Vector3& normal);
    static bool GetCustomHeightEx(float x, float y, float z, float& result, Vector3& normal,
                                  std::int32_t CustomLayer);
    static bool GetFloorValidPosition(float x, float y, float z, Vector3& result, float size);
    static bool CalculateOffsetOverGround(float x, float y, float z, float& posY, float upDis);
    /// Finds the ground under a point of the interface.
    static bool GetWoldPos(float x, float y, Vector3& result);

    static bool GetRaycastObstruct(float sx, float sy, float sz, float ex, float ey, float ez, float& rx,
                                   float& ry, float& rz);
    static bool GetRaycastWallObstruct(float sx, float sy, float sz, float ex, float ey, float ez, float& rx,
                                       float& ry, float& rz);

    /// Fills `clickEntityIds`, and returns the number of colliders that were hit.
    static std::int32_t GetClickEntityIds(float x, float y, float z);

    static bool CalculatePath(float sx, float sy, float sz, float ex, float ey, float ez,
                              std::int32_t areaMask, NavMeshPath& path, float radius);
    static bool CalculatePathTest(float sx, float sy, float sz, float ex, float ey, float ez,
                                  std::int32_t areaMask, Color color, float radius);
    static bool CalculatePathValid(float sx, float sy, float sz, float ex, float ey, float ez,
                                   std::int32_t areaMask);
    static float CalculatePathDistance(const NavMeshPath* path);
    static bool FindClosestEdge(float x, float y, float z, std::int32_t areaMask, NavMeshPath* path);
    static bool SamplePosition(float x, float y, float z, float maxDistance, std::int32_t areaMask,
                               NavMeshHit& hit);
    static std::int32_t GetNavMeshLayerMask(float x, float y, float z, std::int32_t areaMask);
    static bool GetNavMeshRaycast(float sx, float sy, float sz, float ex, float ey, float ez, float& rx,
                                  float& ry, float& rz, float hitSubDis);
    /// Returns the path with a point at each step; empty for an empty path.
    static std::vector<Vector3> GetPathPoints(const std::vector<Vector3>& path, float step);

    static void DebugDrawLine(float sx, float sy, float sz, float ex, float ey, float ez, std::uint32_t color,
                              float duration);
};

} // namespace RirUdero
