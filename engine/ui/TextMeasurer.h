#pragma once

#include "engine/rendering/textures/Vertex.h"
#include "engine/ui/TextLayout.h"

/// Layout settings of a plain text. Lengths are in units; results have `scaleFactor` pixels per unit.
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
    bool cuts = true;             ///< removes lines that do not fit
    bool alignByGeometry = false; ///< aligns the visible glyphs instead of their advances
    Vector2 extents{0};           ///< size of the rectangle
    Vector2 pivot{0.5f};          ///< this point of the rectangle is the origin
    float scaleFactor = 1;

    REGISTERED_VALUE(TextSettings)
};

/// Lays out and measures plain texts, for components and for code that places characters itself.
class TextMeasurer : public Counted
{
    REGISTERED(TextMeasurer)

public:
    /// False, with an empty result, when there is no font.
    bool Populate(std::string_view text, const TextSettings& settings);
    /// Four vertices for each character of the text, markup, spaces and line feeds included: upper left,
    /// upper right, lower right, lower left. Those of invisible characters are all at the pen position.
    const std::vector<Vertex>& vertices() const { return m_vertices; }
    /// Swaps the vertices with another list, whose memory the next text reuses.
    void SwapVertices(std::vector<Vertex>& with) { m_vertices.swap(with); }
    int characterCount() const { return static_cast<int>(m_vertices.size() / 4); }
    const std::vector<TextLine>& lines() const { return m_lines; }

    /// Caret positions, from the upper left corner of the rectangle, in units.
    void GetPens(std::string_view text, const TextSettings& settings, std::vector<Vector2>& pens);

    /// Width without line breaks.
    float GetPreferredWidth(std::string_view text, const TextSettings& settings);
    float GetPreferredHeight(std::string_view text, const TextSettings& settings);

private:
    Vector2 Flow(std::string_view text, const TextSettings& settings, bool measuresWidth);

    std::vector<TextCharacter> m_characters;
    std::vector<TextLine> m_lines;
    std::vector<Vertex> m_vertices;
};
