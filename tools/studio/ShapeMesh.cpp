/*
 * Builds one skinned triangle mesh out of shape sketches and writes it as JSON. A shape goes from
 * rings to corners to triangles, whose vertices are coloured and weighted to bones as they are
 * added; smoothing follows, since it averages the normals of finished triangles. Vertices, bone
 * numbers and bounds grow with each shape, so they are complete only after the last one. The
 * skeleton and the palette are held by reference and must outlive the mesh.
 */
#include "tools/studio/ShapeMesh.h"

#include "engine/assets/JsonReader.h"

#include <nlohmann/json.hpp>

using nlohmann::ordered_json;

namespace
{
constexpr float c_degrees = 0.01745329252f;

/// A smooth line through four values, from the second to the third.
float Through(float a, float b, float c, float d, float t)
{
    // Gives b at t = 0 and c at t = 1, so the line passes through the rings as written; a and d
    // only bend it.
    return b + 0.5f * t * (c - a + t * (2 * a - 5 * b + 4 * c - d + t * (3 * (b - c) + d - a)));
}

/// With so many rings between each two.
std::vector<std::vector<float>> Refined(const std::vector<std::vector<float>>& rings, int steps)
{
    if (steps < 1)
        return rings;
    std::vector<std::vector<float>> finer;
    const int last = static_cast<int>(rings.size()) - 1;
    // Each gap gives its first ring and `steps` new ones, and the last ring follows once: 3 rings
    // with 1 step become 2 * 2 + 1 = 5. At the ends a ring stands in for its missing neighbour.
    for (int i = 0; i < last; ++i)
        for (int step = 0; step <= steps; ++step)
        {
            std::vector<float> ring(5);
            for (int k = 0; k < 5; ++k)
                ring[k] = Through(rings[std::max(i - 1, 0)][k], rings[i][k], rings[i + 1][k],
                                  rings[std::min(i + 2, last)][k],
                                  static_cast<float>(step) / static_cast<float>(steps + 1));
            finer.push_back(std::move(ring));
        }
    finer.push_back(rings.back());
    return finer;
}

std::vector<std::vector<float>> RingsOf(const ShapeSketch& shape)
{
    if (shape.ball == Vector3(0))
        return Refined(shape.rings, shape.steps);
    std::vector<std::vector<float>> rings;
    // Without steps, 5 gaps make 6 rings from bottom to top, at 0, 36, 72, 108, 144 and 180
    // degrees.
    const int count = shape.steps > 0 ? shape.steps : 5;
    for (int i = 0; i <= count; ++i)
    {
        const float angle = 180 * c_degrees * static_cast<float>(i) / static_cast<float>(count);
        rings.push_back({0, -std::cos(angle) * shape.ball.y, 0, std::sin(angle) * shape.ball.x,
                         std::sin(angle) * shape.ball.z});
    }
    return rings;
}

/// Where a ring's edge is at an angle, for half widths of 1. A square ring has corners.
Vector2 Edge(float degrees, float square)
{
    const float x = std::sin(degrees * c_degrees), y = std::cos(degrees * c_degrees);
    // The exponent runs from 1, a plain circle, to 0.25, where both parts at 45 degrees are 0.917
    // instead of 0.707. The sign is put back afterwards, as a negative base would give NaN.
    const float round = 1 - 0.75f * square;
    return {std::copysign(std::pow(std::abs(x), round), x), std::copysign(std::pow(std::abs(y), round), y)};
}

ordered_json Numbers(std::initializer_list<float> values)
{
    ordered_json list = ordered_json::array();
    for (float value : values)
        list.push_back(std::round(value * 1000000) / 1000000.0);
    return list;
}
} // namespace

void ShapeMesh::Add(const ShapeSketch& shape)
{
    AddOne(shape, false);
    if (shape.mirrored)
        AddOne(shape, true);
}

