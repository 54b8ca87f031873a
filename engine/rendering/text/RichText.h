#pragma once

#include "engine/rendering/text/Font.h"
#include "engine/rendering/textures/Color32.h"

/// One character of a text with markup, and how it is to look. Characters of the markup itself are listed too,
/// since texts have corners for each character.
struct RichCharacter
{
    char32_t character = 0;
    bool isMarkup = false; ///< shows nothing
    bool hasColor = false; ///< otherwise the text's own
    Color32 color;
    int size = 0; ///< 0 is the text's own
    FontStyle style = FontStyle::Normal;
    float boxWidth = 0; ///< of a `<quad>`, which stands for an empty box; in heights
    float boxHeight = 0;
};

/// Knows tags of its own. It gets one without the brackets, before its characters are listed, and tells whether
/// it is one.
using TagReader = std::function<bool(std::string_view tag)>;

/// Reads `<color=…>`, `<size=…>`, `<b>`, `<i>` and `<quad size=… width=… />`. What is no markup shows as it
/// stands. Without `markup`, everything does.
void ReadRichText(std::string_view text, bool markup, std::vector<RichCharacter>& characters,
                  const TagReader* others = nullptr);

/// The value of `name=value` among the words of a tag; empty without.
std::string_view TagValue(std::string_view tag, std::string_view name);

/// "#" with three, four, six or eight hex digits, or a name; false for anything else.
bool ParseColor(std::string_view text, Color32& color);
