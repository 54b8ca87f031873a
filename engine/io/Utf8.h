#pragma once

#include "engine/io/Result.h"

#include <string>
#include <string_view>
#include <vector>

/// UTF-8 by characters and by UTF-16 units, in which scripts and servers count. Invalid bytes read as U+FFFD.
namespace Utf8
{

/// Decodes the character at a byte position and moves the position behind it. It must lie inside the text.
char32_t Next(std::string_view text, std::size_t& position);

void Append(std::string& out, char32_t character);

bool IsValid(std::string_view text);

/// Removes the byte-order mark that some editors put in front.
constexpr std::string_view WithoutMark(std::string_view text)
{
    return text.starts_with("\xEF\xBB\xBF") ? text.substr(3) : text;
}

bool IsWhiteSpace(char32_t character);
/// Whether patterns match it with "\\w": letters, digits, marks and connectors of any script.
bool IsWordCharacter(char32_t character);

/// Where each part of a text ends that readers take for one character, as a letter with its accents or an emoji with its
/// colour. Empty for invalid bytes.
std::vector<std::size_t> ClusterEnds(std::string_view text);

std::size_t Utf16Length(std::string_view text);

/// Longest prefix with at most so many UTF-16 units that ends between characters.
std::string_view Utf16Prefix(std::string_view text, std::size_t units);

std::u16string ToUtf16(std::string_view text);
std::string FromUtf16(std::u16string_view units); ///< half a surrogate pair becomes U+FFFD

/// Converts to an encoding by its name, such as gbk or utf-16. Characters without a counterpart become "?" or
/// U+FFFD; only an unknown name fails.
Result<std::string> Encode(std::string_view text, std::string_view encoding);
Result<std::string> Decode(std::string_view bytes, std::string_view encoding);

} // namespace Utf8
