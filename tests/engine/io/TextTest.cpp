/*
 * Checks how values become text: ToText for a single value with an optional form, Format and
 * FormatList for texts with numbered places. Tables pair a value with its exact text, since
 * rounding, exponents and signs are where results differ. ToText falls back to the plain text for
 * a form it does not know, whereas Format returns its whole input unchanged when any place is
 * faulty.
 */
#include "engine/io/Text.h"

#include <cstdlib>
#include <limits>

#include <gtest/gtest.h>

namespace
{

TEST(Text, PlainValues)
{
    struct Case
    {
        TextArg value;
        std::string text;
    };
    // Floats show at most 7 significant digits and doubles 15, so 0.1 + 0.2 gives "0.3". A number
    // with more digits before the point gets an exponent: 1234567 stays plain, 16777216 becomes
    // 1.677722E+07. Small numbers switch between 0.0001 and 0.00001.
    const Case cases[] = {
        {35.0f, "35"},
        {0.1f, "0.1"},
        {1 / 3.0f, "0.3333333"},
        {16777216.0f, "1.677722E+07"},
        {1234567.0f, "1234567"},
        {0.0001f, "0.0001"},
        {0.00001f, "1E-05"},
        {-2.5f, "-2.5"},
        {-0.0f, "0"},
        {35.0, "35"},
        {0.1 + 0.2, "0.3"},
        {1 / 3.0, "0.333333333333333"},
        {123456789012345.0, "123456789012345"},
        {1e15, "1E+15"},
        {1.5e300, "1.5E+300"},
        {std::numeric_limits<double>::infinity(), "Infinity"},
        {-std::numeric_limits<double>::infinity(), "-Infinity"},
        {std::nan(""), "NaN"},
        {0, "0"},
        {-120, "-120"},
        {std::numeric_limits<int64_t>::min(), "-9223372036854775808"},
        {std::numeric_limits<uint64_t>::max(), "18446744073709551615"},
        {uint8_t(65), "65"},
        {true, "True"},
        {false, "False"},
        {nullptr, ""},
        {static_cast<const char*>(nullptr), ""},
        {"text", "text"},
    };
    for (const Case& c : cases)
        EXPECT_EQ(ToText(c.value), c.text);
}

TEST(Text, NumberForms)
{
    struct Case
    {
        TextArg value;
        std::string_view form;
        std::string text;
    };
    // Halves round away from zero, judged by the decimal digits and not the exact binary value:
    // 1.005 is stored slightly lower but still gives 1.01. A result that rounds to zero loses its
    // minus sign, and "F" or "N" without a number means two decimals.
    const Case cases[] = {
        {1.0f, "f2", "1.00"},
        {1023.999f, "F2", "1024.00"},
        {1.005, "F2", "1.01"},
        {0.125, "F2", "0.13"},
        {2.5, "F0", "3"},
        {-2.5, "F0", "-3"},
        {-0.001, "F2", "0.00"},
        {0.06, "F1", "0.1"},
        {0.04, "F1", "0.0"},
        {9.999, "F", "10.00"},
        {1e20, "F1", "100000000000000000000.0"},
        {12, "F1", "12.0"},
        {1234567.891, "N2", "1,234,567.89"},
        {999.96f, "N1", "1,000.0"},
        {100, "N1", "100.0"},
        {-1234, "N", "-1,234.00"},
        {33.333f, "0.0", "33.3"},
        {0.5f, "0.00", "0.50"},
        {7, "00", "07"},
        {1.5, "0.##", "1.5"},
        {1.257, "0.##", "1.26"},
        {std::nan(""), "F2", "NaN"},
        {3.5, "Q", "3.5"},
        {3.5, "F2x", "3.5"},
        {3.5, "F-1", "3.5"},
        {3.5, "0.0.0", "3.5"},
        {"text", "F2", "text"},
    };
    for (const Case& c : cases)
        EXPECT_EQ(ToText(c.value, c.form), c.text) << c.form;
}

TEST(Text, FillsPlaces)
{
    EXPECT_EQ(Format("{1}-{0}-{1}", "a", 2), "2-a-2");
    EXPECT_EQ(Format("no places"), "no places");
    EXPECT_EQ(Format("{ 0 , 3 }", 1), "  1");
    // Doubled braces stand for one, so this reads as an open brace, place 0 and a closing brace.
    EXPECT_EQ(Format("{{{0}}}", 1), "{1}");
    // A negative width pads on the right and a positive one on the left; a text longer than its
    // width is not cut.
    EXPECT_EQ(Format("|{0,-5}|{0,5}|{0,1}|{1,6:F2}|", "ab", 1.5f), "|ab   |   ab|ab|  1.50|");
    EXPECT_EQ(Format("|{0,4}|{1,-4}|", "你好", "😀"), "|  你好|😀  |") << "widths count UTF-16 units";
    std::vector<TextArg> values = {1, "b"};
    EXPECT_EQ(FormatList("{0}{1}", values), "1b");
}

TEST(Text, GivesFaultyTextsBackAsTheyAre)
{
    // One bad place keeps the good ones unfilled too: "{0} {1}" has no second value, so {0} also
    // stays. The width -2147483648 has no positive counterpart in 32 bits, so it must be refused
    // before its sign is turned.
    for (const char* text : {"{0} {1}",
                             "{0",
                             "{0} {",
                             "}",
                             "{}",
                             "{a}",
                             "{-1}",
                             "{0 1}",
                             "{0,}",
                             "{0,x}",
                             "{0:Q}",
                             "{ }",
                             "{0}}",
                             "{:F2}",
                             "{0:F2",
                             "{0,99999999999}",
                             "{0,20000}",
                             "{0,-2147483648}",
                             "{99999999999999}",
                             "{\"json\":[{0}]}"})
        EXPECT_EQ(Format(text, 1.5), text);
}

TEST(Text, TimesFollowTheLocalZone)
{
    const char* zone = std::getenv("TZ");
    // A copy is needed, as the setenv below may invalidate the pointer from getenv.
    std::string before = zone ? zone : "";
    setenv("TZ", "UTC-8", 1); // eight hours ahead
    tzset();

    using namespace std::chrono;
    // 20:07 UTC plus eight hours is 04:07 on the next day, so the date has to move as well.
    TextArg::Time time = sys_days(2024y / 3 / 5) + 20h + 7min + 9s + 45ms;
    EXPECT_EQ(Format("[{0:yyyy-MM-dd HH:mm:ss fff 〈}", time), "[2024-03-06 04:07:09 045 〈");
    EXPECT_EQ(Format("{0:yyyyMMdd_HHmmss}", time), "20240306_040709");
    // Single letters drop leading zeros, and f is the first digit of the milliseconds, 0 of 045.
    EXPECT_EQ(ToText(time, "yy M d H m s f"), "24 3 6 4 7 9 0");
    // One millisecond before local midnight. Times before the epoch are negative and must be
    // rounded down to whole seconds to give 59 and 999.
    TextArg::Time beforeTheEpoch = sys_days(1970y / 1 / 1) - 8h - 1ms;
    EXPECT_EQ(ToText(beforeTheEpoch, "yyyy-MM-dd HH:mm:ss fff"), "1969-12-31 23:59:59 999");

    // The zone belongs to the whole process, so other tests would see the change; tzset makes the
    // library read it again.
    zone ? setenv("TZ", before.c_str(), 1) : unsetenv("TZ");
    tzset();
}

} // namespace
