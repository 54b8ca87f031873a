/*
 * Exercises chat texts whose markup stands for pictures and links. SetUp builds a manager with one
 * SpriteGraphic for sheet 1; texts put below the manager turn markup into rich text, where a quad
 * tag keeps room for a picture, and the graphic draws the pictures of all of them in one mesh. The
 * tests compare the vertices of both meshes and click on places to hear which link answers. Meshes
 * follow a change only in later frames, so the tests step before they look.
 */
#include "client/gui/texts/XInlineText.h"
#include "engine/ui/Button.h"
#include "engine/ui/GraphicRaycaster.h"
#include "tests/engine/ui/UIFixture.h"
#include "tests/support/Bundles.h"

using namespace XGUI::EmojiText;
using testing::ElementsAre;

namespace
{
/// A chat with two pictures on sheet 1: "smile", and "wide" with one and a half times its width.
class InlineTextTest : public UITest
{
protected:
    void SetUp() override
    {
        UITest::SetUp();
        // The chat begins inactive and is turned on once the sheet is filled, so its components do
        // not start without their pictures. The graphic stands 7 units aside, which shows any
        // mix-up between its space and that of a text.
        SceneObject* chat = ObjectFromJson(R"({
            "active": false, "rect": {"sizeDelta": [400, 300]},
            "components": [{"type": "XGUI::EmojiText::XInlineManager",
                            "fields": {"_spriteGraphics": [{"ref": "pictures"}]}}],
            "children": [{"name": "pictures", "rect": {"anchoredPosition": [7, 0]},
                          "components": [{"type": "XGUI::EmojiText::SpriteGraphic"}]}]})");
        chat->transform()->SetParent(canvas->transform(), false);
        pictures = chat->transform()->Find("pictures")->GetComponent<SpriteGraphic>();
        pictures->m_spriteAsset = New<SpriteAsset>();
        pictures->m_spriteAsset->Id = 1;
        pictures->m_spriteAsset->ListSpriteGroup = {Group("smile", 1), Group("wide", 1.5f), {"empty"}};
        chat->SetActive(true);
    }

    static SpriteInforGroup Group(const char* tag, float width)
    {
        SpriteInfor frame;
        frame.Uv = {{0, 1}, {1, 1}, {1, 0}, {0, 0}};
        return {tag, {frame}, width, 24};
    }

    XInlineText& AddText(const std::string& markup, Vector2 size = {300, 100})
    {
        auto& text = Add<XInlineText>("text", size, {0, 0}, pictures->transform()->parent());
        text.setFont(Font::Packaged());
        text.setText(markup);
        return text;
    }
    /// Clicks on a place of the text and gives what was heard.
    std::string Click(XInlineText& text, Vector2 place)
    {
        std::string heard;
        text.OnHrefClick->RemoveAllListeners();
        text.OnHrefClick->AddListener([&](const std::string& id, const std::string& name)
                                      { heard += id + ':' + name; });
        PointerEvent event;
        event.position = Vector2(text.transform()->TransformPoint({place, 0}));
        text.OnPointerClick(event);
        // The listener refers to a local string, so it must not outlive this call.
        text.OnHrefClick->RemoveAllListeners();
        return heard;
    }
    static Vector2 MiddleOf(const Graphic& graphic, std::size_t character)
    {
        // Each character of the output has four corners, those of tags included. Corners 0 and 2
        // are opposite, so their mean is the middle.
        const auto& corners = graphic.mesh().vertices;
        return (corners[character * 4].position + corners[character * 4 + 2].position) / 2.0f;
    }

    SpriteGraphic* pictures = nullptr;
};
} // namespace

TEST_F(InlineTextTest, MarkupBecomesPlaceholdersAndColours)
{
    // A picture with an unknown sheet or without frames stays as written. In a link the second
    // part is the id and the third a colour, which counts only as a hex value; further parts are
    // dropped. Spaces become no-break spaces, except inside the tags that the text makes itself.
    const std::pair<const char*, const char*> cases[] = {
        {"a b", "a\u00A0b"},
        {"&smile#1&!", "<quad size=24 width=1 />!"},
        {"&wide#1&", "<quad size=24 width=1.5 />"},
        {"&smile#5& &empty#1&", "&smile#5&\u00A0&empty#1&"},
        {"&Sword#svrItem@1001#ff0000&", "<color=#ff0000>Sword</color>"},
        {"&Home#home&", "Home"},
        {"&Home#home#no colour&", "Home"},
        {"&Home#12#0f0#more&", "<color=#0f0>Home</color>"},
        {"a & b # c", "a\u00A0&\u00A0b\u00A0#\u00A0c"},
        {"&#&", "&#&"},
    };
    XInlineText& text = AddText("");
    Step();
    for (auto [markup, output] : cases)
    {
        text.setText(markup);
        EXPECT_EQ(text.text(), output) << markup;
    }
}

