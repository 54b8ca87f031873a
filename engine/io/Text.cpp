/*
 * Turns values into text and fills them into format strings. A finite number first becomes a sign,
 * a string of decimal digits and the position of the point, so rounding, padding and grouping work
 * on characters and not on binary fractions. FormatList splits a format at its braces and hands
 * each placeholder's form to TextArg::AppendTo, which picks the writer by the type held. A form
 * that cannot be read comes back as a failure: ToText then writes the plain form, FormatList
 * returns its format.
 */
#include "engine/io/Text.h"

#include "engine/io/LocalTime.h"
#include "engine/io/Utf8.h"

#include <charconv>
#include <cmath>
#include <ctime>
#include <optional>

namespace
{

/// A number as the digits that a reader sees. Rounding works on them, so that 1.005 gives 1.01.
struct Decimal
{
    bool negative = false;
    std::string digits; ///< without zeros at either end; empty for 0
    // 1200 is held as digits 12 with whole 4, and 0.005 as digit 5 with whole -2.
    int whole = 0;      ///< how many of them stand before the point; may be negative or beyond the end
};

// Zero comes out as the default value, without a sign, so a negative number rounded to nothing
// prints as 0 and not -0.
Decimal Trimmed(Decimal number)
{
    while (number.digits.ends_with('0'))
        number.digits.pop_back();
    if (number.digits.empty())
        return {};
    return number;
}

Decimal FromWhole(bool negative, std::uint64_t size)
{
    std::string digits = size ? std::to_string(size) : "";
    int whole = static_cast<int>(digits.size());
    return Trimmed({negative, std::move(digits), whole});
}

// The digit limit hides the binary error: 1.005 at 15 digits is 1.00500000000000, so digits 1005
// and exponent 0 give whole 1.
Decimal FromReal(double value, int significant)
{
    char text[40];
    auto end = std::to_chars(text, text + sizeof text, std::abs(value), std::chars_format::scientific,
                             significant - 1);
    std::string_view scientific(text, end.ptr - text); // d.ddde+dd
    std::size_t mark = scientific.find('e');
    int exponent = 0;
    // from_chars accepts a minus but no plus, so the plus is stepped over.
    std::from_chars(text + mark + (scientific[mark + 1] == '+' ? 2 : 1), end.ptr, exponent);
    std::string digits(scientific.substr(0, mark));
    std::erase(digits, '.');
    if (value == 0)
        return {};
    return Trimmed({std::signbit(value), std::move(digits), exponent + 1});
}

/// Halves go away from zero.
Decimal Rounded(Decimal number, int places)
{
    // Number of digits that survive. At 0 the first digit still decides: 0.5 to 0 places rounds up
    // to 1. Below 0 the value is under a tenth of the last place and vanishes.
    int keep = number.whole + places;
    if (keep < 0)
        return {};
    if (std::size_t(keep) >= number.digits.size())
        return number;
    bool up = number.digits[keep] >= '5';
    number.digits.resize(keep);
    // A carry turns nines into zeros, which are not stored. 12.96 to one place keeps 129, drops
    // the 9 and raises the 2, giving 13; 99.9 to none loses both nines and becomes digit 1 with
    // whole 3.
    while (up && number.digits.ends_with('9'))
        number.digits.pop_back();
    if (up && !number.digits.empty())
        number.digits.back()++;
    else if (up)
    {
        number.digits += '1';
        number.whole++;
    }
    return Trimmed(std::move(number));
}

constexpr int c_allPlaces = 400; ///< more than any double has

struct NumberForm
{
    int wholeDigits = 1; ///< at least
    int places = 0;      ///< at least
    int maxPlaces = 0;
    bool grouped = false;
};

void AppendNumber(std::string& out, Decimal number, const NumberForm& form)
{
    number = Rounded(std::move(number), form.maxPlaces);
    // Zeros outside the stored digits are made up here: 1200 reads two past the end, 0.005 two
    // before the start.
    auto digit = [&](int index)
    { return index >= 0 && std::size_t(index) < number.digits.size() ? number.digits[index] : '0'; };

    if (number.negative)
        out += '-';
    int wholeDigits = std::max(number.whole, form.wholeDigits);
    // left counts the digits still to write, this one included, so a comma follows when a multiple
    // of three remains: 1234567 gets them at left 7 and 4.
    for (int left = wholeDigits; left > 0; left--)
    {
        out += digit(number.whole - left);
        if (form.grouped && left > 1 && left % 3 == 1)
            out += ',';
    }
    int places = std::max(form.places, static_cast<int>(number.digits.size()) - number.whole);
    if (places > 0)
        out += '.';
    for (int place = 0; place < places; place++)
        out += digit(number.whole + place);
}

/// F, F1, N, N1 or a pattern such as #0.0#.
std::optional<NumberForm> ParseNumberForm(std::string_view text)
{
    if (!text.empty() && std::string_view("FfNn").find(text[0]) != std::string_view::npos)
    {
        int places = 2;
        const char* end = text.data() + text.size();
        if (text.size() > 3 ||
            (text.size() > 1 && std::from_chars(text.data() + 1, end, places).ptr != end) || places < 0)
            return {};
        return NumberForm{1, places, places, text[0] == 'N' || text[0] == 'n'};
    }
    std::size_t position = 0;
    auto run = [&](char c)
    {
        std::size_t start = position;
        position = std::min(text.find_first_not_of(c, start), text.size());
        return static_cast<int>(position - start);
    };
    // Leading # signs set nothing, because digits before the point are written in any case. #0.0#
    // gives one whole digit, at least one place and at most two, so 2 becomes 2.0 and 1.256
    // becomes 1.26.
    run('#');
    NumberForm form{run('0')};
    if (run('.') == 1)
    {
        form.places = run('0');
        form.maxPlaces = form.places + run('#');
    }
    if (text.empty() || position != text.size())
        return {};
    return form;
}

/// Plain digits where they are short enough to read, else 1.5E+20.
void AppendPlain(std::string& out, double value, int significant)
{
    if (!std::isfinite(value))
    {
        out += std::isnan(value) ? "NaN" : value > 0 ? "Infinity" : "-Infinity";
        return;
    }
    Decimal number = FromReal(value, significant);
    int exponent = number.whole - 1;
    // Plain from 0.0001 up to as many whole digits as are significant: with 15, 1E+14 is written
    // out and 1E+15 is not.
    if (number.digits.empty() || (exponent > -5 && exponent < significant))
        return AppendNumber(out, std::move(number), {1, 0, c_allPlaces});

    number.whole = 1;
    AppendNumber(out, std::move(number), {1, 0, c_allPlaces});
    out += exponent < 0 ? "E-" : "E+";
    AppendNumber(out, FromWhole(false, std::abs(exponent)), {2});
}

void AppendTime(std::string& out, TextArg::Time time, std::string_view pattern)
{
    using namespace std::chrono;
    // Rounds down also before 1970, which keeps the fraction left for f from going negative.
    auto second = floor<seconds>(time);
    std::time_t stamp = system_clock::to_time_t(second);
    const std::tm local = LocalTime(stamp);

    auto number = [&](int value, std::size_t digits)
    { AppendNumber(out, FromWhole(false, value), {static_cast<int>(digits)}); };
    for (std::size_t start = 0, end; start < pattern.size(); start = end)
    {
        char letter = pattern[start];
        // A run of equal letters is one field and its length the least number of digits, so d
        // gives 5 where dd gives 05. Runs of other characters are copied.
        end = std::min(pattern.find_first_not_of(letter, start), pattern.size());
        std::size_t count = end - start;
        switch (letter)
        {
        case 'y':
            number(count > 2 ? local.tm_year + 1900 : local.tm_year % 100, count);
            break;
        case 'M':
            number(local.tm_mon + 1, count);
            break;
        case 'd':
            number(local.tm_mday, count);
            break;
        case 'H':
            number(local.tm_hour, count);
            break;
        case 'm':
            number(local.tm_min, count);
            break;
        case 's':
            number(local.tm_sec, count);
            break;
        case 'f':
        {
            // Cut, not rounded: 123456789 nanoseconds give 123 for fff. The nine digits keep
            // leading zeros, so 5 milliseconds give 005.
            std::string digits;
            AppendNumber(digits, FromWhole(false, duration_cast<nanoseconds>(time - second).count()), {9});
            out += digits.substr(0, count);
            break;
        }
        default:
            out += pattern.substr(start, count);
        }
    }
}

/// What stands between two braces: index, width to fill, form.
struct Place
{
    std::size_t index = 0;
    std::size_t width = 0;
    bool left = false;
    std::string_view form;
};

std::optional<Place> ParsePlace(std::string_view text)
{
    constexpr int c_widest = 10000;
    auto number = [](std::string_view digits)
    {
        digits.remove_prefix(std::min(digits.find_first_not_of(' '), digits.size()));
        digits = digits.substr(0, digits.find_last_not_of(' ') + 1);
        int value = 0;
        auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), value);
        bool whole = error == std::errc() && end == digits.data() + digits.size();
        // Widened before abs, as the smallest int has no positive counterpart.
        return whole && std::abs(std::int64_t(value)) <= c_widest ? std::optional(value) : std::nullopt;
    };

    // The first colon ends the index and width, so a form may hold colons and commas itself.
    // 0,-8:HH:mm gives index 0, width 8, left-aligned and the form HH:mm.
    std::size_t colon = std::min(text.find(':'), text.size());
    std::string_view form = text.substr(std::min(colon + 1, text.size()));
    text = text.substr(0, colon);
    std::size_t comma = text.find(',');
    std::optional<int> index = number(text.substr(0, comma));
    std::optional<int> width = comma == text.npos ? 0 : number(text.substr(comma + 1));
    if (!index || *index < 0 || !width)
        return {};
    return Place{std::size_t(*index), std::size_t(std::abs(*width)), *width < 0, form};
}

} // namespace

