// Layout and quads of text-mesh texts.

#include "engine/objects/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/FontUse.h"
#include "engine/ui/TextMeshText.h"

/// Face, outline and underlay, packed into whole numbers of 24 bits that pass through floats exactly. The font's
/// shader takes them apart again.
struct TextMeshText::Style
{
    // The order of the fields matters, as PackStyle fills them by position.
    Vector4 tangentColor; ///< the three parameters of six bits a value, the last one twice
    Vector2 uvs3;         ///< colours of outline and underlay
    Vector2 uvs4;         ///< the first two parameters

    void Write(Vertex& vertex) const
    {
        vertex.tangent = {1, 1, 1, tangentColor.w};
        vertex.uv2 = {uvs3, 0, 0};
        vertex.uv3 = {uvs4, 0, 0};
    }
    /// Lines have no glyph of their own and carry all parameters in the tangent.
    void WriteToStroke(Vertex& vertex) const
    {
        vertex.tangent = tangentColor;
        vertex.uv2 = {uvs3, 0, 0};
    }
};

// Each parameter is mapped from its range to 0 to 1 and then to 0 to 63. An underlay offset from
// -2 to 2 becomes (0 + 2) * 0.25 * 63 = 31 for the value 0. Nothing is clamped: a value outside
// its range would spill into the bits of its neighbours. The order of the bits is a contract with
// the shader.
TextMeshText::Style TextMeshText::PackStyle() const
{
    // The alpha is left out, as three bytes already fill the 24 bits; it travels in `rest`.
    auto color = [](Color32 color) { return static_cast<float>(color.r << 16 | color.g << 8 | color.b); };
    auto six = [](float value) { return static_cast<int>(value * 63); };
    auto pack = [](int a, int b, int c, int d) { return static_cast<float>(a << 18 | b << 12 | c << 6 | d); };
    float face =
        pack(six(faceSoftness), six((faceDilate + 1) * 0.5f), six(outlineThickness), six(outlineWidth));
    float underlay = pack(six((outlineBrightness - 1) * 0.25f), six((underlayOffsetX + 2) * 0.25f),
                          six((underlayOffsetY + 2) * 0.25f), six((underlayDilate + 2) * 0.25f));
    // The last six bits hold two switches of three bits each: the upper three for the outline, the
    // lower three for the underlay.
    float rest = pack(six(underlaySoftness), six(static_cast<float>(m_outlineColor.a) / 255),
                      six(static_cast<float>(underlayColor.a) / 255),
                      (useOutline ? 0x38 : 0) | (useUnderlay ? 0x07 : 0));
    return {{face, underlay, rest, rest}, {color(m_outlineColor), color(underlayColor)}, {face, underlay}};
}

