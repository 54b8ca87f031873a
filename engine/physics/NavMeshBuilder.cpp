/*
 * Gathers triangles, given directly or taken from colliders, and builds the tiles of a navigation
 * mesh from them with Recast. AddTriangles and Add may be called repeatedly before Build, which
 * sorts the triangles into square tiles and gives each tile a rim of the ground around it. Each
 * tile is built in a job of its own that reads shared data and writes only to its own Work. Build
 * waits for the jobs, then passes on the first error or collects the tiles.
 */
#include "engine/physics/NavMeshBuilder.h"

#include "engine/io/Threads.h"
#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"
#include "engine/physics/Collider.h"
#include "engine/physics/NavMeshAreas.h"
#include "engine/physics/NavMeshSurface.h"

#include <numeric>

#include <Recast.h>

REGISTER(NavMeshSettings)
{
    c.Field<&NavMeshSettings::radius>("radius");
    c.Field<&NavMeshSettings::height>("height");
    c.Field<&NavMeshSettings::slope>("slope");
    c.Field<&NavMeshSettings::step>("step");
    c.Field<&NavMeshSettings::cellSize>("cellSize");
}

namespace
{
constexpr float c_width = NavMeshTile::c_width;

/// The triangles of one tile and of a rim around it.
struct Piece
{
    std::vector<int> triangles;
    std::vector<std::uint8_t> areas;
    float low = INFINITY, high = -INFINITY;
};

void Must(bool done)
{
    if (!done)
        throw std::runtime_error("Recast cannot build a navigation mesh from these triangles");
}

/// None when nobody can walk there.
std::optional<NavMeshTile> BuildTile(int x, int z, const Piece& piece, const std::vector<Vector3>& corners,
                                     const NavMeshSettings& settings)
{
    NavMeshTile tile{x, z};
    // A whole number of cells must fill the tile, so the size is adjusted: a width of 10 with
    // cells of 0.3 would give 33 cells of about 0.303.
    int cells = std::clamp(static_cast<int>(c_width / settings.cellSize), 10, 2000);
    tile.cellSize = c_width / cells;
    // Recast counts heights with 13 bits, and rounds them up.
    tile.cellHeight = std::max(0.1f, (piece.high - piece.low + settings.height) / 8000);
    float rounding = tile.cellHeight / 2;
    int radius = static_cast<int>(std::ceil(settings.radius / tile.cellSize));
    int height = std::max(3, static_cast<int>(std::ceil(settings.height / tile.cellHeight)));
    // The steepest slope rises by this much from cell to cell, which must not look like a ledge.
    float rise = tile.cellSize * std::tan(glm::radians(std::min(settings.slope, 80.0f)));
    // The added 0.01 keeps rounding down from losing a cell: a step of 0.4 with cells of 0.1 gives
    // 4. A slope of 45 degrees with cells 0.25 wide needs only 3, so the step wins.
    int step = static_cast<int>(std::max(settings.step + 0.01f, rise + tile.cellHeight) / tile.cellHeight);
    // Erosion also eats inwards from the outer border. The rim has to be wider than the radius, or
    // the tile's own ground would shrink at its sides.
    int rim = radius + 3;

    tile.min = {x * c_width - rim * tile.cellSize, piece.low - rounding, z * c_width - rim * tile.cellSize};
    tile.max = {(x + 1) * c_width + rim * tile.cellSize, piece.high + settings.height,
                (z + 1) * c_width + rim * tile.cellSize};
    rcContext context(false);
    rcHeightfield solid;
    int width = cells + 2 * rim;
    Must(rcCreateHeightfield(&context, solid, width, width, &tile.min.x, &tile.max.x, tile.cellSize,
                             tile.cellHeight));
    Must(rcRasterizeTriangles(&context, &corners[0].x, static_cast<int>(corners.size()),
                              piece.triangles.data(), piece.areas.data(),
                              static_cast<int>(piece.areas.size()), solid, step));
    // The order matters: this filter makes low obstacles walkable again, and the two after it can
    // still rule them out as ledges or for want of headroom.
    rcFilterLowHangingWalkableObstacles(&context, step, solid);
    rcFilterLedgeSpans(&context, height, step, solid);
    rcFilterWalkableLowHeightSpans(&context, height, solid);

    rcCompactHeightfield open;
    Must(rcBuildCompactHeightfield(&context, height, step, solid, open));
    if (radius > 0)
        Must(rcErodeWalkableArea(&context, std::min(radius, 254), open));
    // The regions grow from this distance field, so it has to come first.
    Must(rcBuildDistanceField(&context, open));
    // Cells in the rim get no region of their own, which cuts the polygons off at the tile's
    // sides.
    Must(rcBuildRegions(&context, open, rim, 8, 400));

    constexpr float c_longestEdge = 12.5f; ///< shorter edges make better guesses of a way's length
    rcContourSet contours;
    Must(rcBuildContours(&context, open, 1.3f, static_cast<int>(c_longestEdge / tile.cellSize), contours,
                         RC_CONTOUR_TESS_WALL_EDGES | RC_CONTOUR_TESS_AREA_EDGES));
    rcPolyMesh mesh;
    Must(rcBuildPolyMesh(&context, contours, NavMeshTile::c_corners, mesh));
    if (mesh.npolys == 0)
        return std::nullopt;
    // What Recast allocates must go back through its own function, also when Must throws.
    std::unique_ptr<rcPolyMeshDetail, void (*)(rcPolyMeshDetail*)> detail(rcAllocPolyMeshDetail(),
                                                                          &rcFreePolyMeshDetail);
    Must(rcBuildPolyMeshDetail(&context, mesh, open, 6 * tile.cellSize, tile.cellHeight, *detail));

    tile.min = {mesh.bmin[0], mesh.bmin[1] - rounding, mesh.bmin[2]};
    tile.max = {mesh.bmax[0], mesh.bmax[1], mesh.bmax[2]};
    // The detail corners go down by the same half cell as the tile's lower bound, so polygons and
    // details stay at one height and the rounding up is evened out.
    for (int i = 0; i < detail->nverts; ++i)
        detail->verts[i * 3 + 1] -= rounding;
    tile.corners.assign(mesh.verts, mesh.verts + mesh.nverts * 3);
    // Each polygon takes twice c_corners entries: first its corners, then its neighbours.
    tile.polygons.assign(mesh.polys, mesh.polys + mesh.npolys * 2 * NavMeshTile::c_corners);
    for (int i = 0; i < mesh.npolys; ++i)
        tile.areas.push_back(mesh.areas[i] - 1);
    tile.details.assign(detail->meshes, detail->meshes + detail->nmeshes * 4);
    tile.detailCorners.assign(detail->verts, detail->verts + detail->nverts * 3);
    tile.detailTriangles.assign(detail->tris, detail->tris + detail->ntris * 4);
    tile.Check();
    return tile;
}
} // namespace

