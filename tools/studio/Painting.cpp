/*
 * Paints a picture from layers of strokes, without a graphics card. Paint checks the sketch, lays
 * the strokes on a clear Canvas in their order, later ones over earlier ones, and Finish turns the
 * floats into bytes. Most strokes go through Fill, which asks two functions about each pixel: how
 * far it is covered, and which place between 0 and 1 it has in the stroke's colours. Stars and
 * text blend their pixels directly. Rows count upwards, and chance comes from fixed seeds, so a
 * sketch gives the same picture again.
 */
#include "tools/studio/Painting.h"

#include "engine/assets/JsonReader.h"
#include "engine/io/Utf8.h"
#include "engine/objects/Register.h"
#include "engine/rendering/text/Font.h"
#include "engine/rendering/textures/Picture.h"

#include <random>

#include <glm/gtc/noise.hpp>

// A new stroke needs a name here and a case in Canvas::Add.
REGISTER_ENUM(Stroke)
{
    c.Value("Wash", Stroke::Wash);
    c.Value("Panel", Stroke::Panel);
    c.Value("Disc", Stroke::Disc);
    c.Value("Glow", Stroke::Glow);
    c.Value("Ridge", Stroke::Ridge);
    c.Value("Cloud", Stroke::Cloud);
    c.Value("Stars", Stroke::Stars);
    c.Value("Text", Stroke::Text);
    c.Value("Dither", Stroke::Dither);
    c.Value("Noise", Stroke::Noise);
}

REGISTER(StrokeSketch)
{
    c.Field<&StrokeSketch::stroke>("stroke");
    c.Field<&StrokeSketch::colors>("colors");
    c.Field<&StrokeSketch::at>("at");
    c.Field<&StrokeSketch::size>("size");
    c.Field<&StrokeSketch::radius>("radius");
    c.Field<&StrokeSketch::line>("line");
    c.Field<&StrokeSketch::blur>("blur");
    c.Field<&StrokeSketch::seed>("seed");
    c.Field<&StrokeSketch::waves>("waves");
    c.Field<&StrokeSketch::roughness>("roughness");
    c.Field<&StrokeSketch::count>("count");
    c.Field<&StrokeSketch::text>("text");
    c.Field<&StrokeSketch::spacing>("spacing");
}

REGISTER(PaintingSketch)
{
    c.Field<&PaintingSketch::width>("width");
    c.Field<&PaintingSketch::height>("height");
    c.Field<&PaintingSketch::layers>("layers");
}

namespace
{
// The colours are spread evenly over 0 to 1. With three of them, 0.75 gives 1.5, halfway between
// the second and the third. At 1 the index is already the last, which is why the next one is held
// back. There must be at least one colour; Paint sees to that.
Color At(const std::vector<Color>& colors, float place)
{
    const float at = Clamp01(place) * static_cast<float>(colors.size() - 1);
    const auto index = static_cast<std::size_t>(at);
    return Lerp(colors[index], colors[std::min(index + 1, colors.size() - 1)],
                at - static_cast<float>(index));
}

class Canvas
{
public:
    Canvas(int width, int height)
        : m_width(width)
        , m_height(height)
        , m_pixels(static_cast<std::size_t>(width) * static_cast<std::size_t>(height), Color{0, 0, 0, 0})
    {
    }

