/*
 * Adds the quad of a sprite to the draw list as a mask, together with the alpha cutoff and the
 * range of sorting orders it applies to. The corners are filled anew on each call, and without a
 * sprite nothing is added.
 */
#include "engine/rendering/renderers/SpriteMask.h"

#include "engine/objects/Register.h"
#include "engine/rendering/materials/BuiltIn.h"

REGISTER(SpriteMask, Renderer)
{
    c.Field<&SpriteMask::m_sprite>("sprite", Marks::Content);
    c.Field<&SpriteMask::alphaCutoff>("alphaCutoff");
    c.Field<&SpriteMask::isCustomRangeActive>("isCustomRangeActive");
    c.Field<&SpriteMask::frontSortingOrder>("frontSortingOrder");
    c.Field<&SpriteMask::backSortingOrder>("backSortingOrder");
    c.Property<&SpriteMask::sprite, &SpriteMask::setSprite>("sprite");
}

void SpriteMask::AddDraws(const View& view, DrawList& list)
{
    if (!m_sprite)
        return;
    FillQuad(*m_sprite, m_corners);
    Draw draw = Prepare(view);
    draw.vertices = m_corners;
    draw.triangles = BuiltIn::QuadTriangles(1);
    draw.material = BuiltIn::sprite();
    draw.texture = m_sprite->texture();
    using Orders = std::numeric_limits<int>;
    // The back is exclusive, so the full range must start one below the smallest int: -2147483649,
    // which needs 64 bits.
    list.AddMask({draw, alphaCutoff, isCustomRangeActive ? backSortingOrder : std::int64_t(Orders::min()) - 1,
                  isCustomRangeActive ? frontSortingOrder : Orders::max()});
}

Bounds SpriteMask::bounds() const
{
    return m_sprite ? Transformed(m_sprite->bounds(), transform()->localToWorld()) : Renderer::bounds();
}
