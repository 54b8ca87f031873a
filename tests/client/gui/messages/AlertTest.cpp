/*
 * Sends messages to a column and follows their heights, their fading and the closing event through
 * counted frames. The fixture builds the column from JSON, and the message objects appear below
 * its mask. An object whose message has left stays there, moved far to the left, so Shown() tells
 * what is visible while the mask's child count tells how many objects were made. Lua counts the
 * closings in `closed`.
 */
#include "client/gui/images/XImageSequence.h"
#include "client/gui/messages/XAlert.h"
#include "client/gui/texts/XTextMesh.h"
#include "engine/ui/CanvasGroup.h"
#include "tests/engine/ui/UIFixture.h"
#include "tests/support/Bundles.h"

using namespace XGUI;

namespace
{
/// Messages that start at 0 and stop at 100; from 150 on they leave.
class AlertTest : public UITest
{
protected:
    void SetUp() override
    {
        UITest::SetUp();
        // The column gets the pictures of an item through this Lua function, which turns code 7
        // into "item7".
        Lua("function ItemCodeToImage(code) return {icon = 'item' .. code, backBoder = 'frame'} end");
        SceneObject* object =
            ObjectFromJson(R"({"rect": {}, "components": [{"type": "XGUI::XAlert", "fields": {
            "m_Template": {"ref": "Item"}, "m_itemMask": {"ref": "Mask"}, "m_OffsetPos": [0, 50, 0]}}],
            "children": [{"name": "Mask", "rect": {}}, {"name": "Item", "active": false, "rect": {}, "children": [
                {"name": "Text", "rect": {}, "components": [{"type": "XGUI::XTextMesh"}]},
                {"name": "item", "rect": {}, "children": [
                    {"name": "backBoder", "rect": {}, "components": [{"type": "XGUI::XImage"}]},
                    {"name": "icon", "rect": {}, "components": [{"type": "XGUI::XImage"}]},
                    {"name": "imageSequence", "rect": {}, "components": [
                        {"type": "XGUI::XImageSequence", "enabled": false}]}]}]}]})");
        object->transform()->SetParent(canvas->transform(), false);
        alert = object->GetComponent<XAlert>();
        mask = object->transform()->Find("Mask");
        LuaState::Set("alert", alert);
        Lua("closed = 0; alert.onCloseFunLua:AddListener(function() closed = closed + 1 end)");
        Step();
    }
    /// The messages on the screen with their heights, from the lowest.
    std::string Shown() const
    {
        std::vector<std::pair<float, std::string>> found;
        // Objects waiting for their next message are parked at the far left and are left out here.
        for (Transform* item : mask->children())
            if (item->localPosition().x > -900)
                found.emplace_back(item->localPosition().y,
                                   item->Find("Text")->GetComponent<XTextMesh>()->text());
        std::sort(found.begin(), found.end());
        std::string text;
        for (const auto& [y, message] : found)
            text += message + std::to_string(std::lround(y)) + " ";
        return text;
    }

    Ref<XAlert> alert;
    Transform* mask = nullptr;
    int count = 0;
};

TEST_F(AlertTest, AMessageRisesStaysAndFades)
{
    Lua("alert:ShowAlert('a', false, 0, false)");
    EXPECT_EQ(Shown(), "a0 ");
    Steps(10);
    EXPECT_EQ(Shown(), "a26 ");
    Steps(60);
    // Ten steps gave 26, about 2.6 a step, so 38 steps come to 98.8 and the 39th to 101.4.
    EXPECT_EQ(Shown(), "a101 ") << "just past its stop";
    auto* group = mask->GetChild(0)->GetComponent<CanvasGroup>();
    EXPECT_EQ(group->alpha, 1);
    Steps(25);
    EXPECT_LT(group->alpha, 0.9f);
    // The closing is reported once the last message has left, not when it begins to fade.
    EXPECT_EQ(Lua("return closed"), "0");
    Steps(10);
    EXPECT_EQ(Shown(), "");
    EXPECT_EQ(Lua("return closed"), "1");
    Lua("alert:ShowAlert('b', false, 0, false)");
    EXPECT_EQ(Shown(), "b0 ");
    EXPECT_EQ(mask->childCount(), 1) << "used again";
    // The object faded out with its former message, so its alpha has to be restored for the new
    // one.
    EXPECT_EQ(group->alpha, 1);
}

