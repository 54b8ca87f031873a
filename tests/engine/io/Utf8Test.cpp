/*
 * Checks the conversion between UTF-8 and UTF-16, the stepping and cutting by characters, and
 * named encodings. Tables of input and expected output are run through several functions at once,
 * so that text, length, validity and the way back must agree. Broken Unicode is not refused by the
 * conversions but turned into U+FFFD, whereas ClusterEnds answers it with an empty list and an
 * unknown encoding name gives an error.
 */
#include "engine/io/Utf8.h"

#include <gtest/gtest.h>

namespace
{

TEST(Utf8, BrokenBytesReadAsReplacements)
{
    struct Case
    {
        std::string_view text;
        std::u16string units;
        bool valid;
    };
    // A sequence that is merely cut off counts as one replacement (E4 BD gives one), but bytes
    // that cannot belong together count singly: 80 may not follow E0, so E0 80 AF gives three.
    const Case cases[] = {
        {"a你😀", u"a你😀", true},
        {"\uFFFD", u"\uFFFD", true},
        {"\xF4\x8F\xBF\xBF", u"\U0010FFFF", true},
        {"a\xFFz", u"a\uFFFDz", false},
        {"\x80", u"\uFFFD", false},
        {"\xC0\xAF", u"\uFFFD\uFFFD", false},                     // a slash in two bytes
        {"\xE0\x80\xAF", u"\uFFFD\uFFFD\uFFFD", false},           // and in three
        {"\xED\xA0\x80", u"\uFFFD\uFFFD\uFFFD", false},           // half a surrogate pair
        {"\xF4\x90\x80\x80", u"\uFFFD\uFFFD\uFFFD\uFFFD", false}, // beyond the last character
        {"\xE4\xBD", u"\uFFFD", false},                           // cut off
        {"\xE4\xBDz", u"\uFFFDz", false},
        {"\xF0\x9F\x98", u"\uFFFD", false},
    };
    for (const Case& c : cases)
    {
        EXPECT_EQ(Utf8::ToUtf16(c.text), c.units);
        EXPECT_EQ(Utf8::Utf16Length(c.text), c.units.size());
        EXPECT_EQ(Utf8::IsValid(c.text), c.valid);
        // Text with broken bytes cannot come back as it was, so equality has to match validity; a
        // genuine U+FFFD does come back.
        EXPECT_EQ(Utf8::FromUtf16(c.units) == c.text, c.valid);
    }
    // Each half of a surrogate pair without its partner becomes one replacement, and the letter
    // between them stays.
    EXPECT_EQ(Utf8::FromUtf16(std::u16string(u"a") + char16_t(0xD83D) + u"b" + char16_t(0xDE00)),
              "a\uFFFDb\uFFFD");
}

TEST(Utf8, EveryCharacterSurvivesTheWayThere)
{
    for (char32_t character = 0; character <= 0x10FFFF; character++)
    {
        // D800 to DFFF are halves of surrogate pairs and no characters; the loop goes on with
        // E000, which is still tested.
        if (character == 0xD800)
            character = 0xE000;
        std::string text;
        Utf8::Append(text, character);
        size_t position = 0;
        ASSERT_EQ(Utf8::Next(text, position), character);
        ASSERT_EQ(position, text.size());
        ASSERT_EQ(Utf8::FromUtf16(Utf8::ToUtf16(text)), text);
    }
}

TEST(Utf8, CutsBetweenCharacters)
{
    std::string_view text = "a😀你b";
    // The index is the number of UTF-16 units allowed. The emoji needs two, so 2 units still give
    // "a" and 3 give "a😀"; 6 is more than the text has and gives it whole.
    const std::string_view prefixes[] = {"", "a", "a", "a😀", "a😀你", "a😀你b", "a😀你b"};
    for (size_t units = 0; units < std::size(prefixes); units++)
        EXPECT_EQ(Utf8::Utf16Prefix(text, units), prefixes[units]) << units;
}

TEST(Utf8, WhatReadersTakeForOneCharacterStaysTogether)
{
    // Accents, variations, skin colours, flags, families; and what only stands side by side.
    for (const std::string one :
         {"a", "e\u0301", "❤️", "👍🏽", "🇨🇳", "👨‍👩‍👧", "天", "\n", "กี", "한"})
        for (const std::string next : {"b", "❤️", "🇩🇪", "地"})
            EXPECT_EQ(Utf8::ClusterEnds(one + next), (std::vector{one.size(), one.size() + next.size()}))
                << one << next;
    // One broken byte leaves no ends at all, not even that of the intact "a".
    EXPECT_TRUE(Utf8::ClusterEnds("a\xFF").empty());
}

TEST(Utf8, NamedEncodings)
{
    struct Case
    {
        std::string_view encoding;
        std::string_view text;
        std::string_view bytes;
        // Differs from text where the encoding lacks a character: us-ascii turns 你 and 😀 into one
        // question mark each.
        std::string_view back;
    };
    const Case cases[] = {
        {"UTF-8", "你😀", "你😀", "你😀"},
        {"gbk", "你a",
         "\xC4\xE3"
         "a",
         "你a"},
        {"GB2312", "镕", "\xE9\x46", "镕"},
        {"utf-16", "a你", std::string_view("a\0\x60\x4F", 4), "a你"},
        {"us-ascii", "a你😀b", "a??b", "a??b"},
        {"iso-2022-jp", "日a", "\x1B$BF|\x1B(Ba", "日a"},
    };
    for (const Case& c : cases)
    {
        EXPECT_EQ(*Utf8::Encode(c.text, c.encoding), c.bytes) << c.encoding;
        EXPECT_EQ(*Utf8::Decode(c.bytes, c.encoding), c.back) << c.encoding;
    }
    // FF starts nothing and the last C4 lacks its second byte; the pair between them is still
    // read.
    EXPECT_EQ(*Utf8::Decode("a\xFF\xC4\xE3\xC4", "gbk"), "a\uFFFD你\uFFFD");
    EXPECT_EQ(Utf8::Encode(std::string(10'000, 'x'), "utf-16")->size(), 20'000u);
    for (std::string_view unknown : {"", "klingon", "ascii//IGNORE"})
    {
        EXPECT_NE(Utf8::Encode("a", unknown).error(), "");
        EXPECT_NE(Utf8::Decode("a", unknown).error(), "");
    }
}

} // namespace
