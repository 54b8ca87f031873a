#pragma once

#include "engine/rendering/text/GlyphAtlas.h"

enum class FontStyle : std::uint8_t
{
    Normal,
    Bold,
    Italic,
    BoldAndItalic
};

/// Glyph of a character. Lengths are pixels of the requested size, relative to the pen's position on the
/// baseline, y up.
struct Glyph
{
    float advance = 0;
    Rect box;   ///< empty for invisible characters
    Rect place; ///< rectangle in the atlas, in pixels
};

/// Renders characters into atlases that grow on demand: one with sharp glyphs of each size for plain
/// texts, one with distance fields of a single size for texts that scale and have outlines.
///
/// Atlas coordinates in vertices count pixels, so that they stay valid while an atlas grows. When a full
/// atlas is cleared, `generation` changes and texts must request their glyphs again. If it is full again at
/// once, large glyphs are drawn smaller and stretched, so that one text cannot displace all others.
class Font : public Asset
{
    REGISTERED(Font)

public:
    /// Reads a font file. Throws with the reason when it is invalid.
    explicit Font(std::string bytes);
    ~Font() override;
    /// Adds a font file for characters that are missing in this one. Throws like the constructor.
    void AddFallback(std::string bytes);

    /// Font that comes with the program and has Chinese characters; also known as "Arial.ttf".
    static Font* Packaged();
    /// Packaged font by one of its names; null for other names.
    static Font* Find(std::string_view name);

    // The references are valid until the next call.
    const Glyph& GetGlyph(char32_t character, int size, FontStyle style = FontStyle::Normal);
    /// In units of `c_distanceSize`; the box includes the field around the shape.
    const Glyph& GetDistanceGlyph(char32_t character, FontStyle style = FontStyle::Normal);
    /// Measures a character without drawing it.
    float GetAdvance(char32_t character, int size, FontStyle style = FontStyle::Normal);
    bool HasCharacter(char32_t character) const;

    // Line metrics for a size of 1 pixel. The descent is negative.
    float ascent() const { return m_ascent; }
    float descent() const { return m_descent; }
    float lineHeight() const { return m_lineHeight; }

    Texture* texture() const { return m_plain.atlas; }
    Texture* distanceTexture() const { return m_distance.atlas; }
    std::uint32_t generation() const { return m_plain.atlas->generation() + m_distance.atlas->generation(); }

    static constexpr int c_distanceSize = 40;
    /// Reach of the distance field beyond the shape, in pixels of `c_distanceSize`.
    static constexpr int c_spread = 6;

private:
    struct Face;

    static constexpr int c_largest = 256; ///< maximum size that is drawn unscaled, while there is space
    static constexpr int c_smallest = 16;

    /// Atlas with an index of its glyphs.
    struct Store
    {
        Ref<GlyphAtlas> atlas;
        std::unordered_map<std::uint64_t, Glyph> glyphs;
        int largest = c_largest;
        std::int64_t startedAnew = 0; ///< frame of the last restart
        int restarts = 0;             ///< in that frame and those right before it

        /// Clears the atlas. False when that would displace glyphs requested just before.
        bool StartAnew();
    };

    /// Loads the outline from the first face that has the character; null when there is none.
    Face* Load(char32_t character, int size, FontStyle style);
    const Glyph& Draw(char32_t character, int size, FontStyle style, bool distance);
    /// Copies an image into the atlas.
    static Rect Keep(const std::uint8_t* rows, int width, int height, int pitch, Store& store);
    static std::uint64_t KeyOf(char32_t character, int size, FontStyle style);

    std::vector<std::unique_ptr<Face>> m_faces; ///< the font's own, then its fallbacks
    float m_ascent = 0;
    float m_descent = 0;
    float m_lineHeight = 0;
    Store m_plain;
    Store m_distance;
    std::unordered_map<std::uint64_t, float> m_advances;
};

ENUMERATION(FontStyle)
