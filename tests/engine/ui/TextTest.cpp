/*
 * Checks Text by its line breaks, its measured sizes and the quads it builds. Lines and Width run
 * a TextMeasurer directly with the text's own settings, while Corners reads the mesh and so needs
 * a Step after a change. Characters are counted in code points of the source, tags and blanks
 * included, and each has four vertices; one that isn't shown has them at a single point. Many
 * checks rest on this: equal corners 0 and 2 mean hidden, different ones mean drawn.
 */
#include "engine/ui/Text.h"

#include "engine/io/Utf8.h"
#include "tests/engine/ui/UIFixture.h"

using testing::ElementsAre;

namespace
{
class TextTest : public UITest
{
protected:
    void SetUp() override
    {
        UITest::SetUp();
        text = &Add<Text>("text", {300, 100});
        text->setFont(Font::Packaged());
        text->setFontSize(20);
    }

    /// The lines as the text breaks them.
    std::vector<std::string> Lines(const std::string& source, float width)
    {
        TextMeasurer measurer;
        TextSettings settings = text->GetSettings({width, 1000});
        measurer.Populate(source, settings);
        std::vector<std::string> lines;
        for (const TextLine& line : measurer.lines())
        {
            // A line's first and end count characters, not bytes, so the source is walked with
            // both counters. In 天地玄黄宇宙 the second line begins at character 3, which is byte 9.
            lines.emplace_back();
            std::size_t number = 0;
            for (std::size_t at = 0; at < source.size(); ++number)
            {
                std::size_t start = at;
                Utf8::Next(source, at);
                if (number >= line.first && number < line.end)
                    lines.back() += source.substr(start, at - start);
            }
        }
        return lines;
    }
    float Width(const std::string& source)
    {
        TextMeasurer measurer;
        return measurer.GetPreferredWidth(source, text->GetSettings({0, 0}));
    }
    /// The four vertices of a character of the built text.
    std::span<const Vertex> Corners(std::size_t character)
    {
        return std::span(text->mesh().vertices).subspan(character * 4, 4);
    }

    Text* text = nullptr;
};
} // namespace

TEST_F(TextTest, FourVerticesForEachCharacterInOrder)
{
    text->setText("a <b>中</b>\n.");
    Step();
    // The twelve are a, the blank, three of the opening tag, 中, four of the closing tag, the break
    // and the full stop. So 中 is character 5 and the full stop is 11.
    ASSERT_EQ(text->mesh().vertices.size(), 12u * 4);
    EXPECT_EQ(text->mesh().triangles.size(), 12u * 6);
    auto glyph = Corners(0);
    EXPECT_LT(glyph[0].position.x, glyph[1].position.x); // upper left, upper right, lower right, lower left
    EXPECT_GT(glyph[1].position.y, glyph[2].position.y);
    EXPECT_EQ(glyph[2].position.y, glyph[3].position.y);
    EXPECT_EQ(glyph[3].position.x, glyph[0].position.x);
    EXPECT_GT(glyph[0].uv0.y, glyph[3].uv0.y);
    // A blank and the tag have theirs at the pen.
    for (std::size_t hidden : {1, 2, 3, 4, 6, 9, 10})
    {
        EXPECT_EQ(Corners(hidden)[0].position, Corners(hidden)[2].position) << hidden;
        EXPECT_GE(Corners(hidden)[0].position.x, glyph[1].position.x - 1) << hidden;
    }
    EXPECT_GT(Corners(5)[0].position.x, Corners(4)[0].position.x - 1);
    EXPECT_LT(Corners(11)[0].position.y, Corners(5)[2].position.y);
}

TEST_F(TextTest, LinesBreakAtBlanksAndBetweenIdeographs)
{
    // U+00A0, a space that forbids a break, and U+200B, which has no width and allows one, written
    // as UTF-8 bytes.
    const std::string noBreak = "\xC2\xA0", mayBreak = "\xE2\x80\x8B";
    struct Case
    {
        std::string source;
        // Given as text and measured with Width, so that the cases don't hang on the font's exact
        // widths. A blank at the end of a line doesn't count: "one two " fits the width of "one
        // two".
        std::string widest; ///< the line may be as wide as this
        std::vector<std::string> lines;
    };
    const Case cases[] = {
        {"one two three", "one two", {"one two ", "three"}},
        {"one two three", "one two three", {"one two three"}},
        {"one\n\ntwo", "one two", {"one\n", "\n", "two"}},
        {"天地玄黄宇宙", "天地玄", {"天地玄", "黄宇宙"}},
        {"天地玄，黄", "天地玄", {"天地", "玄，黄"}}, // no line begins with a comma
        {"天地玄％黄", "天地玄", {"天地", "玄％黄"}},
        {"一 wwwwwwww", "www", {"一 ", "www", "www", "ww"}},
        {"a" + noBreak + "b" + noBreak + "c d", "a b c", {"a" + noBreak + "b" + noBreak + "c ", "d"}},
        {"x a" + noBreak + "b", "a b", {"x ", "a" + noBreak + "b"}},
        {"ab" + noBreak + mayBreak + "cd", "ab c", {"ab" + noBreak + mayBreak, "cd"}},
    };
    // A word wider than the line first moves to a line of its own and is then cut between
    // characters: eight w at a width of three give 3, 3 and 2.
    for (const auto& [source, widest, lines] : cases)
        EXPECT_EQ(Lines(source, Width(widest)), lines) << source;
    EXPECT_EQ(Lines("abc", 0), (std::vector<std::string>{"a", "b", "c"})); // never less than one character
}