// Reads the markup, sets the advances and breaks the lines, all into the caller's lists. The same
// path serves drawing, measuring and carets, so they agree on every line break. Without a sprite
// asset, names are not found and their tags are not accepted.
Vector2 TextMeshText::Flow(std::string_view text, std::vector<TextCharacter>& characters,
                           std::vector<TextLine>& lines, std::vector<TextLink>* links, Vector2 room,
                           bool wraps) const
{
    SpriteFinder sprites = [this](std::string_view name)
    { return m_spriteAsset ? m_spriteAsset->Find(name) : -1; };
    ReadMarkup(text, {m_fontSize, color(), m_fontStyle}, m_richText ? MarkupKind::Mesh : MarkupKind::None,
               characters, links, &sprites);
    Font& used = *font();
    constexpr float c_unit = Font::c_distanceSize;
    for (TextCharacter& character : characters)
    {
        // Advances are taken at the one size of the distance fields and scaled, so fractional
        // sizes need no glyphs of their own.
        float scale = character.size / c_unit;
        if (character.kind == TextCharacter::Box)
        {
            // An index beyond the list, an empty entry or a sprite without height gives a ratio of
            // 0. The box then has no advance, and OnPopulateMesh skips it.
            const Sprite* sprite =
                m_spriteAsset && character.sprite < static_cast<int>(m_spriteAsset->sprites.size())
                    ? m_spriteAsset->sprites[character.sprite].get()
                    : nullptr;
            float ratio =
                sprite && sprite->rect().height > 0 ? sprite->rect().width / sprite->rect().height : 0;
            // Sprites are as high as the font size at their place and keep their proportions: 64
            // by 32 at size 20 gives 40 by 20.
            character.box = {character.size * ratio, character.size};
            character.advance = character.box.x;
        }
        else if (character.kind == TextCharacter::Glyph && character.code >= ' ')
            character.advance =
                used.GetAdvance(character.code, Font::c_distanceSize, character.style) * scale;
        else if (character.kind == TextCharacter::Glyph && character.code == '\t')
            character.advance = 4 * used.GetAdvance(' ', Font::c_distanceSize) * scale;
    }
    // Lines are never cut here, so the drawing code need not look at isCut.
    TextFlow flow{&used, room, wraps, false, m_alignment, m_lineSpacing};
    FlowText(characters, flow, lines);
    return SizeOfText(flow, lines);
}

// An infinite width asks for the size without wrapping. The height of the room may be 0, since it
// only moves the pens and not the size.
Vector2 TextMeshText::GetPreferredSize(float width) const
{
    // Scratch lists that keep their memory between calls; m_characters and m_lines, which belong
    // to the drawn text, stay untouched.
    static std::vector<TextCharacter> s_characters;
    static std::vector<TextLine> s_lines;
    bool wraps = std::isfinite(width);
    return Flow(m_text, s_characters, s_lines, nullptr, {wraps ? width : 0, 0}, wraps);
}

void TextMeshText::GetPens(std::vector<Vector2>& pens) const
{
    std::vector<TextCharacter> characters;
    std::vector<TextLine> lines;
    const Rect& rect = rectTransform()->rect();
    // An empty text has no line to stand on.
    Flow(m_text.empty() ? " " : m_text, characters, lines, nullptr, rect.size(), m_wraps);
    PensOf(characters, lines, pens);
    if (m_text.empty())
        pens.pop_back();
    // The layout counts from the upper left corner of the rectangle, whereas callers expect the
    // rectangle's own space.
    for (Vector2& pen : pens)
        pen += Vector2(rect.x, rect.max().y);
}

/// Corners as glyphs have them: upper left, upper right, lower right, lower left.
Color TextMeshText::CornerColor(int corner) const
{
    // White leaves the other colour unchanged in Product.
    if (!m_usesGradient)
        return c_white;
    const VertexGradient& gradient = m_gradient;
    // Corners 1 and 2 are on the right, 2 and 3 at the bottom.
    bool right = corner == 1 || corner == 2, lower = corner >= 2;
    switch (m_gradientMode)
    {
    case GradientMode::Single:
        return gradient.topLeft;
    case GradientMode::Horizontal:
        // A horizontal gradient uses just the two upper colours, a vertical one the two on the
        // left.
        return right ? gradient.topRight : gradient.topLeft;
    case GradientMode::Vertical:
        return lower ? gradient.bottomLeft : gradient.topLeft;
    default:
        return lower ? (right ? gradient.bottomRight : gradient.bottomLeft)
                     : (right ? gradient.topRight : gradient.topLeft);
    }
}