    void Add(const StrokeSketch& stroke)
    {
        switch (stroke.stroke)
        {
        case Stroke::Wash:
            // The first colour is at the top, since y grows upwards.
            return Fill([](Vector2) { return 1.0f; },
                        [&](Vector2 point) { return 1 - point.y / static_cast<float>(m_height); }, stroke);
        case Stroke::Panel:
            return Fill([&](Vector2 point) { return Edge(stroke, PanelDistance(stroke, point)); },
                        [&](Vector2 point) { return HeightIn(stroke, point); }, stroke);
        case Stroke::Disc:
            return Fill(
                [&](Vector2 point)
                {
                    // Measured in a circle of radius 1 and then scaled by the smaller half side.
                    // This is a true distance only for a circle: at 40 by 20, a point 2 pixels
                    // outside the long end counts as 1, so the blur is wider there.
                    const Vector2 from = (point - stroke.at) / (stroke.size * 0.5f);
                    return Edge(stroke, (glm::length(from) - 1) * std::min(stroke.size.x, stroke.size.y) / 2);
                },
                [&](Vector2 point) { return HeightIn(stroke, point); }, stroke);
        case Stroke::Glow:
            // Full in the middle, 0.37 at half the size and 0.14 at the whole size from it. It
            // fades without an edge, and uses only the first colour.
            return Fill([&](Vector2 point)
                        { return std::exp(-glm::length((point - stroke.at) / (stroke.size * 0.5f))); },
                        [](Vector2) { return 0.0f; }, stroke);
        case Stroke::Ridge:
        {
            const std::vector<float> tops = Hills(stroke);
            // Positive below the line of the hills. The colours run downwards from that line over
            // size.x pixels, so here size.x is a depth and not a width.
            auto depth = [&](Vector2 point) { return tops[static_cast<std::size_t>(point.x)] - point.y; };
            return Fill([&](Vector2 point) { return Clamp01(depth(point) / stroke.blur + 0.5f); },
                        [&](Vector2 point) { return depth(point) / stroke.size.x; }, stroke);
        }
        case Stroke::Cloud:
        {
            const std::vector<float> tops = Hills(stroke);
            return Fill(
                [&](Vector2 point)
                {
                    // Only the higher hills make a cloud, which reaches half as far down as up.
                    const float rise =
                        tops[static_cast<std::size_t>(point.x)] - stroke.at.y - stroke.size.y * 0.42f;
                    // With a rise of 40 the middle lies 10 above at.y and the cloud fades out 30
                    // from it, thus 40 up and 20 down.
                    const float from = point.y - stroke.at.y - rise * 0.25f;
                    return rise <= 0 ? 0 : std::max(0.0f, 1 - std::abs(from) / (rise * 0.75f));
                },
                [](Vector2) { return 0.0f; }, stroke);
        }
        case Stroke::Stars:
            return AddStars(stroke);
        case Stroke::Text:
            return AddText(stroke);
        case Stroke::Dither:
            return Fill([](Vector2) { return 1.0f; }, &DitherAt, stroke);
        case Stroke::Noise:
            return Fill([](Vector2) { return 1.0f; }, [&](Vector2 point) { return NoiseAt(stroke, point); },
                        stroke);
        }
    }

    std::vector<Color32> Finish() const
    {
        // The default seed keeps the noise the same for each run.
        std::minstd_rand chance;
        std::vector<Color32> finished(m_pixels.size());
        for (std::size_t i = 0; i < finished.size(); ++i)
        {
            // A little noise hides the steps of smooth gradients.
            const float noise = m_pixels[i].a < 1 ? 0 : Chance(chance) - 0.5f;
            auto byte = [&](float value)
            { return static_cast<std::uint8_t>(std::clamp(value * 255 + 0.5f + noise, 0.0f, 255.0f)); };
            finished[i] = {byte(m_pixels[i].r), byte(m_pixels[i].g), byte(m_pixels[i].b),
                           static_cast<std::uint8_t>(m_pixels[i].a * 255 + 0.5f)};
        }
        return finished;
    }

private:
    static float Chance(std::minstd_rand& chance)
    {
        // The generator never gives 0, but it can give its maximum, so the result is above 0 and
        // up to 1 inclusive. Whoever makes an index of it must allow for 1.
        return static_cast<float>(chance()) / static_cast<float>(std::minstd_rand::max());
    }

    /// `distance` grows outwards and is 0 on the edge.
    static float Edge(const StrokeSketch& stroke, float distance)
    {
        // Keeps a band of that width just inside the edge. With a line of 4, distances of 0 and -4
        // both become 0, -2 stays inside at -2, and -10 becomes 6, which is outside.
        if (stroke.line > 0)
            distance = std::abs(distance + stroke.line / 2) - stroke.line / 2;
        // The ramp is centred on the edge: with a blur of 2, coverage is 1 at -1, 0.5 at 0 and 0
        // at 1.
        return Clamp01(0.5f - distance / stroke.blur);
    }

    static float PanelDistance(const StrokeSketch& stroke, Vector2 point)
    {
        // Measured from the box shrunk by the radius, which is taken off again at the end to round
        // the corners. For 100 by 60 with a radius of 10, the centre gives -40 and -20, hence -20
        // - 10 = -30; the sharp corner gives 10 and 10, hence 14.1 - 10 = 4.1, outside.
        const Vector2 beyond{std::abs(point.x - stroke.at.x) - stroke.size.x / 2 + stroke.radius,
                             std::abs(point.y - stroke.at.y) - stroke.size.y / 2 + stroke.radius};
        return glm::length(Vector2(std::max(beyond.x, 0.0f), std::max(beyond.y, 0.0f))) +
               std::min(std::max(beyond.x, beyond.y), 0.0f) - stroke.radius;
    }

