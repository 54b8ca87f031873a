#pragma once

#include <cstdint>
#include <vector>

/// A small picture that tells for each pixel how far it lies from the edge of a shape: 128 on the edge, more inside.
/// It is larger than the shape by the reach on each side.
struct DistanceField
{
    int width = 0;
    int height = 0;
    std::vector<std::uint8_t> pixels;

    /// From the coverage of a smoothly drawn shape. `reach` is the distance at which the values end.
    void Make(const std::uint8_t* coverage, int shapeWidth, int shapeHeight, int pitch, int reach);

private:
    /// Squared distances along a row or column, to the nearest of the places whose own value counts as distance too.
    void Spread(float* values, int count, int stride);

    std::vector<float> m_outside, m_inside;
    std::vector<float> m_line, m_borders;
    std::vector<int> m_lowest;
};