bool TextArg::AppendTo(std::string& out, std::string_view form) const
{
    auto appendReal = [&](double value, int significant)
    {
        if (form.empty() || !std::isfinite(value))
        {
            AppendPlain(out, value, significant);
            return true;
        }
        std::optional<NumberForm> numberForm = ParseNumberForm(form);
        if (numberForm)
            AppendNumber(out, FromReal(value, significant), *numberForm);
        return numberForm.has_value();
    };
    auto appendWhole = [&](bool negative, std::uint64_t size)
    {
        std::optional<NumberForm> numberForm = form.empty() ? NumberForm{} : ParseNumberForm(form);
        if (numberForm)
            AppendNumber(out, FromWhole(negative, size), *numberForm);
        return numberForm.has_value();
    };

    // A bool or a string ignores its form, and null matches no branch yet counts as success.
    // Negating after the conversion to unsigned also suits the smallest 64-bit number.
    if (auto* flag = std::get_if<bool>(&m_value))
        out += *flag ? "True" : "False";
    else if (auto* text = std::get_if<std::string_view>(&m_value))
        out += *text;
    else if (auto* whole = std::get_if<std::int64_t>(&m_value))
        return appendWhole(*whole < 0, *whole < 0 ? -std::uint64_t(*whole) : std::uint64_t(*whole));
    else if (auto* whole = std::get_if<std::uint64_t>(&m_value))
        return appendWhole(false, *whole);
    else if (auto* real = std::get_if<float>(&m_value))
        return appendReal(*real, 7);
    else if (auto* real = std::get_if<double>(&m_value))
        return appendReal(*real, 15);
    else if (auto* time = std::get_if<Time>(&m_value))
        AppendTime(out, *time, form.empty() ? "yyyy-MM-dd HH:mm:ss" : form);
    return true;
}

