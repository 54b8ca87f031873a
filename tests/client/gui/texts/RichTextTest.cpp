/*
 * Checks how LRichText turns markup or script calls into child objects, and how these look, stand
 * in lines and answer clicks. The fixture hands one such component to Lua by name, so C++ and
 * script steps work on the same object. A test sets a text, which lays out the children at once,
 * then compares the active ones with places worked out from the font's own advances and line
 * height.
 */
#include "client/gui/images/GradientEffect.h"
#include "client/gui/texts/LRichText.h"
#include "engine/ui/Image.h"
#include "engine/ui/PointerEvent.h"
#include "engine/ui/Shadow.h"
#include "engine/ui/Text.h"
#include "tests/engine/ui/UIFixture.h"

using namespace XGUI;

namespace
{
class RichTextTest : public UITest
{
protected:
    void SetUp() override
    {
        UITest::SetUp();
        rich = &Add<LRichText>("rich", {10, 10});
        LuaState::Set("rich", rich);
    }

    /// Width of the characters, each cut to whole units.
    int WidthOf(std::u32string_view characters, int size = 20)
    {
        // The cut is made for each character, not for the sum: two advances of 10.6 give 20, not
        // 21.
        int width = 0;
        for (char32_t character : characters)
            width += static_cast<int>(Font::Packaged()->GetAdvance(character, size));
        return width;
    }

    /// The shown texts with their places from the upper left corner, such as "Hello @0,-23".
    std::vector<std::string> Shown()
    {
        // Spare children from earlier texts stay in the tree but inactive, and pictures have no
        // Text, so both are passed over.
        std::vector<std::string> texts;
        for (Transform* child : rich->transform()->children())
            if (auto* text = child->GetComponent<Text>(); text && child->sceneObject()->activeSelf())
                texts.push_back(text->text() + '@' + std::to_string(std::lround(child->localPosition().x)) +
                                ',' + std::to_string(std::lround(child->localPosition().y)));
        return texts;
    }
    // Finds the first child with exactly this text, active or not; a missing one throws and so
    // fails the test.
    Text& Child(const std::string& text)
    {
        for (Transform* child : rich->transform()->children())
            if (auto* found = child->GetComponent<Text>(); found && found->text() == text)
                return *found;
        throw std::out_of_range(text);
    }

    LRichText* rich = nullptr;
    const int line = static_cast<int>(Font::Packaged()->lineHeight() * 20);
};
} // namespace

TEST_F(RichTextTest, TagsBecomeRunsWithTheirOwnLook)
{
    rich->setText(R"(Hello <lab txt="World" color=#ff0000 isUnderLine="True" data="w1" />!)");
    const std::string y = "," + std::to_string(-line);
    const int world = WidthOf(U"Hello "), mark = world + WidthOf(U"World");
    EXPECT_THAT(Shown(), testing::ElementsAre("Hello @0" + y, "World@" + std::to_string(world) + y,
                                              "!@" + std::to_string(mark) + y));
    EXPECT_EQ(Child("!").color(), (Color{1, 0, 1, 1}));
    EXPECT_EQ(Child("World").color(), (Color{1, 0, 0, 1}));
    EXPECT_EQ(rich->realLineHeight(), line);
    EXPECT_EQ(rich->rectTransform()->size(), Vector2(rich->realLineWidth(), line));

    // Only what is underlined takes clicks, unless all does.
    std::string heard;
    rich->onClickHandler.Add([&](const std::string& data) { heard += data; });
    PointerEvent event;
    for (const char* text : {"Hello ", "World"})
    {
        EXPECT_EQ(Child(text).raycastTarget(), text[0] == 'W');
        event.entered = Child(text).sceneObject();
        rich->OnPointerClick(event);
    }
    EXPECT_EQ(heard, "w1");
    EXPECT_EQ(rich->transform()->GetChild(0)->GetComponent<Image>()->color(), (Color{1, 0, 0, 1}));
}

TEST_F(RichTextTest, AnEndlessColourIsOneLook)
{
    // 1 / 0 is infinite in Lua. Infinity less itself is not a number, so a comparison by
    // difference would find each letter unlike the one before.
    Lua("local endless, plain = native.Color(1 / 0, 0, 0, 1), native.Color(0, 0, 0, 1) "
        "rich:insertElement('word', endless, 20, false, false, plain, false, plain, plain, '') "
        "rich:reloadData()");
    EXPECT_EQ(Child("word").text(), "word") << "not a child for each letter";
}

TEST_F(RichTextTest, LinesBreakAtTheWidth)
{
    struct Case
    {
        const char* markup;
        int width;
        std::vector<std::string> lines;
    };
    const std::string y1 = "@0," + std::to_string(-line), y2 = "@0," + std::to_string(-2 * line);
    // A line exactly as wide as the limit still fits: abcd stays whole and ef moves down. The
    // break goes back to the last blank if there is one, else it falls before the character that
    // does not fit. #ff00ff is the default colour, so a and b join in one run, while c has data
    // and stays apart. The line after a newline tag is at least 27 high.
    const Case cases[] = {
        {"abcdef", WidthOf(U"abcd"), {"abcd" + y1, "ef" + y2}},
        {"hello world.", WidthOf(U"hello world"), {"hello " + y1, "world." + y2}},
        {"helloworld.", WidthOf(U"helloworld"), {"helloworld" + y1, "." + y2}},
        {"你好。", WidthOf(U"你好"), {"你好" + y1, "。" + y2}},
        {"a<newline />b", 300, {"a" + y1, "b@0," + std::to_string(-line - std::max(line, 27))}},
        {R"(a<lab txt="b" color=#ff00ff /><lab txt="c" data="1" />)", WidthOf(U"ab"), {"ab" + y1, "c" + y2}},
        {"", 300, {}},
    };
    for (const Case& each : cases)
    {
        rich->maxLineWidth = each.width;
        rich->setText(each.markup);
        EXPECT_EQ(Shown(), each.lines) << each.markup;
    }
    // The empty text came last, so no size is left.
    EXPECT_EQ(rich->rectTransform()->size(), Vector2(0));
}

