#pragma once

#include "engine/io/Result.h"

#include <string>
#include <string_view>

/// UTF-8 by characters and by UTF-16 units, which scripts and servers count in. Broken bytes read as U+FFFD.
namespace Utf8
{

/// The character at a byte position, which moves behind it. The position must lie inside the text.
char32_t Next(std::string_view text, size_t& position);

void Append(std::string& out, char32_t character);

bool IsValid(std::string_view text);

/// Without the byte-order mark that some editors put in front.
constexpr std::string_view WithoutMark(std::string_view text)
{
    return text.starts_with("\xEF\xBB\xBF") ? text.substr(3) : text;
}

bool IsWhiteSpace(char32_t character);
/// Letters, digits, marks and joining strokes of any script, as patterns mean by "\\w".
bool IsWordCharacter(char32_t character);

size_t Utf16Length(std::string_view text);

/// The longest start of the text that has no more than this many UTF-16 units and ends between characters.
std::string_view Utf16Prefix(std::string_view text, size_t units);

std::u16string ToUtf16(std::string_view text);
std::string FromUtf16(std::u16string_view units); ///< half a surrogate pair becomes U+FFFD

/// To and from an encoding known by its name, such as gbk or utf-16. What has no counterpart becomes "?" or
/// U+FFFD; only an unknown name fails.
Result<std::string> Encode(std::string_view text, std::string_view encoding);
Result<std::string> Decode(std::string_view bytes, std::string_view encoding);

} // namespace Utf8
