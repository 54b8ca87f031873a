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
    /// Measures a square of the field against a piece of the edge, one pixel long. From the square's middle that
    /// piece lies `offset` away at the angle `inward`.
    void Spread(int left, int top, int reach, float inward, float offset);

    std::vector<float> m_squares; ///< of the distances to the nearest such piece
};