namespace
{
// Multiplies channel by channel, alpha included, so a half transparent gradient also fades the
// text.
Color32 Product(Color32 a, Color b)
{
    Color color = a.ToColor();
    return ToColor32({color.r * b.r, color.g * b.g, color.b * b.b, color.a * b.a});
}

/// Places and coordinates of a quad, from the upper left clockwise.
void SetCorners(std::span<Vertex, 4> corners, Vector2 low, Vector2 high, Vector2 uvLow, Vector2 uvHigh)
{
    corners[0].position = {low.x, high.y, 0};
    corners[1].position = {high, 0};
    corners[2].position = {high.x, low.y, 0};
    corners[3].position = {low, 0};
    corners[0].uv0 = {uvLow.x, uvHigh.y, 0, 0};
    corners[1].uv0 = {uvHigh, 0, 0};
    corners[2].uv0 = {uvHigh.x, uvLow.y, 0, 0};
    corners[3].uv0 = {uvLow, 0, 0};
}
} // namespace

// Adds nothing for a glyph without a box, so unlike in TextMeasurer the vertices cannot be found
// by character index. The gradient spans each glyph, not the whole text.
void TextMeshText::AddGlyph(GraphicMesh& mesh, const TextCharacter& character, Vector2 pen,
                            const Style& style) const
{
    const Glyph& glyph = font()->GetDistanceGlyph(character.code, character.style);
    if (glyph.box.width <= 0)
        return;
    float scale = character.size / Font::c_distanceSize;
    std::array<Vertex, 4> corners;
    // The pen is not rounded to pixels; position and size are scaled from the distance size by the
    // same factor.
    SetCorners(corners, pen + glyph.box.min() * scale, pen + glyph.box.max() * scale, glyph.place.min(),
               glyph.place.max());
    for (int corner = 0; corner < 4; ++corner)
    {
        corners[corner].color = Product(character.color, CornerColor(corner));
        style.Write(corners[corner]);
    }
    mesh.AddQuad(corners);
}

// Only for boxes with an advance: Flow gives them one only if the asset and the sprite exist,
// which is why neither is checked here.
void TextMeshText::AddSprite(GraphicMesh& mesh, const TextCharacter& character, Vector2 pen) const
{
    const Sprite& sprite = *m_spriteAsset->sprites[character.sprite];
    // Its foot lies a little below the line, as that of a letter in a box does.
    Vector2 low = pen + Vector2(0, character.size * font()->descent() / 2), high = low + character.box;
    Vector4 uv = sprite.outerUv();
    std::array<Vertex, 4> corners;
    SetCorners(corners, low, high, {uv.x, uv.y}, {uv.z, uv.w});
    // An untinted sprite stays in its own colours but takes the alpha, so that it fades together
    // with the text.
    Color32 tint =
        m_tintsSprites || character.tinted ? character.color : Color32{255, 255, 255, character.color.a};
    for (int corner = 0; corner < 4; ++corner)
        corners[corner].color =
            m_usesSpriteGradient ? Product(tint, corner < 2 ? m_spriteTopColor : m_spriteBottomColor) : tint;
    mesh.AddQuad(corners);
}

// Draws underlines and strikethroughs as one quad for each run of equal characters. Uses
// m_characters and m_lines, so Flow must have filled them before.
void TextMeshText::AddStrokes(GraphicMesh& mesh, Vector2 corner, const Style& style) const
{
    // The middle of a stroke's glyph is solid all over.
    const Rect& place = font()->GetDistanceGlyph('_').place;
    auto add = [&](std::size_t first, std::size_t end, float height)
    {
        const TextCharacter &from = m_characters[first], &to = m_characters[end - 1];
        // A stroke is 0.07 of the font size thick. At size 20 that is 1.4, with an underline
        // centred 2.4 below the baseline and a strikethrough 5.6 above it.
        float half = from.size * 0.035f, y = from.pen.y + from.size * height;
        std::array<Vertex, 4> corners;
        // The same point serves as both ends of the coordinates, so the whole quad samples the
        // solid middle. The first character gives height and size, the last one the right end.
        SetCorners(corners, corner + Vector2(from.pen.x, y - half),
                   corner + Vector2(to.pen.x + to.advance, y + half), place.center(), place.center());
        for (int i = 0; i < 4; ++i)
        {
            corners[i].color = Product(from.color, CornerColor(i));
            style.WriteToStroke(corners[i]);
        }
        mesh.AddQuad(corners);
    };
    // Runs end with their line, as the pens start again at the left on the next one.
    for (const TextLine& line : m_lines)
        for (bool TextCharacter::*mark : {&TextCharacter::underlined, &TextCharacter::struckThrough})
            for (std::size_t i = line.first; i < line.end;)
            {
                std::size_t end = i;
                // A change of colour or size starts a new stroke, because a quad has a single
                // colour and thickness apart from the gradient.
                auto joins = [&](const TextCharacter& next) {
                    return next.*mark && next.color == m_characters[i].color &&
                           next.size == m_characters[i].size;
                };
                while (end < line.end && joins(m_characters[end]))
                    ++end;
                // Runs of nothing but markup have no width and get no stroke.
                if (end > i &&
                    m_characters[end - 1].pen.x + m_characters[end - 1].advance > m_characters[i].pen.x)
                    add(i, end, mark == &TextCharacter::underlined ? -0.12f : 0.28f);
                // An unmarked character leaves `end` at i, and the + 1 is what moves the loop on.
                i = std::max(end, i + 1);
            }
}