TEST_F(AlertTest, AColumnThatWasHiddenClosesToo)
{
    alert->sceneObject()->SetActive(false);
    // This message arrives while the column is inactive, and a second pause follows halfway up.
    // The column must still finish it and report one closing.
    alert->ShowAlert("a", false, 0, false);
    alert->sceneObject()->SetActive(true);
    Steps(10);
    alert->sceneObject()->SetActive(false);
    Steps(200);
    alert->sceneObject()->SetActive(true);
    Steps(200);
    EXPECT_EQ(Lua("return closed"), "1");
}

TEST_F(AlertTest, TheNextOnesPushThoseAbove)
{
    alert->Space = 40;
    for (const char* text : {"a", "b", "c"})
        alert->ShowAlert(text, false, 0, false);
    // All three were handed over at once, but one is on its way and the others queue until there
    // is room below.
    EXPECT_EQ(Shown(), "a0 ");
    StepUntil([this] { return mask->childCount() == 2; });
    EXPECT_TRUE(Shown().starts_with("b3 a5")) << Shown();
    StepUntil([this] { return mask->childCount() == 3; });
    EXPECT_TRUE(Shown().starts_with("c")) << Shown();
    // Those that are pushed beyond the exit leave early.
    Steps(30);
    EXPECT_EQ(Shown().find('a'), std::string::npos) << Shown();
    EXPECT_EQ(Lua("return closed"), "0");
    alert->StopAnim();
    Steps(200);
    // Stopping removes the messages without reporting a closing.
    EXPECT_EQ(Lua("return closed"), "0");
}

TEST_F(AlertTest, TheColumnHurriesWhenManyWait)
{
    auto risen = [this](int waiting)
    {
        alert->StopAnim();
        Steps(200);
        // One message more than `waiting` is sent, because the first goes straight to the screen.
        // The height after a single step then serves as a measure of the speed.
        for (int i = 0; i <= waiting; ++i)
            alert->ShowAlert("m", false, 0, false);
        Step();
        return Shown();
    };
    EXPECT_EQ(risen(4), "m3 ");
    EXPECT_EQ(risen(5), "m4 ");
    EXPECT_EQ(risen(11), "m6 ");
    EXPECT_EQ(risen(21), "m9 ");
    StepUntil([this] { return Lua("return closed") == "1"; });
    // The speed follows the present queue: once the long one has drained, a lone message rises
    // slowly again.
    EXPECT_EQ(risen(0), "m3 ");
}

TEST_F(AlertTest, ClicksInQuickSuccessionGiveOneMessage)
{
    auto shown = [this](bool click)
    {
        alert->ShowAlert("m", click, 0, false);
        alert->ShowAlert("m", click, 0, false);
        // Long enough for a queued second message to get its own object.
        Steps(60);
        count = mask->childCount();
    };
    shown(true);
    EXPECT_EQ(count, 1);
    Steps(200);
    shown(false);
    // The object from the first round serves again, so two messages bring the count to 2 and not
    // to 3.
    EXPECT_EQ(count, 2);
}

TEST_F(AlertTest, AnItemStandsBesideItsMessage)
{
    auto image = [this](const char* name)
    { return mask->GetChild(0)->Find(std::string("item/") + name)->GetComponent<XImage>(); };
    auto look = [&](int code, bool sequence)
    {
        alert->StopAnim();
        Steps(150);
        alert->ShowAlert("m", false, code, sequence);
        std::string text;
        // Writes one entry for each picture in this order, with "-" for one that is not visible.
        // Code 0 shows none, and the sequence takes the place of the icon.
        for (const char* name : {"backBoder", "icon", "imageSequence"})
            text += image(name)->visible() ? image(name)->spriteAssetName() + " " : "- ";
        return text;
    };
    EXPECT_EQ(look(0, false), "- - - ");
    EXPECT_EQ(look(7, false), "frame.png item7.png - ");
    EXPECT_EQ(look(8, true), "frame.png - item8_tx.png ");

    // The first message comes before the column is ever shown.
    alert->sceneObject()->SetActive(false);
    alert = Instantiate(alert->sceneObject(), canvas->transform())->GetComponent<XAlert>();
    // The helpers read `alert` and `mask` from the fixture, so both must point to the copy.
    mask = alert->transform()->Find("Mask");
    EXPECT_EQ(look(7, false), "frame.png item7.png - ");
}
} // namespace
