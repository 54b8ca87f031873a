/*
 * Turns characters into glyphs, each a picture in an atlas with the numbers to lay it out. A
 * request first looks in the index of its store. On a miss, Draw has Load pick a face and fill
 * that face's FreeType slot, renders the slot and lets Keep copy the picture into the atlas. A
 * full atlas is cleared together with its index, so places handed out earlier are void from then
 * on. GetAdvance stops after Load and has a cache of its own.
 */
#include "engine/rendering/text/Font.h"

#include "engine/assets/AssetNames.h"
#include "engine/assets/Resources.h"
#include "engine/io/Files.h"
#include "engine/io/Utf8.h"
#include "engine/objects/AtStart.h"
#include "engine/objects/Clock.h"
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
constexpr const char* c_packagedFile = "/usr/share/fonts/truetype/wqy/wqy-microhei.ttc";
/// For signs that the first one leaves out, such as ℃ and Ⅴ, and for the little pictures that phones send.
constexpr const char* c_fallbackFiles[] = {"/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf",
                                           "/usr/share/fonts/truetype/ancient-scripts/Symbola_hint.ttf"};
// Stays null until Packaged() has read the main file, so a failed attempt is repeated at the next
// call.
Ref<Font> s_packaged;

constexpr float c_subPixels = 64; ///< the library counts in 64ths of a pixel

/// Characters that only change how those beside them look or join, as phones put them into their messages.
bool IsInvisible(char32_t character)
{
    constexpr std::pair<char32_t, char32_t> c_ranges[] = {
        {0x34f, 0x34f},   {0x61c, 0x61c},   {0x180b, 0x180f}, {0x200b, 0x200f},  {0x202a, 0x202e},
        {0x2060, 0x206f}, {0xfe00, 0xfe0f}, {0xfeff, 0xfeff}, {0xe0000, 0xe0fff}};
    return std::ranges::any_of(c_ranges, [character](const auto& range)
                               { return character >= range.first && character <= range.second; });
}

FT_Library Library()
{
    // Started at the first call and shared by all faces. If the start throws, the next call tries
    // again.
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
    std::string bytes; ///< the library reads from them
    FT_Face face = nullptr;
    int size = 0;

    explicit Face(std::string file) : bytes(std::move(file))
    {
        // Points into the member, since the parameter has been moved from. The bytes must neither
        // move nor change while the face is open.
        auto* data = reinterpret_cast<const FT_Byte*>(bytes.data());
        if (FT_New_Memory_Face(Library(), data, static_cast<FT_Long>(bytes.size()), 0, &face) ||
            !FT_IS_SCALABLE(face))
            throw std::runtime_error("This is no font with outlines");
    }
    // A copy would release the same FT_Face twice.
    Face(const Face&) = delete;
    // Runs before `bytes` is destroyed, so the library closes the face while its data still
    // exists.
    ~Face()
    {
        if (face)
            FT_Done_Face(face);
    }

    /// Loads the outline in the size and style; false when the font cannot show the character.
    bool Load(char32_t character, int wanted, FontStyle style)
    {
        // The size is set only when it differs from the last one. `size` changes after success
        // alone, so a refused size is not taken for the current one.
        if (wanted != size && FT_Set_Pixel_Sizes(face, 0, wanted))
            return false;
        size = wanted;
        // Bitmaps embedded in the font are skipped, because the styles below and the distance
        // field need an outline. A character that the font lacks is no error here: the library
        // loads glyph 0, the sign for missing characters.
        if (FT_Load_Char(face, character, FT_LOAD_NO_BITMAP | FT_LOAD_TARGET_LIGHT))
            return false;
        if (style == FontStyle::Bold || style == FontStyle::BoldAndItalic)
            FT_GlyphSlot_Embolden(face->glyph);
        if (style == FontStyle::Italic || style == FontStyle::BoldAndItalic)
            FT_GlyphSlot_Oblique(face->glyph);
        return true;
    }
};

