/*
 * Builds the mesh of a text and measures it for layout. GetSettings gathers the fields for one
 * TextMeasurer that all texts share; it works in pixels of the canvas, and its sizes and vertices
 * are divided by the scale factor to get back to units. As the measurer is shared, its results
 * belong to the text that used it last and must be taken before the next one. FontUse is told when
 * a text is enabled, disabled or built.
 */
#include "engine/ui/Text.h"

#include "engine/objects/Register.h"
#include "engine/rendering/materials/BuiltIn.h"
#include "engine/ui/BuiltText.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/FontUse.h"

REGISTER_ENUM(Text::HorizontalOverflow)
{
    c.Value("Wrap", Text::HorizontalOverflow::Wrap);
    c.Value("Overflow", Text::HorizontalOverflow::Overflow);
}

REGISTER_ENUM(Text::VerticalOverflow)
{
    c.Value("Truncate", Text::VerticalOverflow::Truncate);
    c.Value("Overflow", Text::VerticalOverflow::Overflow);
}

REGISTER(Text, Graphic)
{
    c.Field<&Text::m_text>("text", Marks::Content);
    c.Field<&Text::m_font>("font", Marks::Content);
    c.Property<&Text::text, &Text::setText>("text");
    c.Property<&Text::font, &Text::setFont>("font");
    c.Property<&Text::fontSize, &Text::setFontSize>("fontSize", Marks::All);
    c.Property<&Text::fontStyle, &Text::setFontStyle>("fontStyle", Marks::All);
    c.Property<&Text::alignment, &Text::setAlignment>("alignment", Marks::All);
    c.Property<&Text::alignByGeometry, &Text::setAlignByGeometry>("alignByGeometry", Marks::All);
    c.Property<&Text::lineSpacing, &Text::setLineSpacing>("lineSpacing", Marks::All);
    c.Property<&Text::horizontalOverflow, &Text::setHorizontalOverflow>("horizontalOverflow", Marks::All);
    c.Property<&Text::verticalOverflow, &Text::setVerticalOverflow>("verticalOverflow", Marks::All);
    c.Property<&Text::supportRichText, &Text::setSupportRichText>("supportRichText", Marks::All);
    c.Property<&Text::preferredWidth>("preferredWidth");
    c.Property<&Text::preferredHeight>("preferredHeight");
    c.Property<&Text::pixelsPerUnit>("pixelsPerUnit");
    c.Operation<&Text::GetSettings>("GetSettings");
}

namespace
{
/// One for all: its buffers have grown to the longest text and need no more memory.
TextMeasurer& Measurer()
{
    static Ref<TextMeasurer> s_measurer = New<TextMeasurer>();
    return *s_measurer;
}
} // namespace

void Text::setText(const std::string& text)
{
    Set(m_text, text);
}

float Text::pixelsPerUnit() const
{
    const Canvas* drawnBy = canvas();
    float factor = drawnBy ? drawnBy->scaleFactor() : 1;
    // Callers divide by the result, so it must not be zero.
    return factor > 0 ? factor : 1;
}

TextSettings Text::GetSettings(Vector2 extents) const
{
    return {m_font,
            m_fontSize,
            m_fontStyle,
            color(),
            m_alignment,
            m_lineSpacing,
            m_supportRichText,
            m_horizontalOverflow == HorizontalOverflow::Wrap,
            m_verticalOverflow == VerticalOverflow::Truncate,
            m_alignByGeometry,
            extents,
            rectTransform()->pivot(),
            pixelsPerUnit()};
}

float Text::preferredWidth() const
{
    TextSettings settings = GetSettings({0, 0});
    // A text 300 pixels wide on a canvas of scale 2 needs 150 units.
    return Measurer().GetPreferredWidth(m_text, settings) / settings.scaleFactor;
}

float Text::preferredHeight() const
{
    // Wrapped text gets higher as it gets narrower, so the current width is passed in; it must be
    // up to date before the height is asked for.
    TextSettings settings = GetSettings({rectTransform()->size().x, 0});
    return Measurer().GetPreferredHeight(m_text, settings) / settings.scaleFactor;
}

void Text::GetPens(std::vector<Vector2>& pens) const
{
    const Rect& rect = rectTransform()->rect();
    Measurer().GetPens(m_text, GetSettings(rect.size()), pens);
    // The measurer counts from the upper left corner of the rectangle; this moves the pens to the
    // transform's own coordinates.
    for (Vector2& pen : pens)
        pen += Vector2(rect.x, rect.max().y);
}

LayoutSize Text::GetLayoutSize(int axis) const
{
    return {0, axis ? preferredHeight() : preferredWidth(), -1};
}

Texture* Text::mainTexture() const
{
    return m_font ? m_font->texture() : nullptr;
}

void Text::OnEnable()
{
    // Done before the base class and FontUse see the text, so both find a font already set.
    if (!m_font)
        m_font = Font::Packaged();
    Graphic::OnEnable();
    FontUse::Add(*this);
}

void Text::OnDisable()
{
    // The reverse of the order in OnEnable.
    FontUse::Remove(*this);
    Graphic::OnDisable();
}

const std::vector<TextLine>& LinesOfBuiltText()
{
    // Lines of the text handled last. Read them right after building it, since another text reuses
    // the same measurer.
    return Measurer().lines();
}

void Text::OnPopulateMesh(GraphicMesh& mesh)
{
    TextMeasurer& measurer = Measurer();
    TextSettings settings = GetSettings(rectTransform()->size());
    // Without a result the mesh is left as it came.
    if (!measurer.Populate(m_text, settings))
        return;
    FontUse::Note(*m_font);
    // Exchanges the buffers instead of copying, so the measurer no longer holds these vertices
    // afterwards.
    measurer.SwapVertices(mesh.vertices);
    // Each letter is a quad of four vertices. Those beyond the limit of a mesh get no triangles
    // and are not drawn.
    std::size_t quads = std::min(mesh.vertices.size(), GraphicMesh::c_maxVertices) / 4;
    auto triangles = BuiltIn::QuadTriangles(quads);
    mesh.triangles.assign(triangles.begin(), triangles.end());
    // At scale 1 pixels and units are the same, and the pass over all vertices is saved.
    if (settings.scaleFactor != 1)
        for (Vertex& vertex : mesh.vertices)
            vertex.position /= settings.scaleFactor;
}
