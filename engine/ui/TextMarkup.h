#pragma once

#include "engine/rendering/text/Font.h"
#include "engine/rendering/textures/Color32.h"

/// Character of a text with its style. The layout sets its position.
struct TextCharacter
{
    enum Kind : std::uint8_t
    {
        Glyph,
        Box,   ///< empty space for a sprite
        Hidden ///< markup, without width
    };

    char32_t code = 0;
    float size = 0;
    Color32 color;
    FontStyle style = FontStyle::Normal;
    Kind kind = Glyph;
    bool underlined = false;
    bool struckThrough = false;
    bool tinted = false;      ///< sprite in the text's colour
    std::int16_t link = -1;   ///< index of its link
    std::int16_t sprite = -1; ///< index of the sprite in its box
    Vector2 box{0};           ///< in units

    float advance = 0;
    Vector2 pen{0};     ///< on the baseline, from the upper left corner of the text's rectangle
    bool isCut = false; ///< in a line that did not fit
};

/// Part of a text that can be clicked.
struct TextLink
{
    std::string id;
    std::string text; ///< visible text
};

/// Set of supported tags. Unknown tags are shown as plain text.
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

/// Finds the index of a sprite by its name; -1 for unknown names.
using SpriteFinder = std::function<int(std::string_view)>;

/// Returns one entry for each character of the text, markup included.
void ReadMarkup(std::string_view text, const TextStyle& base, MarkupKind kind,
                std::vector<TextCharacter>& characters, std::vector<TextLink>* links = nullptr,
                const SpriteFinder* sprites = nullptr);
