/*
 * Joins the tiles of all owners into one Detour mesh and finds the nearest points on it. Add and
 * Remove change the tiles at once, whereas links are only noted and s_linksChanged is set. Query
 * then places them before it hands out the Detour query, so whoever needs current links must ask
 * it anew after a change. Placing a link means rebuilding the tile on which it starts and then
 * joining its end to a polygon by hand. Ground is a stricter form of Nearest, and serves the
 * placing of links as well.
 */
#include "engine/physics/NavMeshWorld.h"

#include "engine/objects/Log.h"
#include "engine/physics/DestroyPending.h"
#include "engine/physics/NavMeshAreas.h"

#include <numeric>

#include <DetourCommon.h>
#include <DetourNavMeshBuilder.h>

namespace
{
// Compared by exact value, so that PlaceLinks can leave a tile alone when its links are the same
// as before.
struct Link
{
    Vector3 from, to;
    int area;
    bool operator==(const Link&) const = default;
};

/// One link for each way that the component leads.
struct Ways
{
    const OffMeshLink* component; ///< removes them when it is disabled
    std::vector<Link> links;
};

// A tile that Detour refused stays in the list with a ref of 0.
struct Tile
{
    const void* owner;
    std::shared_ptr<const NavMeshTile> baked;
    std::vector<Link> links = {}; ///< those that start on it
    dtTileRef ref = 0;
};

/// Detour tells polygons apart by 22 bits, the tile's number first.
constexpr int c_maxTiles = NavMeshTile::c_max, c_maxPolygons = 1024;
/// How far a link's end may lie from the mesh, to its side and in height. Links begin at rims.
constexpr Vector2 c_linkReach{1.5f, 1.5f};
/// Detour joins the rims of two tiles that are up to twice this apart in height. That must be less than two floors are.
constexpr float c_seam = 0.9f;

dtNavMesh* s_mesh;
dtNavMeshQuery* s_query;
std::vector<Tile> s_tiles;
// Starts inside out, so that without tiles no box overlaps it.
Vector3 s_min(INFINITY), s_max(-INFINITY); // around all tiles
// The order by id also keeps the links of a tile in the same order from one placing to the next;
// otherwise equal lists would differ and cause rebuilds.
std::map<int, Ways> s_links;               // by the component's id
bool s_linksChanged = false;

bool CreateMesh()
{
    dtNavMeshParams params{{0, 0, 0}, NavMeshTile::c_width, NavMeshTile::c_width, c_maxTiles, c_maxPolygons};
    s_mesh = dtAllocNavMesh();
    s_query = dtAllocNavMeshQuery();
    return dtStatusSucceed(s_mesh->init(&params)) &&
           dtStatusSucceed(s_query->init(s_mesh, NavMeshWorld::c_maxNodes));
}

void AddTile(Tile& tile)
{
    const NavMeshTile& baked = *tile.baked;
    std::vector<std::uint16_t> flags;
    // One bit per area, so that filters can choose areas by flags: area 3 becomes 8.
    for (std::uint8_t area : baked.areas)
        flags.push_back(1 << area);

    // Each link takes up a polygon number of its own. A tile with 1000 polygons has room for 1024
    // - 1000 = 24 links; those beyond that are left out.
    int links = std::min<int>(tile.links.size(), c_maxPolygons - baked.areas.size());
    std::vector<float> linkEnds, linkReach(links, c_linkReach.x);
    std::vector<std::uint16_t> linkFlags;
    // Zero means one way. A link for both directions comes as two, each on the tile where it
    // starts.
    std::vector<std::uint8_t> linkAreas, linkWays(links, 0);
    // Detour may drop links while it builds the data, so a stored link can have another index than
    // here. This number leads Land back to the entry in tile.links.
    std::vector<unsigned> linkNumbers(links);
    std::iota(linkNumbers.begin(), linkNumbers.end(), 0);
    for (int i = 0; i < links; ++i)
    {
        const Link& link = tile.links[i];
        // Detour finds far ends in the tiles next to this one only, so both are left here at first; see Land.
        for (int end = 0; end < 2; ++end)
            linkEnds.insert(linkEnds.end(), {link.from.x, link.from.y, link.from.z});
        linkFlags.push_back(1 << link.area);
        linkAreas.push_back(link.area);
    }

    dtNavMeshCreateParams params{};
    params.verts = baked.corners.data();
    params.vertCount = static_cast<int>(baked.corners.size() / 3);
    params.polys = baked.polygons.data();
    params.polyFlags = flags.data();
    params.polyAreas = baked.areas.data();
    params.polyCount = static_cast<int>(baked.areas.size());
    params.nvp = NavMeshTile::c_corners;
    params.detailMeshes = baked.details.data();
    params.detailVerts = baked.detailCorners.data();
    params.detailVertsCount = static_cast<int>(baked.detailCorners.size() / 3);
    params.detailTris = baked.detailTriangles.data();
    params.detailTriCount = static_cast<int>(baked.detailTriangles.size() / 4);
    params.offMeshConVerts = linkEnds.data();
    params.offMeshConRad = linkReach.data();
    params.offMeshConFlags = linkFlags.data();
    params.offMeshConAreas = linkAreas.data();
    params.offMeshConDir = linkWays.data();
    params.offMeshConUserID = linkNumbers.data();
    params.offMeshConCount = links;
    params.tileX = baked.x;
    params.tileY = baked.z;
    // Tiles of several owners may share a square of the grid. The first gets layer 0, the next
    // takes layer 1, and so on.
    while (s_mesh->getTileAt(baked.x, baked.z, params.tileLayer)) // another scene's
        ++params.tileLayer;
    std::copy_n(&baked.min.x, 3, params.bmin);
    std::copy_n(&baked.max.x, 3, params.bmax);
    params.walkableClimb = c_seam;
    params.cs = baked.cellSize;
    params.ch = baked.cellHeight;
    params.buildBvTree = true;

    unsigned char* data = nullptr;
    int size = 0;
    // With DT_TILE_FREE_DATA the mesh owns the data once addTile succeeds. After a failure it
    // still belongs to this function, and tile.ref keeps its 0.
    if (!dtCreateNavMeshData(&params, &data, &size) ||
        dtStatusFailed(s_mesh->addTile(data, size, DT_TILE_FREE_DATA, 0, &tile.ref)))
    {
        dtFree(data);
        Log::Error("A part of the navigation mesh cannot be used");
    }
}

/// Leads each link of the tile to the polygon on which it ends.
void Land(Tile& tile)
{
    // Gives null for a ref of 0, so tiles that Detour refused are passed over.
    auto* added = const_cast<dtMeshTile*>(s_mesh->getTileByRef(tile.ref));
    for (int i = 0; added && i < added->header->offMeshConCount; ++i)
    {
        const dtOffMeshConnection& stored = added->offMeshCons[i];
        dtPoly& way = added->polys[stored.poly];
        // Takes out the links at the far end, which Detour may have joined to the start or an
        // earlier call to a former polygon. `at` points to the index that leads to the current
        // link, so the first in the chain needs no special case, and after a removal it already
        // holds the next. The freed link goes to the front of the tile's free list.
        for (unsigned* at = &way.firstLink; *at != DT_NULL_LINK;)
        {
            unsigned index = *at;
            dtLink& link = added->links[index];
            if (link.edge != 1) // the way back to the start
            {
                at = &link.next;
                continue;
            }
            *at = link.next;
            link.next = std::exchange(added->linksFreeList, index);
        }
        NavMeshWorld::Point end =
            NavMeshWorld::Ground(*s_query, tile.links[stored.userId].to, dtQueryFilter(), c_linkReach);
        unsigned index = added->linksFreeList;
        // Without ground near the end, or without a free link, the way can be entered by no path
        // that leads on to its end.
        if (!end.polygon || index == DT_NULL_LINK)
            continue;
        dtLink& link = added->links[index];
        added->linksFreeList = link.next;
        // Edge 1 is the far end of the connection, and side 0xff says that the link crosses no
        // border of the tile. The old head of the chain becomes the next link.
        link = {end.polygon, std::exchange(way.firstLink, index), 1, 0xff, 0, 0};
        // AddTile stored the start as both ends, so the real end must replace the second one.
        std::copy_n(&end.position.x, 3, &added->verts[way.verts[1] * 3]);
    }
}

/// By the straight distance. Detour's own answer looks straight down first.
Vector3 NearestOf(const dtMeshTile& tile, const dtPoly& polygon, Vector3 to)
{
    const dtPolyDetail& detail = tile.detailMeshes[&polygon - tile.polys];
    // Low indices mean the polygon's own corners, the rest the additional ones of the detail mesh.
    // With 4 corners and a vertBase of 10, index 5 is detail corner 10 + 5 - 4 = 11.
    auto corner = [&](int index)
    {
        return index < polygon.vertCount
                   ? &tile.verts[polygon.verts[index] * 3]
                   : &tile.detailVerts[(detail.vertBase + index - polygon.vertCount) * 3];
    };
    // Any finite point is nearer. If it stays infinite, Nearest does not take it either.
    Vector3 nearest(INFINITY);
    for (int i = 0; i < detail.triCount; ++i)
    {
        const unsigned char* triangle = &tile.detailTris[(detail.triBase + i) * 4];
        Vector3 at;
        dtClosestPtPointTriangle(&at.x, &to.x, corner(triangle[0]), corner(triangle[1]), corner(triangle[2]));
        if (glm::distance(at, to) < glm::distance(nearest, to))
            nearest = at;
    }
    return nearest;
}

// Must follow each change of s_tiles. Links are placed anew even if none was touched, as their
// ground may have come or gone. Without tiles the box is inside out again.
void TilesChanged()
{
    s_min = Vector3(INFINITY);
    s_max = -s_min;
    for (const Tile& tile : s_tiles)
    {
        s_min = glm::min(s_min, tile.baked->min - 1.0f);
        s_max = glm::max(s_max, tile.baked->max + 1.0f);
    }
    s_linksChanged = true;
}

/// Gives each tile the links that start on it. Detour keeps them in the tile's data, so it is made anew.
void PlaceLinks()
{
    // Sorted by tile first, while all refs still hold: rebuilding a tile gives it a new one.
    std::map<dtTileRef, std::vector<Link>> wanted;
    for (const auto& [id, ways] : s_links)
        for (Link link : ways.links)
            if (auto start = NavMeshWorld::Ground(*s_query, link.from, dtQueryFilter(), c_linkReach);
                start.polygon)
            {
                const dtMeshTile* tile = nullptr;
                const dtPoly* polygon = nullptr;
                s_mesh->getTileAndPolyByRefUnsafe(start.polygon, &tile, &polygon);
                // What lies on the far rim of a tile is not on it for Detour.
                const float *low = tile->header->bmin, *high = tile->header->bmax;
                // With the far rim at 50, a start at x = 50 moves to 49.99 and so belongs to this
                // tile.
                link.from = {std::clamp(start.position.x, low[0], high[0] - 0.01f), start.position.y,
                             std::clamp(start.position.z, low[2], high[2] - 0.01f)};
                wanted[s_mesh->getTileRef(tile)].push_back(link);
            }
    for (Tile& tile : s_tiles)
    {
        auto links = wanted.find(tile.ref);
        std::vector<Link> now = links == wanted.end() ? std::vector<Link>() : std::move(links->second);
        if (now == tile.links)
            continue;
        tile.links = std::move(now);
        // Removed before it is added again, or AddTile would find its layer taken and put a second
        // copy above it. Detour frees the old data.
        s_mesh->removeTile(std::exchange(tile.ref, 0), nullptr, nullptr);
        AddTile(tile);
    }
    // Only after all rebuilding, since ends are stored as polygon refs. Tiles that were not
    // rebuilt take part too, because a tile on which their links end may have been.
    for (Tile& tile : s_tiles)
        if (!tile.links.empty())
            Land(tile);
}
} // namespace

