/*
 * Decodes replies that are percent-encoded and may contain backslash escapes as well. DecodeReply
 * undoes the two layers in that order. Decoding can damage a reply that was plain JSON, so an
 * UndecodedReply makes the raw text known for the length of a block, and WholeReply falls back on
 * it.
 */
#include "client/core/ReplyText.h"

#include "engine/io/Utf8.h"

#include <algorithm>
#include <charconv>
#include <memory>

#include <curl/curl.h>
#include <nlohmann/json.hpp>

namespace
{
// Only a view: the text given to UndecodedReply must outlive that object.
std::string_view s_undecoded;

/// Without building what it describes, which takes several times as long.
bool IsObject(std::string_view text)
{
    const std::size_t start = text.find_first_not_of(" \t\r\n");
    // The check of the first character spares other texts the parse; it also rules out arrays and
    // plain values, which are valid JSON too.
    return start != text.npos && text[start] == '{' && nlohmann::json::accept(text);
}

/// Reads up to so many digits at the front of the text and takes them off; -1 without `least` of them.
int TakeNumber(std::string_view& text, std::size_t least, std::size_t most, int base)
{
    std::string_view digits = text.substr(0, most);
    unsigned number = 0;
    // Stops at the first character that is no digit of the base. For "101z" in base 8 it reads
    // 101, which is 65, and leaves "z".
    const char* end = std::from_chars(digits.data(), digits.data() + digits.size(), number, base).ptr;
    std::size_t count = static_cast<std::size_t>(end - digits.data());
    if (count < least)
        return -1;
    text.remove_prefix(count);
    return static_cast<int>(number);
}

/// The UTF-16 unit that follows a backslash, taken off the text; -1 for a faulty escape.
int TakeEscape(std::string_view& text)
{
    constexpr std::string_view c_letters = "abefnrtv", c_controls = "\a\b\x1B\f\n\r\t\v";
    if (text.empty())
        return -1;
    // Up to three octal digits, cut to one byte: 101 gives 65, and 777 gives 511 and thus 255.
    if (text[0] >= '0' && text[0] <= '7')
        return TakeNumber(text, 1, 3, 8) & 0xFF;

    std::size_t next = 0;
    char32_t character = Utf8::Next(text, next);
    text.remove_prefix(next);
    if (character == 'u')
        return TakeNumber(text, 4, 4, 16);
    if (character == 'x')
        return TakeNumber(text, 2, 2, 16);
    if (character == 'c')
    {
        // Clearing this bit makes a lower-case letter upper-case, so both "ca" and "cA" give 1.
        char letter = text.empty() ? '\0' : static_cast<char>(text[0] & ~0x20);
        if (letter < 'A' || letter > 'Z')
            return -1;
        text.remove_prefix(1);
        return letter - 'A' + 1;
    }
    // Both strings have the same order: "n" is at index 4 in each and gives a line feed. The test
    // for 128 keeps a larger character from matching after the cast to char.
    if (std::size_t control = c_letters.find(static_cast<char>(character));
        character < 128 && control != std::string_view::npos)
        return c_controls[control];
    // Punctuation such as a quote or slash stands for itself. Other letters and digits are faulty,
    // as is a character that needs two units.
    return character > 0xFFFF || Utf8::IsWordCharacter(character) ? -1 : static_cast<int>(character);
}
} // namespace

std::string DecodeAddress(std::string_view text)
{
    std::string blanks(text);
    // Must come before the unescaping: a real plus sign arrives as %2B and would otherwise become
    // a blank.
    std::replace(blanks.begin(), blanks.end(), '+', ' ');
    int size = 0;
    std::unique_ptr<char, decltype(&curl_free)> plain(
        curl_easy_unescape(nullptr, blanks.data(), static_cast<int>(blanks.size()), &size), &curl_free);
    // The size is used because the decoded text may contain zero bytes.
    return plain && !blanks.empty() ? std::string(plain.get(), static_cast<std::size_t>(size))
                                    : std::string();
}

std::optional<std::string> DecodeReply(std::string_view reply)
{
    std::string decoded = DecodeAddress(reply);
    std::string_view rest = decoded;
    if (rest.find('\\') == std::string_view::npos)
        return decoded;
    // In UTF-16, since an escape may stand for half a character.
    std::u16string units;
    for (std::size_t slash; (slash = rest.find('\\')) != std::string_view::npos;)
    {
        units += Utf8::ToUtf16(rest.substr(0, slash));
        rest.remove_prefix(slash + 1);
        int unit = TakeEscape(rest);
        if (unit < 0)
            return std::nullopt;
        units += static_cast<char16_t>(unit);
    }
    return Utf8::FromUtf16(units + Utf8::ToUtf16(rest));
}

std::string WholeReply(std::string reply)
{
    constexpr std::size_t c_longest = 1 << 17;
    // If either text exceeds 131072 bytes, the result is empty.
    if (std::max(reply.size(), s_undecoded.size()) > c_longest)
        return {};
    // The raw text wins only if decoding broke it: {"a":"\""} loses its backslash and is no longer
    // valid, while the raw form is.
    return !IsObject(reply) && IsObject(s_undecoded) ? std::string(s_undecoded) : reply;
}

UndecodedReply::UndecodedReply(std::string_view text) : m_before(std::exchange(s_undecoded, text)) {}

UndecodedReply::~UndecodedReply()
{
    // Restores the previous view, so nested objects work as long as they end in reverse order.
    s_undecoded = m_before;
}