TEST_F(RichTextTest, BoxesKeepRoomAndLinesCanBeCentred)
{
    // Too wide for any line, it still begins a new one.
    rich->setText(R"(<newline /><img customWidth="400" customHeight=50.5 /><anim path=a customWidth=60 />)");
    // Three lines: 27 for the newline alone, 50 for the image, whose fraction is cut, and 30 for
    // the animation, which names no height.
    EXPECT_EQ(rich->realLineHeight(), 27 + 50 + 30);
    EXPECT_EQ(rich->realLineWidth(), 60);

    rich->alignType = RichAlignType::DESIGN_CENTER;
    rich->verticalSpace = 40;
    rich->setText("<anim path=a customWidth=101 />");
    EXPECT_EQ(rich->realLineHeight(), 40);
    for (Transform* child : rich->transform()->children())
        if (child->sceneObject()->activeSelf())
        {
            EXPECT_EQ(child->localPosition(), Vector3(99, -40, 0));
        }
}

TEST_F(RichTextTest, ChildrenAreUsedAgainWithoutTheirOldLook)
{
    rich->setText(R"(<lab txt="a" isOutLine=true outLineColor=#0f0 />)");
    EXPECT_EQ(Child("a").GetComponent<Outline>()->effectColor(), (Color{0, 1, 0, 1}));
    const int count = rich->transform()->childCount();
    rich->setText(R"(<lab txt="b" isOutLine=true isGradient=true topColor=#fff bottomColor=#F80 />)");
    // The outline comes after the gradient, which would colour it too.
    const auto& effects = Child("b").sceneObject()->components();
    ASSERT_GE(effects.size(), 2u);
    EXPECT_TRUE(dynamic_cast<GradientEffect*>(effects[effects.size() - 2]));
    EXPECT_TRUE(dynamic_cast<Outline*>(effects.back()));
    rich->setText("c");
    EXPECT_FALSE(Child("c").GetComponent<Outline>() || Child("c").GetComponent<GradientEffect>());
    EXPECT_EQ(rich->transform()->childCount(), count);

    // A copy has children of its own.
    auto* copy = Instantiate(rich->sceneObject(), canvas->transform())->GetComponent<LRichText>();
    copy->setText("d");
    EXPECT_EQ(copy->transform()->childCount(), count);
    EXPECT_EQ(Shown().size(), 1u);
}

TEST_F(RichTextTest, MistakesReachTheCallerAndLeaveNothingBehind)
{
    rich->setText("old");
    // Each markup breaks a rule, such as a missing or doubled blank, an attribute without a value
    // or given twice, or a value of the wrong kind. Refusing it must leave the children as they
    // were.
    for (const char* markup : {"a<newline/>", "a<lab  txt=b />", "a<lab txt />", "a<lab txt=b txt=c />",
                               "a<lab size=2.5 />", "a<lab isOutLine=yes />", "a<img customWidth=wide />",
                               "a<anim fps=3 />", "a<lab color=#ff00f! />", "a \"b c\" d"})
    {
        EXPECT_THROW(rich->setText(markup), std::invalid_argument) << markup;
        EXPECT_EQ(Shown()[0].substr(0, 4), "old@") << markup;
    }
    // A tag that is never closed is plain text, not a mistake.
    rich->setText("new <b");
    EXPECT_EQ(Shown()[0].substr(0, 7), "new <b@");
}

TEST_F(RichTextTest, ScriptsPutTextsTogether)
{
    // Three digits are doubled, F80 to ff8800; five fit neither form and give white.
    EXPECT_EQ(LRichText::StringToColor("#F80"), LRichText::StringToColor("ff8800"));
    EXPECT_EQ(LRichText::StringToColor("#12345"), c_white);
    Lua(R"(
        local red, black = rich:StringToColor("f00"), rich:StringToColor("000")
        rich:insertElement("one", red, 20, false, false, black, false, black, black, "")
        rich:insertElement(1)
        rich:insertElement("path", "data", 30, 20)
        rich:insertElement("path", 15, "data", 30, 20)
        rich:reloadData())");
    EXPECT_EQ(Shown().size(), 1u);
    // The second line holds two pictures 20 high, which is less than the 27 that the newline
    // brings.
    EXPECT_EQ(Lua("return rich.realLineHeight"), std::to_string(line + 27));
    Lua(R"(
        rich:parseRichDefaultString('a<face id="7" />', function(tag, attributes) found = tag .. attributes.id end)
        rich.text = "b")");
    EXPECT_EQ(Lua("return found .. rich.text"), "face7b");
}
