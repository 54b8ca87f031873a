/*
 * Turns a list of points into a ribbon that faces the camera, built anew for each view that asks
 * for draws. One pass places the points in the world and measures the distance along them; a
 * second turns that distance into width, colour and texture coordinate. The bounding box comes
 * from the points alone, so it doesn't depend on an earlier draw.
 */
#include "engine/rendering/renderers/LineRenderer.h"

#include "engine/objects/Register.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/rendering/materials/BuiltIn.h"
#include "engine/rendering/renderers/Ribbon.h"

REGISTER_ENUM(LineTextureMode)
{
    c.Value("Stretch", LineTextureMode::Stretch);
    c.Value("Tile", LineTextureMode::Tile);
}

REGISTER(LineRenderer, Renderer)
{
    c.Field<&LineRenderer::m_points>("positions", Marks::Content);
    c.Field<&LineRenderer::useWorldSpace>("useWorldSpace");
    c.Field<&LineRenderer::loop>("loop");
    c.Field<&LineRenderer::startWidth>("startWidth");
    c.Field<&LineRenderer::endWidth>("endWidth");
    c.Field<&LineRenderer::startColor>("startColor");
    c.Field<&LineRenderer::endColor>("endColor");
    c.Field<&LineRenderer::alphaKeyCount>("alphaKeyCount");
    c.Field<&LineRenderer::textureMode>("textureMode");
    c.Property<&LineRenderer::positionCount, &LineRenderer::setPositionCount>("positionCount");
    c.Operation<&LineRenderer::GetPosition>("GetPosition");
    c.Operation<&LineRenderer::SetPosition>("SetPosition");
    c.Operation<&LineRenderer::SetPositions>("SetPositions");
}

void LineRenderer::AddDraws(const View& view, DrawList& list)
{
    std::size_t count = m_points.size();
    if (count < 2)
        return;
    // Working memory shared by all line renderers and kept between calls, so two calls must not
    // run at once.
    static std::vector<RibbonPoint> s_points;
    // A loop repeats its first point at the end: 4 points give 5 entries, and index 4 % 4 reads
    // point 0 again.
    s_points.resize(loop ? count + 1 : count);
    float length = 0;
    for (std::size_t i = 0; i < s_points.size(); ++i)
    {
        Vector3 at = m_points[i % count];
        s_points[i].position = useWorldSpace ? at : transform()->TransformPoint(at);
        if (i > 0)
            length += glm::distance(s_points[i - 1].position, s_points[i].position);
        s_points[i].u = length;
    }
    for (RibbonPoint& point : s_points)
    {
        // Needs the full length, hence the second pass. Points at distances 0, 3 and 4 get the
        // shares 0, 0.75 and 1; the lower limit prevents a division by zero when all points
        // coincide.
        float share = point.u / std::max(length, 1e-6f);
        point.width = Lerp(startWidth, endWidth, share);
        point.color = ToColor32(Lerp(startColor, endColor, share));
        // Tiling counts in widths: a distance of 3 at a width of 0.5 gives 6.
        point.u = textureMode == LineTextureMode::Tile ? point.u / std::max(point.width, 1e-6f) : share;
    }
    MakeRibbon(s_points, *view.camera, m_ribbon);
    Draw draw = Prepare(view);
    // The points were already brought into world space above, so the object's matrix must not be
    // applied again.
    draw.localToWorld = Matrix4(1);
    draw.vertices = m_ribbon;
    draw.triangles = BuiltIn::QuadTriangles(m_ribbon.size() / 4);
    draw.material = sharedMaterial() ? sharedMaterial() : BuiltIn::sprite();
    list.Add(draw);
}

Bounds LineRenderer::bounds() const
{
    if (m_points.empty())
        return Renderer::bounds();
    Bounds box{m_points[0], Vector3(0)};
    for (Vector3 point : m_points)
        box.Encapsulate(point);
    box.extents += Vector3(std::max(startWidth, endWidth) / 2);
    return useWorldSpace ? box : Transformed(box, transform()->localToWorld());
}
