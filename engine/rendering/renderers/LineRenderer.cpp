#include "engine/rendering/renderers/LineRenderer.h"

#include "engine/objects/Register.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/rendering/materials/BuiltIn.h"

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
    auto point = [&](std::size_t i) -> Vector3
    {
        Vector3 at = m_points[i % count];
        return useWorldSpace ? at : transform()->TransformPoint(at);
    };
    std::size_t corners = loop ? count + 1 : count;
    float length = 0;
    for (std::size_t i = 1; i < corners; ++i)
        length += glm::distance(point(i - 1), point(i));
    length = std::max(length, 1e-6f);

    Vector3 eye = view.camera->transform()->position(), ahead = view.camera->transform()->forward();
    m_ribbon.resize((corners - 1) * 4);
    float covered = 0;
    Vertex before[2];
    for (std::size_t i = 0; i < corners; ++i)
    {
        Vector3 at = point(i);
        // At a bend the ribbon turns half way on each side.
        Vector3 along = Normalized(i + 1 < corners ? point(i + 1) - at : Vector3(0)) +
                        Normalized(i > 0 ? at - point(i - 1) : Vector3(0));
        Vector3 side = Normalized(glm::cross(view.camera->orthographic ? ahead : at - eye, along));
        if (i > 0)
            covered += glm::distance(point(i - 1), at);
        float share = covered / length, width = Lerp(startWidth, endWidth, share);
        float u = textureMode == LineTextureMode::Tile ? covered / std::max(width, 1e-6f) : share;
        Vertex now[2];
        for (int edge = 0; edge < 2; ++edge)
        {
            now[edge].position = at + side * (edge ? width : -width) / 2.0f;
            now[edge].color = ToColor32(Lerp(startColor, endColor, share));
            now[edge].uv0 = {u, float(edge), 0, 0};
        }
        if (i > 0)
        {
            Vertex* quad = &m_ribbon[(i - 1) * 4];
            quad[0] = before[0];
            quad[1] = before[1];
            quad[2] = now[1];
            quad[3] = now[0];
        }
        std::copy_n(now, 2, before);
    }
    Draw draw = Prepare(view);
    draw.localToWorld = Matrix4(1);
    draw.vertices = m_ribbon;
    draw.triangles = BuiltIn::QuadTriangles(corners - 1);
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
