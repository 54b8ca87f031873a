#pragma once

#include "engine/io/Bytes.h"
#include "engine/objects/Math.h"
#include "engine/objects/Object.h"

/// One square of a navigation mesh, as Recast gives it and Detour takes it.
struct NavMeshTile
{
    /// The same squares in every mesh, so that those of several scenes join.
    static constexpr float c_width = 50;
    static constexpr int c_max = 4096;         ///< of all open scenes together
    static constexpr int c_corners = 6;        ///< of a polygon, at most
    static constexpr int c_maxPolygons = 1000; ///< with room for links in the numbers that Detour gives them

    std::int32_t x = 0, z = 0; ///< in widths from the world's origin
    float cellSize = 0, cellHeight = 0;
    Vector3 min{0}, max{0};
    std::vector<std::uint16_t> corners;  ///< three cells each
    std::vector<std::uint16_t> polygons; ///< corners, then what lies beyond each side
    std::vector<std::uint8_t> areas;     ///< one for each polygon
    std::vector<std::uint32_t> details;  ///< for each polygon its part of the two lists below
    std::vector<float> detailCorners;
    std::vector<std::uint8_t> detailTriangles;

    /// Throws a reason when the numbers do not fit together. Detour would follow them anywhere.
    void Check() const;
    /// Parts the polygons that are not convex, or turn the other way, from their neighbours: a ray along the mesh
    /// would go round in them for ever.
    void CutTwisted();

private:
    bool IsNeighbour(std::size_t other, std::size_t polygon, std::size_t side) const;
};

/// A baked navigation mesh: the ground on which characters find their way.
class NavMeshData : public Asset
{
    REGISTERED(NavMeshData)

public:
    std::vector<std::shared_ptr<const NavMeshTile>> tiles;

    std::string Write() const;
    static bool IsBaked(ByteView bytes);
    /// Throws a reason when the bytes are damaged.
    static Ref<NavMeshData> Read(ByteView bytes);
};