std::string ToText(const TextArg& value, std::string_view form)
{
    std::string out;
    if (!value.AppendTo(out, form))
        value.AppendTo(out, {});
    return out;
}

std::string FormatList(std::string_view format, std::span<const TextArg> values)
{
    std::string out;
    for (std::size_t position = 0; position < format.size();)
    {
        std::size_t brace = std::min(format.find_first_of("{}", position), format.size());
        out += format.substr(position, brace - position);
        position = brace + 1;
        if (brace == format.size())
            break;
        // A doubled brace stands for one: {{{0}}} with 5 gives {5}.
        if (position < format.size() && format[position] == format[brace])
        {
            out += format[position++];
            continue;
        }

        std::size_t end = format.find_first_of("{}", position);
        // A lone closing brace, an opening one never closed or one inside another drops what was
        // written so far.
        if (format[brace] == '}' || end == std::string_view::npos || format[end] == '{')
            return std::string(format);
        std::optional<Place> place = ParsePlace(format.substr(position, end - position));
        position = end + 1;
        std::size_t start = out.size();
        if (!place || place->index >= values.size() || !values[place->index].AppendTo(out, place->form))
            return std::string(format);
        // The padding counts UTF-16 units of the text just appended: {0,4} with 35 inserts two
        // spaces at start.
        std::size_t length = Utf8::Utf16Length(std::string_view(out).substr(start));
        if (length < place->width)
            out.insert(place->left ? out.size() : start, place->width - length, ' ');
    }
    return out;
}
