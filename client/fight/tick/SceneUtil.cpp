/*
 * Answers questions about the ground, walls and paths by casting rays and spheres and by asking
 * the navigation mesh. Height queries look straight down from a starting height and turn a miss
 * into 0, so ground at exactly 0 looks the same as none. Wall queries all go through
 * `CrashWallEx`. Path searches are limited to the areas in `c_areas` through `AreaMask`, while
 * `NavMeshSamplePosition` and `NavMeshRaycast` take the caller's mask.
 */
#include "client/fight/tick/SceneUtil.h"

#include "client/core/Coordinates.h"
#include "client/scene/world/WorldGround.h"
#include "engine/objects/Layers.h"
#include "engine/objects/Register.h"
#include "engine/physics/Physics.h"
#include "engine/rendering/camera/Camera.h"

using namespace VIrad::Scene;

REGISTER(SceneUtil)
{
    using U = SceneUtil;
    using F = float;
    // As a mask, -1 has all bits set, so no area is left out.
    const std::int64_t all = -1;
    c.Static<&U::floorHeightOffset>("floorHeightOffset");
    c.Static<&U::ray>("ray");
    c.Operation<[](Ray along, F maxDis, InOut<RaycastHit> hit)
                { return U::RayRaycaset(along, maxDis, hit); }>("RayRaycaset", {nullptr});
    c.Operation<Overload<F, F, bool>(&U::GetTerrainHeight)>("GetTerrainHeight", {true});
    c.Operation<Overload<F, F, F, bool>(&U::GetTerrainHeight)>("GetTerrainHeight", {true});
    c.Operation<&U::GetFloorHeight>("GetFloorHeight");
    c.Operation<&U::GetFloorHeight2>("GetFloorHeight2");
    c.Operation<&U::GetFloorPoint>("GetFloorPoint");
    c.Operation<[](F x, F z, F maxY, const std::string& layerName, InOut<F> fy, InOut<F> fz) {
        return U::GetSuperFloorHeight(x, z, maxY, layerName, fy, fz);
    }>("GetSuperFloorHeight", {0.0, 0.0});
    c.Operation<&U::GetPointHeight>("GetPointHeight");
    c.Operation<&U::GetNavMeshHeight>("GetNavMeshHeight");
    c.Operation<&U::FindNavMeshPath>("FindNavMeshPath");
    c.Operation<&U::PathUnimpeded>("PathUnimpeded");
    c.Operation<&U::NavMeshSamplePosition>("NavMeshSamplePosition", {all});
    c.Operation<&U::NavMeshRaycast>("NavMeshRaycast", {all});
    c.Operation<[](F sx, F sy, F sz, F ex, F ey, F ez, InOut<F> y, InOut<F> z)
                { return U::NavMeshRaycast2(sx, sy, sz, ex, ey, ez, y, z); }>("NavMeshRaycast2", {0.0, 0.0});
    c.Operation<[](F beginX, F beginY, F beginZ, F dirX, F dirY, F dirZ, InOut<F> y, InOut<F> z, F maxdis) {
        return U::WallRaycast(beginX, beginY, beginZ, dirX, dirY, dirZ, y, z, maxdis);
    }>("WallRaycast", {1.0});
    c.Operation<&U::CrashWallEx2>("CrashWallEx2", {1.0});
    c.Operation<[](InOut<Vector3> hitPoint, Vector3 position, Vector3 dir, F maxdis)
                { return U::CrashWallEx(hitPoint, position, dir, maxdis); }>("CrashWallEx", {1.0});
    c.Operation<&U::CrashWallTest>("CrashWallTest", {1.0});
    c.Operation<&U::GetNavAreaNameBymask>("GetNavAreaNameBymask");
    c.Operation<&U::GetPointNavAreaName>("GetPointNavAreaName");
    c.Operation<&U::IsAPointInACamera>("IsAPointInACamera");
}

// Floor heights

namespace
{
/// With `radius`, a sphere cast follows a ray that hits nothing.
float HeightBelow(Vector3 from, float length, float radius = 0)
{
    // The thin ray goes first because it gives the height exactly below the point. Only when it
    // falls through a gap does the sphere catch the rim, whose height then counts.
    std::optional<RaycastHit> hit = WorldGround::Below(from, length);
    if (!hit && radius > 0)
        hit = WorldGround::SphereBelow(from, radius, length);
    return hit ? hit->point.y : 0;
}

/// A look from a height down to as far below 0, or else low ground would not be seen from where one stands on it.
float DepthFrom(float height)
{
    constexpr float c_min = 10;
    // From 30 the look is 60 long and ends at -30. From 2 the minimum applies: 10 long, ending at
    // -8. The minimum also keeps the length positive for heights of 0 or less.
    return std::max(2 * height, c_min);
}

int MaskOf(const std::string& layerName)
{
    const int layer = Layers::Find(layerName);
    // An unknown layer gives a mask without bits, so `Bit` is not called with a negative number.
    return layer < 0 ? 0 : Layers::Bit(layer);
}

} // namespace

