/*
 * Checks the handling of texts: masking forbidden words, cleaning what players write, cutting,
 * formatting and taking apart marked-up strings. The word search is tested twice, by cases written
 * out and by comparing it on random texts with `Plainly`, a slow search that is easy to follow.
 * Both have to agree on the same rules: the earliest start wins, then the shortest word, and
 * masking is repeated until nothing more is found. Tests that need scripts use the fixture; the
 * others run without it.
 */
#include "client/core/ShieldWordTrie.h"
#include "client/core/StringUtils.h"
#include "engine/objects/Random.h"
#include "tests/support/Fixture.h"

#include <nlohmann/json.hpp>

using testing::ElementsAre;
using VIrad::Utils::StringUtils;

namespace
{
Ref<ShieldWordTrie> Trie(const std::vector<std::string>& words)
{
    Ref<ShieldWordTrie> trie = New<ShieldWordTrie>();
    trie->CreateTree(words);
    // These characters are skipped inside a word once it has begun, so "a b" and "a.b" both hide
    // "ab".
    trie->InsertKeys(" &*.\\/");
    return trie;
}

class ShieldWordTrieTest : public FrameTest
{
};

TEST_F(ShieldWordTrieTest, FindsAndMasksWords)
{
    // Skipped characters before and after a word stay, hence ".*.". Masks that touch become one,
    // so "abab" is a single "*". In "cab de" the first pass leaves "c* de"; the mask and the space
    // are skipped, "cde" appears and all of it becomes "*". In "abd" the search has to give up
    // "abc" after two letters and still find "bd", which began inside it.
    const struct
    {
        std::vector<std::string> words;
        const char* text;
        const char* found; ///< none for no word
        const char* masked;
    } cases[] = {{{"ab", "cde"}, "xaby", "ab", "x*y"},
                 {{"ab", "cde"}, "a b", "ab", "*"},
                 {{"ab", "cde"}, ".a.&*\\/b.", "ab", ".*."},
                 {{"ab", "cde"}, "abab", "ab", "*"},
                 {{"ab", "cde"}, "a.b.ab", "ab", "*.*"},
                 {{"ab", "cde"}, "cab de", "ab", "*"}, // what is left around a mask is looked at too
                 {{"ab", "cde"}, "cd", nullptr, "cd"},
                 {{"ab", "cde"}, "AB", nullptr, "AB"},
                 {{"ab", "c"}, "ac", "c", "a*"},
                 {{"abx", "acd"}, "abcd", nullptr, "abcd"},
                 {{"abc", "bd"}, "abd", "bd", "a*"},
                 {{"abcd", "bc"}, "abce", "bc", "a*e"},
                 {{"abc", "ab"}, "abc", "ab", "*c"},
                 {{"中文", "😀"}, "x中 文😀y", "中文", "x*y"},
                 {{""}, "a", nullptr, "a"},
                 {{}, "", nullptr, ""}};
    for (const auto& [words, text, found, masked] : cases)
    {
        Ref<ShieldWordTrie> trie = Trie(words);
        std::string match;
        EXPECT_EQ(trie->GetShieldWord(text, match), found != nullptr) << text;
        if (found)
        {
            EXPECT_EQ(match, found) << text;
        }
        EXPECT_EQ(trie->FilterShieldWord(text), masked) << text;
    }
    std::string match;
    EXPECT_FALSE(Trie({"ab", "cde"})->GetShieldWord("xcd", match));
    // The text ends within "cde". The answer is no, but the part matched so far is still written
    // to the output.
    EXPECT_EQ(match, "cd");
    EXPECT_TRUE(Trie({"ab"})->GetShieldWord("\xFF\xC3(ab", match)); // broken UTF-8 hides nothing

    // A mask that is a word itself ends too.
    Ref<ShieldWordTrie> odd = New<ShieldWordTrie>();
    // `*` is a forbidden word here, so each mask would be found again. The repetition must notice
    // that nothing changes any more.
    odd->CreateTree({"*", "a"});
    EXPECT_EQ(odd->FilterShieldWord("xa*"), "x*");
}

/// As plainly as it can be said: the word that starts first, of several from one place the shortest.
std::string Plainly(std::string text, const std::vector<std::string>& words)
{
    // A mask can bring letters together that form a word, since it is skipped like other
    // characters. So the passes go on until one masks nothing. That happens, as each mask takes
    // the place of at least one letter.
    for (bool masked = true; masked;)
    {
        masked = false;
        std::string out;
        for (std::size_t at = 0; at < text.size();)
        {
            std::size_t length = 0; ///< in the text, skipped characters included
            std::size_t shortest = std::string::npos;
            for (const std::string& word : words)
            {
                // A `*` is stepped over only after the first letter has matched. For the word "ab"
                // in "a*b", `matched` goes 1, 1, 2 while `end` goes 1, 2, 3, so all three
                // characters are replaced. Other skipped characters are not handled, because the
                // random texts consist of letters.
                std::size_t end = at, matched = 0;
                while (end < text.size() && matched < word.size() &&
                       (text[end] == word[matched] || (matched > 0 && text[end] == '*')))
                    matched += text[end++] == word[matched];
                if (matched == word.size() && word.size() < shortest)
                    shortest = word.size(), length = end - at;
            }
            if (length == 0)
                out += text[at++];
            else
            {
                // A match right behind a mask adds no second one, as in the search under test.
                if (!out.ends_with('*'))
                    out += '*';
                at += length;
                masked = true;
            }
        }
        text = out;
    }
    return text;
}

TEST_F(ShieldWordTrieTest, AgreesWithThePlainestSearch)
{
    // The fixed seed gives the same words and texts in each run, so a failure can be repeated.
    Random::Seed(1);
    auto letters = [](int most)
    {
        std::string text(Random::Range(1, most + 1), 'a');
        // With so few different letters, words often overlap, contain each other and occur in the
        // texts. These are the cases in which a search goes wrong.
        for (char& c : text)
            c = static_cast<char>(Random::Range('a', 'd'));
        return text;
    };
    for (int round = 0; round < 300; ++round)
    {
        std::vector<std::string> words;
        for (int i = 0; i < 4; ++i)
            words.push_back(letters(5));
        Ref<ShieldWordTrie> trie = Trie(words);
        for (int i = 0; i < 20; ++i)
        {
            std::string text = letters(20);
            ASSERT_EQ(trie->FilterShieldWord(text), Plainly(text, words))
                << text << ": " << testing::PrintToString(words);
        }
    }
}

TEST_F(ShieldWordTrieTest, ScriptsUseTheLoadedLibrary)
{
    // The static functions take their words from this library, so it must be filled before the
    // first call. In the first text "b.a d" is the word, with a dot and a space skipped.
    SensitiveLibrary::sl = New<SensitiveLibrary>();
    SensitiveLibrary::sl->list = {"bad"};
    EXPECT_EQ(Lua("return native.ShieldWordTrie.GetFilterWord('a b.a d word')"), "a * word");
    EXPECT_EQ(Lua("local found, word = native.ShieldWordTrie.HasSensitiveWord('xbad') return tostring(found) "
                  ".. word"),
              "truebad");
    EXPECT_TRUE(ShieldWordTrie::c_sensitive);
}

TEST(StringUtilsTest, CleansWhatPlayersWrite)
{
    // Runs of blanks become one space, quotes are doubled, and `br` and `p` tags in either case
    // become line breaks, several in a row only one. Other tags vanish. A tag reaches from the
    // first `<` to the next `>`, so "<a<b>c>d" leaves "c>d". What is not closed stays as text:
    // "<br" without an end, "&nbsp" without its semicolon, or the "<" in "1 < 2".
    const std::pair<const char*, const char*> cases[] = {{"  a  <br/>b&nbsp;c 'd' ", "a \nb c ''d''"},
                                                         {"<BR><br//><br>x<p class='a'>y<p>z", "\nx\ny\nz"},
                                                         {"a\t\n b \u3000\u3000c", "a b c"},
                                                         {"a &nbsp; &NBSP;\n&nbsp;b&nbsp", "a b&nbsp"},
                                                         {"<b>bold</b> <i\n>x</i> 1 < 2", "bold x 1 < 2"},
                                                         {"<a<b>c>d", "c>d"},
                                                         {"<brx>a<br", "a<br"},
                                                         {"", ""},
                                                         {" \t", ""}};
    for (auto [text, cleaned] : cases)
        EXPECT_EQ(StringUtils::VldString(text), cleaned) << text;
    // The text is cleaned first and cut afterwards. The limit counts bytes of UTF-8: the two
    // Chinese characters have three each and use up the 6.
    EXPECT_EQ(StringUtils::InputText("  中文<b>😀x", 6), "中文");
    EXPECT_EQ(StringUtils::InputText("a😀b", 2), "a"); // no half characters
    EXPECT_EQ(StringUtils::InputText("abc", -1), "");
    EXPECT_EQ(StringUtils::GetHtmlEditReplace("'a'&nbsp;,%script.js"), "''a'' ，％");
}

TEST(StringUtilsTest, CutsToAWidth)
{
    // Chinese characters are 2 wide. Characters are taken until the sum exceeds the width, and the
    // one that exceeds it is still included: "abcdef" at 3 gives "abcd". The dots tell that the
    // width was exceeded, not that something was lost, so "中文" at 2 is whole and still gets them.
    const struct
    {
        const char* text;
        int width;
        const char* cut;
        const char* marked;
    } cases[] = {{"abcdef", 3, "abcd", "abcd..."},
                 {"abc", 3, "abc", "abc"},
                 {"中文", 2, "中文", "中文..."},
                 {"中文", 1, "中", "中..."},
                 {"??", 3, "??", "??"},
                 {"abc", -1, "a", "a..."},
                 {"", 0, "", ""}};
    for (const auto& [text, width, cut, marked] : cases)
    {
        EXPECT_EQ(StringUtils::GetSubString(text, width, false), cut) << text;
        EXPECT_EQ(StringUtils::GetSubString(text, width, true), marked) << text;
    }
}

TEST(StringUtilsTest, ReadsAndFormats)
{
    // Whole numbers have to fit into 32 bits and may have blanks around them and one sign.
    for (auto [text, isWhole] : {std::pair(" +12 ", true),
                                 {"-2147483648", true},
                                 {"2147483648", false},
                                 {"", false},
                                 {"1.5", false},
                                 {"+", false},
                                 {"+-1", false},
                                 {"1 2", false}})
        EXPECT_EQ(StringUtils::VldInt(text), isWhole) << text;
    EXPECT_TRUE(StringUtils::VldInt(std::nullopt));

    // Short forms start at 100,000, in units of 10,000, and change to units of 100,000,000. The
    // rest is cut off and not rounded: 99,999,999 gives 9999万. Negative numbers are written out.
    for (auto [number, text] : {std::pair<std::int64_t, const char*>(99999, "99999"),
                                {100000, "10万"},
                                {99999999, "9999万"},
                                {123456789, "1亿"},
                                {-200000, "-200000"}})
        EXPECT_EQ(StringUtils::FormattingNumber(number), text);
    // One decimal at most, and none for whole numbers. 12.04 is not whole, so it keeps its ".0".
    for (auto [number, text] :
         {std::pair(12.0f, "12"), {12.04f, "12.0"}, {1234.56f, "1,234.6"}, {-0.5f, "-0.5"}})
        EXPECT_EQ(StringUtils::FormattingFloat(number), text);

    // Characters below U+0100 from "!" on move up by 0xFEE0. The blank moves too and becomes
    // U+FF00, not the usual wide blank U+3000, and é goes from U+00E9 to U+FFC9.
    EXPECT_EQ(StringUtils::GetQuanJiao("!~ é中"), "！～\uFF00\uFFC9中");
    std::string latin;
    // All characters from 1 to 0xFF, from 0x80 on as two bytes of UTF-8: é, 0xE9, becomes 0xC3
    // 0xA9. Going wide and back must lose none of them.
    for (char32_t c = 1; c < 0x100; ++c)
        latin += c < 0x80
                     ? std::string(1, static_cast<char>(c))
                     : std::string{static_cast<char>(0xC0 | c >> 6), static_cast<char>(0x80 | (c & 0x3F))};
    EXPECT_EQ(StringUtils::GetBanJiao(StringUtils::GetQuanJiao(latin)), latin);

    // Each closed pair of brackets gives a list, an empty pair a list with one empty text. The
    // open bracket at the end is ignored, but a closing one that comes first is an error.
    EXPECT_THAT(StringUtils::AnalysisToArray("x[a,b]y[c][]["),
                ElementsAre(ElementsAre("a", "b"), ElementsAre("c"), ElementsAre("")));
    EXPECT_THROW(StringUtils::AnalysisToArray("]["), std::invalid_argument);
    EXPECT_THAT(StringUtils::AnalysisRtf("a[b]c{d}"),
                ElementsAre(ElementsAre("normal", "a"), ElementsAre("param", "b"), ElementsAre("normal", "c"),
                            ElementsAre("item", "d")));
    // Empty brackets give no part here, and a brace that is never closed stays normal text.
    EXPECT_THAT(StringUtils::AnalysisRtf("[][x]{y"),
                ElementsAre(ElementsAre("param", "x"), ElementsAre("normal", "{y")));
}

TEST(XBaseUtilityTest, EitherMayBeTheShorter)
{
    // Only the length of the shorter text is compared, so the longer one may stand on either side
    // and an empty text fits anything. Case counts.
    EXPECT_TRUE(XBaseUtility::StartsWithEx("01/ab", "01/") && XBaseUtility::StartsWithEx("01/", "01/ab"));
    EXPECT_TRUE(XBaseUtility::EndsWithEx("a.png", ".png") && XBaseUtility::EndsWithEx("", "a"));
    EXPECT_FALSE(XBaseUtility::StartsWithEx("01/ab", "01/b") || XBaseUtility::EndsWithEx("a.png", ".PNG"));
    // Without the fixture no script state exists, and the conversion has to give nothing instead
    // of failing.
    EXPECT_FALSE(XBaseUtility::ToLuaTable(nlohmann::json::object())); // there are no scripts
}

TEST_F(ShieldWordTrieTest, TablesBecomeThoseOfTheScripts)
{
    // A dot in a key makes nested tables, so "a.b" is read as `t.a.b`. Lists count from 1 and null
    // is nil.
    LuaState::Set(
        "t", XBaseUtility::ToLuaTable(nlohmann::json::parse(R"({"a.b": 1, "c": [true, "x"], "d": null})")));
    EXPECT_EQ(Lua("return t.a.b .. tostring(t.c[1]) .. t.c[2] .. tostring(t.d)"), "1truexnil");
}
} // namespace