void NavMeshWorld::Add(const void* owner, const NavMeshData& mesh)
{
    if (!s_mesh && !CreateMesh())
        throw std::bad_alloc();
    for (const auto& baked : mesh.tiles)
        AddTile(s_tiles.emplace_back(Tile{owner, baked}));
    TilesChanged();
}

void NavMeshWorld::Remove(const void* owner)
{
    // Detour must let go of the tiles while their refs are still known. Before the first Add the
    // list is empty, so the missing mesh is not touched.
    for (Tile& tile : s_tiles)
        if (tile.owner == owner)
            s_mesh->removeTile(tile.ref, nullptr, nullptr);
    std::erase_if(s_tiles, [&](const Tile& tile) { return tile.owner == owner; });
    TilesChanged();
}

// Replaces what was known under the same id. A link without both transforms, or with an area out
// of range, is kept with no ways. Positions are copied, so a transform that moves later needs
// another call.
void NavMeshWorld::SetLink(const OffMeshLink& link)
{
    std::vector<Link> ways;
    if (link.startTransform() && link.endTransform() && link.area() >= 0 &&
        link.area() < NavMeshAreas::c_count)
    {
        Vector3 start = link.startTransform()->position(), end = link.endTransform()->position();
        ways.push_back({start, end, link.area()});
        if (link.biDirectional())
            ways.push_back({end, start, link.area()});
    }
    s_links[link.id()] = {&link, std::move(ways)};
    s_linksChanged = true;
}

