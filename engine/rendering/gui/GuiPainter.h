#pragma once

#include "engine/rendering/device/DrawList.h"
#include "engine/rendering/gui/Gui.h"
#include "engine/rendering/text/RichText.h"

/// Converts GUI elements to quads, in pixels from the upper left. The frame's draws refer to them.
class GuiPainter
{
public:
    void Clear();
    /// Clips all following elements.
    void SetClip(Rect clip) { m_clip = clip; }
    void Fill(Rect rect, Texture* texture, Color color);
    void Write(Rect rect, std::string_view text, const GuiStyle& style, Color color);
    Vector2 SizeOf(std::string_view text, const GuiStyle& style);
    void AddDraws(DrawList& list, float screenHeight);

private:
    /// Consecutive quads with the same texture.
    struct Piece
    {
        Ref<Texture> texture;
        std::size_t first;
    };
    struct Line
    {
        std::size_t first, end; ///< indices in `m_characters`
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
