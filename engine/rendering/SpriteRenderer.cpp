/*
 * Registers the sprite renderer's settings and computes world bounds that respect flipping.
 */
#include "engine/rendering/SpriteRenderer.h"

#include "engine/objects/Register.h"

REGISTER_ENUM(MaskInteraction)
{
    c.Value("None", MaskInteraction::None);
    c.Value("VisibleInside", MaskInteraction::VisibleInside);
    c.Value("VisibleOutside", MaskInteraction::VisibleOutside);
}

REGISTER(SpriteRenderer, Renderer)
{
    c.Field<&SpriteRenderer::m_sprite>("sprite", Marks::Content);
    c.Field<&SpriteRenderer::color>("color");
    c.Field<&SpriteRenderer::flipX>("flipX");
    c.Field<&SpriteRenderer::flipY>("flipY");
    c.Field<&SpriteRenderer::maskInteraction>("maskInteraction");
    c.Property<&SpriteRenderer::sprite, &SpriteRenderer::setSprite>("sprite");
}

Bounds SpriteRenderer::bounds() const
{
    if (!m_sprite)
        return Renderer::bounds();
    Bounds local = m_sprite->bounds();
    // Flipping mirrors around the object's origin, so a center at x 0.5 goes to -0.5. The extents
    // reach equally far both ways and need no change, and the flip must come before the transform
    // because it is local.
    local.center *= Vector3(flipX ? -1 : 1, flipY ? -1 : 1, 1);
    return Transformed(local, transform()->localToWorld());
}