void ShapeMesh::AddOne(const ShapeSketch& shape, bool isMirrored)
{
    std::vector<int> bones;
    for (const std::string& name : shape.bones)
        bones.push_back(m_skeleton.Find(isMirrored ? Skeleton::OtherSide(name) : name));
    if (bones.empty())
        throw JsonError("a shape needs a bone");
    constexpr int c_finest = 256;
    // Checked before the rings are made, as both numbers decide how many corners get built.
    if (shape.sides > c_finest || shape.steps > c_finest)
        throw JsonError("a shape has " + std::to_string(c_finest) + " sides and steps at most");
    const std::vector<std::vector<float>> rings = RingsOf(shape);
    for (const std::vector<float>& ring : rings)
        if (ring.size() != 5)
            throw JsonError("a ring has 5 numbers: its place, and how wide and deep it is");
    if (rings.size() < 2 || shape.sides < 3)
        throw JsonError("a shape needs two rings and three sides");

    const std::size_t first = m_vertices.size();
    const int rows = static_cast<int>(rings.size()), columns = shape.sides + 1;
    const std::vector<Corner> corners = CornersOf(shape, rings, isMirrored);
    // The middle of each ring follows its edge.
    auto edge = [&](int row, int column) { return corners[row * (columns + 1) + column]; };
    // A row holds columns + 1 corners: the edge, then the middle. With 8 sides that is 10, so
    // edge(2, 3) is corner 23 and middle(2) is corner 29.
    auto middle = [&](int row) { return corners[row * (columns + 1) + columns]; };
    for (int row = 0; row + 1 < rows; ++row)
        for (int column = 0; column < shape.sides; ++column)
        {
            // A point between the middles of both rings. AddTriangle turns each triangle away from
            // it, so the order of the corners below does not matter, not even after mirroring.
            const Vector3 inside = (middle(row).at + middle(row + 1).at) / 2.0f;
            const Corner near = edge(row, column + 1), far = edge(row + 1, column);
            AddTriangle(shape, bones, {edge(row, column), near, far}, inside);
            AddTriangle(shape, bones, {near, edge(row + 1, column + 1), far}, inside);
        }
    // Lids for a full tube. Each faces away from the middle of the ring next to it; at the ends of
    // a ball they have no area and are dropped.
    if (shape.arc.y - shape.arc.x >= 360 && !shape.open)
        for (const int row : {0, rows - 1})
            for (int column = 0; column < shape.sides; ++column)
                AddTriangle(shape, bones, {middle(row), edge(row, column), edge(row, column + 1)},
                            middle(row ? row - 1 : 1).at);
    if (shape.smooth)
        Smooth(first);
}

std::vector<ShapeMesh::Corner>
ShapeMesh::CornersOf(const ShapeSketch& shape, const std::vector<std::vector<float>>& rings, bool isMirrored)
{
    const int rows = static_cast<int>(rings.size());
    const Quaternion turn = FromEuler(shape.turn);
    auto place = [&](Vector3 point)
    {
        point = shape.at + turn * point;
        // The flip comes after the turn and the move, so a shape at x = 0.5 lands at -0.5.
        return isMirrored ? point * Vector3(-1, 1, 1) : point;
    };
    auto middleOf = [&](int row) { return Vector3(rings[row][0], rings[row][1], rings[row][2]); };
    std::vector<Corner> corners;
    Vector3 lastAhead(0);
    for (int row = 0; row < rows; ++row)
    {
        const Vector3 way =
            Normalized(middleOf(std::min(row + 1, rows - 1)) - middleOf(std::max(row - 1, 0)));
        // The x axis without its share along the tube, so that it lies across it. Too little of it
        // would be left in a tube that nearly follows x, so y serves there.
        const Vector3 aside = std::abs(way.x) < 0.95f ? Normalized(Vector3(1, 0, 0) - way * way.x)
                                                      : Normalized(Vector3(0, 1, 0) - way * way.y);
        // For a tube going up, way is (0, 1, 0), aside (1, 0, 0) and ahead (0, 0, 1). Going down,
        // the cross product gives (0, 0, -1), which the first row flips to +z; later rows go by
        // the row before, so the tube does not twist.
        Vector3 ahead = glm::cross(aside, way);
        // Rings keep their turn along the tube.
        if (row > 0 ? glm::dot(ahead, lastAhead) < 0 : (std::abs(ahead.z) > 0.1f ? ahead.z : ahead.y) < 0)
            ahead = -ahead;
        lastAhead = ahead;
        const float along = static_cast<float>(row) / static_cast<float>(rows - 1);
        for (int column = 0; column <= shape.sides; ++column)
        {
            const float around = static_cast<float>(column) / static_cast<float>(shape.sides);
            // The last column of a full circle takes the first angle, so both lie at exactly one
            // point, yet `around` is 1 there and not 0. The picture can so run on to its end.
            const bool isClosed = column == shape.sides && shape.arc.y - shape.arc.x >= 360;
            const Vector2 edge =
                Edge(isClosed ? shape.arc.x : Lerp(shape.arc.x, shape.arc.y, around), shape.square);
            const Vector3 away = aside * edge.x * rings[row][3] + ahead * edge.y * rings[row][4];
            corners.push_back({place(middleOf(row) + away), {around, along}});
        }
        corners.push_back({place(middleOf(row)), {0.5f, along}});
    }
    return corners;
}

