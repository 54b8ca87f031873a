#pragma once

#include <cstdint>
#include <vector>

/// Signed distance field: an image with the distance of each pixel from the edge of a shape, 128 on the edge,
/// more inside. It exceeds the shape by `reach` on each side.
struct DistanceField
{
    int width = 0;
    int height = 0;
    std::vector<std::uint8_t> pixels;

    /// Makes it from the coverage of an antialiased shape. `reach` is the distance at which the values end.
    void Make(const std::uint8_t* coverage, int shapeWidth, int shapeHeight, int pitch, int reach);

private:
    /// Updates a square of the field with its distance to a piece of the edge, one pixel long, that
    /// lies `offset` away from the square's centre at the angle `inward`.
    void Spread(int left, int top, int reach, float inward, float offset);

    std::vector<float> m_squares; ///< squared distances to the nearest piece
};
