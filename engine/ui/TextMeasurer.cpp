/*
 * Lays out plain texts, measures them and makes their vertices. Every public call with a font goes
 * through Flow, which reads the markup, looks up the advances and breaks the lines, leaving the
 * result in m_characters and m_lines. Populate builds quads from these, GetPens caret positions,
 * and the preferred sizes use only the total that Flow returns. As the lists are shared, measuring
 * after Populate replaces the lines but leaves the vertices.
 */
#include "engine/ui/TextMeasurer.h"

#include "engine/objects/Register.h"

REGISTER(TextSettings)
{
    c.Field<&TextSettings::font>("font");
    c.Field<&TextSettings::fontSize>("fontSize");
    c.Field<&TextSettings::fontStyle>("fontStyle");
    c.Field<&TextSettings::color>("color");
    c.Field<&TextSettings::alignment>("alignment");
    c.Field<&TextSettings::lineSpacing>("lineSpacing");
    c.Field<&TextSettings::richText>("richText");
    c.Field<&TextSettings::wraps>("wraps");
    c.Field<&TextSettings::cuts>("cuts");
    c.Field<&TextSettings::alignByGeometry>("alignByGeometry");
    c.Field<&TextSettings::extents>("extents");
    c.Field<&TextSettings::pivot>("pivot");
    c.Field<&TextSettings::scaleFactor>("scaleFactor");
}

REGISTER(TextMeasurer, Counted)
{
    c.Operation<&TextMeasurer::Populate>("Populate");
    c.Property<&TextMeasurer::vertices>("vertices");
    c.Property<&TextMeasurer::characterCount>("characterCount");
    c.Operation<&TextMeasurer::GetPreferredWidth>("GetPreferredWidth");
    c.Operation<&TextMeasurer::GetPreferredHeight>("GetPreferredHeight");
}

namespace
{
// Fonts are asked for whole sizes of at least 1: 12.4 becomes 12, and 0.3 becomes 1.
int SizeOf(float size)
{
    return std::max(static_cast<int>(std::lround(size)), 1);
}
} // namespace

// Works in units, without the scale factor, so line breaks stay the same at every resolution. The
// font must not be null; the callers check that.
Vector2 TextMeasurer::Flow(std::string_view text, const TextSettings& settings, bool measuresWidth)
{
    // Only the common tags are known here, and no links or sprites are collected.
    ReadMarkup(text, {static_cast<float>(settings.fontSize), settings.color, settings.fontStyle},
               settings.richText ? MarkupKind::Plain : MarkupKind::None, m_characters);
    for (TextCharacter& character : m_characters)
    {
        // Hidden markup and control characters other than tabs match no case and keep an advance
        // of 0.
        if (character.kind == TextCharacter::Box)
            character.advance = character.box.x;
        else if (character.kind == TextCharacter::Glyph && character.code >= ' ')
            character.advance =
                settings.font->GetAdvance(character.code, SizeOf(character.size), character.style);
        else if (character.kind == TextCharacter::Glyph && character.code == '\t')
            character.advance = 4 * settings.font->GetAdvance(' ', SizeOf(character.size));
    }
    // To measure the width, wrapping is off, so only line feeds end a line.
    TextFlow flow{settings.font, settings.extents,   settings.wraps && !measuresWidth,
                  settings.cuts, settings.alignment, settings.lineSpacing};
    FlowText(m_characters, flow, m_lines);
    return SizeOfText(flow, m_lines);
}

float TextMeasurer::GetPreferredWidth(std::string_view text, const TextSettings& settings)
{
    return settings.font ? Flow(text, settings, true).x * settings.scaleFactor : 0;
}

// The height depends on the width in `extents` if the text wraps. Their height has no influence,
// nor does cutting: cut lines still count.
float TextMeasurer::GetPreferredHeight(std::string_view text, const TextSettings& settings)
{
    return settings.font ? Flow(text, settings, false).y * settings.scaleFactor : 0;
}

void TextMeasurer::GetPens(std::string_view text, const TextSettings& settings, std::vector<Vector2>& pens)
{
    // Without a font there is still one caret, at the upper left corner.
    pens.assign(1, Vector2(0));
    if (!settings.font)
        return;
    // An empty text has no line to stand on.
    Flow(text.empty() ? " " : text, settings, false);
    PensOf(m_characters, m_lines, pens);
    // The space yields a caret before and one after it; only the first belongs to the empty text.
    if (text.empty())
        pens.pop_back();
}

bool TextMeasurer::Populate(std::string_view text, const TextSettings& settings)
{
    // Cleared first, so that a text without a font does not leave the previous vertices behind.
    m_vertices.clear();
    if (!settings.font)
        return false;
    Flow(text, settings, false);
    float scale = settings.scaleFactor;
    // Upper left corner seen from the pivot: a pivot of 0.5, 0.5 in a rectangle of 200 by 100
    // gives -100, 50.
    Vector2 corner = Vector2(-settings.pivot.x, 1 - settings.pivot.y) * settings.extents;
    m_vertices.resize(m_characters.size() * 4);
    for (const TextLine& line : m_lines)
    {
        std::size_t shown = 0;
        float left = 0, right = 0;
        for (std::size_t i = line.first; i < line.end; ++i)
        {
            const TextCharacter& character = m_characters[i];
            Vector2 pen = (corner + character.pen) * scale;
            // Whatever is not visible keeps low and high at the pen. Its quad has no area but
            // still takes up four vertices, so character i always starts at vertex i * 4.
            Vector2 low = pen, high = pen;
            Rect place{};
            if (character.isCut || character.kind == TextCharacter::Hidden || character.code < ' ')
                ;
            else if (character.kind == TextCharacter::Box)
                high = pen + character.box * scale;
            else
            {
                // The glyph is rendered at its final size in pixels, so its box is not scaled
                // again.
                const Glyph& glyph =
                    settings.font->GetGlyph(character.code, SizeOf(character.size * scale), character.style);
                if (glyph.box.width > 0)
                {
                    // Whole pixels keep the glyphs sharp.
                    low = glm::round(pen) + glyph.box.min();
                    high = low + glyph.box.size();
                    place = glyph.place;
                }
            }
            if (high.x > low.x)
            {
                // The first visible quad sets the left edge, and each further one moves the right
                // edge.
                left = shown++ ? left : low.x;
                right = high.x;
            }
            Vertex* corners = &m_vertices[i * 4];
            corners[0].position = {low.x, high.y, 0};
            corners[1].position = {high, 0};
            corners[2].position = {high.x, low.y, 0};
            corners[3].position = {low, 0};
            corners[0].uv0 = {place.x, place.y + place.height, 0, 0};
            corners[1].uv0 = {place.x + place.width, place.y + place.height, 0, 0};
            corners[2].uv0 = {place.x + place.width, place.y, 0, 0};
            corners[3].uv0 = {place.x, place.y, 0, 0};
            for (int corner = 0; corner < 4; ++corner)
                corners[corner].color = character.color;
        }
        if (!settings.alignByGeometry || shown == 0)
            continue;
        // The same share of the free room, measured at what can be seen.
        float across = static_cast<float>(static_cast<int>(settings.alignment) % 3) / 2;
        float wanted = corner.x * scale + (settings.extents.x * scale - (right - left)) * across;
        // The shift is a whole number, which keeps the glyphs on the pixel grid, and applies to
        // invisible characters too.
        for (std::size_t i = line.first * 4; i < line.end * 4; ++i)
            m_vertices[i].position.x += std::round(wanted - left);
    }
    return true;
}