// Flow has to come first, as it fills the characters and lines that everything below reads, and
// the links as well. Glyphs and strokes go into the given mesh; sprites have another texture and
// are gathered in a mesh of their own.
void TextMeshText::OnPopulateMesh(GraphicMesh& mesh)
{
    const Rect& rect = rectTransform()->rect();
    Vector2 corner(rect.x, rect.max().y);
    Flow(m_text, m_characters, m_lines, &m_links, rect.size(), m_wraps);
    FontUse::Note(*font());
    Style style = PackStyle();
    GraphicMesh sprites;
    for (const TextCharacter& character : m_characters)
    {
        // Spaces and control characters have no quad; they count only through their advances.
        if (character.kind == TextCharacter::Glyph && character.code > ' ')
            AddGlyph(mesh, character, corner + character.pen, style);
        else if (character.kind == TextCharacter::Box && character.advance > 0)
            AddSprite(sprites, character, corner + character.pen);
    }
    AddStrokes(mesh, corner, style);
    // Called even without sprites, so that those of the previous text disappear.
    ShowSprites(sprites);
    // The packed style travels in the tangent and further coordinate sets, which the canvas has to
    // pass on to the shader.
    if (Canvas* drawnBy = canvas())
        drawnBy->AddShaderChannels(ShaderChannels::All);
}

// The child object is made when the first sprite appears and kept from then on. Later texts
// without sprites hand it an empty mesh.
void TextMeshText::ShowSprites(const GraphicMesh& sprites)
{
    if (!m_subMesh && sprites.vertices.empty())
        return;
    if (!m_subMesh)
    {
        auto* object = SceneObject::Make("SubMesh", transform());
        object->hidden = true;
        object->setLayer(sceneObject()->layer());
        m_subMesh = object->AddComponent<TextMeshSubMesh>();
    }
    // The same rectangle around the same point, so that places need no change.
    RectTransform& place = *m_subMesh->rectTransform();
    // Anchors at opposite corners and no size difference make the child as large as this
    // rectangle. The pivot is copied each time because it may have changed since the child was
    // made.
    place.setAnchorMin({0, 0});
    place.setAnchorMax({1, 1});
    place.setPivot(rectTransform()->pivot());
    place.setSizeDelta({0, 0});
    place.setAnchoredPosition({0, 0});
    // One texture serves the whole mesh, so the first sprite stands for all of them. If that entry
    // is empty, no texture is passed.
    const Sprite* first =
        m_spriteAsset && !m_spriteAsset->sprites.empty() ? m_spriteAsset->sprites[0].get() : nullptr;
    m_subMesh->Show(sprites, first ? first->texture() : nullptr,
                    m_spriteAsset ? m_spriteAsset->material : nullptr);
}