void ShapeMesh::AddTriangle(const ShapeSketch& shape, const std::vector<int>& bones,
                            std::array<Corner, 3> corners, Vector3 inside)
{
    Vector3 normal = glm::cross(corners[1].at - corners[0].at, corners[2].at - corners[0].at);
    // Without an area there is no direction, and normalizing would divide by zero.
    if (glm::length(normal) < 1e-9f)
        return;
    normal = glm::normalize(normal);
    if (glm::dot(normal, (corners[0].at + corners[1].at + corners[2].at) / 3.0f - inside) < 0)
    {
        std::swap(corners[1], corners[2]);
        normal = -normal;
    }
    // Only the first letter counts: no dye is strip 0, R 1, G 2 and B 3. A tenth of the strip
    // stays free on both sides, so u for R runs from 1.1 / 4 = 0.275 to 1.9 / 4 = 0.475.
    const std::size_t dye = std::string_view(" RGB").find(shape.dye.empty() ? ' ' : shape.dye[0]);
    if (dye == std::string_view::npos)
        throw JsonError("a dye is R, G or B");
    for (int side = 0; side < (shape.sheet ? 2 : 1); ++side)
    {
        for (const Corner& corner : corners)
        {
            // Each dye has its strip of the picture that tells where which colour goes.
            const Vector2 uv((static_cast<float>(dye) + 0.1f + 0.8f * corner.part.x) / 4, corner.part.y);
            Vertex vertex{corner.at, normal, ColorOf(shape, corner.part.y), uv};
            Weigh(vertex, bones);
            m_lowest = glm::min(m_lowest, vertex.at);
            m_highest = glm::max(m_highest, vertex.at);
            m_vertices.push_back(vertex);
        }
        std::swap(corners[1], corners[2]);
        normal = -normal;
    }
}

/// Corners at one place share a normal; lids and the back of a sheet keep theirs.
void ShapeMesh::Smooth(std::size_t first)
{
    std::vector<Vector3> shared;
    // The results wait in a list of their own, since later vertices must still compare flat
    // normals. 0.3 is the cosine of about 72.5 degrees, so right angles stay sharp. A vertex finds
    // itself too, which keeps the sum from being zero.
    for (std::size_t i = first; i < m_vertices.size(); ++i)
    {
        Vector3 sum{0};
        for (std::size_t k = first; k < m_vertices.size(); ++k)
            if (glm::distance(m_vertices[i].at, m_vertices[k].at) < 1e-5f &&
                glm::dot(m_vertices[i].normal, m_vertices[k].normal) > 0.3f)
                sum += m_vertices[k].normal;
        shared.push_back(glm::normalize(sum));
    }
    for (std::size_t i = 0; i < shared.size(); ++i)
        m_vertices[first + i].normal = shared[i];
}

Vector3 ShapeMesh::ColorOf(const ShapeSketch& shape, float place) const
{
    if (shape.colors.empty())
        throw JsonError("a shape needs a colour");
    auto color = [&](std::size_t index)
    {
        const std::string& name = shape.colors[std::min(index, shape.colors.size() - 1)];
        const auto found = m_palette.find(name);
        if (found == m_palette.end())
            throw JsonError("the palette has no \"" + name + '"');
        return found->second;
    };
    // With 3 colours a place of 0.75 gives 1.5, half way from the second to the third. At place 1
    // the next index is past the end, and color() takes the last.
    const float at = place * static_cast<float>(shape.colors.size() - 1);
    const auto index = static_cast<std::size_t>(at);
    return Lerp(color(index), color(index + 1), at - static_cast<float>(index));
}