void NavMeshBuilder::AddTriangles(std::span<const Vector3> corners, std::span<const std::uint32_t> triangles,
                                  int area)
{
    // Indices count from this call's own corners: after 100 earlier ones, index 2 becomes 102.
    int first = static_cast<int>(m_corners.size());
    m_corners.insert(m_corners.end(), corners.begin(), corners.end());
    for (std::size_t i = 0; i + 2 < triangles.size(); i += 3)
    {
        std::array three{triangles[i], triangles[i + 1], triangles[i + 2]};
        if (std::any_of(three.begin(), three.end(),
                        [&](std::uint32_t corner)
                        { return corner >= corners.size() || !IsFinite(corners[corner]); }))
            continue;
        for (std::uint32_t corner : three)
            m_triangles.push_back(first + static_cast<int>(corner));
        // Recast keeps 0 for what cannot be walked on.
        m_areas.push_back(area >= 0 && area < NavMeshAreas::c_count ? area + 1 : 0);
    }
}

void NavMeshBuilder::Add(const SceneObject& object)
{
    object.ForEachInChildren<Collider>(
        false,
        [&](const Collider& collider)
        {
            auto* surface = collider.sceneObject()->GetComponentInParent<NavMeshSurface>();
            // A trigger counts only when the surface sits on the same object, not on a parent.
            const bool isSolid =
                !collider.isTrigger() || (surface && surface->sceneObject() == collider.sceneObject());
            if (!surface || !surface->enabled() || !collider.enabled() || !isSolid)
                return;
            std::vector<Vector3> corners = collider.Surface();
            std::vector<std::uint32_t> triangles(corners.size());
            std::iota(triangles.begin(), triangles.end(), 0);
            // An empty name gives -1, which AddTriangles stores as 0: such triangles cannot be
            // walked on, but still stand in the way.
            int area = NavMeshAreas::Find(surface->area);
            if (area < 0 && !surface->area.empty())
                throw std::runtime_error("there is no navigation area \"" + surface->area + '"');
            AddTriangles(corners, triangles, area);
        });
}

