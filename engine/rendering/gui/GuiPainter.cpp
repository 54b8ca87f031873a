/*
 * Turns rectangles and texts into clipped, textured quads and collects them until they are added
 * to a draw list. Both fills and glyphs end in Add, which groups consecutive quads of one texture
 * into a piece, and each piece becomes one draw. Measuring and writing share the characters and
 * lines that BreakLines leaves behind, so each call overwrites those of the last.
 */
#include "engine/rendering/gui/GuiPainter.h"

#include "engine/rendering/materials/BuiltIn.h"

namespace
{
int FontSizeOf(const RichCharacter& character, const GuiStyle& style)
{
    return character.size > 0 ? character.size : style.fontSize;
}
} // namespace

// Draws made by AddDraws point into the vertices, so they must not be used after this. The clip
// stays as it was.
void GuiPainter::Clear()
{
    m_vertices.clear();
    m_pieces.clear();
}

void GuiPainter::Add(Rect rect, Vector4 uv, Texture* texture, Color32 color)
{
    Rect shown = Common(rect, m_clip);
    if (shown.width <= 0 || shown.height <= 0)
        return;
    if (shown != rect)
    {
        // The picture's first row is the lowest, the rectangle's the upper one.
        auto u = [&](float x) { return Lerp(uv.x, uv.z, (x - rect.x) / rect.width); };
        // With the upper quarter of a full picture cut off, the new upper edge gets Lerp(1, 0,
        // 0.25) = 0.75. Both lambdas read the uncut rectangle, which is why it is replaced only
        // afterwards.
        auto v = [&](float y) { return Lerp(uv.w, uv.y, (y - rect.y) / rect.height); };
        uv = {u(shown.x), v(shown.y + shown.height), u(shown.x + shown.width), v(shown.y)};
        rect = shown;
    }
    // Pieces follow the order of the elements and are not sorted by texture, so that a text stays
    // after its background.
    if (m_pieces.empty() || m_pieces.back().texture != texture)
        m_pieces.push_back({texture, m_vertices.size()});
    Vertex corner;
    corner.color = color;
    // Lower left, upper left, upper right, lower right, as y grows downwards. AddDraws counts on
    // four vertices for each quad.
    for (auto [x, y] : {std::pair(0, 1), {0, 0}, {1, 0}, {1, 1}})
    {
        corner.position = {rect.x + rect.width * x, rect.y + rect.height * y, 0};
        corner.uv0 = {x ? uv.z : uv.x, y ? uv.y : uv.w, 0, 0};
        m_vertices.push_back(corner);
    }
}

void GuiPainter::Fill(Rect rect, Texture* texture, Color color)
{
    Add(rect, {0, 0, 1, 1}, texture ? texture : BuiltIn::white(), ToColor32(color));
}

// Lines end at line breaks only, never for lack of width. The loop runs one step past the last
// character to close the last line, so an empty text has one line and "a" with a line break after
// it has two. Lines without characters get the height of the style's font size.
void GuiPainter::BreakLines(std::string_view text, const GuiStyle& style)
{
    ReadRichText(text, style.richText, m_characters);
    m_lines.clear();
    Font& font = *Font::Packaged();
    Line line{0, 0, 0, 0};
    for (std::size_t i = 0; i <= m_characters.size(); ++i)
    {
        bool ends =
            i == m_characters.size() || (m_characters[i].character == '\n' && !m_characters[i].isMarkup);
        if (!ends)
        {
            const RichCharacter& character = m_characters[i];
            int size = FontSizeOf(character, style);
            line.height = std::max(line.height, font.lineHeight() * size);
            if (!character.isMarkup)
                line.width += font.GetAdvance(character.character, size, character.style);
            continue;
        }
        if (line.height == 0)
            line.height = font.lineHeight() * style.fontSize;
        line.end = i;
        m_lines.push_back(line);
        line = {i + 1, i + 1, 0, 0};
    }
}

Vector2 GuiPainter::SizeOf(std::string_view text, const GuiStyle& style)
{
    BreakLines(text, style);
    Vector2 size(0);
    for (const Line& line : m_lines)
        size = {std::max(size.x, line.width), size.y + line.height};
    return size;
}

void GuiPainter::Write(Rect rect, std::string_view text, const GuiStyle& style, Color tint)
{
    Vector2 size = SizeOf(text, style);
    Font& font = *Font::Packaged();
    // The alignments count row by row: left, centre, right.
    int column = static_cast<int>(style.alignment) % 3, row = static_cast<int>(style.alignment) / 3;
    // LowerCenter is 7, so column 1 and row 2: half of the free width goes to the left of the text
    // and all of the free height above it. A text larger than its rectangle sticks out, as only
    // the clip cuts it.
    float y = rect.y + (rect.height - size.y) * row / 2;
    for (const Line& line : m_lines)
    {
        float x = std::round(rect.x + (rect.width - line.width) * column / 2);
        float baseline = std::round(y + line.height * font.ascent() / font.lineHeight());
        for (std::size_t i = line.first; i < line.end; ++i)
        {
            const RichCharacter& character = m_characters[i];
            if (character.isMarkup)
                continue;
            Color color = character.hasColor ? character.color.ToColor() : style.textColor;
            Glyph glyph = font.GetGlyph(character.character, FontSizeOf(character, style), character.style);
            if (glyph.box.width > 0)
                Add({x + glyph.box.x, baseline - glyph.box.y - glyph.box.height, glyph.box.width,
                     glyph.box.height},
                    {glyph.place.x, glyph.place.y, glyph.place.x + glyph.place.width,
                     glyph.place.y + glyph.place.height},
                    font.texture(),
                    ToColor32({color.r * tint.r, color.g * tint.g, color.b * tint.b, color.a * tint.a}));
            x += glyph.advance;
        }
        y += line.height;
    }
}

void GuiPainter::AddDraws(DrawList& list, float screenHeight)
{
    Draw draw;
    draw.material = BuiltIn::interface();
    // The overlay counts from the lower left.
    draw.localToWorld[1][1] = -1;
    // Together with the -1 this gives screenHeight - y: 10 from the top of 600 becomes 590.
    draw.localToWorld[3][1] = screenHeight;
    for (std::size_t i = 0; i < m_pieces.size(); ++i)
    {
        std::size_t end = i + 1 < m_pieces.size() ? m_pieces[i + 1].first : m_vertices.size();
        draw.vertices = std::span(m_vertices).subspan(m_pieces[i].first, end - m_pieces[i].first);
        draw.triangles = BuiltIn::QuadTriangles(draw.vertices.size() / 4);
        draw.texture = m_pieces[i].texture;
        list.Add(draw);
    }
}
