#pragma once

#include <concepts>
#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

/// View of raw bytes that the caller owns. Strings, vectors and spans convert to it. Functions that return
/// bytes return a std::string: files, replies and Lua strings may hold either.
class ByteView : public std::span<const std::uint8_t>
{
public:
    ByteView() = default;
    ByteView(std::span<const std::uint8_t> bytes) : span(bytes) {}
    ByteView(const std::vector<std::uint8_t>& bytes) : span(bytes) {}
    ByteView(const void* data, std::size_t size) : span(static_cast<const std::uint8_t*>(data), size) {}
    ByteView(const std::convertible_to<std::string_view> auto& text) : ByteView(std::string_view(text)) {}
    ByteView(std::string_view text) : ByteView(text.data(), text.size()) {}

    std::string_view text() const { return {reinterpret_cast<const char*>(data()), size()}; }
};