Ref<NavMeshData> NavMeshBuilder::Build(const NavMeshSettings& settings) const
{
    // Written as a negated test, so that NaN is refused too.
    for (float measure : {settings.radius, settings.height, settings.step, settings.cellSize})
        if (!(measure >= 0 && measure < c_width) || settings.cellSize == 0 || !(settings.slope >= 0))
            throw std::runtime_error("the settings are no measures of a character");
    // A copy, because the next call sets the areas of steep triangles to 0, and a later Build may
    // allow another slope.
    std::vector<std::uint8_t> areas = m_areas;
    rcContext context(false);
    if (!areas.empty())
        rcClearUnwalkableTriangles(&context, settings.slope, &m_corners[0].x,
                                   static_cast<int>(m_corners.size()), m_triangles.data(),
                                   static_cast<int>(areas.size()), areas.data());

    // Ordered by place, so the tiles come out in the same order whichever job ends first.
    std::map<std::pair<int, int>, Piece> pieces;
    // Must reach at least as far as the rim in BuildTile. A radius of 0.5 with cells of 0.2 needs
    // 3 + 3 cells there, or 1.2, and gets 1.5 here.
    float rim = settings.radius + 5 * settings.cellSize;
    for (std::size_t i = 0; i < areas.size(); ++i)
    {
        Bounds bounds{m_corners[m_triangles[i * 3]]};
        for (int k = 1; k < 3; ++k)
            bounds.Encapsulate(m_corners[m_triangles[i * 3 + k]]);
        // Rounds down also below zero, so -0.5 falls into tile -1. The clamp keeps the value
        // within the range of an int.
        auto tileOf = [&](float place)
        { return static_cast<int>(std::floor(std::clamp(place / c_width, -1e6f, 1e6f))); };
        for (int x = tileOf(bounds.min().x - rim); x <= tileOf(bounds.max().x + rim); ++x)
            for (int z = tileOf(bounds.min().z - rim); z <= tileOf(bounds.max().z + rim); ++z)
            {
                Piece& piece = pieces[{x, z}];
                // Checked at each new place, so one enormous triangle ends the loop early instead
                // of filling the memory.
                if (pieces.size() > NavMeshTile::c_max)
                    throw std::runtime_error("the ground is too wide for a navigation mesh");
                piece.triangles.insert(piece.triangles.end(), &m_triangles[i * 3], &m_triangles[i * 3] + 3);
                piece.areas.push_back(areas[i]);
                piece.low = std::min(piece.low, bounds.min().y);
                piece.high = std::max(piece.high, bounds.max().y);
            }
    }

    struct Work
    {
        std::optional<NavMeshTile> tile;
        std::exception_ptr error;
        Threads::Job job;
    };
    // A deque does not move its elements when it grows, and running jobs hold references to them.
    std::deque<Work> works;
    for (const auto& [place, piece] : pieces)
    {
        Work& work = works.emplace_back();
        work.job = Threads::Run(
            [&work, &settings, &piece = piece, x = place.first, z = place.second, this]
            {
                try
                {
                    work.tile = BuildTile(x, z, piece, m_corners, settings);
                }
                catch (...)
                {
                    // Kept for the thread that called Build, which throws it again.
                    work.error = std::current_exception();
                }
            });
    }
    Ref<NavMeshData> mesh = New<NavMeshData>();
    // All jobs must have ended before anything is thrown below, because they still use `works`,
    // `pieces` and the settings.
    for (const Work& work : works)
        work.job.Wait();
    for (Work& work : works)
    {
        if (work.error)
            std::rethrow_exception(work.error);
        if (work.tile)
            mesh->tiles.push_back(std::make_shared<NavMeshTile>(*std::move(work.tile)));
    }
    return mesh;
}
