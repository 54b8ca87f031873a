#pragma once

#include "engine/rendering/text/Font.h"
#include "engine/rendering/textures/Color32.h"

/// A character of a text with its look. Its place is found by the layout.
struct TextCharacter
{
    enum Kind : std::uint8_t
    {
        Glyph,
        Box,   ///< keeps room for a picture
        Hidden ///< markup; takes no room
    };

    char32_t code = 0;
    float size = 0;
    Color32 color;
    FontStyle style = FontStyle::Normal;
    Kind kind = Glyph;
    bool underlined = false;
    bool struckThrough = false;
    bool tinted = false;      ///< a sprite in the text's colour
    std::int16_t link = -1;   ///< number of the link that it belongs to
    std::int16_t sprite = -1; ///< shown in its box
    Vector2 box{0};           ///< width and height in units

    float advance = 0;
    Vector2 pen{0};     ///< on the baseline, from the upper left corner of the text's rectangle
    bool isCut = false; ///< there was no room for its line
};

/// A part of a text that can be clicked.
struct TextLink
{
    std::string id;
    std::string text; ///< what is shown
};

/// Which tags a text understands. Anything else between angle brackets shows as it stands.
enum class MarkupKind : std::uint8_t
{
    None,
    Plain, ///< color, size, b, i, quad
    Mesh   ///< color, size, b, i, u, s, link, sprite
};

struct TextStyle
{
    float size = 14;
    Color color = c_white;
    FontStyle style = FontStyle::Normal;
};

/// Finds the number of a sprite by its name; -1 without one.
using SpriteFinder = std::function<int(std::string_view)>;

/// One entry for each character of the text, markup included.
void ReadMarkup(std::string_view text, const TextStyle& base, MarkupKind kind,
                std::vector<TextCharacter>& characters, std::vector<TextLink>* links = nullptr,
                const SpriteFinder* sprites = nullptr);
