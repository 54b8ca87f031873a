/*
 * Reads, writes and checks UTF-8 and converts between it and other encodings. Next takes one
 * character and moves the position past it; IsValid, the UTF-16 functions and the encoding loop
 * walk through text with it, and Append is its counterpart. Conversions replace faulty input by
 * U+FFFD, or by a question mark when encoding, so they fail only for an unknown encoding. iconv
 * does the encodings; word characters and clusters are matched with PCRE2 patterns compiled once.
 */
#include "engine/io/Utf8.h"

// Must stand before pcre2.h, which maps its function names to the 8-bit versions by it.
#define PCRE2_CODE_UNIT_WIDTH 8
#include <cctype>
#include <cerrno>
#include <memory>

#include <iconv.h>
#include <pcre2.h>

namespace
{

constexpr char32_t c_broken = 0xFFFD;
constexpr std::string_view c_utf8 = "utf-8";

/// Names that the web and the scripts use, where iconv means something else by them.
std::string IconvName(std::string_view encoding)
{
    std::string name(encoding);
    for (char& c : name)
        c = c >= 'A' && c <= 'Z' ? c + 32 : c;
    if (name == "utf-16" || name == "unicode")
        return "utf-16le"; // else a byte-order mark is added
    if (name == "utf-32")
        return "utf-32le";
    if (name == "gb2312")
        return "gbk"; // texts that say so use the larger set
    // What follows a slash would be read as options.
    return name.find('/') == std::string::npos ? name : "";
}

struct CloseConverter
{
    void operator()(void* converter) const { iconv_close(converter); }
};

Result<std::string> Convert(std::string_view text, std::string_view from, std::string_view to)
{
    std::string fromName = IconvName(from);
    std::string toName = IconvName(to);
    iconv_t opened = iconv_t(-1);
    if (!fromName.empty() && !toName.empty())
        opened = iconv_open(toName.c_str(), fromName.c_str());
    // The failure value is not null, so it must be turned away before the pointer takes it over
    // and would close it.
    if (opened == iconv_t(-1))
        return Failure{"Unknown encoding: " + std::string(from == c_utf8 ? to : from)};
    std::unique_ptr<void, CloseConverter> converter(opened);

    std::string out;
    // Returns how many bytes iconv left unread: 0 when done, else the rest from the sequence that
    // stopped it. A full piece is no stop; the loop goes on from there.
    auto convert = [&](char* in, std::size_t left)
    {
        for (;;)
        {
            char piece[4096];
            char* end = piece;
            std::size_t room = sizeof piece;
            bool done = iconv(converter.get(), in ? &in : nullptr, &left, &end, &room) != std::size_t(-1);
            bool full = !done && errno == E2BIG;
            out.append(piece, end);
            if (!full)
                return left;
        }
    };
    for (;;)
    {
        text = text.substr(text.size() - convert(const_cast<char*>(text.data()), text.size()));
        if (text.empty())
            break;
        // Decoding drops one byte for each U+FFFD. Encoding drops a whole character, 3 bytes for a
        // euro sign, and sends the question mark through the converter, since in utf-16le it takes
        // two bytes.
        std::size_t skipped = 1;
        if (to == c_utf8)
            Utf8::Append(out, c_broken);
        else
        {
            skipped = 0;
            Utf8::Next(text, skipped);
            convert(const_cast<char*>("?"), 1);
        }
        text.remove_prefix(skipped);
    }
    convert(nullptr, 0); // some encodings must end in their first state
    return out;
}

} // namespace

