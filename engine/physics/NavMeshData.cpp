/*
 * Turns baked navigation meshes into bytes and back, and refuses those whose indices do not fit
 * together. Writer and Reader both run through Visit, which alone fixes the order of a tile's
 * parts. Read takes the format, the number of tiles and then one tile after another; each must
 * pass Check before CutTwisted, which follows indices without testing them. Faults are thrown as
 * std::runtime_error with the reason as text.
 */
#include "engine/physics/NavMeshData.h"

#include "engine/objects/Register.h"
#include "engine/physics/NavMeshAreas.h"

REGISTER(NavMeshData, Asset) {}

namespace
{
// Fills the unused corner slots of a polygon. As a neighbour it has the high bit set and 0xf in
// the low ones, so it also says that nothing lies beyond the side.
constexpr std::uint16_t c_none = 0xffff;
constexpr std::uint32_t c_format = 0x314d564e; // "NVM1"

/// Calls `visit` with each part of a tile in the order of the file.
template <class Tile, class F>
void Visit(Tile& tile, F&& visit)
{
    // A part added, removed or moved here changes writer and reader together, but files baked
    // before then no longer match the layout unless c_format changes too.
    visit(tile.x);
    visit(tile.z);
    visit(tile.cellSize);
    visit(tile.cellHeight);
    visit(tile.min);
    visit(tile.max);
    visit(tile.corners);
    visit(tile.polygons);
    visit(tile.areas);
    visit(tile.details);
    visit(tile.detailCorners);
    visit(tile.detailTriangles);
}

// Vectors pick the more specialised overload, which puts a 32-bit count before the elements; other
// values go out as they lie in memory.
struct Writer
{
    std::string bytes;

    template <class T>
    void operator()(const T& value)
    {
        bytes.append(reinterpret_cast<const char*>(&value), sizeof value);
    }
    template <class T>
    void operator()(const std::vector<T>& list)
    {
        (*this)(static_cast<std::uint32_t>(list.size()));
        bytes.append(reinterpret_cast<const char*>(list.data()), list.size() * sizeof(T));
    }
};

struct Reader
{
    ByteView left;

    void Take(void* to, std::size_t size)
    {
        if (size > left.size())
            throw std::runtime_error("it ends too early");
        // An empty vector may have a null data pointer, which memcpy must not get even for zero
        // bytes.
        if (size)
            std::memcpy(to, left.data(), size);
        left = left.subspan(size);
    }
    template <class T>
    void operator()(T& value)
    {
        Take(&value, sizeof value);
    }
    template <class T>
    void operator()(std::vector<T>& list)
    {
        std::uint32_t count;
        (*this)(count);
        // Tested before the resize, so that a wrong count cannot ask for gigabytes, and by
        // division, so that nothing overflows. With 10 bytes left, a list of 16-bit values may
        // have 5 elements; 6 throw.
        if (count > left.size() / sizeof(T))
            throw std::runtime_error("it ends too early");
        list.resize(count);
        Take(list.data(), count * sizeof(T));
    }
};

void Expect(bool holds, const char* fault)
{
    if (!holds)
        throw std::runtime_error(fault);
}
} // namespace

std::string NavMeshData::Write() const
{
    Writer writer;
    writer(c_format);
    writer(static_cast<std::uint32_t>(tiles.size()));
    for (const auto& tile : tiles)
        Visit(*tile, writer);
    // A member of a local variable would be copied by a plain return.
    return std::move(writer.bytes);
}

bool NavMeshData::IsBaked(ByteView bytes)
{
    return bytes.size() >= sizeof c_format && std::memcmp(bytes.data(), &c_format, sizeof c_format) == 0;
}

