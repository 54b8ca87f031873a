/*
 * Turns the coverage of a shape into bytes that tell the distance to its edge: about 128 on the
 * edge, more inside, less outside. Make looks for pixels on the edge, and Spread enters the
 * squared distance from each into the cells around it, where the smallest stays. Make then takes
 * the roots and adds the sign.
 */
#include "engine/rendering/text/DistanceField.h"

#include <algorithm>
#include <cmath>

namespace
{
/// How far outside the shape the middle of a pixel on its edge lies: a half covered one is right on it.
float OffsetOf(int covered)
{
    return 0.5f - static_cast<float>(covered) / 255;
}
} // namespace

void DistanceField::Spread(int left, int top, int reach, float inward, float offset)
{
    const float cos = std::cos(inward), sin = std::sin(inward);
    for (int y = -reach; y <= reach; ++y)
    {
        float* row = &m_squares[(top + reach + y) * width + left + reach];
        for (int x = -reach; x <= reach; ++x)
        {
            // The edge counts as a line one pixel long, at right angles to `inward`. `across` is
            // the distance from that line, `along` what lies beyond its half length.
            const float across = float(x) * cos + float(y) * sin - offset;
            const float along = std::max(std::abs(float(y) * cos - float(x) * sin) - 0.5f, 0.0f);
            row[x] = std::min(row[x], across * across + along * along);
        }
    }
}

void DistanceField::Make(const std::uint8_t* coverage, int shapeWidth, int shapeHeight, int pitch, int reach)
{
    width = shapeWidth + 2 * reach;
    height = shapeHeight + 2 * reach;
    pixels.resize(std::size_t(width) * height);
    // Pixels that no edge reaches keep the distance `reach`, which becomes 0 outside and 255
    // inside.
    m_squares.assign(pixels.size(), static_cast<float>(reach * reach));
    auto at = [&](int x, int y)
    { return x >= 0 && y >= 0 && x < shapeWidth && y < shapeHeight ? coverage[y * pitch + x] : 0; };

    // The edge is looked for between the pixels, or outlines would follow their steps.
    for (int y = 0; y < shapeHeight; ++y)
        for (int x = 0; x < shapeWidth; ++x)
        {
            const int left = at(x - 1, y), right = at(x + 1, y), above = at(x, y - 1), below = at(x, y + 1);
            if (at(x, y) == 0 || (at(x, y) == 255 && left && right && above && below))
                continue;
            Spread(x, y, reach, std::atan2(float(below - above), float(right - left)), OffsetOf(at(x, y)));
        }

    for (int y = 0, i = 0; y < height; ++y)
        for (int x = 0; x < width; ++x, ++i)
        {
            const int covered = at(x - reach, y - reach);
            float distance = OffsetOf(covered);
            // The middle of a full or empty pixel is at least half a pixel from the edge. The sign
            // comes from OffsetOf: negative when full, positive when empty.
            if (covered == 0 || covered == 255)
                distance = std::copysign(std::max(std::sqrt(m_squares[i]), 0.5f), distance);
            // With a reach of 8, a distance of 2 outside gives 96, and 2 inside gives 160.
            pixels[i] = static_cast<std::uint8_t>(std::clamp(128 - distance * 128 / reach, 0.0f, 255.0f));
        }
}