bool SceneUtil::RayRaycaset(Ray along, float maxDis, RaycastHit& hit)
{
    return Physics::Raycast(along, hit, maxDis, WorldGround::floor());
}

float SceneUtil::GetTerrainHeight(float x, float z, bool bPlan)
{
    // Covers the heights from 1000 down to -1000.
    return HeightBelow({x, 1000, z}, 2000, bPlan ? 1.0f : 0);
}

float SceneUtil::GetTerrainHeight(float x, float y, float z, bool bPlan)
{
    // A height of 0 or less counts as unknown and the search starts from high up. With the offset
    // at 2, a `y` of 5 searches from 7 down to -3, and a `y` of 0 from 1002 down to -998.
    if (y <= 0)
        y = 1000;
    return HeightBelow({x, y + floorHeightOffset, z}, DepthFrom(y), bPlan ? 1.0f : 0);
}

float SceneUtil::GetFloorHeight(float x, float y, float z)
{
    // Starts at `y` itself, without `floorHeightOffset`, so a point slightly under the ground's
    // surface does not find that surface.
    return HeightBelow({x, y, z}, 100);
}

float SceneUtil::GetFloorHeight2(float x, float y, float z)
{
    // The sphere bridges gaps that a ray would fall through. The result is the height of the point
    // it touched, not of its centre.
    const std::optional<RaycastHit> hit = WorldGround::SphereBelow({x, y, z}, 0.5f, 100);
    return hit ? hit->point.y : 0;
}

Vector3 SceneUtil::GetFloorPoint(float x, float z, float maxY, std::int32_t layerMask)
{
    const std::optional<RaycastHit> hit = WorldGround::Below({x, maxY, z}, DepthFrom(maxY), layerMask);
    // A miss loses `x` and `z` as well: the result is the origin, not the point at height 0.
    return hit ? hit->point : c_zero;
}

float SceneUtil::GetSuperFloorHeight(float x, float z, float maxY, const std::string& layerName, float& fy,
                                     float& fz)
{
    constexpr float c_radius = 2.5f;
    const int mask = MaskOf(layerName);
    // Tries the exact spot first, then anything within 2.5 around it. A hit of the sphere can lie
    // to the side, so the returned x and z may differ from those given. With no hit they come back
    // unchanged, with height 0.
    std::optional<RaycastHit> hit = WorldGround::Below({x, maxY, z}, DepthFrom(maxY), mask);
    if (!hit)
        hit = WorldGround::SphereBelow({x, maxY, z}, c_radius, DepthFrom(maxY), mask);
    return Coordinates(hit ? hit->point : Vector3(x, 0, z), fy, fz);
}

float SceneUtil::GetPointHeight(float x, float z, float maxY, const std::string& layerName)
{
    return GetFloorPoint(x, z, maxY, MaskOf(layerName)).y;
}

float SceneUtil::GetNavMeshHeight(float x, float z)
{
    const float height = GetPointHeight(x, z, 1500, "Floor");
    NavMeshHit hit;
    // A height of 0 is taken as no floor. The mesh is then searched within 1 of height 0 only, so
    // mesh far above or below that is not found and the result stays 0.
    return height == 0 && NavMesh::SamplePosition({x, 0, z}, hit, 1) ? hit.position.y : height;
}

// Paths. The areas have names that the scenes' content uses.

static constexpr const char* c_areas[] = {"Jump", "Water", "Shoal", "Walkable", "Roof", "Indoor"};

REGISTER(CENaveshArea)
{
    // Scripts see this one constant as `water`, but its value stays "Water", the name that the
    // area lookup uses. The `string_view` makes this a comparison of text, not of pointers.
    for (const char* name : c_areas)
        c.Constant(name == std::string_view("Water") ? "water" : name, std::string(name));
}

static int AreaMask()
{
    int mask = 0;
    // Sets one bit for each area found: number 3 adds 8. Unknown names are skipped, because
    // shifting by a negative number is undefined.
    for (const char* name : c_areas)
        if (const int area = NavMeshAreas::Find(name); area >= 0)
            mask |= 1 << area;
    return mask;
}

Ref<NavMeshPath> SceneUtil::FindNavMeshPath(Vector3 sourcePos, Vector3 targetPos)
{
    constexpr float c_reach = 3;
    const Ref<NavMeshPath> path = New<NavMeshPath>();
    const auto find = [&](Vector3 from)
    { return NavMesh::CalculatePath(from, targetPos, AreaMask(), *path) && !path->corners.empty(); };
    // A start slightly off the mesh gets a second try from the nearest mesh point within 3. If
    // there is none, the sampling returns the start itself and the second try repeats the first.
    // Both fill the same `path`. Its status is not checked here, so a caller that needs a complete
    // path has to look at it.
    if (find(sourcePos) || find(NavMeshSamplePosition(sourcePos.x, sourcePos.y, sourcePos.z, c_reach, -1)))
        return path;
    return nullptr;
}