TEST_F(TextTest, MarkupSetsLookAndBoxes)
{
    text->setText("A<color=#ff0000>B<size=40>C</size></color><color=blue>D</color><quad size=30 width=2 />E");
    text->setColor({0, 1, 0, 0.5f});
    Step();
    const std::string& source = text->text();
    // find gives a byte offset and Corners wants a character number; they agree because the source
    // is ASCII. The capitals occur in no tag, so the first match is the shown letter.
    auto at = [&](const char* what) { return Corners(source.find(what)); };
    EXPECT_EQ(at("A")[0].color, (Color32{0, 255, 0, 128}));
    EXPECT_EQ(at("B")[0].color, (Color32{255, 0, 0, 128})); // fades with the text
    EXPECT_EQ(at("D")[0].color, (Color32{0, 0, 255, 128}));
    float small = at("B")[0].position.y - at("B")[2].position.y;
    EXPECT_NEAR(at("C")[0].position.y - at("C")[2].position.y, small * 2, 3);
    auto box = at("<quad");
    EXPECT_NEAR(box[1].position.x - box[0].position.x, 60, 1e-3);
    EXPECT_NEAR(box[0].position.y - box[3].position.y, 30, 1e-3);
    EXPECT_GE(at("E")[0].position.x, box[1].position.x - 1);

    // Nothing else between angle brackets is markup.
    for (const char* wrong :
         {"1 < 2 > 0", "<unknown>", "<color=zzz>", "<color", "<>", "<size=-50>", "<size=nan>"})
    {
        text->setText(wrong);
        Step();
        EXPECT_NE(Corners(text->text().find('<'))[0].position, Corners(text->text().find('<'))[2].position)
            << wrong;
    }
    // Closing tags without an opening one leave the colour alone. They take 4 + 8 = 12 characters,
    // so the x is number 12.
    text->setText("</b></color>x<b>");
    Step();
    EXPECT_EQ(Corners(12)[0].color, Corners(0)[0].color);
}

TEST_F(TextTest, WhatPhonesAddToTheirSignsTakesNoRoom)
{
    for (const char* invisible : {"\uFE0F", "\u2060", "\u200D", "\uFEFF", "\U000E0067"})
    {
        EXPECT_EQ(Width(std::string("\u2764") + invisible), Width("\u2764"));
        text->setText(invisible);
        Step();
        EXPECT_EQ(Corners(0)[0].position, Corners(0)[2].position);
    }
    for (char32_t sign : {U'\U0001F44D', U'\U0001F525', U'\U0001F389', U'\U0001F436'})
        EXPECT_TRUE(Font::Packaged()->HasCharacter(sign)) << std::hex << std::uint32_t(sign);
}

TEST_F(TextTest, ALineIsAsHighAsWhatItShows)
{
    const auto height = [this](const char* source)
    {
        text->setText(source);
        return text->preferredHeight();
    };
    // The first break is of size 20, the second of size 10; equal heights show that a break
    // doesn't raise its line.
    EXPECT_EQ(height("<size=10>a</size>\nb"), height("<size=10>a\n</size>b")) << "the break is larger";
    EXPECT_GT(height("a\n\nb"), height("a\nb")) << "an empty line has its height";

    // A small line keeps clear of a large one above it.
    const auto gap = [this](const char* source)
    {
        text->setText(source);
        Step();
        const std::string& shown = text->text();
        // The bottom of the g less the top of the T on the next line; above 0 the two don't
        // overlap. Neither letter occurs in a size tag.
        return Corners(shown.find('g'))[2].position.y - Corners(shown.find('T'))[0].position.y;
    };
    EXPECT_GT(gap("<size=40>g</size>\n<size=10>T</size>"), 0);
    EXPECT_GT(gap("<size=10>g</size>\n<size=40>T</size>"), 0);
}

TEST_F(TextTest, AlignsAndCuts)
{
    text->setText("A");
    Step();
    Vector3 upperLeft = Corners(0)[0].position;
    // Positions count from the middle of the box of 300 by 100, so its edges lie at -150, 150, -50
    // and 50. The height gets more slack because an A doesn't fill its line.
    EXPECT_NEAR(upperLeft.x, -150, 2);
    EXPECT_NEAR(upperLeft.y, 50, 8);
    text->setAlignment(Anchor::LowerRight);
    Step();
    EXPECT_NEAR(Corners(0)[1].position.x, 150, 2);
    EXPECT_NEAR(Corners(0)[2].position.y, -50, 8);

    text->setAlignment(Anchor::UpperLeft);
    text->setText("A\nA\nA\nA\nA\nA\nA\nA");
    Step();
    EXPECT_NE(Corners(0)[0].position, Corners(0)[2].position);
    // Eight lines of size 20 need some 160 or more, and the box has 100. The eighth A is character
    // 14, after seven pairs of letter and break; cut off, it keeps its vertices, at one point.
    EXPECT_EQ(Corners(14)[0].position, Corners(14)[2].position);
    text->setVerticalOverflow(Text::VerticalOverflow::Overflow);
    Step();
    EXPECT_NE(Corners(14)[0].position, Corners(14)[2].position);
    EXPECT_LT(Corners(14)[0].position.y, -50);
}

