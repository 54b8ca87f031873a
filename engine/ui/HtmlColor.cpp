/*
 * Turns a colour name or a hexadecimal notation into a Color. Both ways end in one 32-bit number
 * with red in the highest byte and alpha in the lowest, which FromBytes splits into parts from 0
 * to 1. The output is written only after the whole text was accepted.
 */
#include "engine/ui/HtmlColor.h"

#include <charconv>

namespace
{
struct Named
{
    std::string_view name;
    std::uint32_t rgb;
};

constexpr Named c_names[] = {
    {"aqua", 0x00ffff},    {"black", 0x000000},    {"blue", 0x0000ff},      {"brown", 0xa52a2a},
    {"cyan", 0x00ffff},    {"darkblue", 0x0000a0}, {"fuchsia", 0xff00ff},   {"gray", 0x808080},
    {"green", 0x008000},   {"grey", 0x808080},     {"lightblue", 0xadd8e6}, {"lime", 0x00ff00},
    {"magenta", 0xff00ff}, {"maroon", 0x800000},   {"navy", 0x000080},      {"olive", 0x808000},
    {"orange", 0xffa500},  {"purple", 0x800080},   {"red", 0xff0000},       {"silver", 0xc0c0c0},
    {"teal", 0x008080},    {"white", 0xffffff},    {"yellow", 0xffff00}};

Color FromBytes(std::uint32_t rgba)
{
    auto part = [&](int shift) { return static_cast<float>(rgba >> shift & 0xff) / 255; };
    return {part(24), part(16), part(8), part(0)};
}
} // namespace

bool ParseHtmlColor(std::string_view text, Color& color)
{
    if (!text.starts_with('#'))
    {
        // Names match in any case, since the table holds lower-case ones and the copy is lowered
        // first.
        std::string lower(text);
        std::transform(lower.begin(), lower.end(), lower.begin(),
                       [](unsigned char letter) { return static_cast<char>(std::tolower(letter)); });
        for (const Named& named : c_names)
            if (named.name == lower)
            {
                // Makes room for the alpha byte and fills it as opaque: 0xffa500 becomes
                // 0xffa500ff.
                color = FromBytes(named.rgb << 8 | 0xff);
                return true;
            }
        return false;
    }
    std::string digits(text.substr(1));
    // Short forms repeat each digit: "f80" becomes "ff8800", and the next step appends "ff" as
    // alpha.
    if (digits.size() == 3 || digits.size() == 4)
    {
        std::string doubled;
        for (char digit : digits)
            doubled.append(2, digit);
        digits = doubled;
    }
    if (digits.size() == 6)
        digits += "ff";
    std::uint32_t rgba = 0;
    auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), rgba, 16);
    // from_chars stops at the first character that is no hexadecimal digit and still reports
    // success, so the end must be compared too. The length test refuses counts such as 5 or 7.
    if (digits.size() != 8 || error != std::errc() || end != digits.data() + digits.size())
        return false;
    color = FromBytes(rgba);
    return true;
}