Ref<NavMeshData> NavMeshData::Read(ByteView bytes)
{
    Reader reader{bytes};
    std::uint32_t format, count;
    Expect(IsBaked(bytes), "it is no navigation mesh");
    reader(format);
    reader(count);
    Ref<NavMeshData> mesh = New<NavMeshData>();
    // The count is not used to reserve memory: one that is too high fails in the Reader as soon as
    // the bytes run out.
    for (std::uint32_t i = 0; i < count; ++i)
    {
        auto tile = std::make_shared<NavMeshTile>();
        Visit(*tile, reader);
        tile->Check();
        tile->CutTwisted();
        mesh->tiles.push_back(std::move(tile));
    }
    Expect(reader.left.empty(), "something follows its end");
    return mesh;
}

void NavMeshTile::Check() const
{
    std::size_t cornerCount = corners.size() / 3, polygonCount = areas.size();
    Expect(std::abs(x) < 100'000 && std::abs(z) < 100'000, "a tile lies outside the world");
    Expect(cellSize > 0 && cellSize < c_width && cellHeight > 0 && cellHeight < c_width,
           "a tile has no cells");
    // NaN fails this comparison too, so it is refused along with infinity and distant values.
    auto inWorld = [](float value) { return std::abs(value) < 1e7f; };
    for (int i = 0; i < 3; ++i)
        Expect(inWorld(min[i]) && inWorld(max[i]), "a tile lies outside the world");
    // Staying below c_none keeps that value free to mark an unused slot.
    Expect(corners.size() % 3 == 0 && cornerCount >= 3 && cornerCount < c_none, "a tile has no corners");
    Expect(polygonCount >= 1 && polygonCount <= c_maxPolygons, "a tile has no polygons, or too many");
    // Twelve indices and four details per polygon. The loop below relies on this when it computes
    // its offsets.
    Expect(polygons.size() == polygonCount * 2 * c_corners && details.size() == polygonCount * 4,
           "the lists of a tile differ in length");
    Expect(detailCorners.size() % 3 == 0 && detailTriangles.size() % 4 == 0,
           "the heights of a tile are cut off");
    Expect(std::all_of(detailCorners.begin(), detailCorners.end(), inWorld),
           "a height lies outside the world");

    for (std::size_t i = 0; i < polygonCount; ++i)
    {
        Expect(areas[i] < NavMeshAreas::c_count, "a polygon has an unknown area");
        const std::uint16_t* polygon = &polygons[i * 2 * c_corners];
        std::uint32_t sides = std::find(polygon, polygon + c_corners, c_none) - polygon;
        Expect(sides >= 3, "a polygon has no corners");
        for (std::uint32_t side = 0; side < sides; ++side)
        {
            std::uint16_t beyond = polygon[c_corners + side];
            // The high bit leads to another tile; the low ones tell which, or that there is none.
            bool outside = beyond & 0x8000;
            Expect(polygon[side] < cornerCount, "a polygon has a corner that does not exist");
            // For example, 0x8002 passes as a side of the tile and 0xffff as no neighbour, while
            // 0x8005 is refused. Without the high bit the value is a polygon of this tile.
            Expect(outside ? (beyond & 0xf) < 4 || (beyond & 0xf) == 0xf : beyond < polygonCount,
                   "a polygon has a neighbour that does not exist");
        }
        auto [firstCorner, ownCorners, firstTriangle, triangles] =
            std::array{details[i * 4], details[i * 4 + 1], details[i * 4 + 2], details[i * 4 + 3]};
        // The own corners begin with those of the polygon, hence at least as many as it has sides.
        // Triangles name them by single bytes, hence fewer than 256. The sums are taken in 64
        // bits, since 0xffffffff + 4 would wrap to 3 and pass.
        Expect(ownCorners >= sides && ownCorners < 256 && triangles < 256 &&
                   std::uint64_t(firstCorner) + ownCorners <= detailCorners.size() / 3 &&
                   std::uint64_t(firstTriangle) + triangles <= detailTriangles.size() / 4,
               "a polygon has heights that do not exist");
        bool hasRim = false; // without one, Detour finds no nearest point
        for (std::size_t k = firstTriangle; k < firstTriangle + triangles; ++k)
        {
            const std::uint8_t* triangle = &detailTriangles[k * 4];
            Expect(std::max({triangle[0], triangle[1], triangle[2]}) < ownCorners,
                   "a height has a corner that does not exist");
            // The fourth byte has two bits per edge; the lower one of each pair marks an edge on
            // the polygon's rim.
            hasRim |= triangle[3] & 0b010101;
        }
        Expect(hasRim, "a polygon has no rim");
    }
}

