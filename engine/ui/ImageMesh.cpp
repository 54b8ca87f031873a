// Meshes of images: simple, sliced, tiled and filled.

#include "engine/ui/Image.h"

/// What all of them start from.
struct Image::Shape
{
    const Sprite* sprite;
    Rect rect;   ///< that the image covers
    Vector2 low; ///< lower corner of the sprite in it, without its transparent margin
    Vector2 high;
    // Border widths after AdjustedBorder has scaled them, so left plus right never exceeds the
    // width of a rectangle that has one, and the same holds for the height.
    Vector4 border; ///< in canvas units: left, bottom, right, top
    Vector4 outer;  ///< texture coordinates of the lower left and upper right corner
    Color32 color;
};

// Works out the border widths that fit into the given rectangle, one axis at a time. Pixels become
// canvas units first, then the widths follow the size that pixel adjustment gave the rectangle,
// and at last they shrink together if both sides do not fit. Without a sprite there is no border.
Vector4 Image::AdjustedBorder(const Rect& rect) const
{
    const Sprite* shown = activeSprite();
    if (!shown)
        return Vector4(0);
    Vector4 border = shown->border() / pixelsPerUnit();
    for (int axis : {0, 1})
    {
        float whole = rectTransform()->size()[axis], size = rect.size()[axis];
        // An axis whose original size is zero is left alone, since the ratio would divide by it.
        if (whole != 0 && size != whole)
            border[axis] *= size / whole, border[axis + 2] *= size / whole;
        float both = border[axis] + border[axis + 2];
        if (size < both && both != 0)
        {
            // Both sides keep their proportion. Borders of 30 and 10 in a width of 20 get a share
            // of 0.5 and become 15 and 5. A negative size counts as zero, so the widths cannot
            // turn negative.
            float share = std::max(size, 0.0f) / both;
            border[axis] *= share;
            border[axis + 2] *= share;
        }
    }
    return border;
}

// Picks one way to build the mesh. Cases that need no special mesh end in the single quad at the
// bottom: a sliced image whose sprite has no border, and a filled one whose amount is 1 or more.
void Image::OnPopulateMesh(GraphicMesh& mesh)
{
    const Sprite* shown = activeSprite();
    if (!shown)
        return Graphic::OnPopulateMesh(mesh);
    Rect rect = pixelAdjustedRect();
    Vector4 cut = shown->padding;
    // The padding was trimmed off the sprite, so the full picture is the sprite plus its padding.
    // With a sprite 80 wide and 10 cut off on both sides, the whole is 100, and in a rectangle 200
    // wide the quad begins and ends 20 inside it.
    Vector2 whole = shown->rect().size() + Vector2(cut.x + cut.z, cut.y + cut.w);
    // Keeps the divisions below from dividing by zero for an empty sprite.
    whole = glm::max(whole, Vector2(1));
    Shape shape{shown,
                rect,
                rect.min() + rect.size() * Vector2(cut.x, cut.y) / whole,
                rect.max() - rect.size() * Vector2(cut.z, cut.w) / whole,
                AdjustedBorder(rect),
                shown->outerUv(),
                ToColor32(color())};
    bool hasBorder = shown->border() != Vector4(0);
    if (m_type == Type::Sliced && hasBorder)
        AddSlices(mesh, SlicesOf(rect));
    else if (m_type == Type::Tiled)
        AddTiled(mesh, shape);
    else if (m_type == Type::Filled && m_fillAmount < 1)
        AddFilled(mesh, shape);
    else
        mesh.AddQuad(shape.low, shape.high, shape.color, {shape.outer.x, shape.outer.y},
                     {shape.outer.z, shape.outer.w});
}

// Gives four grid lines per axis, from low to high, with the texture coordinates that belong to
// them: x of entry i is a vertical line, y a horizontal one. The outer lines lie inside the
// rectangle by the padding, the inner ones by the border.
Image::Slices Image::SlicesOf(const Rect& rect) const
{
    const Sprite* shown = activeSprite();
    if (!shown)
        return {};
    Vector4 border = AdjustedBorder(rect), cut = shown->padding / pixelsPerUnit();
    Vector4 outer = shown->outerUv(), inner = shown->innerUv();
    Vector2 low = rect.min(), high = rect.max();
    return {{low + Vector2(cut.x, cut.y), low + Vector2(border.x, border.y),
             high - Vector2(border.z, border.w), high - Vector2(cut.z, cut.w)},
            {{outer.x, outer.y}, {inner.x, inner.y}, {inner.z, inner.w}, {outer.z, outer.w}}};
}

