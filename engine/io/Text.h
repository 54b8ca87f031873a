#pragma once

#include <chrono>
#include <concepts>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <variant>

/// Argument for `Format`. Refers to strings without copying them, so it must not outlive the call.
class TextArg
{
public:
    using Time = std::chrono::system_clock::time_point; ///< written as local time

    TextArg(std::nullptr_t = nullptr) {} ///< null: an empty text
    TextArg(std::same_as<bool> auto value) : m_value(value) {}
    TextArg(std::signed_integral auto value) requires(!std::same_as<decltype(value), char>)
        : m_value(std::int64_t(value))
    {
    }
    TextArg(std::unsigned_integral auto value) requires(!std::same_as<decltype(value), bool>)
        : m_value(std::uint64_t(value))
    {
    }
    TextArg(float value) : m_value(value) {}
    TextArg(double value) : m_value(value) {}
    TextArg(std::string_view value) : m_value(value) {}
    TextArg(const std::string& value) : m_value(std::string_view(value)) {}
    TextArg(const char* value) : m_value(value ? std::string_view(value) : std::string_view()) {}
    TextArg(Time value) : m_value(value) {}

    /// Appends the value's text. Returns false, with nothing appended, when the format is unknown.
    bool AppendTo(std::string& out, std::string_view form) const;

private:
    std::variant<std::monostate, bool, std::int64_t, std::uint64_t, float, double, std::string_view, Time>
        m_value;
};

/// Converts a value to text: 35, 0.5, "True". Floats show up to 7 digits, doubles up to 15. Takes formats as
/// `Format` does, such as "0.00"; an unknown one has no effect.
std::string ToText(const TextArg& value, std::string_view form = {});

/// Fills in placeholders: {0}, {0,8} right-aligned to 8 columns, {0,-8} left-aligned, {0:F2} with a format.
/// Numbers take F, F1, N, N1 (with "," between thousands) and patterns such as 0.00 or 00, times take
/// patterns such as yyyy-MM-dd HH:mm:ss fff. {{ and }} are plain braces. A faulty format is returned as is.
std::string FormatList(std::string_view format, std::span<const TextArg> values);

template <class... Values>
std::string Format(std::string_view format, const Values&... values)
{
    const TextArg list[] = {TextArg(values)..., TextArg()};
    return FormatList(format, {list, sizeof...(values)});
}