Font::Font(std::string bytes) : m_plain{New<GlyphAtlas>()}, m_distance{New<GlyphAtlas>()}
{
    AddFallback(std::move(bytes));
    // The font's own file is now face 0, which gives the line metrics and stands in for characters
    // that no face has.
    const FT_Face face = m_faces[0]->face;
    // A float, so that the divisions below keep their fractions: an ascender of 800 at 1000 units
    // per em gives 0.8.
    float units = face->units_per_EM;
    m_ascent = face->ascender / units;
    m_descent = face->descender / units;
    m_lineHeight = face->height / units;
}

// The order of the calls is the order of preference. Glyphs and advances that are already cached
// stay as they are, so add fallbacks before the first request.
void Font::AddFallback(std::string bytes)
{
    m_faces.push_back(std::make_unique<Face>(std::move(bytes)));
}

// Defined here because destroying the faces needs the complete type Face, which the header only
// declares.
Font::~Font() = default;

Font* Font::Packaged()
{
    if (!s_packaged)
    {
        Result<std::string> bytes = Files::ReadBytes(c_packagedFile);
        if (!bytes)
            throw std::runtime_error("The packaged font is missing: " + bytes.error());
        s_packaged = New<Font>(*std::move(bytes));
        s_packaged->setName("Arial");
        // A fallback that cannot be read is left out without an error.
        for (const char* file : c_fallbackFiles)
            if (Result<std::string> more = Files::ReadBytes(file))
                s_packaged->AddFallback(*std::move(more));
    }
    return s_packaged;
}

Font* Font::Find(std::string_view name)
{
    std::string plain = LowerCase(name);
    return plain == "arial.ttf" || plain == "arial" ? Packaged() : nullptr;
}

// Templates name it as {"builtin": "Arial.ttf"}.
static const AtStart s_isResource = []
{
    Resources::AddSource([](std::string_view name) -> Object* { return Font::Find(name); });
};

// Packs the character from bit 32, the size from bit 8 and the style below it. A bold "A" of size
// 40 gives 0x4100002801. Sizes up to 512 need ten bits and cannot reach the character.
std::uint64_t Font::KeyOf(char32_t character, int size, FontStyle style)
{
    return std::uint64_t(character) << 32 | std::uint64_t(size) << 8 | std::uint64_t(style);
}

const Glyph& Font::GetGlyph(char32_t character, int size, FontStyle style)
{
    size = std::clamp(size, 1, 512);
    auto at = m_plain.glyphs.find(KeyOf(character, size, style));
    if (at != m_plain.glyphs.end())
        return at->second;
    // What took all the room may have gone meanwhile.
    constexpr int c_patience = 1800;
    // After a reduction of `largest`, a big glyph that is not in the index may clear the atlas
    // once the last restart is more than 1800 frames old. StartAnew then sets the full limit
    // again.
    if (size > m_plain.largest && m_plain.largest < c_largest &&
        Clock::frameCount() - m_plain.startedAnew > c_patience)
        m_plain.StartAnew();
    if (size <= m_plain.largest)
        return Draw(character, size, style, false);
    Glyph glyph = GetGlyph(character, m_plain.largest, style);
    float factor = float(size) / m_plain.largest;
    glyph.advance *= factor;
    // Only the advance and the box are scaled. `place` still names the smaller picture in the
    // atlas, which is thereby stretched.
    glyph.box = {glyph.box.x * factor, glyph.box.y * factor, glyph.box.width * factor,
                 glyph.box.height * factor};
    return m_plain.glyphs[KeyOf(character, size, style)] = glyph;
}

const Glyph& Font::GetDistanceGlyph(char32_t character, FontStyle style)
{
    auto at = m_distance.glyphs.find(KeyOf(character, c_distanceSize, style));
    return at != m_distance.glyphs.end() ? at->second : Draw(character, c_distanceSize, style, true);
}

// The result is valid until the next load, because each face has a single slot for its current
// glyph.
Font::Face* Font::Load(char32_t character, int size, FontStyle style)
{
    if (IsInvisible(character))
        return nullptr;
    // A face that lists the character but has an empty outline is passed over, unless the
    // character is white space, which rightly has none.
    for (const std::unique_ptr<Face>& face : m_faces)
        if (FT_Get_Char_Index(face->face, character) && face->Load(character, size, style) &&
            (face->face->glyph->outline.n_points > 0 || Utf8::IsWhiteSpace(character)))
            return face.get();
    // The first one has a sign for what nobody knows.
    return m_faces[0]->Load(character, size, style) ? m_faces[0].get() : nullptr;
}

