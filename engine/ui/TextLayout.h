#pragma once

#include "engine/ui/LayoutGroup.h"
#include "engine/ui/TextMarkup.h"

struct TextLine
{
    std::size_t first, end; ///< of its characters
    float width = 0;        ///< without blanks at its end
    float size = 0;         ///< of its largest character
    float left = 0;         ///< where it begins
    float baseline = 0;     ///< from the top of the rectangle, downwards negative
};

/// How characters fill a rectangle.
struct TextFlow
{
    const Font* font = nullptr;
    Vector2 room{0};
    bool wraps = true; ///< at the width of the room
    bool cuts = false; ///< lines that do not fit into its height
    Anchor alignment = Anchor::UpperLeft;
    float lineSpacing = 1;
};

/// Breaks characters, whose advances are known, into lines and gives each its pen. Lines break at blanks and
/// between Chinese characters, never at no-break spaces, and inside a word only when it is longer than a line.
void FlowText(std::vector<TextCharacter>& characters, const TextFlow& flow, std::vector<TextLine>& lines);

/// Width of the widest line, and height of all.
Vector2 SizeOfText(const TextFlow& flow, const std::vector<TextLine>& lines);

/// Where a caret stands before each character, and after the last one.
void PensOf(const std::vector<TextCharacter>& characters, const std::vector<TextLine>& lines,
            std::vector<Vector2>& pens);
