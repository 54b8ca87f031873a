#include "engine/rendering/text/Font.h"

#include "engine/assets/AssetNames.h"
#include "engine/assets/Resources.h"
#include "engine/io/Files.h"
#include "engine/objects/Register.h"
#include "engine/rendering/text/DistanceField.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_SYNTHESIS_H

REGISTER_ENUM(FontStyle)
{
    c.Value("Normal", FontStyle::Normal);
    c.Value("Bold", FontStyle::Bold);
    c.Value("Italic", FontStyle::Italic);
    c.Value("BoldAndItalic", FontStyle::BoldAndItalic);
}

REGISTER(Font, Asset)
{
    c.Property<&Font::ascent>("ascent");
    c.Property<&Font::descent>("descent");
    c.Property<&Font::lineHeight>("lineHeight");
    c.Property<&Font::texture>("texture");
    c.Operation<&Font::HasCharacter>("HasCharacter");
    c.Property<&Font::Packaged>("packaged");
}

namespace
{
std::string s_packagedFile = "/usr/share/fonts/truetype/wqy/wqy-microhei.ttc";
Ref<Font> s_packaged;

constexpr float c_subPixels = 64; ///< the library counts in 64ths of a pixel

FT_Library Library()
{
    static FT_Library library = []
    {
        FT_Library made = nullptr;
        if (FT_Init_FreeType(&made))
            throw std::runtime_error("The font library does not start");
        return made;
    }();
    return library;
}
} // namespace

struct Font::Face
{
    FT_Face face = nullptr;
    int size = 0;

    ~Face()
    {
        if (face)
            FT_Done_Face(face);
    }

    /// Loads the outline in the size and style; false when the font cannot show the character.
    bool Load(char32_t character, int wanted, FontStyle style)
    {
        if (wanted != size && FT_Set_Pixel_Sizes(face, 0, wanted))
            return false;
        size = wanted;
        if (FT_Load_Char(face, character, FT_LOAD_NO_BITMAP | FT_LOAD_TARGET_LIGHT))
            return false;
        if (style == FontStyle::Bold || style == FontStyle::BoldAndItalic)
            FT_GlyphSlot_Embolden(face->glyph);
        if (style == FontStyle::Italic || style == FontStyle::BoldAndItalic)
            FT_GlyphSlot_Oblique(face->glyph);
        return true;
    }
};

Font::Font(std::string bytes)
    : m_bytes(std::move(bytes))
    , m_face(std::make_unique<Face>())
    , m_plain(New<GlyphAtlas>())
    , m_distance(New<GlyphAtlas>())
{
    auto* data = reinterpret_cast<const FT_Byte*>(m_bytes.data());
    if (FT_New_Memory_Face(Library(), data, static_cast<FT_Long>(m_bytes.size()), 0, &m_face->face) ||
        !FT_IS_SCALABLE(m_face->face))
        throw std::runtime_error("This is no font with outlines");
    float units = m_face->face->units_per_EM;
    m_ascent = m_face->face->ascender / units;
    m_descent = m_face->face->descender / units;
    m_lineHeight = m_face->face->height / units;
}

Font::~Font() = default;

void Font::SetPackagedFile(std::string path)
{
    s_packagedFile = std::move(path);
    s_packaged = nullptr;
}

Font* Font::Packaged()
{
    if (!s_packaged)
    {
        Result<std::string> bytes = Files::ReadBytes(s_packagedFile);
        if (!bytes)
            throw std::runtime_error("The packaged font is missing: " + bytes.error());
        s_packaged = New<Font>(*std::move(bytes));
        s_packaged->setName("Arial");
    }
    return s_packaged;
}

Font* Font::Find(std::string_view name)
{
    std::string plain = LowerCase(name);
    return plain == "arial.ttf" || plain == "arial" ? Packaged() : nullptr;
}

// Templates name it as {"builtin": "Arial.ttf"}.
[[maybe_unused]] static const bool s_isResource = []
{
    Resources::AddSource([](std::string_view name) -> Object* { return Font::Find(name); });
    return true;
}();

std::uint64_t Font::KeyOf(char32_t character, int size, FontStyle style)
{
    return std::uint64_t(character) << 32 | std::uint64_t(size) << 8 | std::uint64_t(style);
}

const Glyph& Font::GetGlyph(char32_t character, int size, FontStyle style)
{
    size = std::clamp(size, 1, 512);
    auto at = m_plainGlyphs.find(KeyOf(character, size, style));
    return at != m_plainGlyphs.end() ? at->second : Draw(character, size, style, false);
}

const Glyph& Font::GetDistanceGlyph(char32_t character, FontStyle style)
{
    auto at = m_distanceGlyphs.find(KeyOf(character, c_distanceSize, style));
    return at != m_distanceGlyphs.end() ? at->second : Draw(character, c_distanceSize, style, true);
}

const Glyph& Font::Draw(char32_t character, int size, FontStyle style, bool distance)
{
    auto& glyphs = distance ? m_distanceGlyphs : m_plainGlyphs;
    Glyph glyph;
    if (m_face->Load(character, size, style))
    {
        FT_GlyphSlot slot = m_face->face->glyph;
        glyph.advance = slot->advance.x / c_subPixels;
        bool shows = slot->outline.n_points > 0 && !FT_Render_Glyph(slot, FT_RENDER_MODE_NORMAL) &&
                     slot->bitmap.width > 0;
        const FT_Bitmap& bitmap = slot->bitmap;
        int width = bitmap.width, height = bitmap.rows, around = distance ? c_spread : 0;
        if (shows && distance)
        {
            static DistanceField s_field;
            s_field.Make(bitmap.buffer, width, height, bitmap.pitch, c_spread);
            glyph.place = Keep(s_field.pixels.data(), s_field.width, s_field.height, s_field.width, true);
        }
        else if (shows)
            glyph.place = Keep(bitmap.buffer, width, height, bitmap.pitch, false);
        if (glyph.place.width > 0)
            glyph.box = {float(slot->bitmap_left - around), float(slot->bitmap_top - height - around),
                         glyph.place.width, glyph.place.height};
    }
    return glyphs[KeyOf(character, size, style)] = glyph;
}

Rect Font::Keep(const std::uint8_t* rows, int width, int height, int pitch, bool distance)
{
    GlyphAtlas& atlas = distance ? *m_distance : *m_plain;
    auto place = atlas.Add(width, height, rows, pitch);
    if (!place)
    {
        atlas.StartAnew();
        (distance ? m_distanceGlyphs : m_plainGlyphs).clear();
        place = atlas.Add(width, height, rows, pitch);
    }
    return place ? Rect{float(place->first), float(place->second), float(width), float(height)} : Rect();
}

float Font::GetAdvance(char32_t character, int size, FontStyle style)
{
    size = std::clamp(size, 1, 512);
    auto [at, isNew] = m_advances.try_emplace(KeyOf(character, size, style));
    if (isNew && m_face->Load(character, size, style))
        at->second = m_face->face->glyph->advance.x / c_subPixels;
    return at->second;
}

bool Font::HasCharacter(char32_t character) const
{
    return FT_Get_Char_Index(m_face->face, character) != 0;
}
