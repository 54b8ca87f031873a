/*
 * Draws a circle as coverage, as a font rasteriser would, and turns it into a distance field. Each
 * pixel of the field is then turned back into a distance and compared with the exact one, and the
 * worst error of all counts.
 */
#include "engine/rendering/text/DistanceField.h"

#include <algorithm>
#include <cmath>

#include <gtest/gtest.h>

// Large texts magnify the field several times, so half a pixel already makes an outline ragged.
TEST(DistanceFieldTest, FollowsARoundEdgeBetweenThePixels)
{
    constexpr int c_size = 30, c_reach = 6, c_samples = 16;
    auto fromEdge = [](double x, double y) { return std::hypot(x - 15.2, y - 14.7) - 12.4; };
    std::vector<std::uint8_t> coverage;
    for (int y = 0; y < c_size; ++y)
        for (int x = 0; x < c_size; ++x)
        {
            // The share of 16 x 16 points inside the circle gives 0 to 256, and a full pixel is
            // cut to 255 to fit a byte.
            int inside = 0;
            for (int row = 0; row < c_samples; ++row)
                for (int column = 0; column < c_samples; ++column)
                    inside += fromEdge(x + (column + 0.5) / c_samples, y + (row + 0.5) / c_samples) < 0;
            coverage.push_back(static_cast<std::uint8_t>(std::min(inside, 255)));
        }

    DistanceField field;
    field.Make(coverage.data(), c_size, c_size, c_size, c_reach);
    double worst = 0;
    for (int y = 0; y < field.height; ++y)
        for (int x = 0; x < field.width; ++x)
        {
            // The field has a margin of c_reach on each side, so its pixel 0 lies at -5.5 in the
            // picture.
            double wanted =
                std::clamp<double>(fromEdge(x + 0.5 - c_reach, y + 0.5 - c_reach), -c_reach, c_reach);
            // 128 is the edge and larger values lie inside: 0 means 6 pixels outside, 192 means 3
            // inside.
            double found = (128 - field.pixels[y * field.width + x]) * c_reach / 128.0;
            worst = std::max(worst, std::abs(found - wanted));
        }
    EXPECT_LT(worst, 0.3);
}