TEST_F(TextTest, PreferredSizesAreMeasuredOnDemand)
{
    text->setText("one two three");
    float width = text->preferredWidth(), height = text->preferredHeight();
    EXPECT_GT(width, 80);
    EXPECT_GT(height, 20);
    text->rectTransform()->setSizeDelta({width, height});
    // The preferred width must hold its own text: if rounding made it a trifle too small, the last
    // word would wrap and the height would double.
    EXPECT_EQ(text->preferredHeight(), height); // fits into what it asked for
    text->rectTransform()->setSizeDelta({width - 10, height});
    EXPECT_GT(text->preferredHeight(), height * 1.5f);
    canvas->setScaleFactor(2);
    EXPECT_NEAR(text->preferredWidth(), width, 1e-3);
    text->setText("");
    EXPECT_EQ(text->preferredWidth(), 0);
    EXPECT_EQ(text->preferredHeight(), 0);
}

TEST_F(TextTest, OddCasesStayFinite)
{
    text->setAlignByGeometry(true);
    for (const char* source :
         {"", " ", "\n", "\xFF\xFE", "\xF0\x9F\x98\x80", "a\tb\r\nc", "averyveryverylongwordwithoutanyblank"})
        for (Vector2 size : {Vector2(0, 0), Vector2(-50, -50), Vector2(1, 1000), Vector2(300, 100)})
        {
            text->setText(source);
            text->rectTransform()->setSizeDelta(size);
            Step();
            for (const Vertex& vertex : text->mesh().vertices)
                ASSERT_TRUE(IsFinite(vertex.position)) << source;
            EXPECT_TRUE(std::isfinite(text->preferredWidth() + text->preferredHeight()));
        }
    text->setFont(nullptr);
    text->setText("nothing");
    Step();
    EXPECT_TRUE(text->mesh().vertices.empty());
    EXPECT_EQ(text->preferredWidth(), 0);
}

TEST_F(TextTest, AFullAtlasLetsAllTextsAskAgain)
{
    auto& first = Add<Text>("first", {300, 100});
    first.setFont(Font::Packaged());
    first.setText("first");
    Step();
    std::uint32_t generation = Font::Packaged()->generation();
    text->rectTransform()->setSizeDelta({100000, 100000});
    text->setFontSize(200);
    // Adds 64 ideographs of size 200 at a time until the atlas starts a new generation, and gives
    // up after 16 rounds: 0x5200 - 0x4e00 = 1024 = 16 * 64.
    for (char32_t code = 0x4e00; Font::Packaged()->generation() == generation && code < 0x5200; code += 64)
    {
        std::string many;
        for (char32_t next = code; next < code + 64; ++next)
            Utf8::Append(many, next);
        text->setText(many);
        Step();
    }
    ASSERT_NE(Font::Packaged()->generation(), generation);
    // Nobody touched the first text, yet its mesh must point to where the glyph lies now; vertex 3
    // is the lower left corner. The test set no font size for it, so 14 is the default.
    const Glyph& now = Font::Packaged()->GetGlyph('f', 14);
    EXPECT_EQ(first.mesh().vertices[3].uv0.x, now.place.x);
    EXPECT_EQ(first.mesh().vertices[3].uv0.y, now.place.y);
}

TEST_F(TextTest, AHugeMessageLeavesTheOthersTheirGlyphs)
{
    text->setText("abc ℃ Ⅴ Ⅹ ℉");
    auto& message = Add<Text>("message", {4000, 4000});
    message.setFont(Font::Packaged());
    message.setFontSize(512);
    std::string characters;
    for (char32_t character = 0x5000; character < 0x5000 + 600; ++character)
        Utf8::Append(characters, character);
    message.setText(characters);
    Step();
    const std::uint32_t generation = Font::Packaged()->generation();
    // If the glyphs didn't fit together, further frames would have to empty the atlas again and
    // raise the generation.
    Steps(3);
    EXPECT_EQ(Font::Packaged()->generation(), generation) << "all have found their place at once";
    for (std::size_t i : {0, 2, 4, 6, 8, 10})
    {
        const Rect place = Font::Packaged()->GetGlyph(U"abc ℃ Ⅴ Ⅹ ℉"[i], 20).place;
        EXPECT_GT(place.width, 0) << i;
        EXPECT_EQ(Vector2(Corners(i)[3].uv0), place.min()) << i;
    }
    EXPECT_NEAR(Font::Packaged()->GetGlyph(0x5000, 512).box.width, 480, 40) << "as large as before";
}
