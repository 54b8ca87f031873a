/*
 * Turns a row of characters with known advances into lines and pen positions. FlowText first runs
 * a Breaker, which finds the line ends and sets each pen relative to the start of its line, and
 * then moves the pens by the alignment and onto their baselines. SizeOfText adds up the finished
 * lines and is also needed halfway through FlowText to align vertically. PensOf reads the result,
 * so it must be given characters and lines from the same FlowText call.
 */
#include "engine/ui/TextLayout.h"

namespace
{
// Space, tab and the ideographic space. They never push a line over its width and do not count
// towards it at its end.
bool IsBlank(char32_t code)
{
    return code == ' ' || code == '\t' || code == 0x3000;
}

/// Characters that stand for themselves, between which a line may break.
bool IsIdeograph(char32_t code)
{
    // The first range runs from the CJK radicals through kana and ideographs to the last Hangul
    // syllable; the others are compatibility ideographs, full-width and half-width forms, and the
    // supplementary planes from 0x20000 on.
    return (code >= 0x2e80 && code < 0xd7a4) || (code >= 0xf900 && code < 0xfb00) ||
           (code >= 0xff00 && code < 0xffe0) || code >= 0x20000;
}

// Characters that must not begin a line, so no break is allowed between an ideograph and one of
// these.
bool ClosesOrPauses(char32_t code)
{
    return std::u32string_view(U"!),.:;?]}%»’”…、。〉》」』】〕〗！％），．：；？］｝～").find(code) !=
           std::u32string_view::npos;
}

// Characters that must not end a line when an ideograph follows.
bool Opens(char32_t code)
{
    return std::u32string_view(U"([{«‘“〈《「『【〔〖（［｛").find(code) != std::u32string_view::npos;
}

// The order of the checks matters: a zero-width space allows a break even before a no-break space,
// while a no-break space overrules an ordinary space beside it.
bool MayBreak(char32_t before, char32_t after)
{
    constexpr char32_t c_noBreakSpace = 0xa0, c_zeroWidthSpace = 0x200b;
    if (before == c_zeroWidthSpace)
        return true;
    if (before == c_noBreakSpace || after == c_noBreakSpace)
        return false;
    if (IsBlank(before))
        return true;
    // A blank after an ideograph stays on the ideograph's line; the break comes after the blank
    // instead.
    return (IsIdeograph(before) || IsIdeograph(after)) && !ClosesOrPauses(after) && !Opens(before) &&
           !IsBlank(after);
}

/// The lines alone; places come later.
class Breaker
{
public:
    Breaker(std::vector<TextCharacter>& characters, const TextFlow& flow, std::vector<TextLine>& lines)
        : m_characters(characters)
        , m_flow(flow)
        , m_lines(lines)
    {
    }

    // Goes through the characters once and remembers the last place where a break is allowed. With
    // a room of 12 and advances of 3, "ab cd" reaches 12 after the c; the d would make 15, so the
    // line ends at index 3, after the space, and c starts the next line with a width of 3.
    void Run()
    {
        m_lines.clear();
        constexpr float c_hair = 0.01f; // a text must fit into the size that it asked for
        char32_t before = 0;
        for (std::size_t i = 0; i < m_characters.size(); ++i)
        {
            const TextCharacter& character = m_characters[i];
            // The previous visible character stays in `before`, so markup between two letters
            // neither allows nor prevents a break.
            if (character.kind == TextCharacter::Hidden)
                continue;
            // A box breaks like an ideograph, whatever character its markup has at that place.
            char32_t code = character.kind == TextCharacter::Box ? U'一' : character.code;
            if (code == '\n')
            {
                // The line feed belongs to the line that it ends.
                EndLine(i + 1);
                before = 0;
                continue;
            }
            if (before && MayBreak(before, code))
                m_break = i;
            // Blanks are exempt from the width check below, so trailing spaces may hang over the
            // edge.
            before = code;
            // The word that moves down may still be too long together with this character.
            while (m_flow.wraps && !IsBlank(code) && i > m_firstShown &&
                   m_x + character.advance > m_flow.room.x + c_hair)
            {
                // Without a break in this line the word itself is split before this character. The
                // second round of the loop comes here as well, since EndLine sets the break to the
                // line's start.
                std::size_t next = m_break > m_start ? m_break : i;
                EndLine(next);
                for (std::size_t j = next; j < i; ++j)
                    m_x += m_characters[j].advance;
            }
            // Characters without width at the start of a line do not count as its one guaranteed
            // character.
            if (m_x == 0)
                m_firstShown = i;
            m_x += character.advance;
        }
        // This runs for every text, so there is at least one line, even for an empty text, and one
        // more after a final line feed.
        EndLine(m_characters.size());
    }

private:
    void EndLine(std::size_t end)
    {
        TextLine line{m_start, end};
        float x = 0;
        for (std::size_t i = m_start; i < end; ++i)
        {
            TextCharacter& character = m_characters[i];
            character.pen.x = x;
            x += character.advance;
            if (character.kind == TextCharacter::Box)
                line.size = std::max(line.size, character.box.y);
            else if (character.kind != TextCharacter::Hidden && character.code != '\n')
                line.size = std::max(line.size, character.size);
            // The width stops at the last visible advance: "ab " with advances of 3 is 6 wide,
            // though its pens run to 9. Right and centre alignment therefore ignore trailing
            // spaces.
            if (character.advance > 0 && !IsBlank(character.code))
                line.width = x;
        }
        // An empty line is as high as what stands before it.
        if (line.size == 0 && !m_characters.empty())
            line.size = m_characters[std::min(m_start, m_characters.size() - 1)].size;
        m_lines.push_back(line);
        m_start = end;
        m_break = end;
        m_x = 0;
        m_firstShown = end;
    }

