#pragma once

#include "engine/rendering/text/Font.h"
#include "engine/rendering/textures/Color32.h"

/// Character of a text with markup, and its style. Characters of the markup itself are listed too,
/// since texts have vertices for each character.
struct RichCharacter
{
    char32_t character = 0;
    bool isMarkup = false; ///< invisible
    bool hasColor = false; ///< false: the text's own colour
    Color32 color;
    int size = 0; ///< 0 for the text's own size
    FontStyle style = FontStyle::Normal;
    float boxWidth = 0; ///< for `<quad>`, which reserves an empty box; as a factor of its height
    float boxHeight = 0;
};

/// Reads additional tags. Called with each tag, without its brackets, before its characters are listed;
/// returns whether it is known.
using TagReader = std::function<bool(std::string_view tag)>;

/// Reads `<color=…>`, `<size=…>`, `<b>`, `<i>` and `<quad size=… width=… />`. Unknown tags are shown as plain
/// text, and without `markup` all of them.
void ReadRichText(std::string_view text, bool markup, std::vector<RichCharacter>& characters,
                  const TagReader* others = nullptr);

/// Value of `name=value` in a tag; empty when there is none.
std::string_view TagValue(std::string_view tag, std::string_view name);

/// Parses "#" with three, four, six or eight hex digits, or a colour name; false for other texts.
bool ParseColor(std::string_view text, Color32& color);
