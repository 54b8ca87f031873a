/*
 * Text helpers for scripts: they check and clean input, cut it to a width, change between
 * full-width and half-width characters, split marked text and shorten large numbers. Cleaning is a
 * chain of small steps, each of which builds a new string from the result of the one before. Views
 * are used only inside; what is returned is a copy. No state is kept between calls.
 */
#include "client/core/StringUtils.h"

#include "client/core/ScriptJson.h"
#include "client/core/Split.h"
#include "engine/io/Text.h"
#include "engine/io/Utf8.h"
#include "engine/objects/Register.h"

#include <charconv>

#include <nlohmann/json.hpp>

using VIrad::Utils::StringUtils;

REGISTER(VIrad::Utils::StringUtils)
{
    c.Constructor<>();
    c.Operation<&StringUtils::VldInt>("VldInt");
    c.Operation<&StringUtils::IsChina>("IsChina");
    c.Operation<&StringUtils::VldString>("VldString");
    c.Operation<&StringUtils::GetHtmlEditReplace>("GetHtmlEditReplace");
    c.Operation<&StringUtils::GetSubString>("GetSubString");
    c.Operation<&StringUtils::InputText>("InputText");
    c.Operation<&StringUtils::GetQuanJiao>("GetQuanJiao");
    c.Operation<&StringUtils::GetBanJiao>("GetBanJiao");
    c.Operation<&StringUtils::AnalysisToArray>("AnalysisToArray");
    c.Operation<&StringUtils::FormattingNumber>("FormattingNumber");
    c.Operation<&StringUtils::FormattingFloat>("FormattingFloat");
    c.Operation<&StringUtils::AnalysisRtf>("AnalysisRtf");
}

REGISTER(XBaseUtility)
{
    c.Operation<&XBaseUtility::EndsWithEx>("EndsWithEx");
    c.Operation<&XBaseUtility::StartsWithEx>("StartsWithEx");
    // The table goes through JSON and back, so entries that JSON has no form for drop out. A null
    // table gives an empty one without being converted.
    c.Operation<[](const LuaTable& table)
                { return table ? XBaseUtility::ToLuaTable(FromLuaTable(table)) : LuaTable(); }>("ToLuaTable");
}

