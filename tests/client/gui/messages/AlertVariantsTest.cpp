/*
 * Runs two further kinds of alert through the same layout and checks how their messages grow,
 * fade, queue and take their colours. Each test calls Make with a type name first, since nothing
 * is built before that. The small helpers then address a message by its position below the mask,
 * which follows the order in which the objects were made. The scripts reach the alert through the
 * Lua global `alert`.
 */
#include "client/gui/messages/XMagicalAlert.h"
#include "client/gui/messages/XSideAlert.h"
#include "client/gui/texts/XTextMesh.h"
#include "engine/ui/CanvasGroup.h"
#include "tests/engine/ui/UIFixture.h"
#include "tests/support/Bundles.h"

using namespace XGUI;

namespace
{
/// Messages that start at 0 and stop at 100.
class AlertVariantsTest : public UITest
{
protected:
    // The type name goes into the JSON and also finds the component again, so it must be the full
    // registered name.
    void Make(const std::string& kind)
    {
        SceneObject* object =
            ObjectFromJson(R"({"rect": {}, "components": [{"type": ")" + kind + R"(", "fields": {
            "m_Template": {"ref": "Item"}, "m_itemMask": {"ref": "Mask"}, "m_OffsetPos": [0, 50, 0],
            "m_FadeTime": 0.3, "m_DelayTime": 1}}],
            "children": [{"name": "Mask", "rect": {}}, {"name": "Item", "active": false, "rect": {}, "children": [
                {"name": "Text", "rect": {}, "components": [{"type": "XGUI::XTextMesh", "fields": {"colorMode": "Vertical"}}]}]}]})");
        object->transform()->SetParent(canvas->transform(), false);
        mask = object->transform()->Find("Mask");
        LuaState::Set("alert", Ref<Component>(object->GetComponent(kind)));
        Step();
    }
    Transform& Item(int i) const { return *mask->GetChild(i); }
    float Alpha(int i) const { return Item(i).GetComponent<CanvasGroup>()->alpha; }
    XTextMesh& Label(int i) const { return *Item(i).Find("Text")->GetComponent<XTextMesh>(); }
    // A message that is over keeps its object, which is moved far to the left.
    bool IsShown(int i) const { return Item(i).localPosition().x > -900; }

    Transform* mask = nullptr;
};
} // namespace

TEST_F(AlertVariantsTest, AMessagePopsUp)
{
    Make("XGUI::XMagicalAlert");
    Lua("for _, text in ipairs({'a', 'b', 'c'}) do alert:ShowAlert(text) end");
    // The other two wait, and each gets its object when its turn comes.
    ASSERT_EQ(mask->childCount(), 1);
    EXPECT_EQ(Item(0).localScale(), Vector3(0.5f));
    EXPECT_EQ(Label(0).text(), "a");
    Steps(8);
    // The message starts at half its size, swells beyond its full size and later settles at 1.
    EXPECT_GT(Item(0).localScale().x, 1.25f);
    StepUntil([&] { return mask->childCount() == 2; });
    // The first message has made room before the second begins at the starting point.
    EXPECT_GT(Item(0).localPosition().y, 50);
    EXPECT_EQ(Item(1).localPosition(), c_zero);
    EXPECT_EQ(Label(1).text(), "b");
    StepUntil([&] { return mask->childCount() == 3; });
    Steps(62);
    EXPECT_EQ(Alpha(2), 1);
    EXPECT_EQ(Item(2).localScale(), c_one);
    Steps(10);
    EXPECT_LT(Alpha(2), 0.9f);
    EXPECT_TRUE(IsShown(2));
    Steps(10);
    EXPECT_FALSE(IsShown(2));

    Lua("alert:ShowAlert('d')");
    // All three objects exist by now, so the new message has to take over a parked one.
    EXPECT_EQ(mask->childCount(), 3) << "one serves again";
}

TEST_F(AlertVariantsTest, AMessageBouncesInItsColours)
{
    Make("XGUI::XSideAlert");
    Lua("white, red, black = native.Color(1, 1, 1, 1), native.Color(1, 0, 0, 1), native.Color(0, 0, 0, 1) "
        "alert:ShowAlert('a', white, red, black, black)");
    EXPECT_EQ(Alpha(0), 0);
    EXPECT_TRUE(Label(0).enableVertexGradient());
    // The first colour goes to the top of the gradient and the second to the bottom.
    EXPECT_EQ(Label(0).colorGradient().topLeft, c_white);
    EXPECT_EQ(Label(0).colorGradient().bottomLeft, (Color{1, 0, 0, 1}));
    std::vector<float> scales;
    // The frames add up to 5, 20 and 31. The scale falls from about 2 to 1.1 and rises again to
    // 1.3, which is the bounce.
    for (int frames : {5, 15, 11})
    {
        Steps(frames);
        scales.push_back(Item(0).localScale().x);
    }
    EXPECT_THAT(scales, testing::ElementsAre(testing::FloatNear(2, 0.1f), testing::FloatNear(1.1f, 0.05f),
                                             testing::FloatNear(1.3f, 0.05f)));
    EXPECT_EQ(Alpha(0), 1);
    // This makes 60 frames in all; the message is gone by frame 62.
    Steps(29);
    EXPECT_TRUE(IsShown(0));
    Steps(2);
    EXPECT_FALSE(IsShown(0));
    EXPECT_GT(Alpha(0), 0) << "before it has quite faded";

    // A view that ends with messages on their way leaves nothing behind.
    Lua("alert:ShowAlert('b', white, red, black, black) alert:ShowAlert('c', white, red, black, black)");
    Destroy(mask->parent()->sceneObject());
    // Gives anything still pending for the two messages time to run after their view has gone.
    Steps(100);
}
