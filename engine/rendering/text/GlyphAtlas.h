#pragma once

#include "engine/rendering/textures/Texture.h"

/// Atlas texture with one byte per pixel, filled in rows. It grows up to a limit without moving its content;
/// then it is cleared.
class GlyphAtlas : public Texture
{
    REGISTERED(GlyphAtlas)

public:
    GlyphAtlas();

    /// Copies an image, whose first row is the upper one, to free space and returns its lower left corner.
    /// Empty when the atlas is full.
    std::optional<std::pair<int, int>> Add(int width, int height, const std::uint8_t* rows, int pitch);
    /// Clears the atlas.
    void StartAnew();
    std::uint32_t generation() const { return m_generation; }

    const std::vector<std::uint8_t>& coverage() const { return m_coverage; }

    /// Range of rows that changed since the last upload.
    struct Rows
    {
        int first, count;
    };
    Rows TakeChangedRows();

private:
    bool Grow();

    // Grows only upwards, so that the rows stay where they are in memory.
    static constexpr int c_width = 2048;
    static constexpr int c_lowest = 256;
    static constexpr int c_highest = 4096;

    std::vector<std::uint8_t> m_coverage;
    std::uint32_t m_generation = 0;
    /// Free position in the current row. The lowest pixels stay empty: coordinates of zero show nothing.
    int m_x = 0, m_y = 1;
    int m_rowHeight = 0;
    int m_changedFrom = 0, m_changedTo = 0;
};