namespace
{
/// Bytes of the white space at the front.
std::size_t BlanksAt(std::string_view text)
{
    std::size_t end = 0;
    // `end` follows only after a character has proved blank, since the break skips the update.
    for (std::size_t at = 0; at < text.size(); end = at)
        if (!Utf8::IsWhiteSpace(Utf8::Next(text, at)))
            break;
    return end;
}

std::string_view Trimmed(std::string_view text)
{
    text.remove_prefix(BlanksAt(text));
    // Marks the end of the last character that is not blank. It stays 0 for a text of blanks
    // alone, which gives an empty result.
    std::size_t end = 0;
    for (std::size_t at = 0; at < text.size();)
        if (!Utf8::IsWhiteSpace(Utf8::Next(text, at)))
            end = at;
    return text.substr(0, end);
}

// `lower` must already be in lower case, as only the text is converted. The cast is needed because
// std::tolower is undefined for negative values.
bool StartsWithAnyCase(std::string_view text, std::string_view lower)
{
    return text.size() >= lower.size() &&
           std::equal(lower.begin(), lower.end(), text.begin(),
                      [](char a, char b) { return a == std::tolower(static_cast<unsigned char>(b)); });
}

// The steps below scan once each. A pattern matcher would go over the rest of the text again for every "<"
// that nothing closes.

/// Runs of two or more blanks become one space.
std::string JoinBlanks(std::string_view text)
{
    std::string result;
    for (std::size_t at = 0; at < text.size();)
    {
        std::size_t blanks = BlanksAt(text.substr(at));
        std::size_t next = at;
        Utf8::Next(text, next);
        // Compares with the length of one character, not one byte, as a blank may take several. A
        // single tab therefore stays, while two become a space.
        if (at + blanks > next)
        {
            result += ' ';
            at += blanks;
        }
        else
        {
            result += text.substr(at, next - at);
            at = next;
        }
    }
    return result;
}

/// The end of a tag that begins here, or 0 when nothing closes it.
std::size_t TagEnd(std::string_view text, std::size_t start, std::size_t lastClose)
{
    // With `start` before the last ">", the search cannot fail, and 0 is left free to mean "no
    // tag".
    return lastClose != std::string_view::npos && start < lastClose ? text.find('>', start) + 1 : 0;
}

/// Breaks and paragraphs become line feeds; runs of breaks one.
std::string BreakLines(std::string_view text)
{
    std::string result;
    std::size_t lastClose = text.rfind('>');
    bool afterBreak = false;
    for (std::size_t at = 0; at < text.size();)
    {
        std::string_view rest = text.substr(at);
        std::size_t end = 0;
        bool isBreak = StartsWithAnyCase(rest, "<br");
        if (isBreak)
        {
            // Only slashes may stand between "<br" and ">". For "<br/>" the ">" is at 4, so the
            // tag ends 5 bytes after `at`.
            std::size_t slashes = rest.find_first_not_of('/', 3);
            isBreak = slashes != std::string_view::npos && rest[slashes] == '>';
            end = isBreak ? at + slashes + 1 : 0;
        }
        else if (StartsWithAnyCase(rest, "<p"))
            end = TagEnd(text, at, lastClose);
        if (end)
        {
            // "<br><br/>" gives one line feed, but a paragraph tag adds its own each time.
            if (!isBreak || !afterBreak)
                result += '\n';
            at = end;
        }
        else
            result += text[at++];
        afterBreak = end && isBreak;
    }
    return result;
}

/// Entities of blanks, with the white space around them, become one space.
std::string ReplaceEntities(std::string_view text)
{
    constexpr std::string_view c_entity = "&nbsp;";
    std::string result;
    for (std::size_t at = 0; at < text.size();)
    {
        std::size_t end = at;
        bool found = false;
        while (true)
        {
            std::size_t next = end + BlanksAt(text.substr(end));
            if (!StartsWithAnyCase(text.substr(next), c_entity))
            {
                // White space after the last entity belongs to the run; without an entity nothing
                // is taken.
                end = found ? next : end;
                break;
            }
            found = true;
            end = next + c_entity.size();
        }
        if (found)
        {
            result += ' ';
            at = end;
            continue;
        }
        // Copies a run of blanks whole, as looking ahead again from each of its blanks would take
        // quadratic time. The minimum of 1 keeps the loop moving on other characters.
        std::size_t blanks = BlanksAt(text.substr(at)); // not looked at again
        std::size_t next = at + std::max<std::size_t>(blanks, 1);
        result += text.substr(at, next - at);
        at = next;
    }
    return result;
}

// A "<" with no ">" after it stays as text, so "a < b" is unchanged.
std::string RemoveTags(std::string_view text)
{
    std::string result;
    std::size_t lastClose = text.rfind('>');
    for (std::size_t at = 0; at < text.size();)
    {
        std::size_t end = text[at] == '<' ? TagEnd(text, at, lastClose) : 0;
        if (end)
            at = end;
        else
            result += text[at++];
    }
    return result;
}

std::string Replaced(std::string_view text, std::string_view from, std::string_view to)
{
    std::string result;
    std::size_t at = 0;
    for (std::size_t found; (found = text.find(from, at)) != std::string_view::npos; at = found + from.size())
        result.append(text.substr(at, found - at)).append(to);
    return result.append(text.substr(at));
}

// The order matters. Line feeds for breaks come after blanks are joined, so that step cannot
// swallow them, and before the tags go, which would take the breaks along. "it's<br><b>ok</b>"
// gives "it''s", a line feed and "ok".
std::string Cleaned(std::string_view text)
{
    return Replaced(RemoveTags(ReplaceEntities(BreakLines(JoinBlanks(text)))), "'", "''");
}

// A character above U+FFFF reaches `change` as two surrogates; both width conversions leave those
// alone.
template <class Change>
std::string EachUnit(std::string_view text, Change change)
{
    std::u16string units = Utf8::ToUtf16(text);
    for (char16_t& unit : units)
        unit = change(unit);
    return Utf8::FromUtf16(units);
}
} // namespace

bool StringUtils::VldInt(const std::optional<std::string>& num)
{
    // A missing text passes, but an empty one fails below, as it holds no digits.
    if (!num)
        return true;
    std::string_view text = Trimmed(*num);
    // std::from_chars accepts no "+", so it is taken off here. "+-5" keeps its sign and fails.
    if (text.starts_with('+') && text.size() > 1 && text[1] != '-')
        text.remove_prefix(1);
    std::int32_t value = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    // "12a" fails for what is left over, 2147483648 for being out of range.
    return error == std::errc() && end == text.data() + text.size();
}

bool StringUtils::IsChina(std::string_view CString)
{
    // True for any character outside ASCII, as its UTF-8 bytes are all above 127.
    return std::any_of(CString.begin(), CString.end(),
                       [](char c) { return static_cast<unsigned char>(c) > 127; });
}

std::string StringUtils::VldString(std::string_view text)
{
    return Cleaned(Trimmed(text));
}

std::string StringUtils::InputText(std::string_view text, std::int32_t maxLength)
{
    // Cuts before cleaning, so doubled quotes can make the result longer than the limit. A
    // negative limit counts as 0 instead of turning into a huge size.
    return Cleaned(Utf8::Utf16Prefix(Trimmed(text), static_cast<std::size_t>(std::max(maxLength, 0))));
}