    static float HeightIn(const StrokeSketch& stroke, Vector2 point)
    {
        // 0 at the upper edge and 1 at the lower one. Points outside go beyond that, and At clamps
        // them.
        return 0.5f - (point.y - stroke.at.y) / stroke.size.y;
    }

    static float DitherAt(Vector2 point)
    {
        const int x = static_cast<int>(point.x), y = static_cast<int>(point.y);
        int step = 0;
        // Weaves the bits of x ^ y and y together, the lowest first, so that it weighs most and
        // neighbours end far apart. (0, 0) gives 0, (1, 0) gives 32, (1, 1) gives 16 and (0, 1)
        // gives 48. Each square of 8 by 8 holds the 64 steps once.
        for (int bit = 0; bit < 3; ++bit)
            step = step << 2 | ((x ^ y) >> bit & 1) << 1 | (y >> bit & 1);
        return static_cast<float>(step) / 64;
    }

    float NoiseAt(const StrokeSketch& stroke, Vector2 point) const
    {
        const Vector2 place = point / Vector2(m_width, m_height);
        // The noise repeats after as many cells as there are waves, so the picture joins itself at
        // its borders. That needs a whole number of waves, at least one, and doubling keeps it
        // whole.
        float sum = 0, weight = 0.5f, waves = std::max(std::round(stroke.waves), 1.0f);
        for (int octave = 0; octave < 4; ++octave, weight *= stroke.roughness, waves *= 2)
            sum += weight * glm::perlin(Vector3(place * waves, static_cast<float>(stroke.seed) + 0.5f),
                                        Vector3(waves, waves, 289));
        return 0.5f + sum;
    }

    void Blend(std::size_t index, Color color, float coverage)
    {
        const float alpha = color.a * coverage;
        Color& below = m_pixels[index];
        const float sum = alpha + below.a * (1 - alpha);
        if (sum <= 0)
            return;
        // The colours are not multiplied by their alpha, so the new one counts by its share of the
        // sum. Half over half gives an alpha of 0.75 and a share of two thirds; over a clear pixel
        // the share is 1. A sum of 0 had to leave before this division.
        const float share = alpha / sum;
        below = {below.r + (color.r - below.r) * share, below.g + (color.g - below.g) * share,
                 below.b + (color.b - below.b) * share, sum};
    }

    template <class Coverage, class Place>
    void Fill(Coverage&& coverage, Place&& place, const StrokeSketch& stroke)
    {
        for (std::size_t i = 0; i < m_pixels.size(); ++i)
        {
            const auto width = static_cast<std::size_t>(m_width);
            // The centre of the pixel, so that shapes lie evenly about their middle.
            const Vector2 point{static_cast<float>(i % width) + 0.5f, static_cast<float>(i / width) + 0.5f};
            const float covered = coverage(point);
            // Asked before the pixel changes. A blank pixel goes on even when it is not covered,
            // to get its colour below.
            const bool isBlank = m_pixels[i] == c_clear;
            if (covered <= 0 && !isBlank)
                continue;
            const Color color = At(stroke.colors, place(point));
            // What stays clear takes the colour too, or edges would turn dark where the picture is scaled.
            if (isBlank)
                m_pixels[i] = {color.r, color.g, color.b, 0};
            if (covered > 0)
                Blend(i, color, covered);
        }
    }

    /// The height of the line for each column: folded noise makes peaks, finer noise makes them rough.
    std::vector<float> Hills(const StrokeSketch& stroke) const
    {
        std::minstd_rand chance(static_cast<std::uint32_t>(stroke.seed));
        std::vector<float> values(1024);
        for (float& value : values)
            value = Chance(chance);
        auto noise = [&](float at)
        {
            const float whole = std::floor(at);
            // Flat at both ends, so that the noise has no kinks where one table value hands over
            // to the next.
            const float part = (at - whole) * (at - whole) * (3 - 2 * (at - whole));
            const auto index = static_cast<std::size_t>(whole);
            return values[index % 1024] * (1 - part) + values[(index + 1) % 1024] * part;
        };
        std::vector<float> tops(static_cast<std::size_t>(m_width));
        for (std::size_t x = 0; x < tops.size(); ++x)
        {
            float height = 0, weight = 1, sum = 0, waves = stroke.waves;
            for (int octave = 0; octave < 7; ++octave)
            {
                // The offset makes each octave read another part of the table; otherwise they
                // would all begin with the same value at the left.
                float one = noise(static_cast<float>(x) / static_cast<float>(m_width) * waves +
                                  static_cast<float>(octave) * 97.3f);
                // Folds the noise at its middle: 0.5 becomes 1, and 0 and 1 become 0, which leaves
                // a sharp crest.
                if (octave < 3)
                    one = 1 - std::abs(2 * one - 1);
                height += weight * one;
                sum += weight;
                weight *= stroke.roughness;
                waves *= 2.1f;
            }
            // Dividing by the sum of the weights brings the height back to 0 to 1, whatever the
            // roughness, so the line stays between at.y and at.y + size.y.
            tops[x] = stroke.at.y + stroke.size.y * height / sum;
        }
        return tops;
    }

