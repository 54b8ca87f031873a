/*
 * Answers queries about the world: floor and water heights, obstacles between two points, clicked
 * entities, and paths on the navigation mesh. Results mostly leave through reference parameters,
 * while the returned bool tells whether something was found. Downward height queries get their
 * starting point from WorldGround::LookFrom and share one helper for plain rays. On a miss they
 * hand back the height they were given, except for CalculateWaterSurface, which reports -1.
 * Clicked ids stay in the static clickEntityIds until the next click query clears them.
 */
#include "client/world/queries/RirUderoUtility.h"

#include "client/core/XCamera.h"
#include "client/core/XUtility.h"
#include "client/scene/world/WorldGround.h"
#include "client/world/entities/GMEntityDefine.h"
#include "client/world/entities/GMEntityManager.h"
#include "client/world/queries/Ground.h"
#include "engine/objects/Register.h"
#include "engine/physics/Physics.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/rendering/device/DebugDraw.h"

using namespace RirUdero;

REGISTER(RirUderoUtility)
{
    using U = RirUderoUtility;
    using F = float;
    using Points = std::vector<Vector3>;
    // This is WorldGround's own value, which Ground::Below uses too, so it affects more than the
    // queries registered here.
    c.Static<&WorldGround::floorHeightOffset>("floorHeightOffset");
    c.Static<&U::navMeshInvalidRaidus>("navMeshInvalidRaidus");
    c.Static<&U::clickEntityIds>("clickEntityIds");
    // Three overloads share this name, so each is picked by its exact parameter types. A changed
    // signature has to be changed here as well.
    c.Operation<Overload<F, F, F, F&>(&U::GetFloorHeight)>("GetFloorHeight");
    c.Operation<Overload<F, F, F, F, F&>(&U::GetFloorHeight)>("GetFloorHeight");
    c.Operation<Overload<F, F, F, Vector3&, F, F>(&U::GetFloorHeight)>("GetFloorHeight");
    c.Operation<&U::GetFloorHeightWithOffset>("GetFloorHeightWithOffset");
    c.Operation<&U::GetWaterSurfaceHeight>("GetWaterSurfaceHeight");
    c.Operation<&U::CalculateWaterSurface>("CalculateWaterSurface");
    c.Operation<&U::GetFloorHeightEx>("GetFloorHeightEx");
    c.Operation<&U::GetCustomHeightEx>("GetCustomHeightEx");
    c.Operation<&U::GetFloorValidPosition>("GetFloorValidPosition");
    c.Operation<&U::CalculateOffsetOverGround>("CalculateOffsetOverGround");
    c.Operation<&U::GetWoldPos>("GetWoldPos");
    c.Operation<&U::GetRaycastObstruct>("GetRaycastObstruct");
    c.Operation<&U::GetRaycastWallObstruct>("GetRaycastWallObstruct");
    c.Operation<&U::GetClickEntityIds>("GetClickEntityIds");
    c.Operation<&U::CalculatePath>("CalculatePath");
    c.Operation<&U::CalculatePathTest>("CalculatePathTest");
    c.Operation<&U::CalculatePathValid>("CalculatePathValid");
    c.Operation<&U::CalculatePathDistance>("CalculatePathDistance");
    c.Operation<&U::FindClosestEdge>("FindClosestEdge");
    c.Operation<&U::SamplePosition>("SamplePosition");
    c.Operation<&U::GetNavMeshLayerMask>("GetNavMeshLayerMask");
    c.Operation<&U::GetNavMeshRaycast>("GetNavMeshRaycast");
    // A null or empty path gives null instead of an empty list. Otherwise the points go into a new
    // object and the given path stays as it is.
    c.Operation<[](const Ref<Shared<Points>>& path, F step) -> Ref<Shared<Points>>
                {
                    if (!path || path->items.empty())
                        return nullptr;
                    return New<Shared<Points>>(U::GetPathPoints(path->items, step));
                }>("GetPathPoints");
    c.Operation<&U::DebugDrawLine>("DebugDrawLine");
}

