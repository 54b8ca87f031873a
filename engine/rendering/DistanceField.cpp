/*
 * Turns the coverage of a shape into distances from its edge. Make seeds two grids of squared
 * distances, one to the shape and one to what lies around it, and Spread carries them along each
 * column and then each row. The difference of their roots becomes the pixel. The working vectors
 * are members, so that later calls can reuse their memory.
 */
#include "engine/rendering/DistanceField.h"

#include <algorithm>
#include <cmath>

namespace
{
constexpr float c_far = 1e10f;
}

void DistanceField::Spread(float* values, int count, int stride)
{
    // Each place throws a parabola over the line; the lowest one at a place is its distance.
    m_line.resize(count);
    m_lowest.resize(count);
    // One border more than places, as the last parabola needs an end too.
    m_borders.resize(count + 1);
    for (int i = 0; i < count; ++i)
        m_line[i] = values[i * stride];
    int last = 0;
    m_lowest[0] = 0;
    m_borders[0] = -c_far;
    m_borders[1] = c_far;
    for (int i = 1; i < count; ++i)
    {
        float border;
        do
        {
            int other = m_lowest[last];
            // Where both parabolas are equally high. For a line of 0, far, far, place 2 meets
            // place 1 at 1.5, before the border of place 1, so place 1 is dropped. Place 2 then
            // meets place 0 far to the right, and the results are 0, 1, 4.
            border = (m_line[i] - m_line[other] + float(i * i - other * other)) / float(i - other) / 2;
        } while (border <= m_borders[last] && --last >= 0);
        ++last;
        m_lowest[last] = i;
        m_borders[last] = border;
        m_borders[last + 1] = c_far;
    }
    for (int i = 0, at = 0; i < count; ++i)
    {
        // Borders rise, so the search goes on from the last place; the closing c_far ends it.
        while (m_borders[at + 1] < float(i))
            ++at;
        float way = float(i - m_lowest[at]);
        values[i * stride] = m_line[m_lowest[at]] + way * way;
    }
}

// The reach must be above zero, as it divides the distances.
void DistanceField::Make(const std::uint8_t* coverage, int shapeWidth, int shapeHeight, int pitch, int reach)
{
    width = shapeWidth + 2 * reach;
    height = shapeHeight + 2 * reach;
    std::size_t count = std::size_t(width) * height;
    m_outside.assign(count, c_far);
    m_inside.assign(count, 0);
    for (int y = 0; y < shapeHeight; ++y)
        for (int x = 0; x < shapeWidth; ++x)
        {
            float covered = coverage[y * pitch + x] / 255.0f;
            if (covered <= 0)
                continue;
            // A half covered pixel lies on the edge; others are up to half a pixel away from it.
            float distance = 0.5f - covered;
            std::size_t at = std::size_t(y + reach) * width + x + reach;
            m_outside[at] = covered >= 1 ? 0 : std::max(distance, 0.0f) * std::max(distance, 0.0f);
            m_inside[at] = covered >= 1 ? c_far : std::min(distance, 0.0f) * std::min(distance, 0.0f);
        }
    // Squared distances along the two axes add up, so columns followed by rows give the true
    // distance in the plane.
    for (std::vector<float>* distances : {&m_outside, &m_inside})
    {
        for (int x = 0; x < width; ++x)
            Spread(distances->data() + x, height, width);
        for (int y = 0; y < height; ++y)
            Spread(distances->data() + std::size_t(y) * width, width, 1);
    }
    pixels.resize(count);
    for (std::size_t i = 0; i < count; ++i)
    {
        // One of the two is near zero except close to the edge. With a reach of 4, one pixel
        // outside gives 128 - 32 = 96 and one inside 160; a whole reach inside gives 256, cut to
        // 255.
        float distance = std::sqrt(m_outside[i]) - std::sqrt(m_inside[i]);
        pixels[i] = static_cast<std::uint8_t>(std::clamp(128 - distance * 128 / reach, 0.0f, 255.0f));
    }
}
