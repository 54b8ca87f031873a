#pragma once

#include "engine/rendering/textures/Texture.h"

/// A texture of one byte a pixel into which small pictures are packed in rows. It grows up to a limit, keeping
/// every place; then it starts anew.
class GlyphAtlas : public Texture
{
    REGISTERED(GlyphAtlas)

public:
    GlyphAtlas();

    /// Copies the picture, whose first row is the upper one, to a free place and gives its lower left corner.
    /// None when it has to start anew first.
    std::optional<std::pair<int, int>> Add(int width, int height, const std::uint8_t* rows, int pitch);
    /// Forgets all places.
    void StartAnew();
    std::uint32_t generation() const { return m_generation; }

    const std::vector<std::uint8_t>& coverage() const { return m_coverage; }

    /// The rows that changed since the device last asked.
    struct Rows
    {
        int first, count;
    };
    Rows TakeChangedRows();

private:
    bool Grow();

    // It grows upwards only, so that the rows stay where they are in memory.
    static constexpr int c_width = 2048;
    static constexpr int c_lowest = 256;
    static constexpr int c_highest = 4096;

    std::vector<std::uint8_t> m_coverage;
    std::uint32_t m_generation = 0;
    /// Where the current row goes on. The lowest pixels stay empty: coordinates of zero show nothing.
    int m_x = 0, m_y = 1;
    int m_rowHeight = 0;
    int m_changedFrom = 0, m_changedTo = 0;
};