/// The nearer a bone, the more of the vertex it moves.
void ShapeMesh::Weigh(Vertex& vertex, const std::vector<int>& bones)
{
    std::vector<std::pair<float, int>> shares;
    for (int index : bones)
    {
        const Skeleton::Bone& bone = m_skeleton.bones()[index];
        const Vector3 from(bone.place[3]), way = bone.tail - from;
        const float length = glm::dot(way, way);
        const float part = length > 0 ? Clamp01(glm::dot(vertex.at - from, way) / length) : 0;
        const Vector3 away = vertex.at - from - way * part;
        // Falls with about the fifth power of the distance; the small addend keeps it finite on
        // the bone itself. A bone twice as far as the nearest gets about 1 / 32 = 0.031 of its
        // share, which is below the 0.04 kept further down.
        shares.emplace_back(1 / std::pow(glm::dot(away, away) + 1e-4f, 2.5f), index);
    }
    std::sort(shares.rbegin(), shares.rend());
    shares.resize(std::min<std::size_t>(shares.size(), 4));
    std::erase_if(shares, [most = shares[0].first](const auto& share) { return share.first < most * 0.04f; });
    float sum = 0;
    for (const auto& share : shares)
        sum += share.first;
    // They make exactly 1 as the file has them, or a figure far out in the world would fall apart.
    float rest = 1;
    // Goes from the least share to the greatest, which takes what is left: 0.7 and 0.3 become 45 /
    // 64 = 0.703125 and 19 / 64 = 0.296875. Such steps are exact as floats and fit the six
    // decimals that Numbers keeps.
    for (std::size_t i = shares.size(); i-- > 0;)
    {
        vertex.bones[i] = NumberOf(shares[i].second);
        vertex.weights[i] = i == 0 ? rest : std::round(shares[i].first / sum * 64) / 64;
        rest -= vertex.weights[i];
    }
}

// Numbers only the bones in use, in the order they first turn up. New ones go to the end, so
// numbers already stored in vertices stay valid.
int ShapeMesh::NumberOf(int bone)
{
    auto found = std::find(m_bones.begin(), m_bones.end(), bone);
    if (found == m_bones.end())
        found = m_bones.insert(found, bone);
    return static_cast<int>(found - m_bones.begin());
}

ordered_json ShapeMesh::ToJson() const
{
    ordered_json vertices, normals, colors, uv, weights, triangles, poses;
    for (const Vertex& vertex : m_vertices)
    {
        vertices.push_back(Numbers({vertex.at.x, vertex.at.y, vertex.at.z}));
        normals.push_back(Numbers({vertex.normal.x, vertex.normal.y, vertex.normal.z}));
        colors.push_back(Numbers({vertex.color.x, vertex.color.y, vertex.color.z, 1}));
        uv.push_back(Numbers({vertex.uv.x, vertex.uv.y}));
        const auto& share = vertex.weights;
        weights.push_back(
            ordered_json::array({vertex.bones, Numbers({share[0], share[1], share[2], share[3]})}));
        triangles.push_back(triangles.size());
    }
    for (int bone : m_bones)
    {
        // Takes a point from the figure into the bone's own space. The poses follow the order of
        // m_bones, which the numbers in the weights refer to.
        const Matrix4 pose = glm::inverse(m_skeleton.bones()[bone].place);
        ordered_json columns;
        for (int i = 0; i < 4; ++i)
            columns[std::string(1, "xyzw"[i])] = Numbers({pose[i].x, pose[i].y, pose[i].z, pose[i].w});
        poses.push_back(columns);
    }
    return {{"vertices", vertices},
            {"normals", normals},
            {"colors", colors},
            {"uv", uv},
            {"boneWeights", weights},
            {"bindPoses", poses},
            {"subMeshes", ordered_json::array({{{"triangles", triangles}}})}};
}