namespace
{
constexpr float c_length = 1000;

// On a miss, result and normal stay untouched, so callers have to store their fallback values
// first.
bool HeightBelow(WorldGround::Look look, int mask, float& result, Vector3* normal = nullptr)
{
    const std::optional<RaycastHit> hit = WorldGround::Below(look.from, look.length, mask);
    if (!hit)
        return false;
    result = hit->point.y;
    if (normal)
        *normal = hit->normal;
    return true;
}

// Writes the point where the way ends: the hit if something blocks it, otherwise `to` itself. The
// ray is as long as the distance between the two points, so obstacles behind `to` don't count.
bool IsObstructed(Vector3 from, Vector3 to, int mask, float& x, float& y, float& z)
{
    RaycastHit hit;
    const bool isHit = Physics::Raycast(from, to - from, hit, glm::distance(from, to), mask);
    const Vector3 end = isHit ? hit.point : to;
    x = end.x;
    y = end.y;
    z = end.z;
    return isHit;
}

/// Returns the ray through a point of the interface into the world.
std::optional<Ray> RayInto(Vector3 screen)
{
    Camera* gui = XCamera::guiCamera();
    Camera* main = XCamera::mainCamera();
    if (!gui || !main)
        return std::nullopt;
    // The two cameras may cover different numbers of pixels, so the point passes through relative
    // viewport coordinates. For example, x = 400 of 1000 pixels becomes 0.4, which is 200 for a
    // main camera 500 pixels wide.
    return main->ScreenPointToRay(main->ViewportToScreenPoint(gui->ScreenToViewportPoint(screen)));
}

/// Moves an end point of a path onto the mesh.
void PullOntoMesh(Vector3& point, float radius)
{
    NavMeshHit hit;
    // Failing to find an edge is taken as the sign that the point is off the mesh. Only then is it
    // replaced by a mesh position within the radius; if there is none, it stays where it was.
    if (!NavMesh::FindClosestEdge(point, hit) && NavMesh::SamplePosition(point, hit, radius))
        point = hit.position;
}
} // namespace

bool RirUderoUtility::GetFloorHeight(float x, float y, float z, float& result)
{
    return GetFloorHeightWithOffset(x, y, z, WorldGround::floorHeightOffset, result);
}

bool RirUderoUtility::GetFloorHeight(float x, float y, float z, Vector3& result, float size,
                                     float maxdistance)
{
    // The query point is the fallback for a miss. A hit replaces all three coordinates, so x and z
    // may change too, since a box can touch ground beside its centre line.
    result = {x, y, z};
    const WorldGround::Look look = WorldGround::LookFrom(result, maxdistance);
    const std::optional<RaycastHit> hit =
        WorldGround::BoxBelow(look.from, size, look.length, Ground::floor());
    if (hit)
        result = hit->point;
    return hit.has_value();
}

bool RirUderoUtility::GetFloorHeight(float x, float y, float z, float len, float& result)
{
    result = y;
    // A positive len is meant from the point itself, so the offset is added for the part of the
    // ray above it: with an offset of 2, a len of 3 gives a ray of 5. Zero or less selects the
    // full 1000.
    const float length = len <= 0 ? c_length : WorldGround::floorHeightOffset + len;
    return HeightBelow(WorldGround::LookFrom({x, y, z}, length), Ground::floor(), result);
}

bool RirUderoUtility::GetFloorHeightWithOffset(float x, float y, float z, float Offset, float& result)
{
    result = y;
    return HeightBelow(WorldGround::LookFrom({x, y, z}, c_length, Offset), Ground::floor(), result);
}

bool RirUderoUtility::GetWaterSurfaceHeight(float x, float y, float z, float& result)
{
    result = y;
    return HeightBelow(WorldGround::LookFrom({x, y, z}, c_length), Ground::Of(GMEntityDefine::waterSurface),
                       result);
}

