#pragma once

#include "engine/rendering/textures/Vertex.h"
#include "engine/ui/TextLayout.h"

/// What a plain text is set with. Lengths are units; results count `scaleFactor` pixels for each.
struct TextSettings
{
    Ref<Font> font;
    int fontSize = 14;
    FontStyle fontStyle = FontStyle::Normal;
    Color color = c_white;
    Anchor alignment = Anchor::UpperLeft;
    float lineSpacing = 1;
    bool richText = true;
    bool wraps = true;
    bool cuts = true;             ///< leaves out lines that do not fit
    bool alignByGeometry = false; ///< by what the glyphs cover instead of their advances
    Vector2 extents{0};           ///< size of the rectangle
    Vector2 pivot{0.5f};          ///< that point of it is the origin
    float scaleFactor = 1;

    REGISTERED_VALUE(TextSettings)
};

/// Lays out plain texts and measures them, for components and for whoever places characters by hand.
class TextMeasurer : public Counted
{
    REGISTERED(TextMeasurer)

public:
    /// False, with nothing in it, when there is no font.
    bool Populate(std::string_view text, const TextSettings& settings);
    /// Four for each character of the text, markup, blanks and line feeds included: upper left, upper right,
    /// lower right, lower left. What shows nothing has all four at its pen.
    const std::vector<Vertex>& vertices() const { return m_vertices; }
    /// Hands them over in exchange for a list whose memory the next text can use.
    void SwapVertices(std::vector<Vertex>& with) { m_vertices.swap(with); }
    int characterCount() const { return static_cast<int>(m_vertices.size() / 4); }
    const std::vector<TextLine>& lines() const { return m_lines; }

    /// Places of the caret, from the upper left corner of the rectangle, in units.
    void GetPens(std::string_view text, const TextSettings& settings, std::vector<Vector2>& pens);

    /// Without a limit, and for the width that the settings give.
    float GetPreferredWidth(std::string_view text, const TextSettings& settings);
    float GetPreferredHeight(std::string_view text, const TextSettings& settings);

private:
    Vector2 Flow(std::string_view text, const TextSettings& settings, bool measuresWidth);

    std::vector<TextCharacter> m_characters;
    std::vector<TextLine> m_lines;
    std::vector<Vertex> m_vertices;
};
