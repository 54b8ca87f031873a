/*
 * Reads a whole text as one finite decimal number, or gives nothing.
 */
#pragma once

#include <charconv>
#include <cmath>
#include <optional>
#include <string_view>

/// A decimal number that makes up the whole text, but for blanks around it.
inline std::optional<double> ReadDecimal(std::string_view text)
{
    constexpr std::string_view c_blanks = " \t\r\n";
    const std::size_t first = text.find_first_not_of(c_blanks);
    if (first == std::string_view::npos)
        return {};
    text = text.substr(first, text.find_last_not_of(c_blanks) + 1 - first);
    // std::from_chars takes a minus sign but no plus.
    if (text.starts_with('+'))
        text.remove_prefix(1);
    double value = 0;
    const auto read = std::from_chars(text.data(), text.data() + text.size(), value);
    // "12abc" stops before the end and is refused; "inf" and "nan" are read as numbers, so
    // isfinite has to refuse them.
    const bool isWhole = read.ec == std::errc() && read.ptr == text.data() + text.size();
    return isWhole && std::isfinite(value) ? std::optional(value) : std::nullopt;
}