bool RirUderoUtility::CalculateWaterSurface(float x, float y, float z, float& dis)
{
    const std::optional<float> height = WorldGround::HeightAboveWater({x, y, z});
    // A missing height becomes -1, so callers should go by the returned bool rather than by the
    // number.
    dis = height.value_or(-1);
    return height.has_value();
}

bool RirUderoUtility::GetFloorHeightEx(float x, float y, float z, float& result, Vector3& normal)
{
    return GetCustomHeightEx(x, y, z, result, normal, Ground::floor());
}

// CustomLayer is passed on as a bit mask, not as a layer number, so it can combine several layers.
// GetFloorHeightEx relies on this when it hands over the floor mask.
bool RirUderoUtility::GetCustomHeightEx(float x, float y, float z, float& result, Vector3& normal,
                                        std::int32_t CustomLayer)
{
    result = y;
    // A zero normal marks a miss, just as the unchanged height does.
    normal = c_zero;
    return HeightBelow(WorldGround::LookFrom({x, y, z}, c_length), CustomLayer, result, &normal);
}

bool RirUderoUtility::GetFloorValidPosition(float x, float y, float z, Vector3& result, float size)
{
    return GetFloorHeight(x, y, z, result, size, c_length);
}

bool RirUderoUtility::CalculateOffsetOverGround(float x, float y, float z, float& posY, float upDis)
{
    posY = y;
    RaycastHit hit;
    // The sign of upDis chooses the search: a positive value looks up for the water surface, a
    // negative one down for the floor. The reach is the fixed 200, and the ray starts at the point
    // itself, without the offset of the other height queries.
    const int mask = Ground::Of(upDis > 0 ? GMEntityDefine::waterSurface : GMEntityDefine::floorLayer);
    if (!Physics::Raycast({x, y, z}, {0, upDis, 0}, hit, 200, mask))
        return false;
    posY = hit.point.y;
    return true;
}

bool RirUderoUtility::GetWoldPos(float x, float y, Vector3& result)
{
    result = c_zero;
    RaycastHit hit;
    const std::optional<Ray> ray = RayInto({x, y, 0});
    // A missing camera and a ray without floor within 1000 end the same way: false, with a zero
    // position.
    if (!ray || !Physics::Raycast(*ray, hit, c_length, Ground::floor()))
        return false;
    result = hit.point;
    return true;
}

bool RirUderoUtility::GetRaycastObstruct(float sx, float sy, float sz, float ex, float ey, float ez,
                                         float& rx, float& ry, float& rz)
{
    // Floor and walls both block here, but water doesn't, which is why Ground::all() would not
    // fit. GetRaycastWallObstruct leaves out the floor as well.
    return IsObstructed({sx, sy, sz}, {ex, ey, ez}, Ground::floor() | Ground::Of(GMEntityDefine::wallLayer),
                        rx, ry, rz);
}

bool RirUderoUtility::GetRaycastWallObstruct(float sx, float sy, float sz, float ex, float ey, float ez,
                                             float& rx, float& ry, float& rz)
{
    return IsObstructed({sx, sy, sz}, {ex, ey, ez}, Ground::Of(GMEntityDefine::wallLayer), rx, ry, rz);
}