    std::vector<TextCharacter>& m_characters;
    const TextFlow& m_flow;
    std::vector<TextLine>& m_lines;
    std::size_t m_start = 0;      ///< of the current line
    std::size_t m_break = 0;      ///< where it may end
    std::size_t m_firstShown = 0; ///< each line keeps at least one character
    float m_x = 0;
};
} // namespace

// The font must not be null here.
void FlowText(std::vector<TextCharacter>& characters, const TextFlow& flow, std::vector<TextLine>& lines)
{
    Breaker(characters, flow, lines).Run();

    // Anchor values are read as three rows of three, from the upper left. Value 4 gives 0.5 across
    // and 0.5 down, the middle.
    int place = static_cast<int>(flow.alignment);
    float across = static_cast<float>(place % 3) / 2, down = static_cast<float>(place / 3) / 2;
    // With a room of 100 and a text of 40 in the middle, the text starts at -30. A text of 140
    // starts at 20, above the rectangle, and overhangs equally at both ends.
    float top = (flow.room.y - SizeOfText(flow, lines).y) * -down;
    float y = top, below = 0;
    for (std::size_t number = 0; number < lines.size(); ++number)
    {
        TextLine& line = lines[number];
        const float above = line.size * flow.font->ascent();
        // The distance to the line above counts from baseline to baseline.
        y -= number == 0 ? above : (below + above) * flow.lineSpacing;
        below = line.size * flow.font->lineHeight() - above;
        line.baseline = y;
        line.left = (flow.room.x - line.width) * across;
        // The baseline decides, so a line whose descenders alone reach below the rectangle
        // remains. Cut lines keep their pens and are only marked.
        bool isCut = flow.cuts && (y < -flow.room.y || y > 0);
        for (std::size_t i = line.first; i < line.end; ++i)
        {
            characters[i].pen = {characters[i].pen.x + line.left, y};
            characters[i].isCut = isCut;
        }
    }
}

Vector2 SizeOfText(const TextFlow& flow, const std::vector<TextLine>& lines)
{
    Vector2 size(0);
    for (std::size_t number = 0; number < lines.size(); ++number)
    {
        size.x = std::max(size.x, lines[number].width);
        // The spacing scales every line but the first, as in FlowText: two lines of height 12 with
        // a spacing of 2 make 12 + 24 = 36.
        size.y += lines[number].size * flow.font->lineHeight() * (number ? flow.lineSpacing : 1);
    }
    return size;
}

// Gives one pen more than there are characters. Hidden markup has no width, so its pens coincide
// with that of the next character in the line.
void PensOf(const std::vector<TextCharacter>& characters, const std::vector<TextLine>& lines,
            std::vector<Vector2>& pens)
{
    pens.clear();
    for (const TextCharacter& character : characters)
        pens.push_back(character.pen);
    // After a final line feed the caret stands at the start of the last, empty line, not behind
    // the line feed. `lines` must not be empty here.
    if (characters.empty() || characters.back().code == '\n')
        pens.emplace_back(lines.back().left, lines.back().baseline);
    else
        pens.push_back(characters.back().pen + Vector2(characters.back().advance, 0));
}