std::string StringUtils::GetHtmlEditReplace(std::string str)
{
    constexpr std::pair<const char*, const char*> c_replacements[] = {
        {"'", "''"}, {"&nbsp;", " "}, {",", "，"}, {"%", "％"}, {"script", ""}, {".js", ""}};
    // Each replacement works on the result of the one before and matches exact case only.
    for (auto [from, to] : c_replacements)
        str = Replaced(str, from, to);
    return str;
}

std::string StringUtils::GetSubString(std::string_view str, std::int32_t num, bool flg)
{
    std::size_t at = 0;
    std::int64_t width = 0;
    while (at < str.size())
    {
        char32_t c = Utf8::Next(str, at);
        width += c < 128 && c != '?' ? 1 : c > 0xFFFF ? 4 : 2;
        // The character that passes the limit is still kept, as `at` is already behind it: "ab中c"
        // with 3 gives "ab中".
        if (width > num)
            break;
    }
    std::string result(str.substr(0, at));
    if (flg && static_cast<std::int64_t>(str.size()) > num)
        result += "...";
    return result;
}

std::string StringUtils::GetQuanJiao(std::string_view BJstr)
{
    // "A", 0x41, becomes 0xFF21. Units from 0x100 on stay.
    return EachUnit(BJstr,
                    [](char16_t unit) -> char16_t
                    { return unit < 0x100 ? 0xFF00 + ((unit - 0x20) & 0xFF) : unit; });
}

std::string StringUtils::GetBanJiao(std::string_view QJstr)
{
    // The way back: 0xFF21 + 0x20 is 0xFF41, whose low byte is 0x41.
    return EachUnit(QJstr,
                    [](char16_t unit) -> char16_t { return unit >= 0xFF00 ? (unit + 0x20) & 0xFF : unit; });
}

std::vector<StringUtils::Texts> StringUtils::AnalysisToArray(std::string_view source)
{
    std::vector<Texts> result;
    std::size_t open = 0, close = 0;
    while (true)
    {
        // The two searches advance separately and pair the nth "[" with the nth "]". "[1,2][3]"
        // gives {"1", "2"} and {"3"}.
        open = source.find('[', open);
        close = source.find(']', close);
        if (open == std::string_view::npos || close == std::string_view::npos)
            return result;
        // Also keeps the length computed below from wrapping around.
        if (close < open)
            throw std::invalid_argument("A \"]\" stands before its \"[\"");
        auto pieces = Split(source.substr(open + 1, close - open - 1), ',');
        result.emplace_back(pieces.begin(), pieces.end());
        ++open;
        ++close;
    }
}

std::string StringUtils::FormattingNumber(std::int64_t number)
{
    // Division drops the remainder: 123,456,789 gives "1亿". 99,999 keeps its digits, and so does
    // any negative number.
    if (number >= 100'000'000)
        return ToText(number / 100'000'000) + "亿";
    if (number >= 100'000)
        return ToText(number / 10'000) + "万";
    return ToText(number);
}

std::string StringUtils::FormattingFloat(float number)
{
    std::string text = ToText(number);
    return text.find('.') == std::string::npos ? text : ToText(number, "N1");
}

std::vector<StringUtils::Texts> StringUtils::AnalysisRtf(std::string_view rtf)
{
    std::vector<Texts> pairs;
    auto add = [&](const char* kind, std::string_view text)
    {
        // Empty pieces are left out, so "[a][b]" gives two pairs with no "normal" one between
        // them.
        if (!text.empty())
            pairs.push_back({kind, std::string(text)});
    };
    // Once no closing character is left, there is no use in looking for one again.
    std::size_t lastParam = rtf.rfind(']'), lastItem = rtf.rfind('}'), start = 0;
    for (std::size_t at = 0; at < rtf.size(); ++at)
    {
        bool isParam = rtf[at] == '[';
        std::size_t last = isParam ? lastParam : lastItem;
        // An opening mark with no closing one after it stays part of the normal text.
        if ((!isParam && rtf[at] != '{') || last == std::string_view::npos || last < at)
            continue;
        std::size_t close = rtf.find(isParam ? ']' : '}', at);
        // "Hi [x]!" gives "normal" with "Hi ", "param" with "x" and, after the loop, "normal" with
        // "!".
        add("normal", rtf.substr(start, at - start));
        add(isParam ? "param" : "item", rtf.substr(at + 1, close - at - 1));
        at = close;
        start = close + 1;
    }
    add("normal", rtf.substr(start));
    return pairs;
}

LuaTable XBaseUtility::ToLuaTable(const nlohmann::json& table)
{
    // Without the "::" the name would mean this method, which would call itself forever.
    return ::ToLuaTable(table);
}