const Glyph& Font::Draw(char32_t character, int size, FontStyle style, bool distance)
{
    Store& store = distance ? m_distance : m_plain;
    Glyph glyph;
    // Without a face the glyph stays empty with an advance of 0. It is indexed all the same, so
    // the search is not repeated.
    if (const Face* face = Load(character, size, style))
    {
        FT_GlyphSlot slot = face->face->glyph;
        glyph.advance = slot->advance.x / c_subPixels;
        // Rendering turns the outline in the slot into a bitmap, so the points are counted first.
        // The call returns 0 on success.
        bool shows = slot->outline.n_points > 0 && !FT_Render_Glyph(slot, FT_RENDER_MODE_NORMAL) &&
                     slot->bitmap.width > 0;
        const FT_Bitmap& bitmap = slot->bitmap;
        int width = bitmap.width, height = bitmap.rows, around = distance ? c_spread : 0;
        if (shows && distance)
        {
            // Kept between calls to reuse its memory. Its pixels last until the next Make, so Keep
            // copies them at once.
            static DistanceField s_field;
            s_field.Make(bitmap.buffer, width, height, bitmap.pitch, c_spread);
            glyph.place = Keep(s_field.pixels.data(), s_field.width, s_field.height, s_field.width, store);
        }
        else if (shows)
            glyph.place = Keep(bitmap.buffer, width, height, bitmap.pitch, store);
        // With no room in the atlas the box stays empty, but the advance still holds the place in
        // the line. `bitmap_top` counts up from the baseline to the upper edge: left 2, top 30 and
        // height 30 with 6 around give a box from (-4, -6).
        if (glyph.place.width > 0)
            glyph.box = {float(slot->bitmap_left - around), float(slot->bitmap_top - height - around),
                         glyph.place.width, glyph.place.height};
    }
    // Entered after Keep, which may have cleared the index.
    return store.glyphs[KeyOf(character, size, style)] = glyph;
}

bool Font::Store::StartAnew()
{
    // Full again so soon, it would be full for ever.
    constexpr int c_soon = 3, c_maxRestarts = 8;
    std::int64_t now = Clock::frameCount();
    // Restarts at most three frames apart add up and halve the limit: 256, 128, 64, 32, then 16.
    // The eighth in such a series is refused. As `startedAnew` then keeps its value, the count
    // begins at 0 again a few frames later.
    restarts = now - startedAnew <= c_soon ? restarts + 1 : 0;
    if (restarts >= c_maxRestarts)
        return false;
    largest = restarts > 0 ? std::max(largest / 2, c_smallest) : c_largest;
    startedAnew = now;
    // The atlas and its index go together, since the places in the index would otherwise show
    // other glyphs.
    atlas->StartAnew();
    glyphs.clear();
    return true;
}

Rect Font::Keep(const std::uint8_t* rows, int width, int height, int pitch, Store& store)
{
    // Add makes the atlas higher by itself, so an empty result means that the limit is reached.
    // After one restart and a second try, the empty rectangle tells Draw that there is no picture.
    auto place = store.atlas->Add(width, height, rows, pitch);
    if (!place && store.StartAnew())
        place = store.atlas->Add(width, height, rows, pitch);
    return place ? Rect{float(place->first), float(place->second), float(width), float(height)} : Rect();
}

float Font::GetAdvance(char32_t character, int size, FontStyle style)
{
    size = std::clamp(size, 1, 512);
    // A new entry starts at 0 and stays so when no face can be loaded. The entries outlive
    // restarts because they hold no atlas positions.
    auto [at, isNew] = m_advances.try_emplace(KeyOf(character, size, style));
    if (isNew)
        if (const Face* face = Load(character, size, style))
            at->second = face->face->glyph->advance.x / c_subPixels;
    return at->second;
}

bool Font::HasCharacter(char32_t character) const
{
    // Asks only the character tables, so it also accepts a character whose outline is empty and
    // which Load would pass over.
    return std::ranges::any_of(m_faces, [&](const auto& face)
                               { return FT_Get_Char_Index(face->face, character) != 0; });
}