void NavMeshTile::CutTwisted()
{
    auto sidesOf = [&](std::size_t polygon)
    {
        const std::uint16_t* first = &polygons[polygon * 2 * c_corners];
        return std::span(first, std::find(first, first + c_corners, c_none));
    };
    // Cross product of the two sides that meet at corner i + 1, seen from above; height is
    // ignored. Corners (0,0), (4,0), (4,3) give 4 * 3 - 0 * 0 = 12, the reverse order gives -12,
    // and a straight line gives 0.
    auto turnAt = [&](std::span<const std::uint16_t> polygon, std::size_t i)
    {
        auto at = [&](std::size_t k)
        {
            const std::uint16_t* corner = &corners[polygon[k % polygon.size()] * std::size_t(3)];
            // Coordinates reach 65535, so a product of two differences would not fit into 32 bits.
            return std::pair<std::int64_t, std::int64_t>(corner[0], corner[2]);
        };
        const auto [ax, az] = at(i);
        const auto [bx, bz] = at(i + 1);
        const auto [cx, cz] = at(i + 2);
        return (bx - ax) * (cz - bz) - (bz - az) * (cx - bx);
    };
    std::int64_t way = 0; // in which most of them turn
    // Larger turns weigh more in this sum, so a few slivers with the wrong winding do not decide
    // the direction.
    for (std::size_t i = 0; i < areas.size(); ++i)
        for (std::size_t k = 0; k < sidesOf(i).size(); ++k)
            way += turnAt(sidesOf(i), k);
    std::vector<bool> isTwisted(areas.size());
    // One turn against the common direction is enough. Straight corners count as neither.
    for (std::size_t i = 0; i < areas.size(); ++i)
        for (std::size_t k = 0; k < sidesOf(i).size(); ++k)
            isTwisted[i] = isTwisted[i] || (way < 0 ? turnAt(sidesOf(i), k) > 0 : turnAt(sidesOf(i), k) < 0);
    for (std::size_t i = 0; i < areas.size(); ++i)
        for (std::size_t k = 0; k < sidesOf(i).size(); ++k)
        {
            std::uint16_t& beyond = polygons[i * 2 * c_corners + c_corners + k];
            // The high bit is tested first, as such a value is no index into isTwisted. Cutting
            // happens from both sides: the twisted polygon loses all its neighbours, and those
            // next to it lose the way in. Links into other tiles stay for polygons that are not
            // twisted.
            if (isTwisted[i] || (!(beyond & 0x8000) && (isTwisted[beyond] || !IsNeighbour(beyond, i, k))))
                beyond = c_none;
        }
}

/// Whether the other polygon has the same side, the other way round.
bool NavMeshTile::IsNeighbour(std::size_t other, std::size_t polygon, std::size_t side) const
{
    auto ends = [&](std::size_t of, std::size_t at)
    {
        const std::uint16_t* first = &polygons[of * 2 * c_corners];
        const std::size_t count = std::find(first, first + c_corners, c_none) - first;
        // The last side runs back to the first corner. Unused slots give a pair that no real side
        // equals, as corner indices stay below c_none.
        return at < count ? std::pair(first[at], first[(at + 1) % count]) : std::pair(c_none, c_none);
    };
    const auto [from, to] = ends(polygon, side);
    for (std::size_t k = 0; k < c_corners; ++k)
        if (ends(other, k) == std::pair(to, from))
            return true;
    return false;
}
