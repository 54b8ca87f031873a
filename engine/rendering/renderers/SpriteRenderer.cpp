/*
 * Draws a sprite as one quad, tinted and mirrored on the CPU before the draw is added. The bounds
 * follow the same mirroring, so that they enclose what is drawn.
 */
#include "engine/rendering/renderers/SpriteRenderer.h"

#include "engine/objects/Register.h"
#include "engine/rendering/materials/BuiltIn.h"

REGISTER(SpriteRenderer, Renderer)
{
    c.Field<&SpriteRenderer::m_sprite>("sprite", Marks::Content);
    c.Field<&SpriteRenderer::color>("color");
    c.Field<&SpriteRenderer::flipX>("flipX");
    c.Field<&SpriteRenderer::flipY>("flipY");
    c.Field<&SpriteRenderer::maskInteraction>("maskInteraction");
    c.Property<&SpriteRenderer::sprite, &SpriteRenderer::setSprite>("sprite");
}

void SpriteRenderer::AddDraws(const View& view, DrawList& list)
{
    if (!m_sprite)
        return;
    FillQuad(*m_sprite, m_corners);
    for (Vertex& corner : m_corners)
    {
        corner.color = ToColor32(color);
        // Mirrors around the object's origin, not the middle of the sprite: a corner at x 0.8 goes
        // to -0.8.
        corner.position *= Vector3(flipX ? -1 : 1, flipY ? -1 : 1, 1);
    }
    Draw draw = Prepare(view);
    draw.vertices = m_corners;
    draw.triangles = BuiltIn::QuadTriangles(1);
    draw.material = sharedMaterial() ? sharedMaterial() : BuiltIn::sprite();
    draw.texture = m_sprite->texture();
    draw.mask = maskInteraction;
    list.Add(draw);
}

Bounds SpriteRenderer::bounds() const
{
    if (!m_sprite)
        return Renderer::bounds();
    Bounds local = m_sprite->bounds();
    // Only the centre has to move, because the extents reach equally far to both sides.
    local.center *= Vector3(flipX ? -1 : 1, flipY ? -1 : 1, 1);
    return Transformed(local, transform()->localToWorld());
}