// Draws the cells between neighbouring grid lines. Cell x reaches from line x to line x + 1, so
// the four lines allow at most three columns and three rows. Cell (1, 1) is the centre.
void Image::AddSlices(GraphicMesh& mesh, const Slices& slices, int columns, int rows) const
{
    const auto& [places, uvs] = slices;
    Color32 shade = ToColor32(color());
    for (int x = 0; x < columns; ++x)
        for (int y = 0; y < rows; ++y)
            if (m_fillCenter || x != 1 || y != 1)
                mesh.AddQuad({places[x].x, places[y].y}, {places[x + 1].x, places[y + 1].y}, shade,
                             {uvs[x].x, uvs[y].y}, {uvs[x + 1].x, uvs[y + 1].y});
}

// The sampler can repeat only a whole texture. So the sprite must cover all of it, have no border
// that would stay in place, and the texture must be set to wrap.
bool Image::TextureRepeats() const
{
    const Sprite* shown = activeSprite();
    return shown && shown->border() == Vector4(0) && shown->outerUv() == Vector4(0, 0, 1, 1) &&
           shown->texture() && shown->texture()->wrapMode == TextureWrap::Repeat;
}

// Fills the room inside the borders with copies of the sprite's middle part, either as one quad
// with a repeating texture or as separate quads by way of AddTiles.
void Image::AddTiled(GraphicMesh& mesh, const Shape& shape) const
{
    const Vector4& border = shape.border;
    Vector4 pixels = shape.sprite->border();
    Vector2 tile =
        (shape.sprite->rect().size() - Vector2(pixels.x + pixels.z, pixels.y + pixels.w)) / pixelsPerUnit();
    Vector2 low = shape.rect.min() + Vector2(border.x, border.y);
    Vector2 high = shape.rect.max() - Vector2(border.z, border.w), room = high - low;
    // Borders that take up the whole sprite leave a middle without size. The tile then becomes as
    // large as the room, which gives one stretched tile instead of a division by zero.
    for (int axis : {0, 1})
        if (tile[axis] <= 0)
            tile[axis] = room[axis];
    // Has to come before the divisions by the tile, which the loop above may have set to a room of
    // zero or less.
    if (glm::any(glm::lessThanEqual(room, Vector2(0))))
        return;

    if (TextureRepeats())
    {
        // Coordinates beyond 1 make the texture repeat: a room of 250 with tiles of 100 ends at
        // 2.5, two and a half copies.
        if (m_fillCenter)
            mesh.AddQuad(low, high, shape.color, {0, 0}, room / tile);
        return;
    }

    // Larger tiles where there would be too many.
    Vector2 count = glm::ceil(room / tile);
    // A quad takes four vertices.
    constexpr float c_max = GraphicMesh::c_maxVertices / 4;
    // The added 2 stands for the border column and row on both sides.
    if (float cells = (count.x + 2) * (count.y + 2); cells > c_max)
    {
        // The root spreads the reduction over both axes. If the limit were 2500 cells, 98 by 98
        // tiles would make 10000 cells with borders, so the factor is 0.5 and 47 by 47 tiles
        // remain, 2401 cells with borders.
        count = glm::max(glm::floor(count * std::sqrt(c_max / cells)) - Vector2(2), Vector2(1));
        tile = room / count;
    }
    AddTiles(mesh, shape.rect, tile, count, m_fillCenter);
}

// Cuts both axes into spans on their own, then draws a quad for every pair of column and row.
// Corners thus appear once, edges repeat along their side, and the centre repeats both ways.
void Image::AddTiles(GraphicMesh& mesh, const Rect& rect, Vector2 tile, Vector2 count, bool withCenter) const
{
    struct Span
    {
        float from, to, uvFrom, uvTo;
        bool isBorder;
    };
    Slices slices = SlicesOf(rect);
    slices.places[0] = rect.min(); // tiles pay no heed to what was cut off around the sprite
    slices.places[3] = rect.max();
    auto spans = [&](int axis)
    {
        std::vector<Span> found;
        auto at = [&](int line) { return slices.places[line][axis]; };
        auto uv = [&](int line) { return slices.uvs[line][axis]; };
        // A border without width gets no span, which saves its empty quads.
        if (at(1) > at(0))
            found.push_back({at(0), at(1), uv(0), uv(1), true});
        for (int i = 0; i < static_cast<int>(count[axis]); ++i)
        {
            float from = at(1) + tile[axis] * static_cast<float>(i);
            // The last tile is cut at the inner line, and its texture by the same share. With a
            // room of 250 and tiles of 100, the third begins at 200, has a share of 0.5 and ends
            // at 250.
            float share = std::min((at(2) - from) / tile[axis], 1.0f);
            found.push_back({from, from + tile[axis] * share, uv(1), Lerp(uv(1), uv(2), share), false});
        }
        if (at(3) > at(2))
            found.push_back({at(2), at(3), uv(2), uv(3), true});
        return found;
    };
    Color32 shade = ToColor32(color());
    std::vector<Span> columns = spans(0), rows = spans(1);
    for (const Span& column : columns)
        for (const Span& row : rows)
            if (withCenter || column.isBorder || row.isBorder)
                mesh.AddQuad({column.from, row.from}, {column.to, row.to}, shade, {column.uvFrom, row.uvFrom},
                             {column.uvTo, row.uvTo});
}

