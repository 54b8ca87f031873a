#pragma once

#include "engine/objects/State.h"
#include "engine/physics/NavMesh.h"
#include "engine/physics/RaycastHit.h"

class Camera;

namespace VIrad::Scene
{

/// The names of the navigation mesh's areas, for scripts.
struct CENaveshArea
{
    REGISTERED_VALUE(CENaveshArea)
};

/// Queries of fights about the ground, walls and paths of the scene. A height of 0 means that there is no ground.
class SceneUtil
{
public:
    REGISTERED_VALUE(SceneUtil)

    static inline State<float> floorHeightOffset{
        2.0f};                    ///< height above a point at which the search for its ground begins
    static inline State<Ray> ray; ///< for the scripts

    static bool RayRaycaset(Ray along, float maxDis, RaycastHit& hit);
    /// Small holes do not count, if `bPlan` is set.
    static float GetTerrainHeight(float x, float z, bool bPlan);
    static float GetTerrainHeight(float x, float y, float z, bool bPlan);
    static float GetFloorHeight(float x, float y, float z);
    static float GetFloorHeight2(float x, float y, float z);
    static Vector3 GetFloorPoint(float x, float z, float maxY, std::int32_t layerMask);
    static float GetSuperFloorHeight(float x, float z, float maxY, const std::string& layerName, float& fy,
                                     float& fz);
    static float GetPointHeight(float x, float z, float maxY, const std::string& layerName);
    static float GetNavMeshHeight(float x, float z);

    /// Null without a path.
    static Ref<NavMeshPath> FindNavMeshPath(Vector3 sourcePos, Vector3 targetPos);
    static bool PathUnimpeded(float sx, float sy, float sz, float ex, float ey, float ez);
    /// Returns the point itself when the mesh is too far away.
    static Vector3 NavMeshSamplePosition(float x, float y, float z, float maxDistance, std::int32_t areaMask);
    static NavMeshHit NavMeshRaycast(float sx, float sy, float sz, float ex, float ey, float ez,
                                     std::int32_t areaMask);
    static float NavMeshRaycast2(float sx, float sy, float sz, float ex, float ey, float ez, float& y,
                                 float& z);

    static float WallRaycast(float beginX, float beginY, float beginZ, float dirX, float dirY, float dirZ,
                             float& y, float& z, float maxdis);
    static bool CrashWallEx2(Vector3 start, Vector3 dir, float dis);
    static bool CrashWallEx(Vector3& hitPoint, Vector3 position, Vector3 dir, float maxdis);
    /// 1 for a wall ahead, 2 for a floor just below, 0 for neither.
    static float CrashWallTest(float beginX, float beginY, float beginZ, float dirX, float dirY, float dirZ,
                               float maxDistance);

    static std::string GetNavAreaNameBymask(std::int32_t mask);
    static std::string GetPointNavAreaName(float x, float y, float z);
    static bool IsAPointInACamera(const Camera* cam, Vector3 wordPos);
};

} // namespace VIrad::Scene
