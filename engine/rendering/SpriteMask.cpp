/*
 * Registers the mask's settings and takes its bounds from the sprite, moved into the world.
 */
#include "engine/rendering/SpriteMask.h"

#include "engine/objects/Register.h"

REGISTER(SpriteMask, Renderer)
{
    c.Field<&SpriteMask::m_sprite>("sprite", Marks::Content);
    c.Field<&SpriteMask::alphaCutoff>("alphaCutoff");
    c.Field<&SpriteMask::isCustomRangeActive>("isCustomRangeActive");
    c.Field<&SpriteMask::frontSortingOrder>("frontSortingOrder");
    c.Field<&SpriteMask::backSortingOrder>("backSortingOrder");
    c.Property<&SpriteMask::sprite, &SpriteMask::setSprite>("sprite");
}

Bounds SpriteMask::bounds() const
{
    // Without a sprite there is no box to move, so the base gives a point at the object's
    // position.
    return m_sprite ? Transformed(m_sprite->bounds(), transform()->localToWorld()) : Renderer::bounds();
}
