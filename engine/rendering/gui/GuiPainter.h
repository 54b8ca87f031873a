#pragma once

#include "engine/rendering/device/DrawList.h"
#include "engine/rendering/gui/Gui.h"
#include "engine/rendering/text/RichText.h"

/// Turns GUI elements into quads, in pixels from the upper left, and lends them to the draws of the frame.
class GuiPainter
{
public:
    void Clear();
    /// Nothing that follows shows outside of it.
    void SetClip(Rect clip) { m_clip = clip; }
    void Fill(Rect rect, Texture* texture, Color color);
    void Write(Rect rect, std::string_view text, const GuiStyle& style, Color color);
    Vector2 SizeOf(std::string_view text, const GuiStyle& style);
    void AddDraws(DrawList& list, float screenHeight);

private:
    /// Quads that follow each other with one texture.
    struct Piece
    {
        Ref<Texture> texture;
        std::size_t first;
    };
    struct Line
    {
        std::size_t first, end; ///< in `m_characters`
        float width, height;
    };

    void Add(Rect rect, Vector4 uv, Texture* texture, Color32 color);
    void BreakLines(std::string_view text, const GuiStyle& style);

    Rect m_clip;
    std::vector<Vertex> m_vertices;
    std::vector<Piece> m_pieces;
    std::vector<RichCharacter> m_characters;
    std::vector<Line> m_lines;
};
