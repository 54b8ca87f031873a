#include "engine/physics/NavMesh.h"

#include "engine/objects/Register.h"
#include "engine/physics/NavMeshWorld.h"

REGISTER_ENUM(NavMeshPathStatus)
{
    c.Value("Complete", NavMeshPathStatus::Complete);
    c.Value("Partial", NavMeshPathStatus::Partial);
    c.Value("Invalid", NavMeshPathStatus::Invalid);
}

REGISTER(NavMeshPath, Counted)
{
    c.Field<&NavMeshPath::corners>("corners");
    c.Field<&NavMeshPath::status>("status");
    c.Operation<&NavMeshPath::ClearCorners>("ClearCorners");
}

REGISTER(NavMeshHit)
{
    c.Field<&NavMeshHit::position>("position");
    c.Field<&NavMeshHit::normal>("normal");
    c.Field<&NavMeshHit::distance>("distance");
    c.Field<&NavMeshHit::mask>("mask");
    c.Field<&NavMeshHit::hit>("hit");
}

REGISTER(NavMeshQueryFilter, Counted)
{
    c.Field<&NavMeshQueryFilter::areaMask>("areaMask");
    c.Operation<&NavMeshQueryFilter::GetAreaCost>("GetAreaCost");
    c.Operation<&NavMeshQueryFilter::SetAreaCost>("SetAreaCost");
}

REGISTER(NavMesh)
{
    c.Operation<&NavMeshAreas::Find>("GetAreaFromName");
    c.Operation<&NavMeshAreas::Cost>("GetAreaCost");
    c.Operation<&NavMeshAreas::SetCost>("SetAreaCost");
    c.Operation<Overload<Vector3, Vector3, int, NavMeshPath&>(&NavMesh::CalculatePath)>("CalculatePath");
    c.Operation<Overload<Vector3, Vector3, const NavMeshQueryFilter&, NavMeshPath&>(&NavMesh::CalculatePath)>(
        "CalculatePath");
    c.Operation<&NavMesh::SamplePosition>("SamplePosition", {std::int64_t(-1)});
    c.Operation<&NavMesh::FindClosestEdge>("FindClosestEdge", {std::int64_t(-1)});
    c.Operation<&NavMesh::Raycast>("Raycast", {std::int64_t(-1)});
}

using NavMeshWorld::By;
using NavMeshWorld::Point;

