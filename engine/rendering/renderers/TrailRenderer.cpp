/*
 * Records where an object has been and draws that path as a fading ribbon. LateUpdate drops
 * expired points and adds or moves the newest one. AddDraws cuts the list into strokes wherever a
 * point is marked as first, AddStroke rounds each stroke and turns it into quads, and a single
 * draw takes them together. Points are kept in world space and in order of birth, which expiry
 * relies on.
 */
#include "engine/rendering/renderers/TrailRenderer.h"

#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/rendering/materials/BuiltIn.h"
#include "engine/rendering/renderers/Ribbon.h"

REGISTER(TrailRenderer, Renderer)
{
    c.Field<&TrailRenderer::emitting>("emitting");
    c.Field<&TrailRenderer::time>("time");
    c.Field<&TrailRenderer::minVertexDistance>("minVertexDistance");
    c.Field<&TrailRenderer::startWidth>("startWidth");
    c.Field<&TrailRenderer::endWidth>("endWidth");
    c.Field<&TrailRenderer::startColor>("startColor");
    c.Field<&TrailRenderer::endColor>("endColor");
    c.Field<&TrailRenderer::sweepsUpAxis>("sweepsUpAxis");
    c.Property<&TrailRenderer::positionCount>("positionCount");
    c.Operation<&TrailRenderer::Clear>("Clear");
}

namespace
{
constexpr std::size_t c_maxPoints = 1000;
constexpr int c_pieces = 4; ///< between two points, so that a fast stroke is round

/// On the curve that leads through all four, between the second and the third.
Vector3 Between(Vector3 a, Vector3 b, Vector3 c, Vector3 d, float t)
{
    // A Catmull-Rom curve: t 0 gives b and t 1 gives c, so neighbouring pieces meet. a and d only
    // shape the bend.
    return b + 0.5f * t * (c - a + t * (2.0f * a - 5.0f * b + 4.0f * c - d + t * (3.0f * (b - c) + d - a)));
}
} // namespace

// Starts afresh, or the trail would stretch from where the object was switched off to where it is
// now.
void TrailRenderer::OnEnable()
{
    Renderer::OnEnable();
    Clear();
    m_wasEmitting = false;
}

void TrailRenderer::LateUpdate()
{
    double now = Clock::gameTime();
    // Births never decrease along the list, so the first living point ends the expired ones.
    auto living = std::find_if(m_points.begin(), m_points.end(),
                               [&](const Point& point) { return point.born + time > now; });
    m_points.erase(m_points.begin(), living);
    if (!m_points.empty())
        m_points.front().isFirst = true;
    if (emitting)
    {
        const Point head{transform()->position(), transform()->up(), now, !m_wasEmitting || m_points.empty()};
        // The newest point goes with the object until it has come far enough from the one before.
        std::size_t count = m_points.size();
        // With a distance of 0.1, a settled point at 0 and the newest at 0.06, an object at 0.08
        // moves the newest, while at 0.12 another is added. The first point of a stroke is never
        // moved this way, as the one before belongs to another stroke.
        bool isNear = count > 1 && !head.isFirst && !m_points.back().isFirst &&
                      glm::distance(m_points[count - 2].position, head.position) < minVertexDistance;
        // A full list also reuses its last place until older points expire.
        if (isNear || count == c_maxPoints)
            m_points.back() = head;
        else
            m_points.push_back(head);
    }
    m_wasEmitting = emitting;
}

void TrailRenderer::AddStroke(std::span<const Point> stroke, const View& view)
{
    static std::vector<RibbonPoint> s_points;
    static std::vector<Vertex> s_corners;
    s_points.clear();
    // Beyond the ends the end point repeats, which gives the curve its four points there too.
    auto at = [&](std::ptrdiff_t i) -> const Point&
    { return stroke[std::clamp<std::ptrdiff_t>(i, 0, std::ssize(stroke) - 1)]; };
    double now = Clock::gameTime();
    auto last = std::ssize(stroke) - 1;
    // The last point adds itself once: 3 points give 2 * 4 + 1 = 9.
    for (std::ptrdiff_t i = 0; i <= last; ++i)
        for (int piece = 0; piece < (i < last ? c_pieces : 1); ++piece)
        {
            float t = float(piece) / c_pieces;
            double born = at(i).born + (at(i + 1).born - at(i).born) * t;
            // A point born 0.1 seconds ago with a time of 0.4 has age 0.25. The lower limit
            // prevents a division by zero.
            float age = Clamp01(static_cast<float>((now - born) / std::max(time, 1e-3f)));
            RibbonPoint point;
            point.position =
                Between(at(i - 1).position, at(i).position, at(i + 1).position, at(i + 2).position, t);
            point.width = Lerp(startWidth, endWidth, age);
            point.color = ToColor32(Lerp(startColor, endColor, age));
            point.u = age;
            if (sweepsUpAxis)
                point.across = Normalized(glm::mix(at(i).up, at(i + 1).up, t)) * (point.width / 2);
            s_points.push_back(point);
        }
    MakeRibbon(s_points, *view.camera, s_corners);
    m_corners.insert(m_corners.end(), s_corners.begin(), s_corners.end());
}

void TrailRenderer::AddDraws(const View& view, DrawList& list)
{
    m_corners.clear();
    for (std::size_t first = 0, end; first < m_points.size(); first = end)
    {
        for (end = first + 1; end < m_points.size() && !m_points[end].isFirst;)
            ++end;
        AddStroke(std::span(m_points).subspan(first, end - first), view);
    }
    if (m_corners.empty())
        return;
    Draw draw = Prepare(view);
    // The points are in world space already; the object's matrix would move them a second time.
    draw.localToWorld = Matrix4(1);
    draw.vertices = m_corners;
    draw.triangles = BuiltIn::QuadTriangles(m_corners.size() / 4);
    draw.material = sharedMaterial() ? sharedMaterial() : BuiltIn::sprite();
    list.Add(draw);
}

Bounds TrailRenderer::bounds() const
{
    if (m_points.empty())
        return Renderer::bounds();
    Bounds box{m_points[0].position, Vector3(0)};
    for (const Point& point : m_points)
        box.Encapsulate(point.position);
    // The points lie on the centre line, so half of the larger width is added around them.
    box.extents += Vector3(std::max(std::abs(startWidth), std::abs(endWidth)) / 2);
    return box;
}
