/*
 * Splits a text into one entry per character, each with the look that the open tags give it.
 * ReadRichText cuts out what stands between "<" and ">" and offers it to Looks, then to the
 * caller's reader. If neither knows it, the "<" becomes an ordinary character and reading goes on
 * right behind it. Characters of known tags stay in the list, so that entries and characters of
 * the text match one to one.
 */
#include "engine/rendering/text/RichText.h"

#include "engine/io/Utf8.h"

#include <charconv>

namespace
{
// Red is in the highest byte and alpha in the lowest. Names must match exactly, so "Red" is
// unknown.
constexpr std::pair<std::string_view, std::uint32_t> c_colors[] = {
    {"aqua", 0x00FFFFFF},   {"black", 0x000000FF},     {"blue", 0x0000FFFF},    {"brown", 0xA52A2AFF},
    {"cyan", 0x00FFFFFF},   {"darkblue", 0x0000A0FF},  {"fuchsia", 0xFF00FFFF}, {"green", 0x008000FF},
    {"grey", 0x808080FF},   {"lightblue", 0xADD8E6FF}, {"lime", 0x00FF00FF},    {"magenta", 0xFF00FFFF},
    {"maroon", 0x800000FF}, {"navy", 0x000080FF},      {"olive", 0x808000FF},   {"orange", 0xFFA500FF},
    {"purple", 0x800080FF}, {"red", 0xFF0000FF},       {"silver", 0xC0C0C0FF},  {"teal", 0x008080FF},
    {"white", 0xFFFFFFFF},  {"yellow", 0xFFFF00FF}};

// True only when the whole text is a number. "12px" fails but still leaves 12 in `number`, while
// "px" leaves it unchanged.
template <class T>
bool ParseNumber(std::string_view text, T& number, int base = 10)
{
    std::from_chars_result result{};
    if constexpr (std::is_floating_point_v<T>)
        result = std::from_chars(text.data(), text.data() + text.size(), number);
    else
        result = std::from_chars(text.data(), text.data() + text.size(), number, base);
    return result.ec == std::errc() && result.ptr == text.data() + text.size();
}

std::string_view Unquoted(std::string_view text)
{
    if (text.size() >= 2 && text.front() == '"' && text.back() == '"')
        return text.substr(1, text.size() - 2);
    return text;
}

/// The looks that the open tags give, and how to go back when they close.
class Looks
{
public:
    /// False when this is no tag, or one that closes nothing.
    bool Read(std::string_view tag, RichCharacter& box)
    {
        if (tag == "b" || tag == "i")
            return Open(tag[0], [&](RichCharacter& look) { Add(look.style, tag[0]); });
        // The letter after the slash is the kind under which Open stored the tag: "/color" closes
        // 'c' and "/size" closes 's'.
        if (tag == "/b" || tag == "/i" || tag == "/color" || tag == "/size")
            return Close(tag[1]);
        if (std::string_view name = TagValue(tag, "color"); !name.empty())
        {
            Color32 color;
            // An unknown colour opens nothing, and the tag is then shown as text.
            return ParseColor(name, color) && Open('c',
                                                   [&](RichCharacter& look)
                                                   {
                                                       look.hasColor = true;
                                                       look.color = color;
                                                   });
        }
        int size = 0;
        if (tag.starts_with("quad"))
        {
            // The width is optional and a factor of the height: size=20 width=1.5 reserves 30 by
            // 20. The box goes to the caller and leaves `now` alone.
            box.boxWidth = 1;
            ParseNumber(TagValue(tag, "width"), box.boxWidth);
            if (!ParseNumber(TagValue(tag, "size"), box.boxHeight))
                return false;
            box.size = static_cast<int>(std::lround(box.boxHeight));
            return true;
        }
        // Zero is refused because it stands for the text's own size.
        return tag.starts_with("size=") && ParseNumber(TagValue(tag, "size"), size) && size > 0 &&
               Open('s', [&](RichCharacter& look) { look.size = size; });
    }

    // Look of the next character. Tags that are never closed act until the end of the text.
    RichCharacter now;

private:
    static void Add(FontStyle& style, char kind)
    {
        // Relies on the order of the enumerators: Bold is 1, Italic 2 and both together 3.
        int bit = static_cast<int>(kind == 'b' ? FontStyle::Bold : FontStyle::Italic);
        style = static_cast<FontStyle>(static_cast<int>(style) | bit);
    }

