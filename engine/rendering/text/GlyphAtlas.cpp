/*
 * Packs pictures from left to right into rows that are stacked upwards, in a buffer in main
 * memory. Add opens a new row or doubles the height until the picture fits, and widens the range
 * of changed rows, which TakeChangedRows hands out and resets.
 */
#include "engine/rendering/text/GlyphAtlas.h"

#include "engine/objects/Register.h"

REGISTER(GlyphAtlas, Texture) {}

GlyphAtlas::GlyphAtlas()
{
    m_width = c_width;
    m_height = c_lowest;
    m_coverage.resize(std::size_t(m_width) * m_height);
    coordinatesInPixels = true;
    wrapMode = TextureWrap::Clamp;
    m_changedTo = m_height;
}

bool GlyphAtlas::Grow()
{
    // From 256 it doubles four times, up to 4096.
    if (m_height >= c_highest)
        return false;
    m_height *= 2;
    m_coverage.resize(std::size_t(m_width) * m_height);
    m_changedFrom = 0;
    m_changedTo = m_height;
    return true;
}

std::optional<std::pair<int, int>> GlyphAtlas::Add(int width, int height, const std::uint8_t* rows, int pitch)
{
    constexpr int c_gap = 1; // so that a glyph's edge does not show its neighbour
    while (true)
    {
        if (m_x + width + c_gap > m_width)
        {
            m_y += m_rowHeight;
            m_x = m_rowHeight = 0;
        }
        // A picture wider than the atlas never passes, so the loop ends when Grow gives up.
        if (width + c_gap <= m_width && m_y + height + c_gap <= m_height)
            break;
        if (!Grow())
            return {};
    }
    std::pair at(m_x, m_y);
    // Flips the picture: of three rows, the first goes to m_y + 2.
    for (int row = 0; row < height; ++row)
        std::copy_n(rows + std::ptrdiff_t(row) * pitch, width,
                    &m_coverage[std::size_t(m_y + height - 1 - row) * m_width + m_x]);
    // An empty range is 0 to 0, whose start must not count as changed.
    m_changedFrom = m_changedTo > m_changedFrom ? std::min(m_changedFrom, m_y) : m_y;
    m_changedTo = std::max(m_changedTo, m_y + height);
    m_x += width + c_gap;
    m_rowHeight = std::max(m_rowHeight, height + c_gap);
    Apply();
    return at;
}

void GlyphAtlas::StartAnew()
{
    std::fill(m_coverage.begin(), m_coverage.end(), 0);
    m_x = m_rowHeight = 0;
    m_y = 1;
    m_changedFrom = 0;
    m_changedTo = m_height;
    ++m_generation;
    Apply();
}

GlyphAtlas::Rows GlyphAtlas::TakeChangedRows()
{
    Rows rows{m_changedFrom, m_changedTo - m_changedFrom};
    m_changedFrom = m_changedTo = 0;
    return rows;
}
