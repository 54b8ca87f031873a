/*
 * Places the outline of a collider with its origin and axes and turns it into edges, circles and
 * convex polygons that Box2D accepts. AddPolygon keeps a convex outline whole or has Triangulate
 * cut it up; polygons, edges and the middle of a capsule end in AddConvex, which picks the kind of
 * shape. What is too small, too far out or not a number is dropped without notice, so shapes() may
 * stay empty.
 */
#include "engine/physics/ShapeBuilder2D.h"

namespace
{
// Box2D ends the program over shapes that are smaller, and over those that reach further.
constexpr float c_min = 2 * b2_linearSlop;
constexpr float c_furthest = 1e8f;

float Cross(Vector2 a, Vector2 b)
{
    return a.x * b.y - a.y * b.x;
}

b2Vec2 ToBox2D(Vector2 v)
{
    return {v.x, v.y};
}

bool AreNear(std::span<const Vector2> points)
{
    // NaN and infinity fail this comparison too, so one test covers both range and validity.
    return std::all_of(points.begin(), points.end(),
                       [](Vector2 v) { return std::abs(v.x) + std::abs(v.y) < c_furthest; });
}

/// Twice its area; below 0 when it runs clockwise.
float AreaOf(std::span<const Vector2> corners)
{
    // A fan around the first corner: (0,0), (1,0), (1,1), (0,1) gives 0 + 1 + 1 + 0 = 2.
    float area = 0;
    for (std::size_t i = 0; i < corners.size(); ++i)
        area += Cross(corners[i] - corners[0], corners[(i + 1) % corners.size()] - corners[0]);
    return area;
}
} // namespace

std::vector<std::array<Vector2, 3>> Triangulate(std::span<const Vector2> corners)
{
    std::vector<Vector2> left(corners.begin(), corners.end());
    // The tests below take a left turn for an outward corner, which holds only counter-clockwise.
    if (AreaOf(left) < 0)
        std::reverse(left.begin(), left.end());
    std::vector<std::array<Vector2, 3>> triangles;
    // Cuts off one corner after the other that nothing else reaches into. A polygon that crosses itself may run
    // out of them; the rest of it is left out.
    for (std::size_t at = 0, tried = 0; left.size() >= 3 && tried < left.size(); ++tried, ++at)
    {
        std::size_t count = left.size();
        Vector2 a = left[at % count], b = left[(at + 1) % count], c = left[(at + 2) % count];
        auto reachesIn = [&](Vector2 p)
        {
            // Compared by value, so a second corner at the same place as a, b or c does not block
            // the cut.
            return p != a && p != b && p != c && Cross(b - a, p - a) >= 0 && Cross(c - b, p - b) >= 0 &&
                   Cross(a - c, p - c) >= 0;
        };
        if (Cross(b - a, c - b) < 0 || std::any_of(left.begin(), left.end(), reachesIn))
            continue;
        triangles.push_back({a, b, c});
        // Only the tip b goes; a and c become neighbours. Each cut shortens the outline, so n
        // corners give at most n - 2 triangles.
        left.erase(left.begin() + (at + 1) % count);
        tried = 0;
    }
    return triangles;
}

void ShapeBuilder2D::AddPolygon(std::span<const Vector2> corners)
{
    std::vector<Vector2> placed;
    for (Vector2 corner : corners)
        placed.push_back(At(corner));
    if (!AreNear(placed) || placed.size() < 3)
        return;
    // A mirroring scale reverses the outline, so turns are judged relative to its own direction.
    float side = AreaOf(placed) < 0 ? -1 : 1;
    // AddConvex has room for this many points only; a longer outline is cut up even if convex.
    bool convex = placed.size() <= b2_maxPolygonVertices;
    for (std::size_t i = 0, count = placed.size(); i < count && convex; ++i)
        convex = side * Cross(placed[(i + 1) % count] - placed[i], placed[(i + 2) % count] - placed[i]) >= 0;
    if (convex)
        return AddConvex(placed);
    for (const auto& triangle : Triangulate(placed))
        AddConvex(triangle);
}

void ShapeBuilder2D::AddConvex(std::span<const Vector2> corners)
{
    Vector2 from = corners[0], to = from;
    for (Vector2 a : corners)
        for (Vector2 b : corners)
            if (glm::distance(a, b) > glm::distance(from, to))
                std::tie(from, to) = std::pair(a, b);
    float length = glm::distance(from, to);
    if (length < c_min)
        return;
    // Twice the area over the longest distance measures the thickness. With Box2D's usual slop of
    // 0.005, a box of 1 by 0.005 gives about 0.01, less than 0.02, and becomes an edge.
    if (std::abs(AreaOf(corners)) / length < 2 * c_min)
    {
        auto edge = std::make_unique<b2EdgeShape>();
        edge->SetTwoSided(ToBox2D(from), ToBox2D(to));
        m_shapes.push_back(std::move(edge));
        return;
    }
    std::array<b2Vec2, b2_maxPolygonVertices> points;
    std::transform(corners.begin(), corners.end(), points.begin(), &ToBox2D);
    auto polygon = std::make_unique<b2PolygonShape>();
    polygon->Set(points.data(), static_cast<int>(corners.size()));
    m_shapes.push_back(std::move(polygon));
}

void ShapeBuilder2D::AddEdge(Vector2 from, Vector2 to)
{
    // Two ends enclose no area, so AddConvex makes an edge of them or drops them.
    std::array<Vector2, 2> ends{At(from), At(to)};
    if (AreNear(ends))
        AddConvex(ends);
}

void ShapeBuilder2D::AddCapsule(Vector2 size)
{
    size = glm::abs(size * Vector2(glm::length(m_axes[0]), glm::length(m_axes[1])));
    Vector2 center = m_origin;
    // A size of (1, 3) gives radius 0.5 and circle centers 1 above and below the middle. One wider
    // than high becomes a single circle.
    float radius = size.x / 2, straight = std::max(0.0f, size.y / 2 - radius);
    if (!AreNear(std::array{center, size}) || radius < c_min)
        return;
    // A scale of 0 leaves no direction to normalize; the result would be NaN.
    Vector2 up = m_axes[1] == Vector2(0) ? Vector2(0, 1) : glm::normalize(m_axes[1]);
    Vector2 right(up.y, -up.x);
    for (float end : {-straight, straight})
    {
        auto circle = std::make_unique<b2CircleShape>();
        circle->m_p = ToBox2D(center + up * end);
        circle->m_radius = radius;
        m_shapes.push_back(std::move(circle));
        if (straight == 0)
            return;
    }
    AddConvex(std::array{center - right * radius - up * straight, center + right * radius - up * straight,
                         center + right * radius + up * straight, center - right * radius + up * straight});
}
