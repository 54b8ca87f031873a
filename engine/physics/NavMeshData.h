#pragma once

#include "engine/io/Bytes.h"
#include "engine/objects/Math.h"
#include "engine/objects/Object.h"

/// Tile of a navigation mesh, as Recast produces and Detour reads it.
struct NavMeshTile
{
    /// The grid is the same for all meshes, so that those of several scenes connect.
    static constexpr float c_width = 50;
    static constexpr int c_max = 4096;         ///< in all open scenes together
    static constexpr int c_corners = 6;        ///< maximum per polygon
    static constexpr int c_maxPolygons = 1000; ///< leaves room for links in Detour's polygon ids

    std::int32_t x = 0, z = 0; ///< in tile widths from the world's origin
    float cellSize = 0, cellHeight = 0;
    Vector3 min{0}, max{0};
    std::vector<std::uint16_t> corners;  ///< three coordinates each, in cells
    std::vector<std::uint16_t> polygons; ///< vertices, then the neighbours beyond each edge
    std::vector<std::uint8_t> areas;     ///< one per polygon
    std::vector<std::uint32_t> details;  ///< for each polygon its range in the two lists below
    std::vector<float> detailCorners;
    std::vector<std::uint8_t> detailTriangles;

    /// Throws the reason when the indices are inconsistent. Detour would follow them anywhere.
    void Check() const;
    /// Disconnects polygons that are not convex, or have the wrong winding: a ray along the mesh
    /// would circle in them forever.
    void CutTwisted();

private:
    bool IsNeighbour(std::size_t other, std::size_t polygon, std::size_t side) const;
};

/// Baked navigation mesh.
class NavMeshData : public Asset
{
    REGISTERED(NavMeshData)

public:
    std::vector<std::shared_ptr<const NavMeshTile>> tiles;

    std::string Write() const;
    static bool IsBaked(ByteView bytes);
    /// Throws the reason when the bytes are damaged.
    static Ref<NavMeshData> Read(ByteView bytes);
};
