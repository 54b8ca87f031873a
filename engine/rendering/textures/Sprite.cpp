/*
 * Turns a pixel rectangle of a texture into what a renderer needs: texture coordinates and a flat
 * box in world units. The coordinates divide the rectangle by the texture's size, while the box
 * divides it by the pixels per unit and shifts it by the pivot. FillQuad puts both together as
 * four corners. The rectangle is fixed when the sprite is made and does not follow a later change
 * of the texture's size.
 */
#include "engine/rendering/textures/Sprite.h"

#include "engine/objects/Register.h"

REGISTER(Sprite, Asset)
{
    c.Field<&Sprite::m_texture>("texture", Marks::Content);
    c.Field<&Sprite::m_rect>("rect", Marks::Content);
    c.Field<&Sprite::m_pivot>("pivot", Marks::Content);
    c.Field<&Sprite::m_pixelsPerUnit>("pixelsPerUnit", Marks::Content);
    c.Field<&Sprite::m_border>("border", Marks::Content);
    c.Field<&Sprite::padding>("padding");
    c.Constructor<Ref<Texture>>();
    c.Constructor<Ref<Texture>, Rect, Vector2, float>({100.0});
    c.Property<&Sprite::texture>("texture");
    c.Property<&Sprite::rect>("rect");
    c.Property<&Sprite::pivot>("pivot");
    c.Property<&Sprite::pixelsPerUnit>("pixelsPerUnit");
    c.Property<&Sprite::border>("border");
    c.Property<&Sprite::bounds>("bounds");
}

Sprite::Sprite(Ref<Texture> texture) : m_texture(std::move(texture))
{
    if (m_texture)
        m_rect = {0, 0, float(m_texture->width()), float(m_texture->height())};
}

// Pixels per unit that are zero, negative or not a number become 100, because `bounds` divides by
// them. The rectangle and border are taken unchecked.
Sprite::Sprite(Ref<Texture> texture, Rect rect, Vector2 pivot, float pixelsPerUnit, Vector4 border)
    : m_texture(std::move(texture))
    , m_rect(rect)
    , m_pivot(pivot)
    , m_pixelsPerUnit(pixelsPerUnit > 0 ? pixelsPerUnit : 100)
    , m_border(border)
{
}

// The inset moves each side inwards: left, bottom, right, top. A 64 x 64 rectangle at (32, 0) in a
// 128 x 128 texture with an inset of 8 gives (0.3125, 0.0625, 0.6875, 0.4375). Without a texture
// the whole range from 0 to 1 is returned.
Vector4 Sprite::UvOf(Vector4 inset) const
{
    if (!m_texture)
        return {0, 0, 1, 1};
    Vector2 size(m_texture->width(), m_texture->height());
    Vector2 low = (m_rect.min() + Vector2(inset.x, inset.y)) / size;
    Vector2 high = (m_rect.max() - Vector2(inset.z, inset.w)) / size;
    return {low.x, low.y, high.x, high.y};
}

Vector4 Sprite::outerUv() const
{
    return UvOf(Vector4(0));
}

Vector4 Sprite::innerUv() const
{
    return UvOf(m_border);
}

Bounds Sprite::bounds() const
{
    // The pivot becomes the origin. For 200 x 100 pixels, pivot (0.5, 0) and 100 pixels per unit,
    // the box reaches from (-1, 0) to (1, 1).
    Vector2 low = -m_pivot * m_rect.size() / m_pixelsPerUnit;
    Vector2 high = low + m_rect.size() / m_pixelsPerUnit;
    return Bounds::FromMinMax({low.x, low.y, 0}, {high.x, high.y, 0});
}

// Only positions and uv0 are written, so the caller sets colours and the rest. The corners run
// around the edge, not row by row.
void FillQuad(const Sprite& sprite, std::span<Vertex, 4> corners)
{
    Bounds box = sprite.bounds();
    Vector3 low = box.min(), high = box.max();
    Vector4 uv = sprite.outerUv();
    corners[0].position = {low.x, low.y, 0};
    corners[1].position = {low.x, high.y, 0};
    corners[2].position = {high.x, high.y, 0};
    corners[3].position = {high.x, low.y, 0};
    corners[0].uv0 = {uv.x, uv.y, 0, 0};
    corners[1].uv0 = {uv.x, uv.w, 0, 0};
    corners[2].uv0 = {uv.z, uv.w, 0, 0};
    corners[3].uv0 = {uv.z, uv.y, 0, 0};
}