void NavMeshWorld::RemoveLink(const OffMeshLink& link)
{
    s_links.erase(link.id());
    s_linksChanged = true;
}

void NavMeshWorld::DropDestroyedLinks()
{
    // Reads through the stored component pointers, so they must still be valid here. The |= keeps
    // a change that was noted earlier.
    s_linksChanged |=
        std::erase_if(s_links, [](const auto& one) { return IsDestroyPending(*one.second.component); }) > 0;
}

dtNavMeshQuery* NavMeshWorld::Query()
{
    if (s_tiles.empty())
        return nullptr;
    // The flag is cleared first. PlaceLinks uses s_query directly, so it does not come back here.
    if (std::exchange(s_linksChanged, false))
        PlaceLinks();
    return s_query;
}

NavMeshWorld::Point NavMeshWorld::Nearest(const dtNavMeshQuery& query, Vector3 to, Vector3 reach, By by,
                                          const dtQueryFilter& filter,
                                          const std::function<bool(dtPolyRef, Vector3)>& accepts)
{
    struct Search final : dtPolyQuery
    {
        const dtNavMeshQuery& query;
        Vector3 to;
        By by;
        const std::function<bool(dtPolyRef, Vector3)>& accepts;
        Point found;
        float distance = INFINITY;

        Search(const dtNavMeshQuery& in, Vector3 point, By how,
               const std::function<bool(dtPolyRef, Vector3)>& test)
            : query(in)
            , to(point)
            , by(how)
            , accepts(test)
        {
        }
        void process(const dtMeshTile* tile, dtPoly** polygons, dtPolyRef* numbers, int count) override
        {
            for (int i = 0; i < count; ++i)
            {
                Vector3 at;
                if (by == By::Distance)
                    at = NearestOf(*tile, *polygons[i], to);
                else if (dtStatusFailed(query.closestPointOnPoly(numbers[i], &to.x, &at.x, nullptr)))
                    continue;
                // Only points nearer than the best so far are offered to `accepts`, and a refused
                // one does not shorten the distance. With points at 3, 1 and 2, of which 1 is
                // refused, the result is the one at 2.
                if (float way = glm::distance(at, to); way < distance && accepts(numbers[i], at))
                {
                    distance = way;
                    found = {numbers[i], at};
                }
            }
        }
    } search(query, to, by, accepts);
    // Detour looks into every square of the box, however many that are.
    Vector3 low = glm::max(to - reach, s_min), high = glm::min(to + reach, s_max);
    // Clipping to the tiles also keeps center and half finite when the reach is infinite. If the
    // box misses them, low exceeds high on some axis and the default Point is returned.
    Vector3 center = (low + high) / 2.0f, half = high - center;
    if (IsFinite(to) && glm::all(glm::lessThanEqual(low, high)))
        query.queryPolygons(&center.x, &half.x, &filter, &search);
    return search.found;
}

NavMeshWorld::Point NavMeshWorld::Ground(const dtNavMeshQuery& query, Vector3 to, const dtQueryFilter& filter,
                                         Vector2 tolerance)
{
    // Detour selects polygons by their bounds, so a point found may still lie outside the box, and
    // the box has corners beyond the circle. At a tolerance of 1.5, a point 1.2 away along both x
    // and z is about 1.7 away and is refused.
    return Nearest(query, to, {tolerance.x, tolerance.y, tolerance.x}, By::Height, filter,
                   [&](dtPolyRef, Vector3 at)
                   {
                       return std::abs(at.y - to.y) <= tolerance.y &&
                              glm::distance(Vector2(at.x, at.z), Vector2(to.x, to.z)) <= tolerance.x;
                   });
}