void Image::AddFilled(GraphicMesh& mesh, const Shape& shape) const
{
    if (m_fillAmount <= 0)
        return;
    const Vector4& uv = shape.outer;
    // Relies on the order of the enumeration: the straight methods come first, up to Vertical.
    if (m_fillMethod <= FillMethod::Vertical)
    {
        int axis = m_fillMethod == FillMethod::Vertical;
        Vector2 low(0), high(1); // fractions of the sprite
        // Origin 1 fills from the upper end of the axis. An amount of 0.3 then covers 0.7 to 1
        // instead of 0 to 0.3.
        if (m_fillOrigin == 1)
            low[axis] = 1 - m_fillAmount;
        else
            high[axis] = m_fillAmount;
        Vector2 size = shape.high - shape.low, uvLow(uv.x, uv.y), uvSize(uv.z - uv.x, uv.w - uv.y);
        mesh.AddQuad(shape.low + size * low, shape.low + size * high, shape.color, uvLow + uvSize * low,
                     uvLow + uvSize * high);
        return;
    }

    // The rest turns about a point. Each quarter around it is a rectangle with that point in a corner, cut by a
    // ray from there.
    auto add = [&](std::span<const Vector2, 4> shares)
    {
        Vertex corners[4];
        for (int i = 0; i < 4; ++i)
        {
            // The shares are fractions of the sprite. Position and texture coordinate use the same
            // ones, so a cut hides part of the picture without distorting it.
            Vector2 place = glm::mix(shape.low, shape.high, shares[i]);
            corners[i].position = {place, 0};
            corners[i].uv0 = {glm::mix(Vector2(uv.x, uv.y), Vector2(uv.z, uv.w), shares[i]), 0, 0};
            corners[i].color = shape.color;
        }
        mesh.AddQuad(corners);
    };
    // Fills one quarter from the side center-start towards the side center-end. Amounts below 0 or
    // above 1 are welcome and mean nothing or all of it, so callers can simply subtract the
    // quarters before this one.
    auto quarter = [&](Vector2 center, Vector2 start, Vector2 end, float amount)
    {
        if (amount <= 0)
            return;
        Vector2 far = start + end - center;
        if (amount >= 1)
            return add(std::array{center, start, far, end});
        // The amount is a share of 90 degrees, measured in fractions of the sprite. Up to 45
        // degrees the ray meets the edge from start to far, at tan of the angle along it. Beyond
        // that it meets the edge from end to far, at the inverse: 2/3 is 60 degrees, which cuts at
        // 0.577 from end.
        float slope = std::tan(amount * glm::half_pi<float>());
        if (amount <= 0.5f)
        {
            Vector2 cut = glm::mix(start, far, slope);
            // A triangle, with its last corner doubled because a quad needs four.
            add(std::array{center, start, cut, cut});
        }
        else
            add(std::array{center, start, far, glm::mix(end, far, 1 / slope)});
    };

    // Corners of the sprite and middles of its edges, clockwise from the lower left.
    static constexpr Vector2 c_around[] = {{0, 0}, {0, 0.5f}, {0, 1}, {0.5f, 1},
                                           {1, 1}, {1, 0.5f}, {1, 0}, {0.5f, 0}};
    // The mask wraps around in both directions: place 9 is 1, and place -1 is 7.
    auto at = [](int place) { return c_around[place & 7]; };
    // Two places are a quarter of the way around: from corner to corner, or from the middle of one
    // edge to the next.
    int step = m_fillClockwise ? 2 : -2;
    if (m_fillMethod == FillMethod::Radial90)
    {
        int corner = m_fillOrigin * 2;
        quarter(at(corner), at(corner + step), at(corner - step), m_fillAmount);
    }
    else if (m_fillMethod == FillMethod::Radial180)
    {
        // Around the middle of an edge: from one half of it over to the other.
        int edge = m_fillOrigin * 2 - 1;
        // Origin 0 gives place -1, the middle of the lower edge, with the middle of the upper edge
        // across.
        Vector2 center = at(edge), across = at(edge + 4);
        // Both quarters share the amount. At 0.75 the first gets 1.5 and is full, the second gets
        // 0.5.
        quarter(center, at(edge + step / 2), across, m_fillAmount * 2);
        quarter(center, across, at(edge - step / 2), m_fillAmount * 2 - 1);
    }
    else
    {
        Vector2 center(0.5f);
        // Origin 0 starts at the middle of the lower edge, 1 at the right, 2 at the top and 3 at
        // the left.
        int edge = -1 - m_fillOrigin * 2;
        // An amount of 0.6 makes 2.4 quarters: two full ones, one with 0.4, and a last one that
        // gets -0.6 and draws nothing.
        for (int i = 0; i < 4; ++i)
            quarter(center, at(edge + step * i), at(edge + step * (i + 1)),
                    m_fillAmount * 4 - static_cast<float>(i));
    }
}