// Returns the number of colliders hit, which can differ from the number of ids: a collider that
// belongs to no listed entity adds no id, and an entity hit on two colliders is listed twice.
// Loops over the result should use the size of clickEntityIds.
std::int32_t RirUderoUtility::GetClickEntityIds(float x, float y, float z)
{
    clickEntityIds.clear();
    const std::optional<Ray> ray = RayInto({x, y, z});
    if (!ray)
        return 0;
    // The buffer is kept between calls and limits a click to 16 hits.
    static std::array<RaycastHit, 16> s_hits;
    const int count = Physics::RaycastInto(s_hits, ray->origin, ray->direction, INFINITY,
                                           Ground::Of(GMEntityDefine::entityLayer));
    const auto& entities = GMEntityManager::entityMap();
    for (int i = 0; i < count; ++i)
    {
        const Collider* met = s_hits[static_cast<std::size_t>(i)].collider;
        for (const std::int32_t id : entities.mList)
            if (const GMEntity* entity = entities[id]; entity && met && entity->Skin_IsCollider(*met))
            {
                clickEntityIds.push_back(id);
                // A collider is credited to the first entity that claims it, so one hit adds at
                // most one id.
                break;
            }
        // Clearing the used slot keeps the static buffer from holding collider pointers after the
        // call.
        s_hits[static_cast<std::size_t>(i)] = {};
    }
    return count;
}

// Tries in stages and stops at the first complete path: the ends as given, then both ends pulled
// onto the mesh, then changed costs for low ground. True doesn't promise a complete path, since a
// partial one may remain after the last stage; callers who need to arrive have to check
// path.status.
bool RirUderoUtility::CalculatePath(float sx, float sy, float sz, float ex, float ey, float ez,
                                    std::int32_t areaMask, NavMeshPath& path, float radius)
{
    Vector3 from(sx, sy, sz), to(ex, ey, ez);
    const bool isFound = NavMesh::CalculatePath(from, to, areaMask, path);
    if (path.status == NavMeshPathStatus::Complete)
        return isFound;
    PullOntoMesh(from, radius);
    PullOntoMesh(to, radius);
    if (!NavMesh::CalculatePath(from, to, areaMask, path))
        return false;
    // Incomplete paths may be completed over low ground.
    for (const float cost : {1.0f, 0.1f})
    {
        // Tested before each pass, so the cost 0.1 is tried only if 1.0 has left the path partial.
        // A negative area number means there is no low area whose cost could be set.
        if (path.status != NavMeshPathStatus::Partial || GMEntityDefine::WalkableLowArea < 0)
            break;
        NavMeshQueryFilter filter;
        filter.areaMask = areaMask;
        // At a cost of 0.1, 10 units of low ground weigh as much as 1 unit at cost 1, which draws
        // the search over it.
        filter.SetAreaCost(GMEntityDefine::WalkableLowArea, cost);
        if (!NavMesh::CalculatePath(from, to, filter, path))
            return false;
    }
    return true;
}

// Draws the path that was found and returns true even if there is none. Only the start is moved
// onto the mesh for the second attempt; the destination stays as given.
bool RirUderoUtility::CalculatePathTest(float sx, float sy, float sz, float ex, float ey, float ez,
                                        std::int32_t areaMask, Color color, float radius)
{
    const Ref<NavMeshPath> path = New<NavMeshPath>();
    Vector3 from(sx, sy, sz);
    NavMesh::CalculatePath(from, {ex, ey, ez}, areaMask, *path);
    NavMeshHit hit;
    if (path->status != NavMeshPathStatus::Complete && NavMesh::SamplePosition(from, hit, radius))
        NavMesh::CalculatePath(hit.position, {ex, ey, ez}, areaMask, *path);
    // Lines join neighbouring corners, so a path with fewer than two corners draws nothing.
    for (std::size_t i = 1; i < path->corners.size(); ++i)
        DebugDraw::Line(path->corners[i - 1], path->corners[i], color, 1.5f);
    return true;
}

bool RirUderoUtility::CalculatePathValid(float sx, float sy, float sz, float ex, float ey, float ez,
                                         std::int32_t areaMask)
{
    // One path object serves all calls, which saves an allocation per check but rules out calls
    // from several threads at once.
    static const Ref<NavMeshPath> s_tempPath = New<NavMeshPath>();
    NavMesh::CalculatePath({sx, sy, sz}, {ex, ey, ez}, areaMask, *s_tempPath);
    // A partial path counts as not valid, even though it leads some of the way.
    return s_tempPath->status == NavMeshPathStatus::Complete;
}

