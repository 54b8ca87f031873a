/*
 * Fills the image with copies of its sprite and derives the size of the rectangle from the size
 * and number of tiles. Setters store a value and call CalculateRect, which resizes a visible
 * image. OnPopulateMesh then works from the actual rectangle, not from m_row and m_column: it
 * measures the room inside the borders, finds how many tiles fit, reduces that through LimitCount
 * and lets AddCenter place them.
 */
#include "client/gui/images/XTiledImage.h"

#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

using namespace XGUI;

REGISTER_ENUM(XTiledImage::AlignMode)
{
    c.Value("Left", XTiledImage::AlignMode::Left);
    c.Value("LeftTop", XTiledImage::AlignMode::LeftTop);
    c.Value("LeftBottom", XTiledImage::AlignMode::LeftBottom);
    c.Value("Top", XTiledImage::AlignMode::Top);
    c.Value("Center", XTiledImage::AlignMode::Center);
    c.Value("Bottom", XTiledImage::AlignMode::Bottom);
    c.Value("RightBottom", XTiledImage::AlignMode::RightBottom);
    c.Value("RightTop", XTiledImage::AlignMode::RightTop);
    c.Value("Right", XTiledImage::AlignMode::Right);
}

REGISTER(XTiledImage, XImage)
{
    c.Field<&XTiledImage::m_adjustOffset>("m_adjustOffset", Marks::Content);
    c.Field<&XTiledImage::m_tiledAlignMode>("m_tiledAlignMode", Marks::Content);
    c.Field<&XTiledImage::m_overrideSpriteSize>("m_overrideSpriteSize", Marks::Content);
    c.Field<&XTiledImage::m_column>("m_column", Marks::Content);
    c.Field<&XTiledImage::m_row>("m_row", Marks::Content);
    c.Property<&XTiledImage::AdjustOffset, &XTiledImage::setAdjustOffset>("AdjustOffset");
    c.Property<&XTiledImage::TiledAlignMode, &XTiledImage::setTiledAlignMode>("TiledAlignMode");
    c.Property<&XTiledImage::OverrideSpriteSize, &XTiledImage::setOverrideSpriteSize>("OverrideSpriteSize");
    c.Property<&XTiledImage::Column, &XTiledImage::setColumn>("Column");
    c.Property<&XTiledImage::Row, &XTiledImage::setRow>("Row");
    c.Operation<&XTiledImage::CalculateRect>("CalculateRect");
}

/// 0 for the left or lower side, 1 for the right or upper one.
static Vector2 SideOf(XTiledImage::AlignMode mode)
{
    using Mode = XTiledImage::AlignMode;
    const bool isTop = mode == Mode::LeftTop || mode == Mode::Top || mode == Mode::RightTop;
    const bool isBottom = mode == Mode::LeftBottom || mode == Mode::Bottom || mode == Mode::RightBottom;
    // The horizontal side relies on the order of the enumeration: values 0 to 2 are left, 3 to 5
    // are in the middle, 6 to 8 are right. The vertical side is compared by name, so Left, Center
    // and Right get 0.5.
    return {mode <= Mode::LeftBottom ? 0 : mode <= Mode::Bottom ? 0.5f : 1, isTop ? 1 : isBottom ? 0 : 0.5f};
}

void XTiledImage::OnCreate()
{
    XImage::OnCreate();
    setType(Type::Tiled);
    CalculateRect();
}

Vector2 XTiledImage::tileSize() const
{
    // An override of zero stands for the size of the sprite, or 100 by 100 without a sprite.
    if (!NearlyEqual(m_overrideSpriteSize, Vector2(0)))
        return m_overrideSpriteSize;
    return activeSprite() ? activeSprite()->rect().size() : Vector2(100);
}

Vector2 XTiledImage::OverrideSpriteSize()
{
    if (activeSprite())
        m_overrideSpriteSize = tileSize();
    return m_overrideSpriteSize;
}

void XTiledImage::CalculateRect()
{
    if (visible())
        SetNativeSize();
}

void XTiledImage::setVisible(bool visible)
{
    if (visible == this->visible())
        return;
    XImage::setVisible(visible);
    CalculateRect(); // the number of tiles may have changed meanwhile
}

void XTiledImage::SetNativeSize()
{
    // m_row multiplies the width and m_column the height. A tile of 20 by 30 with a row value of 5
    // and a column value of 2 gives 100 by 60.
    rectTransform()->setSize(tileSize() * Vector2(m_row, m_column));
}