bool SceneUtil::PathUnimpeded(float sx, float sy, float sz, float ex, float ey, float ez)
{
    const Ref<NavMeshPath> path = New<NavMeshPath>();
    NavMesh::CalculatePath({sx, sy, sz}, {ex, ey, ez}, AreaMask(), *path);
    // Stricter than `FindNavMeshPath`: only a complete path counts, and the start is not moved
    // onto the mesh.
    return path->status == NavMeshPathStatus::Complete;
}

Vector3 SceneUtil::NavMeshSamplePosition(float x, float y, float z, float maxDistance, std::int32_t areaMask)
{
    NavMeshHit hit;
    return NavMesh::SamplePosition({x, y, z}, hit, maxDistance, areaMask) ? hit.position : Vector3(x, y, z);
}

NavMeshHit SceneUtil::NavMeshRaycast(float sx, float sy, float sz, float ex, float ey, float ez,
                                     std::int32_t areaMask)
{
    NavMeshHit hit;
    // The result of the cast is dropped, so callers must read from the hit whether something was
    // met.
    NavMesh::Raycast({sx, sy, sz}, {ex, ey, ez}, hit, areaMask);
    return hit;
}

float SceneUtil::NavMeshRaycast2(float sx, float sy, float sz, float ex, float ey, float ez, float& y,
                                 float& z)
{
    NavMeshHit hit;
    // True means that the mesh's edge stopped the line before its end. A free way therefore
    // returns zeros, not the end point.
    const bool isStopped = NavMesh::Raycast({sx, sy, sz}, {ex, ey, ez}, hit, AreaMask());
    return Coordinates(isStopped ? hit.position : c_zero, y, z);
}

std::string SceneUtil::GetNavAreaNameBymask(std::int32_t mask)
{
    for (const char* name : c_areas)
        if (const int area = NavMeshAreas::Find(name); area >= 0 && mask == 1 << area)
            return name;
    return "none";
}

std::string SceneUtil::GetPointNavAreaName(float x, float y, float z)
{
    constexpr float c_reach = 5;
    NavMeshHit hit;
    return NavMesh::SamplePosition({x, y, z}, hit, c_reach, AreaMask()) ? GetNavAreaNameBymask(hit.mask)
                                                                        : "none";
}

// Wall queries

bool SceneUtil::CrashWallEx(Vector3& hitPoint, Vector3 position, Vector3 dir, float maxdis)
{
    RaycastHit hit;
    const bool isHit = Physics::Raycast(position, dir, hit, maxdis, WorldGround::wall());
    // Written on a miss too, so `WallRaycast` can ignore the result and return zeros when there is
    // no wall.
    hitPoint = isHit ? hit.point : c_zero;
    return isHit;
}

float SceneUtil::WallRaycast(float beginX, float beginY, float beginZ, float dirX, float dirY, float dirZ,
                             float& y, float& z, float maxdis)
{
    Vector3 met;
    CrashWallEx(met, {beginX, beginY, beginZ}, {dirX, dirY, dirZ}, maxdis);
    return Coordinates(met, y, z);
}

bool SceneUtil::CrashWallEx2(Vector3 start, Vector3 dir, float dis)
{
    Vector3 met;
    return CrashWallEx(met, start, dir, dis);
}

float SceneUtil::CrashWallTest(float beginX, float beginY, float beginZ, float dirX, float dirY, float dirZ,
                               float maxDistance)
{
    const Vector3 from(beginX, beginY, beginZ);
    // A wall takes precedence: the floor is looked for only when the way ahead is free. That
    // second cast goes straight down from the start and does not use the direction.
    if (CrashWallEx2(from, {dirX, dirY, dirZ}, maxDistance))
        return 1;
    return WorldGround::SphereBelow(from, 0.5f, maxDistance) ? 2 : 0;
}

bool SceneUtil::IsAPointInACamera(const Camera* cam, Vector3 wordPos)
{
    if (!cam)
        return false;
    const Vector3 place = cam->WorldToViewportPoint(wordPos);
    // Inside the picture, x and y run from 0 up to but not including 1, and z is the depth in
    // front of the camera. The depth test is needed because points behind the camera can also land
    // in that range. Whether something hides the point is not considered.
    return place.x >= 0 && place.x < 1 && place.y >= 0 && place.y < 1 && place.z >= cam->nearPlane &&
           place.z <= cam->farPlane;
}