TEST_F(InlineTextTest, OneMeshShowsThePicturesOfAllTexts)
{
    XInlineText& first = AddText("你&smile#1&好");
    XInlineText& second = AddText("&wide#1& &smile#1&");
    Steps(2);
    const auto& shown = pictures->mesh().vertices;
    ASSERT_EQ(shown.size(), 12u);
    // Corner 1 is the upper right and corner 3 the lower left, so the difference is the size; the
    // wide picture has 24 * 1.5 = 36.
    EXPECT_EQ(shown[1].position - shown[3].position, Vector3(24, 24, 0));
    EXPECT_EQ(shown[5].position - shown[7].position, Vector3(36, 24, 0));
    // They stand where the text keeps room for them.
    EXPECT_EQ(Vector2(shown[0].position) + Vector2(7, 0), Vector2(first.mesh().vertices[4].position));

    // Of three pictures two belong to the second text, so 4 vertices stay. With it back and the
    // first text empty there are 8.
    second.sceneObject()->SetActive(false);
    Steps(2);
    EXPECT_EQ(pictures->mesh().vertices.size(), 4u);
    second.sceneObject()->SetActive(true);
    first.setText("");
    Steps(2);
    EXPECT_EQ(pictures->mesh().vertices.size(), 8u);
    DestroyNow(second.sceneObject());
    Steps(2);
    EXPECT_TRUE(pictures->mesh().vertices.empty());
}

TEST_F(InlineTextTest, PicturesStayWithTheirTextWhateverMoves)
{
    XInlineText& text = AddText("你&smile#1&");
    auto isInPlace = [&]
    {
        const auto& shown = pictures->mesh().vertices;
        const Vector3 drawn =
            shown.empty() ? c_zero : pictures->transform()->TransformPoint(shown[2].position);
        // Vertex 6 is corner 2 of character 1, where the quad tag begins. The picture's own corner
        // 2 has to meet it in world space, whichever of the transforms has moved.
        const Vector3 room = text.transform()->TransformPoint(text.mesh().vertices[6].position);
        return shown.size() == 4 && glm::distance(drawn, room) < 0.01f;
    };
    // A scale of zero puts all corners on one point, so places worked out now are of no use once
    // the window is open and have to be found again.
    text.transform()->setLocalScale(c_zero); // as a window that opens
    Steps(2);
    text.transform()->setLocalScale(c_one);
    Step();
    EXPECT_TRUE(isInPlace());
    text.rectTransform()->setAnchoredPosition({0, 50}); // as when the messages above it are dropped
    Step();
    EXPECT_TRUE(isInPlace());
    pictures->transform()->setLocalPosition({30, 0, 0});
    Step();
    EXPECT_TRUE(isInPlace());
    pictures->transform()->parent()->setLocalPosition({0, -70, 0});
    Step();
    EXPECT_TRUE(isInPlace());

    // A message that is emptied and serves another one brings nothing along.
    text.setText("");
    // Both changes fall into one frame; a step later neither the old picture nor the new one is in
    // the mesh.
    text.setText("new &wide#1&");
    Step();
    EXPECT_TRUE(pictures->mesh().vertices.empty());
}

TEST_F(InlineTextTest, LinksAreUnderlinedAndTellOfClicks)
{
    XInlineText& text = AddText("go &Home#home& &Sword#svrItem@7#f00&");
    Step();
    // Tags take up vertices too, so the whole output counts: 33 characters and one underline make
    // 34 * 4 = 136. The link without a colour is the one with the line.
    const std::size_t characters = std::string("go Home <color=#f00>Sword</color>").size();
    EXPECT_EQ(text.mesh().vertices.size(), (characters + 1) * 4) << "only one of them has a line";
    EXPECT_EQ(Click(text, MiddleOf(text, 4)), "home:Home");
    // The o of Sword: 8 characters and a tag of 12 stand before the word, so its S is character
    // 20.
    EXPECT_EQ(Click(text, MiddleOf(text, 22)), "svrItem@7:Sword");
    EXPECT_EQ(Click(text, MiddleOf(text, 0)), "");

    // Over two lines.
    text.rectTransform()->setSizeDelta({40, 100});
    text.setText("&你好天地#poem&");
    Step();
    EXPECT_EQ(text.mesh().vertices.size(), 6u * 4);
    EXPECT_LT(MiddleOf(text, 3).y, MiddleOf(text, 0).y);
    EXPECT_EQ(Click(text, MiddleOf(text, 0)), "poem:你好天地");
    EXPECT_EQ(Click(text, MiddleOf(text, 3)), "poem:你好天地");
}