void XTiledImage::OnPopulateMesh(GraphicMesh& mesh)
{
    if (!visible() || type() != Type::Tiled)
        return XImage::OnPopulateMesh(mesh);
    const Rect rect = pixelAdjustedRect();
    if (!activeSprite())
        return mesh.AddQuad(rect.min(), rect.max(), ToColor32(color()), Vector2(0), Vector2(0));
    const Slices slices = SlicesOf(rect);
    // Space between the borders, which the centre tiles have to fill.
    const Vector2 room = slices.places[2] - slices.places[1];
    const Vector4 border = activeSprite()->border();
    OverrideSpriteSize(); // sets the size for later sprites
    // Size of the part of a tile inside the borders, in the units of the rectangle. A width of 120
    // with borders of 10 and 10 at 2 pixels per unit gives 50.
    Vector2 tile = (tileSize() - Vector2(border.x + border.z, border.y + border.w)) / pixelsPerUnit();
    // Borders as large as the tile leave nothing to repeat. One tile then takes the whole room,
    // which also avoids a division by zero below.
    for (int axis : {0, 1})
        if (tile[axis] <= 0)
            tile[axis] = room[axis];

    const bool hasBorder = border != Vector4(0);
    if (TextureRepeats())
    {
        // One quad is enough when the texture itself repeats, so the limit on tiles does not
        // matter here. A room of 250 with tiles of 100 scales the texture coordinates by 2.5.
        const Vector2 times = room / tile;
        if (fillCenter())
            mesh.AddQuad(slices.places[1], slices.places[2], ToColor32(color()), slices.uvs[1] * times,
                         slices.uvs[2] * times);
        return;
    }
    if (!fillCenter() && !hasBorder)
        return;
    Vector2 count(0);
    // Rounded up, so that 250 of room with tiles of 100 gives 3, the last of which AddCenter may
    // cut. An axis without room keeps 0 and gets no tiles.
    for (int axis : {0, 1})
        if (room[axis] > 0)
            count[axis] = std::ceil(room[axis] / tile[axis]);
    if (const Vector2 fewer = LimitCount(count, hasBorder); fewer != count)
    {
        Log::Error(
            "Too many sprite tiles on Image \"" + name() +
            "\". The tile size will be increased. To remove the limit on the number of tiles, convert the "
            "Sprite to an Advanced texture, remove the borders, clear the Packing tag and set the Wrap mode "
            "to Repeat.");
        count = fewer;
        // The smaller number of tiles is stretched, so that together they still fill the room.
        tile = room / count;
    }
    // The loops of AddCenter would not end with an infinite count, since infinity minus one is
    // still infinity.
    if (!std::isfinite(count.x + count.y))
        return;
    if (fillCenter())
        AddCenter(mesh, slices, tile, count);
    if (hasBorder)
        AddTiles(mesh, rect, tile, count, false);
}

Vector2 XTiledImage::LimitCount(Vector2 count, bool hasBorder) const
{
    // Each quad needs four vertices.
    constexpr float c_max = GraphicMesh::c_maxVertices / 4;
    // Borders add one cell at both ends of an axis.
    const float edge = hasBorder ? 2 : 0;
    const Vector2 cells = count + edge;
    const bool isRing = !fillCenter();
    // Without a centre, just the frame counts: 10 by 5 tiles need (10 + 7) * 2 = 34 quads, which
    // includes the four corners. With centre and borders it is 12 * 7 = 84.
    if ((isRing ? (count.x + cells.y) * 2 : cells.x * cells.y) <= c_max)
        return count;

    // Columns and rows are swapped here. Existing content relies on that.
    Vector2 fewer;
    if (isRing)
    {
        const float ratio = count.x / std::max(count.y, 1.0f);
        // The two numbers add up to c_max / 2 - 2, so that twice their sum plus the four corners
        // is c_max.
        fewer.x = (c_max / 2 - 2) / (1 + ratio);
        fewer.y = fewer.x * ratio;
    }
    else
    {
        const float ratio = cells.x / cells.y;
        // The product of both numbers is c_max before the edge is taken off.
        fewer.x = std::sqrt(c_max / ratio);
        fewer.y = fewer.x * ratio;
        fewer -= edge;
    }
    for (int axis : {0, 1})
    {
        const float other = fewer[1 - axis];
        // What the other axis leaves over. The second round sees the first axis already rounded,
        // or raised to one tile, and so keeps the total within the limit.
        const float most = isRing ? c_max / 2 - 2 - other : c_max / (other + edge) - edge;
        // The short side of a long strip would have less than one tile.
        fewer[axis] = std::max(std::floor(std::min(fewer[axis], most)), std::min(count[axis], 1.0f));
    }
    return fewer;
}

void XTiledImage::AddCenter(GraphicMesh& mesh, const Slices& slices, Vector2 tile, Vector2 count) const
{
    const Vector2 side = SideOf(m_tiledAlignMode), low = slices.places[1], high = slices.places[2];
    // Position of a tile, where each overlaps its neighbour by the adjust offset. With three tiles
    // of 50 and an offset of 10, side 0 gives 0, 40, 80, side 1 gives 20, 60, 100, and side 0.5
    // gives 10, 50, 90: the aligned end stays where it would be without overlap.
    auto place = [&](int axis, float index) {
        return low[axis] + tile[axis] * index +
               m_adjustOffset[axis] * (side[axis] * (count[axis] - 1) - index);
    };
    // Starts with the highest row. The order of the quads decides which tile covers the other
    // where they overlap.
    for (float row = count.y - 1; row >= 0; --row)
        for (float column = 0; column < count.x; ++column)
        {
            // From the right, the first tile is complete and at the end.
            const float x =
                side.x == 1 ? high.x - tile.x * (column + 1) + m_adjustOffset.x * column : place(0, column);
            // Tiles beyond the upper or right end are cut off.
            const Vector2 from(x, place(1, row)), part = glm::min((high - from) / tile, Vector2(1));
            // With 50 left for a tile of 100, part is 0.5, and both the quad and its texture
            // coordinates are halved, so the sprite is cut and not squeezed. A tile that starts at
            // or beyond the end gives zero or less and is left out.
            if (part.x > 0 && part.y > 0)
                mesh.AddQuad(from, from + tile * part, ToColor32(color()), slices.uvs[1],
                             glm::mix(slices.uvs[1], slices.uvs[2], part));
        }
}