namespace
{
/// Heights that differ by no more than this are of one floor: nobody fits between them.
constexpr float c_sameFloor = 1;

/// Kept, so that most queries allocate nothing.
std::vector<dtPolyRef> s_polygons(NavMeshWorld::c_maxNodes);
std::vector<Vector3> s_corners(256);
std::vector<dtPolyRef> s_cornerPolygons(256);
std::vector<std::uint8_t> s_cornerKinds(256);
std::vector<float> s_costs; ///< of the way to each corner

dtQueryFilter FilterOf(int mask, const NavMeshQueryFilter* costs = nullptr)
{
    dtQueryFilter filter;
    filter.setIncludeFlags(static_cast<std::uint16_t>(mask));
    // Detour guesses the rest of a way by its length. Where a way costs less than that, it would search wrongly,
    // so the cheapest area counts as 1.
    float cheapest = 1;
    for (int pass = 0; pass < 2; ++pass)
        for (int area = 0; area < NavMeshAreas::c_count; ++area)
        {
            float cost = costs ? costs->GetAreaCost(area) : NavMeshAreas::Cost(area);
            cost = std::isfinite(cost) ? std::clamp(cost, 0.001f, 1000.0f) : 1;
            if (mask >> area & 1)
                cheapest = std::min(cheapest, cost);
            filter.setAreaCost(area, cost / cheapest);
        }
    return filter;
}

int MaskAt(const dtNavMeshQuery& query, dtPolyRef polygon)
{
    unsigned short flags = 0;
    query.getAttachedNavMesh()->getPolyFlags(polygon, &flags);
    return flags;
}

/// The polygons between two points, in `s_polygons`; gives their number.
int FindPolygons(const dtNavMeshQuery& query, const Point& from, const Point& to, const dtQueryFilter& filter)
{
    int count = 0;
    query.findPath(from.polygon, to.polygon, &from.position.x, &to.position.x, &filter, s_polygons.data(),
                   &count, static_cast<int>(s_polygons.size()));
    return count;
}

/// Of the polygon's nearest point. Detour's own height has none on the rim, where rays and paths often end.
float HeightAt(const dtNavMeshQuery& query, dtPolyRef polygon, Vector3 point)
{
    Vector3 nearest = point;
    query.closestPointOnPoly(polygon, &point.x, &nearest.x, nullptr);
    return nearest.y;
}

/// What the straight way costs; infinite when something is in it. Uses `s_polygons` up.
float CostOf(const dtNavMeshQuery& query, const dtQueryFilter& filter, dtPolyRef start, Vector3 from,
             Vector3 to)
{
    dtRaycastHit hit{};
    hit.path = s_polygons.data();
    hit.maxPath = static_cast<int>(s_polygons.size());
    query.raycast(start, &from.x, &to.x, &filter, DT_RAYCAST_USE_COSTS, &hit);
    if (hit.t < 1 || hit.pathCount == 0)
        return INFINITY;
    // A ray knows no heights: it may have come out under or over the point, on another floor.
    return std::abs(HeightAt(query, hit.path[hit.pathCount - 1], to) - to.y) > c_sameFloor ? INFINITY
                                                                                           : hit.pathCost;
}

/// Detour compares ways by the middles of the sides that they cross, and so may bend where nothing is. Leaves
/// out corners that are not worth their cost; gives the number of those left.
int Straighten(const dtNavMeshQuery& query, const dtQueryFilter& filter, int count)
{
    s_costs.resize(s_corners.size());
    int kept = 1;
    for (int i = 1; i < count; ++i)
    {
        auto costFrom = [&](int corner)
        { return CostOf(query, filter, s_cornerPolygons[corner], s_corners[corner], s_corners[i]); };
        auto beginsLink = [](int corner)
        { return s_cornerKinds[corner] & DT_STRAIGHTPATH_OFFMESH_CONNECTION; };

        float cost = beginsLink(kept - 1) ? 0 : costFrom(kept - 1);
        if (cost == INFINITY) // along a rim, where a ray may slip off
        {
            unsigned char area = 0;
            query.getAttachedNavMesh()->getPolyArea(s_cornerPolygons[kept - 1], &area);
            cost = glm::distance(s_corners[kept - 1], s_corners[i]) * filter.getAreaCost(area);
        }
        while (kept > 1 && !beginsLink(kept - 1) && !beginsLink(kept - 2))
        {
            float straight = costFrom(kept - 2);
            if (straight == INFINITY || straight > (s_costs[kept - 1] + cost) * 1.0001f)
                break;
            cost = straight;
            --kept;
        }
        s_corners[kept] = s_corners[i];
        s_cornerKinds[kept] = s_cornerKinds[i];
        s_cornerPolygons[kept] = s_cornerPolygons[i];
        s_costs[kept] = cost;
        ++kept;
    }
    return kept;
}

bool FindPath(Vector3 from, Vector3 to, const dtQueryFilter& filter, NavMeshPath& path)
{
    path.ClearCorners();
    NavMeshWorld::DropDestroyedLinks();
    const dtNavMeshQuery* query = NavMeshWorld::Query();
    if (!query)
        return false;
    Point start = NavMeshWorld::Ground(*query, from, filter), end = NavMeshWorld::Ground(*query, to, filter);
    if (!start.polygon || !end.polygon)
        return false;
    // Where all ground on the straight way costs least, no search finds a better one.
    float direct = CostOf(*query, filter, start.polygon, start.position, end.position);
    if (direct <= glm::distance(start.position, end.position) * 1.0001f)
    {
        path.status = NavMeshPathStatus::Complete;
        path.corners = {start.position};
        if (!NearlyEqual(start.position, end.position))
            path.corners.push_back(end.position);
        return true;
    }
    int count = FindPolygons(*query, start, end, filter);
    if (count == 0)
        return false;
    path.status = NavMeshPathStatus::Complete;
    if (s_polygons[count - 1] != end.polygon)
    {
        // Detour ends at a polygon that looked near from afar. The search has seen all that can be reached.
        path.status = NavMeshPathStatus::Partial;
        Point last{s_polygons[count - 1]};
        query->closestPointOnPoly(last.polygon, &end.position.x, &last.position.x, nullptr);
        Vector3 reach(glm::distance(last.position, end.position) + 0.1f);
        Point nearest =
            NavMeshWorld::Nearest(*query, end.position, reach, By::Distance, filter,
                                  [&](dtPolyRef polygon, Vector3) { return query->isInClosedList(polygon); });
        end = nearest.polygon ? nearest : last;
        count = FindPolygons(*query, start, end, filter);
    }

    int corners = 0;
    while (
        dtStatusDetail(query->findStraightPath(&start.position.x, &end.position.x, s_polygons.data(), count,
                                               &s_corners[0].x, s_cornerKinds.data(), s_cornerPolygons.data(),
                                               &corners, static_cast<int>(s_corners.size())),
                       DT_BUFFER_TOO_SMALL))
    {
        s_corners.resize(s_corners.size() * 2);
        s_cornerKinds.resize(s_corners.size());
        s_cornerPolygons.resize(s_corners.size());
    }
    if (corners == 0)
    {
        path.ClearCorners();
        return false;
    }
    // Detour gives an end on a polygon's side the height of the straight side, whatever hill lies there.
    s_corners[corners - 1] = end.position;
    s_corners[0] = start.position;
    path.corners.assign(s_corners.begin(), s_corners.begin() + Straighten(*query, filter, corners));
    return true;
}
} // namespace