namespace Utf8
{

// position must lie inside the text and always moves by at least one. A byte that does not fit is
// left unread, so E2 82 41 gives U+FFFD and then A.
char32_t Next(std::string_view text, std::size_t& position)
{
    std::uint8_t lead = text[position++];
    if (lead < 0x80)
        return lead;
    if (lead < 0xC2 || lead > 0xF4)
        return c_broken;

    int following = lead < 0xE0 ? 1 : lead < 0xF0 ? 2 : 3;
    // Keeps the 5, 4 or 3 low bits of the lead byte. E2 82 AC starts with 2, then 82, then 20AC,
    // the euro sign.
    char32_t character = lead & (0x3F >> following);
    // Narrower limits for the second byte keep out overlong forms, surrogates and what lies beyond U+10FFFF.
    std::uint8_t lowest = lead == 0xE0 ? 0xA0 : lead == 0xF0 ? 0x90 : 0x80;
    std::uint8_t highest = lead == 0xED ? 0x9F : lead == 0xF4 ? 0x8F : 0xBF;
    for (; following > 0; following--)
    {
        std::uint8_t byte = position < text.size() ? text[position] : 0;
        if (byte < lowest || byte > highest)
            return c_broken;
        character = character << 6 | (byte & 0x3F);
        position++;
        lowest = 0x80;
        highest = 0xBF;
    }
    return character;
}

void Append(std::string& out, char32_t character)
{
    if (character > 0x10FFFF || (character >= 0xD800 && character < 0xE000))
        character = c_broken;
    if (character < 0x80)
    {
        out += static_cast<char>(character);
        return;
    }
    int following = character < 0x800 ? 1 : character < 0x10000 ? 2 : 3;
    // The shift leaves C0, E0 or F0 in the low byte for 1, 2 or 3 following bytes; the cast drops
    // the rest.
    out += static_cast<char>((0xFF00 >> (following + 1)) | character >> 6 * following);
    while (following-- > 0)
        out += char(0x80 | (character >> 6 * following & 0x3F));
}

bool IsValid(std::string_view text)
{
    for (std::size_t position = 0; position < text.size();)
    {
        std::size_t start = position;
        // U+FFFD may truly stand in the text; only its own three bytes pass.
        if (Next(text, position) == c_broken && text.substr(start, position - start) != "\uFFFD")
            return false;
    }
    return true;
}

bool IsWhiteSpace(char32_t character)
{
    return (character >= 9 && character <= 13) || character == 0x20 || character == 0x85 ||
           character == 0xA0 || character == 0x1680 || (character >= 0x2000 && character <= 0x200A) ||
           character == 0x2028 || character == 0x2029 || character == 0x202F || character == 0x205F ||
           character == 0x3000;
}

// Returns null when the pattern does not compile. PCRE2_UCP makes the word class cover letters
// beyond ASCII.
static pcre2_code* Compiled(const char* pattern)
{
    int error = 0;
    std::size_t place = 0;
    return pcre2_compile(reinterpret_cast<PCRE2_SPTR>(pattern), PCRE2_ZERO_TERMINATED, PCRE2_UTF | PCRE2_UCP,
                         &error, &place, nullptr);
}

bool IsWordCharacter(char32_t character)
{
    if (character < 0x80)
        return std::isalnum(static_cast<int>(character)) || character == '_';
    static pcre2_code* const c_word = Compiled("^[\\w\\p{M}\\p{Pc}]$");
    std::string text;
    Append(text, character);
    pcre2_match_data* match = pcre2_match_data_create(1, nullptr);
    auto subject = reinterpret_cast<PCRE2_SPTR>(text.data());
    bool found = pcre2_match(c_word, subject, text.size(), 0, 0, match, nullptr) >= 0;
    pcre2_match_data_free(match);
    return found;
}

std::vector<std::size_t> ClusterEnds(std::string_view text)
{
    // The library's own rule takes two emoji for one when the first has a variation selector.
    static pcre2_code* const c_cluster =
        Compiled("(?s)(?:[\\x{1F1E6}-\\x{1F1FF}]{2}|.)"
                 "(?:[\\p{M}\\x{1F3FB}-\\x{1F3FF}\\x{E0020}-\\x{E007F}]|\\x{200D}\\p{So}?)*");
    std::vector<std::size_t> ends;
    // The check also permits PCRE2_NO_UTF_CHECK below, which spares a check per cluster and must
    // not see faulty text.
    if (!IsValid(text))
        return ends;
    pcre2_match_data* match = pcre2_match_data_create(1, nullptr);
    auto subject = reinterpret_cast<PCRE2_SPTR>(text.data());
    // Each match is anchored at the last end, so clusters leave no gaps: e, U+0301 and a take 1, 2
    // and 1 bytes and give 3 and 4.
    for (std::size_t at = 0; at < text.size(); ends.push_back(at))
    {
        if (pcre2_match(c_cluster, subject, text.size(), at, PCRE2_ANCHORED | PCRE2_NO_UTF_CHECK, match,
                        nullptr) < 0)
            break;
        at = pcre2_get_ovector_pointer(match)[1];
    }
    pcre2_match_data_free(match);
    return ends;
}

std::size_t Utf16Length(std::string_view text)
{
    std::size_t units = 0;
    for (std::size_t position = 0; position < text.size();)
        units += Next(text, position) > 0xFFFF ? 2 : 1;
    return units;
}

std::string_view Utf16Prefix(std::string_view text, std::size_t units)
{
    std::size_t end = 0;
    // end moves only past characters that fit, so a pair is never split: a and U+1F600 cut to 2
    // units leave just a.
    for (std::size_t position = 0; position < text.size(); end = position)
    {
        std::size_t size = Next(text, position) > 0xFFFF ? 2 : 1;
        if (size > units)
            break;
        units -= size;
    }
    return text.substr(0, end);
}

std::u16string ToUtf16(std::string_view text)
{
    std::u16string units;
    units.reserve(text.size());
    for (std::size_t position = 0; position < text.size();)
    {
        char32_t character = Next(text, position);
        if (character > 0xFFFF)
        {
            // D7C0 is D800 less the 40 that 10000 leaves after the shift, all in hex: U+1F600
            // gives 7D, so D83D and DE00.
            units += char16_t(0xD7C0 + (character >> 10));
            character = 0xDC00 | (character & 0x3FF);
        }
        units += char16_t(character);
    }
    return units;
}

std::string FromUtf16(std::u16string_view units)
{
    std::string text;
    text.reserve(units.size());
    for (std::size_t i = 0; i < units.size(); i++)
    {
        char32_t character = units[i];
        // The top six bits tell first surrogates from second ones. One without its partner goes to
        // Append alone and becomes U+FFFD.
        bool isPair = character >> 10 == 0x36 && i + 1 < units.size() && units[i + 1] >> 10 == 0x37;
        if (isPair)
            character = 0x10000 + ((character & 0x3FF) << 10) + (units[++i] & 0x3FF);
        Append(text, character);
    }
    return text;
}

Result<std::string> Encode(std::string_view text, std::string_view encoding)
{
    return Convert(text, c_utf8, encoding);
}

Result<std::string> Decode(std::string_view bytes, std::string_view encoding)
{
    return Convert(bytes, encoding, c_utf8);
}

} // namespace Utf8