TEST_F(InlineTextTest, ClicksBesideTheLinksCanGoOnToWhatLiesBelow)
{
    canvas->AddComponent<GraphicRaycaster>();
    auto& below = Add<Graphic>("below", {300, 100});
    // The first sibling is drawn first, so the texts made below lie on top of it and get the click
    // before it.
    below.transform()->SetAsFirstSibling();
    int clicks = 0;
    below.AddComponent<Button>()->onClick->AddListener([&] { ++clicks; });
    // Both texts get the same click beside their link, and only the one set to true hands it on,
    // which makes one click in all.
    for (const char* passes : {"false", "true"})
    {
        SceneObject* object = ObjectFromJson(
            R"({"rect": {"sizeDelta": [300, 100]}, "components": [{"type": "XGUI::EmojiText::XInlineText",
                "fields": {"text": "a &b#c&", "_isPassEvent": )" +
            std::string(passes) + "}}]}");
        object->transform()->SetParent(canvas->transform(), false);
        auto& text = *object->GetComponent<XInlineText>();
        Step();
        EXPECT_EQ(text.text(), "a\u00A0b");
        Click(text, {100, -40});
        DestroyNow(object);
    }
    EXPECT_EQ(clicks, 1);
}

TEST_F(InlineTextTest, ATextWantsNoMoreThanItsRectangleUnlessItMayOverflow)
{
    XInlineText& text = AddText("a long text without any end", {50, 20});
    EXPECT_EQ(text.preferredWidth(), 50);
    text.setHorizontalOverflow(Text::HorizontalOverflow::Overflow);
    EXPECT_GT(text.preferredWidth(), 50);
    LuaState::Set("text", Ref<XInlineText>(&text));
    LuaState::Set(
        "manager",
        Ref<XInlineManager>(text.GetComponent<RectTransform>()->parent()->GetComponent<XInlineManager>()));
    EXPECT_EQ(Lua(R"(
        manager:UpdateTextInfo(text, 1, nil)
        text.text = '&smile#1&'
        return manager.IndexSpriteInfo[1].smile.Size .. text.text)"),
              "24.0<quad size=24 width=1 />");
}

TEST_F(InlineTextTest, LinksHaveABoxForEachLineWhereverItBegins)
{
    for (Anchor alignment : {Anchor::UpperLeft, Anchor::UpperCenter, Anchor::UpperRight})
    {
        // Five characters of 14 units fill the width of 70, so the link breaks into lines of five
        // and two.
        XInlineText& text = AddText("&天地玄黄宇宙洪#home&", {70, 100});
        text.setFontSize(14);
        text.setAlignment(alignment);
        text.setVerticalOverflow(Text::VerticalOverflow::Overflow);
        Step();
        EXPECT_EQ(text.mesh().vertices.size() / 4, 7 + 2) << "an underline for each of two lines";
        const Vector2 last = MiddleOf(text, 6);
        EXPECT_EQ(Click(text, last), "home:天地玄黄宇宙洪");
        // The shorter line is about 28 wide in a rectangle from -35 to 35. Aligned left it ends
        // near -7 and centred near 14, so 30 lies beside it; aligned right it begins near 7, so
        // the other side is tried.
        const float side = alignment == Anchor::UpperRight ? -30.0f : 30.0f;
        EXPECT_EQ(Click(text, {side, last.y}), "") << "beside the shorter line";
    }
}

TEST_F(InlineTextTest, ALinkThatBeginsALineLeavesTheOneAboveAlone)
{
    // Three characters fit into 45 units, so the link begins the second line. Character 2 ends the
    // line above and must not answer; the opening tag takes 3 to 5, so the linked character is 6.
    XInlineText& text = AddText("天地玄&<b>黄</b>#home&", {45, 100});
    text.setFontSize(14);
    Step();
    EXPECT_EQ(Click(text, MiddleOf(text, 2)), "");
    EXPECT_EQ(Click(text, MiddleOf(text, 6)), "home:<b>黄</b>");
}

TEST_F(InlineTextTest, PlayersCannotWriteInHugeLetters)
{
    // Sizes above 28 are cut to 28, also in quotes, in a tag that never closes or with more digits
    // than 64 bits can hold. A size of 20, a missing number and the same words outside a tag stay
    // as they are.
    const std::pair<const char*, const char*> cases[] = {
        {"<size=512>天</size>", "<size=28>天</size>"},
        {"<size=\"99999999999999999999\">a</size>", "<size=\"28\">a</size>"},
        {"<size=20>a</size> size=512", "<size=20>a</size>\u00a0size=512"},
        {"<size=>a", "<size=>a"},
        {"<<size=500", "<<size=28"}};
    for (auto [markup, shown] : cases)
        EXPECT_EQ(AddText(markup).text(), shown);
    // As long as a message can be, whatever it is made of.
    for (const char* part : {"<", "<size=9>", "&a#", "size=", "&smile#1&"})
    {
        std::string long_;
        // Thousands of openings or whole pieces in a row would exhaust a parser that recurses, or
        // goes back over the rest of the text, at each of them.
        while (long_.size() < 20'000)
            long_ += part;
        XInlineText& text = AddText(long_ + ">");
        Step();
        EXPECT_FALSE(text.text().empty());
    }
}