// Adds up the straight pieces between corners: (0,0,0), (3,0,4), (3,0,10) give 5 + 6 = 11. A null
// or incomplete path gives 0, so 0 alone doesn't mean the target is reached.
float RirUderoUtility::CalculatePathDistance(const NavMeshPath* path)
{
    float length = 0;
    if (path && path->status == NavMeshPathStatus::Complete)
        for (std::size_t i = 1; i < path->corners.size(); ++i)
            length += glm::distance(path->corners[i - 1], path->corners[i]);
    return length;
}

bool RirUderoUtility::FindClosestEdge(float x, float y, float z, std::int32_t areaMask, NavMeshPath*)
{
    NavMeshHit hit;
    return NavMesh::FindClosestEdge({x, y, z}, hit, areaMask);
}

bool RirUderoUtility::SamplePosition(float x, float y, float z, float maxDistance, std::int32_t areaMask,
                                     NavMeshHit& hit)
{
    return NavMesh::SamplePosition({x, y, z}, hit, maxDistance, areaMask);
}

std::int32_t RirUderoUtility::GetNavMeshLayerMask(float x, float y, float z, std::int32_t areaMask)
{
    NavMeshHit hit;
    // Looks for mesh within 5 units. The -1 for no mesh has all bits set, so it has to be checked
    // before the result is used as a mask.
    return NavMesh::SamplePosition({x, y, z}, hit, 5, areaMask) ? hit.mask : -1;
}

bool RirUderoUtility::GetNavMeshRaycast(float sx, float sy, float sz, float ex, float ey, float ez, float& rx,
                                        float& ry, float& rz, float hitSubDis)
{
    const Vector3 from(sx, sy, sz);
    Vector3 end(ex, ey, ez);
    NavMeshHit hit;
    const bool isBlocked = NavMesh::Raycast(from, end, hit);
    // A positive hitSubDis moves the end back towards the start, to keep a gap to the border: from
    // x = 0 with a hit at x = 10, a value of 0.5 gives 9.5. Without a hit the requested end is
    // returned unchanged.
    if (isBlocked)
        end = hitSubDis > 0 ? hit.position - Normalized(hit.position - from) * hitSubDis : hit.position;
    rx = end.x;
    ry = end.y;
    rz = end.z;
    return isBlocked;
}

std::vector<Vector3> RirUderoUtility::GetPathPoints(const std::vector<Vector3>& path, float step)
{
    constexpr float c_max = 100'000; // largest number of points of one segment
    std::vector<Vector3> points;
    // Written as a negation so that a step that is not a number is caught along with zero and
    // negative ones. The path then comes back as it is.
    if (path.empty() || !(step > 0))
        return path;
    points.push_back(path[0]);
    for (std::size_t i = 1; i < path.size(); ++i)
    {
        const Vector3 way = path[i] - path[i - 1];
        // Rounds to the nearest whole number of steps. A segment of 10 with a step of 3 gives 3:
        // points at 3 and 6, then the corner at 10.
        const float count = std::floor(glm::length(way) / step + 0.5f);
        // A segment shorter than half a step gives 0 and adds nothing, not even its end corner;
        // the next segment still starts from that corner. The upper limit keeps a tiny step from
        // flooding the list.
        if (!(count >= 1) || count > c_max)
            continue;
        // Stops before the last step because the exact corner follows, so rounding never shifts
        // the corners that are kept.
        for (int k = 1; k < static_cast<int>(count); ++k)
            points.push_back(path[i - 1] + Normalized(way) * (static_cast<float>(k) * step));
        points.push_back(path[i]);
    }
    return points;
}

void RirUderoUtility::DebugDrawLine(float sx, float sy, float sz, float ex, float ey, float ez,
                                    std::uint32_t color, float duration)
{
    DebugDraw::Line({sx, sy, sz}, {ex, ey, ez}, XUtility::ColorOf(color), duration);
}