void NavMeshPath::ClearCorners()
{
    corners.clear();
    status = NavMeshPathStatus::Invalid;
}

float NavMeshQueryFilter::GetAreaCost(int area) const
{
    bool isOwn = area >= 0 && area < NavMeshAreas::c_count && m_costs[area] > 0;
    return isOwn ? m_costs[area] : NavMeshAreas::Cost(area);
}

void NavMeshQueryFilter::SetAreaCost(int area, float cost)
{
    if (area >= 0 && area < NavMeshAreas::c_count)
        m_costs[area] = cost;
}

bool NavMesh::CalculatePath(Vector3 from, Vector3 to, int mask, NavMeshPath& path)
{
    return FindPath(from, to, FilterOf(mask), path);
}

bool NavMesh::CalculatePath(Vector3 from, Vector3 to, const NavMeshQueryFilter& filter, NavMeshPath& path)
{
    return FindPath(from, to, FilterOf(filter.areaMask, &filter), path);
}

bool NavMesh::SamplePosition(Vector3 point, NavMeshHit& hit, float radius, int mask)
{
    const dtNavMeshQuery* query = NavMeshWorld::Query();
    if (!query || !(radius >= 0))
        return false;
    Point found =
        NavMeshWorld::Nearest(*query, point, Vector3(radius), By::Distance, FilterOf(mask),
                              [&](dtPolyRef, Vector3 at) { return glm::distance(at, point) <= radius; });
    if (!found.polygon)
        return false;
    hit = {found.position, c_zero, glm::distance(found.position, point), MaskAt(*query, found.polygon), true};
    return true;
}

bool NavMesh::FindClosestEdge(Vector3 point, NavMeshHit& hit, int mask)
{
    const dtNavMeshQuery* query = NavMeshWorld::Query();
    dtQueryFilter filter = FilterOf(mask);
    Point start = query ? NavMeshWorld::Ground(*query, point, filter) : Point();
    if (!start.polygon)
        return false;
    constexpr float c_farthest = 3000; ///< across the whole world
    Vector3 edge = start.position, normal(0);
    float distance = 0;
    query->findDistanceToWall(start.polygon, &start.position.x, c_farthest, &filter, &distance, &edge.x,
                              &normal.x);
    if (!IsFinite(normal)) // right on the edge, no direction leads from it to the point
        normal = c_zero;
    hit = {edge, normal, distance, MaskAt(*query, start.polygon), true};
    return true;
}

bool NavMesh::Raycast(Vector3 from, Vector3 to, NavMeshHit& hit, int mask)
{
    hit = {to, c_zero, glm::distance(from, to)};
    const dtNavMeshQuery* query = NavMeshWorld::Query();
    dtQueryFilter filter = FilterOf(mask);
    Point start = query ? NavMeshWorld::Ground(*query, from, filter) : Point();
    if (!start.polygon || !IsFinite(to))
        return false;

    // Detour squares the way; no mesh is as wide as this.
    constexpr float c_longest = 1e6f;
    Vector3 end(std::clamp(to.x, -c_longest, c_longest), start.position.y,
                std::clamp(to.z, -c_longest, c_longest)),
        normal(0);
    float part = 0;
    int count = 0;
    query->raycast(start.polygon, &start.position.x, &end.x, &filter, &part, &normal.x, s_polygons.data(),
                   &count, static_cast<int>(s_polygons.size()));
    if (count == 0)
        return false;
    bool stopped = part < 1;
    hit.position = stopped ? start.position + (end - start.position) * part : end;
    hit.position.y = HeightAt(*query, s_polygons[count - 1], hit.position);
    hit = {hit.position, normal, glm::distance(from, hit.position), MaskAt(*query, s_polygons[count - 1]),
           stopped};
    return stopped;
}
