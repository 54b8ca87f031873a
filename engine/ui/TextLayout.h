#pragma once

#include "engine/ui/LayoutGroup.h"
#include "engine/ui/TextMarkup.h"

struct TextLine
{
    std::size_t first, end; ///< indices of its characters
    float width = 0;        ///< without trailing spaces
    float size = 0;         ///< of its largest character
    float left = 0;         ///< start of the line
    float baseline = 0;     ///< from the top of the rectangle, negative downwards
};

/// Settings for the layout of characters in a rectangle.
struct TextFlow
{
    const Font* font = nullptr;
    Vector2 room{0};
    bool wraps = true; ///< at the width of the rectangle
    bool cuts = false; ///< removes lines beyond its height
    Anchor alignment = Anchor::UpperLeft;
    float lineSpacing = 1;
};

/// Breaks characters with known advances into lines and sets their pen positions. Lines break at spaces, also those
/// without width, and between Chinese characters, never at no-break spaces, and inside a word only when it exceeds a
/// line.
void FlowText(std::vector<TextCharacter>& characters, const TextFlow& flow, std::vector<TextLine>& lines);

/// Width of the widest line, and total height.
Vector2 SizeOfText(const TextFlow& flow, const std::vector<TextLine>& lines);

/// Caret positions before each character, and after the last one.
void PensOf(const std::vector<TextCharacter>& characters, const std::vector<TextLine>& lines,
            std::vector<Vector2>& pens);