    template <class Change>
    bool Open(char kind, Change change)
    {
        // Saves the look before the change, which Close needs to go back.
        m_open.emplace_back(kind, now);
        change(now);
        return true;
    }

    /// Only what that kind of tag set goes back; the others may overlap.
    bool Close(char kind)
    {
        // Searches from the back, so that the innermost open tag of this kind is closed.
        auto last =
            std::find_if(m_open.rbegin(), m_open.rend(), [&](auto& open) { return open.first == kind; });
        if (last == m_open.rend())
            return false;
        const RichCharacter before = last->second;
        // `base()` of a reverse iterator points one element further on, hence the step by one to
        // hit the element itself.
        m_open.erase(std::next(last).base());
        // With "<color=red><size=30>a</color>b</size>", the "b" loses the red but keeps size 30.
        if (kind == 'c')
        {
            now.hasColor = before.hasColor;
            now.color = before.color;
        }
        else if (kind == 's')
            now.size = before.size;
        else
            now.style = before.style;
        return true;
    }

    std::vector<std::pair<char, RichCharacter>> m_open;
};
} // namespace

std::string_view TagValue(std::string_view tag, std::string_view name)
{
    // The name counts only at the start or after a space, and with "=" right behind it, so "size"
    // is not found in "fontsize=3". The value ends at the first space or slash, even between
    // quotes.
    for (std::size_t at = tag.find(name); at != std::string_view::npos; at = tag.find(name, at + 1))
    {
        std::size_t value = at + name.size();
        if (value < tag.size() && tag[value] == '=' && (at == 0 || tag[at - 1] == ' '))
            return Unquoted(tag.substr(value + 1, tag.find_first_of(" /", value) - value - 1));
    }
    return {};
}

bool ParseColor(std::string_view text, Color32& color)
{
    for (auto [name, value] : c_colors)
        if (text == name)
        {
            color = {std::uint8_t(value >> 24), std::uint8_t(value >> 16), std::uint8_t(value >> 8),
                     std::uint8_t(value)};
            return true;
        }
    std::uint32_t digits = 0;
    // Signs, "0x" and a lone "#" fail here, as do numbers beyond 32 bits.
    if (!text.starts_with('#') || !ParseNumber(text.substr(1), digits, 16))
        return false;
    // The sizes include the "#".
    bool isShort = text.size() == 4 || text.size() == 5;
    if (!isShort && text.size() != 7 && text.size() != 9)
        return false;
    int bits = isShort ? 4 : 8;
    // Appends full alpha: "#F80" becomes F80F, which the steps below turn into 255, 136, 0, 255.
    if (text.size() == 4 || text.size() == 7) // without alpha
        digits = digits << bits | ((1u << bits) - 1);
    auto part = [&](int index)
    {
        std::uint32_t value = digits >> index * bits & ((1u << bits) - 1);
        // Times 17 repeats a hex digit: 8 becomes 0x88.
        return static_cast<std::uint8_t>(isShort ? value * 17 : value);
    };
    color = {part(3), part(2), part(1), part(0)};
    return true;
}

void ReadRichText(std::string_view text, bool markup, std::vector<RichCharacter>& characters,
                  const TagReader* others)
{
    characters.clear();
    Looks looks;
    for (std::size_t position = 0; position < text.size();)
    {
        RichCharacter box;
        // A tag holds no other: "<<<<" costs one look each.
        std::size_t end =
            markup && text[position] == '<' ? text.find_first_of("<>", position + 1) : text.npos;
        // Another "<" came first, so this one is plain text and the next round looks at the other.
        if (end != text.npos && text[end] == '<')
            end = text.npos;
        std::string_view tag = end != std::string_view::npos ? text.substr(position + 1, end - position - 1)
                                                             : std::string_view();
        // "<>" is plain text too. The caller's reader is asked only about tags that Looks does not
        // take.
        if (!tag.empty() && (looks.Read(tag, box) || (others && (*others)(tag))))
        {
            // A box is carried by its "<"; the rest of the tag shows nothing.
            bool carries = box.boxWidth > 0;
            while (position <= end)
            {
                // The tag has been read by now, so its own characters already carry the look that
                // follows it.
                RichCharacter character = carries ? box : looks.now;
                character.character = Utf8::Next(text, position);
                character.isMarkup = !carries;
                characters.push_back(character);
                carries = false;
            }
            continue;
        }
        RichCharacter character = looks.now;
        character.character = Utf8::Next(text, position);
        characters.push_back(character);
    }
}
