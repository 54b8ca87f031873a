#pragma once

#include "engine/rendering/textures/Color32.h"

enum class Stroke : std::uint8_t
{
    Wash,  ///< the whole picture
    Panel, ///< a box; its corners may be round
    Disc,
    Glow,  ///< light that fades away from its place
    Ridge, ///< a line of hills, and all below it
    Cloud, ///< thin bands
    Stars,
    Text,
    Dither, ///< a square of 8 x 8 steps through the colours, each as far as can be from the one before
    Noise   ///< soft blotches of the colours that go on seamlessly at the picture's edges
};

/// One layer of a picture. Lengths are pixels from the lower left; colours go from top to bottom.
struct StrokeSketch
{
    Stroke stroke = Stroke::Wash;
    std::vector<Color> colors;
    Vector2 at{0, 0};      ///< the middle; for hills and clouds only the height counts
    Vector2 size{0, 0};    ///< of hills: how far their colours reach down, and how high they rise
    float radius = 0;      ///< of a panel's corners
    float line = 0;        ///< draws only an edge of this width
    float blur = 1;        ///< width over which an edge fades
    std::int32_t seed = 1; ///< another one gives other hills, clouds, stars and blotches
    float waves = 3;       ///< hills or blotches from side to side
    float roughness = 0.46f;
    std::int32_t count = 0; ///< of stars
    std::string text;
    float spacing = 0; ///< between characters

    REGISTERED_VALUE(StrokeSketch)
};

/// A picture as content writes it, painted layer by layer.
struct PaintingSketch
{
    int width = 0; ///< 0 for no picture
    int height = 0;
    std::vector<StrokeSketch> layers;

    REGISTERED_VALUE(PaintingSketch)

    /// Row 0 is the lowest.
    std::vector<Color32> Paint() const;
};

ENUMERATION(Stroke)
