#pragma once

#include "engine/rendering/text/GlyphAtlas.h"

enum class FontStyle : std::uint8_t
{
    Normal,
    Bold,
    Italic,
    BoldAndItalic
};

/// A character as a font draws it. Lengths are pixels of the size asked for, from the pen's place on the
/// baseline, y up.
struct Glyph
{
    float advance = 0;
    Rect box;   ///< empty when the character shows nothing
    Rect place; ///< where it lies in the atlas, in the atlas's pixels
};

/// Draws characters into atlases that grow as texts ask for more: one with sharp glyphs of each size for plain
/// texts, one with distance fields of a single size for texts that scale and have outlines.
///
/// Texts put a glyph's place into their vertices as it stands: atlases count coordinates in pixels, so growing
/// changes no text. When a full atlas starts anew, `generation` changes and texts must ask again. Should it be full
/// again at once, large glyphs are drawn smaller and stretched: one message must not take the others' room.
class Font : public Asset
{
    REGISTERED(Font)

public:
    /// From a file's bytes. Throws with the reason when they are no font.
    explicit Font(std::string bytes);
    ~Font() override;
    /// Shows the characters that this font has no shape for. Throws like the constructor.
    void AddFallback(std::string bytes);

    /// The font that comes with the program and has Chinese characters; also known as "Arial.ttf".
    static Font* Packaged();
    static void SetPackagedFile(std::string path);
    /// The packaged font by one of its names; none for other names.
    static Font* Find(std::string_view name);

    // What these give is good until the next call.
    const Glyph& GetGlyph(char32_t character, int size, FontStyle style = FontStyle::Normal);
    /// In units of `c_distanceSize`; the box leaves room for the field around the shape.
    const Glyph& GetDistanceGlyph(char32_t character, FontStyle style = FontStyle::Normal);
    /// For measuring: draws nothing into an atlas.
    float GetAdvance(char32_t character, int size, FontStyle style = FontStyle::Normal);
    bool HasCharacter(char32_t character) const;

    // Of a line, for a size of 1 pixel. The descent is negative.
    float ascent() const { return m_ascent; }
    float descent() const { return m_descent; }
    float lineHeight() const { return m_lineHeight; }

    Texture* texture() const { return m_plain.atlas; }
    Texture* distanceTexture() const { return m_distance.atlas; }
    std::uint32_t generation() const { return m_plain.atlas->generation() + m_distance.atlas->generation(); }

    static constexpr int c_distanceSize = 40;
    /// How far the distance field reaches beyond the shape, in pixels of that size.
    static constexpr int c_spread = 6;

private:
    struct Face;

    static constexpr int c_largest = 256; ///< size that is drawn as it is, while there is room
    static constexpr int c_smallest = 16;

    /// An atlas with what is in it.
    struct Store
    {
        Ref<GlyphAtlas> atlas;
        std::unordered_map<std::uint64_t, Glyph> glyphs;
        int largest = c_largest;
        std::int64_t startedAnew = 0; ///< the frame in which it last did
        int restarts = 0;             ///< in that frame and those right before it

        /// False when this would only throw out what others have just got.
        bool StartAnew();
    };

    /// The first face that has a shape for the character, with its outline loaded; none when there is none.
    Face* Load(char32_t character, int size, FontStyle style);
    const Glyph& Draw(char32_t character, int size, FontStyle style, bool distance);
    /// Gives the picture a place in the atlas.
    static Rect Keep(const std::uint8_t* rows, int width, int height, int pitch, Store& store);
    static std::uint64_t KeyOf(char32_t character, int size, FontStyle style);

    std::vector<std::unique_ptr<Face>> m_faces; ///< the font's own first
    float m_ascent = 0;
    float m_descent = 0;
    float m_lineHeight = 0;
    Store m_plain;
    Store m_distance;
    std::unordered_map<std::uint64_t, float> m_advances;
};

ENUMERATION(FontStyle)
