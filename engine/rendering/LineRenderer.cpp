/*
 * Registers the line's settings by name and computes the box around its points. The box is built
 * in the space of the points and moved to the world only if they are local.
 */
#include "engine/rendering/LineRenderer.h"

#include "engine/objects/Register.h"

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

Bounds LineRenderer::bounds() const
{
    if (m_points.empty())
        return Renderer::bounds();
    // Starts at the first point, because a box from the origin would take in the origin too.
    Bounds box{m_points[0], Vector3(0)};
    for (Vector3 point : m_points)
        box.Encapsulate(point);
    // Half the wider end goes on each axis: widths 0.2 and 0.6 add 0.3. For local points this
    // comes before the transform, so the object's scale widens it too.
    box.extents += Vector3(std::max(startWidth, endWidth) / 2);
    return useWorldSpace ? box : Transformed(box, transform()->localToWorld());
}