    /// More of them the higher up.
    void AddStars(const StrokeSketch& stroke)
    {
        std::minstd_rand chance(static_cast<std::uint32_t>(stroke.seed));
        for (int i = 0; i < stroke.count; ++i)
        {
            // The three draws belong to one star, and their order decides the picture. The power
            // pulls y towards 0, which is the top: 0.5 becomes 0.33, and its row lies at 0.84 of
            // the height. Even 1 comes no lower than the middle.
            const float x = Chance(chance), y = std::pow(Chance(chance), 1.6f), light = Chance(chance);
            const auto column = static_cast<std::size_t>(x * static_cast<float>(m_width - 1));
            const auto row = static_cast<std::size_t>((1 - y / 2) * static_cast<float>(m_height - 1));
            Blend(row * static_cast<std::size_t>(m_width) + column, At(stroke.colors, 0), light);
        }
    }

    void AddText(const StrokeSketch& stroke)
    {
        Font* font = Font::Packaged();
        const int size = static_cast<int>(stroke.size.y);
        std::vector<char32_t> text;
        for (std::size_t at = 0; at < stroke.text.size();)
            text.push_back(Utf8::Next(stroke.text, at));
        // There is one gap fewer than there are letters: three that are 10 wide with a spacing of
        // 2 make -2 + 3 * 12 = 34.
        float width = -stroke.spacing;
        for (char32_t character : text)
            width += font->GetAdvance(character, size) + stroke.spacing;
        // The text is centred on at.x. The pen starts 0.35 of the size below at.y, 14 pixels for a
        // size of 40, as letters stand above it.
        Vector2 pen{stroke.at.x - width / 2, stroke.at.y - static_cast<float>(size) * 0.35f};
        for (char32_t character : text)
        {
            const Glyph glyph = font->GetGlyph(character, size);
            DrawGlyph(stroke, glyph, *static_cast<GlyphAtlas*>(font->texture()), pen);
            pen.x += glyph.advance + stroke.spacing;
        }
    }

    void DrawGlyph(const StrokeSketch& stroke, const Glyph& glyph, const GlyphAtlas& atlas, Vector2 pen)
    {
        for (int y = 0; y < static_cast<int>(glyph.place.height); ++y)
            for (int x = 0; x < static_cast<int>(glyph.place.width); ++x)
            {
                const int column = static_cast<int>(pen.x + glyph.box.x) + x;
                const int row = static_cast<int>(pen.y + glyph.box.y) + y;
                // Without this, a column beyond the side would land in a neighbouring row, and a
                // row beyond the picture outside the pixels.
                if (column < 0 || column >= m_width || row < 0 || row >= m_height)
                    continue;
                const auto from =
                    static_cast<std::size_t>((static_cast<int>(glyph.place.y) + y) * atlas.width() +
                                             static_cast<int>(glyph.place.x) + x);
                const float coverage = static_cast<float>(atlas.coverage()[from]) / 255;
                if (coverage > 0)
                    Blend(static_cast<std::size_t>(row * m_width + column),
                          At(stroke.colors, HeightIn(stroke, {0, static_cast<float>(row)})), coverage);
            }
    }

    int m_width, m_height;
    std::vector<Color> m_pixels;
};
} // namespace

std::vector<Color32> PaintingSketch::Paint() const
{
    // Checked before the canvas takes memory for the pixels.
    if (width < 1 || height < 1 || width > Pictures::c_largestSide || height > Pictures::c_largestSide)
        throw JsonError("a picture needs a size");
    Canvas canvas(width, height);
    for (const StrokeSketch& layer : layers)
    {
        if (layer.colors.empty())
            throw JsonError("each layer of a picture needs a colour");
        canvas.Add(layer);
    }
    return canvas.Finish();
}
