/*
 * Plays a view that brings in its rewards one after another, and reads back as one string which
 * were shown or taken away. Make builds the view on the canvas, listens, starts the animation and
 * steps once. The tests then move time on, mostly through HeardAfter, which returns the text and
 * empties it. On such views they try pausing, hiding, showing the rest at once, scrolling, and
 * clearing or destroying from inside a listener.
 */
#include "client/gui/lists/XGiftView.h"
#include "tests/client/gui/ListFixture.h"

using namespace XGUI;
using testing::ElementsAre;

namespace
{
/// Rewards of 100 x 86 that stand 128 x 100 apart, three in a line.
class GiftViewTest : public UITestOf<PackageAssetsTest>
{
protected:
    XGiftView& Make(int count, const std::string& fields = "")
    {
        SceneObject* object = ObjectFromJson(R"({"rect": {"sizeDelta": [400, 250]}, "components": [
            {"type": "XGUI::XScrollRect", "fields": {"content": {"ref": "Content"}, "inertia": false}},
            {"type": "XGUI::XGiftView", "fields": {"m_Template": {"ref": "Item"}, "m_TemplateAsset": "", "m_TotalRow": 3)" +
                                             fields + R"(}}],
            "children": [{"name": "Content",
                          "rect": {"pivot": [0, 1], "anchorMin": [0, 1], "anchorMax": [0, 1]}},
                         {"name": "Item", "rect": {"sizeDelta": [100, 86]}}]})");
        object->transform()->SetParent(canvas->transform(), false);
        gifts = object->GetComponent<XGiftView>();
        gifts->onUpdateRenderer()->AddListener(
            [this](VirtualList::ListItemRenderer* item)
            {
                heard += std::to_string(item->index()) + " ";
                items[item->index()] = item;
            });
        gifts->onRecycleRenderer()->AddListener([this](VirtualList::ListItemRenderer* item)
                                                { heard += "leave" + std::to_string(item->index()) + " "; });
        // The listeners are in place before the count is set and the animation starts, so reward 0
        // is already in heard and items when this returns.
        gifts->setDataCount(count);
        gifts->PlayGiftAnim();
        Step(); // the first one appears
        return *gifts;
    }
    Vector2 PlaceOf(int index) { return Vector2(items.at(index)->transform()->localPosition()); }
    // Zero frames read and empty the text without letting time pass; where the result is not used,
    // the call just drops what was heard so far.
    std::string HeardAfter(int frames, double seconds = 0.02)
    {
        Steps(frames, seconds);
        return std::exchange(heard, {});
    }

    Ref<XGiftView> gifts;
    std::map<int, Ref<VirtualList::ListItemRenderer>> items;
    std::string heard;
};

TEST_F(GiftViewTest, TheLastLineIsCentred)
{
    // A last line is shifted by half of what it lacks: one reward of three by 2 * 128 / 2 = 128,
    // two by 64, so reward 7 of 8 stands at 128 + 64 = 192. Six rewards fill both lines and
    // nothing shifts.
    struct Case
    {
        int count, index;
        Vector2 place;
    };
    for (const auto& [count, index, place] :
         {Case{7, 2, {256, 0}}, Case{7, 3, {0, -100}}, Case{7, 6, {128, -200}}, Case{8, 6, {64, -200}},
          Case{8, 7, {192, -200}}, Case{6, 4, {128, -100}}})
    {
        Make(count);
        Steps(60);
        EXPECT_TRUE(gifts->IsAnimationEnd);
        EXPECT_EQ(PlaceOf(index), place) << index << " of " << count;
    }
}

TEST_F(GiftViewTest, RewardsAppearOneByOne)
{
    Make(4);
    EXPECT_EQ(HeardAfter(0), "0 ");
    EXPECT_EQ(HeardAfter(1, 0.13), "1 ");
    gifts->SetPause(true);
    EXPECT_EQ(HeardAfter(10, 0.13), "");
    gifts->SetPause(false);
    EXPECT_EQ(HeardAfter(1, 0.13), "2 ");
    EXPECT_EQ(HeardAfter(2, 0.13), "3 ");
    gifts->SetPause(true);
    EXPECT_FALSE(gifts->Pause()) << "it is over";

    gifts->setDataCount(12);
    gifts->PlayGiftAnim();
    EXPECT_EQ(HeardAfter(1, 0.09), "leave0 leave1 leave2 leave3 0 1 ") << "many come faster";
}

TEST_F(GiftViewTest, RewardsGoOnOnceTheirPageIsShown)
{
    Make(4);
    gifts->sceneObject()->SetActive(false);
    // The text is dropped here, so a reward that came while the page was hidden would be missing
    // from the 1 2 3 below.
    HeardAfter(50);
    gifts->SetPause(true);
    gifts->sceneObject()->SetActive(true);
    EXPECT_EQ(HeardAfter(50), "");
    gifts->SetPause(false);
    EXPECT_EQ(HeardAfter(50), "1 2 3 ");

    gifts->sceneObject()->SetActive(false);
    gifts->PlayGiftAnim();
    HeardAfter(0);
    gifts->sceneObject()->SetActive(true);
    EXPECT_EQ(HeardAfter(50), "0 1 2 3 ");
    EXPECT_TRUE(gifts->IsAnimationEnd);
}

TEST_F(GiftViewTest, TheRestCanComeAtOnce)
{
    Make(31, R"(, "m_Size": [1, 1])");
    HeardAfter(0);
    // The rest comes eleven a frame, so the 30 that are left take three frames: 11, 11 and 8.
    gifts->ShowGiftImmediately();
    EXPECT_EQ(HeardAfter(1), "1 2 3 4 5 6 7 8 9 10 11 ");
    EXPECT_EQ(HeardAfter(1), "12 13 14 15 16 17 18 19 20 21 22 ");
    EXPECT_EQ(HeardAfter(3), "23 24 25 26 27 28 29 30 ");
}

TEST_F(GiftViewTest, RewardsGrowAndKeepTheirObjectsWhileInView)
{
    Make(30, R"(, "m_TweenSpeed": 0.3, "m_StartScale": [0.5, 0.5, 0.5])");
    EXPECT_EQ(items[0]->gameObject()->transform()->localScale(), Vector3(0.5f));
    // A reward that grows is placed by its middle, 100 / 2 and -86 / 2.
    EXPECT_EQ(PlaceOf(0), Vector2(50, -43));
    gifts->ShowGiftImmediately();
    Steps(40);
    EXPECT_EQ(items[29]->gameObject()->transform()->localScale(), Vector3(1));
    RectTransform* content = RectTransform::Of(gifts->transform()->Find("Content"));
    // Thirty rewards make ten lines, 9 * 100 + 86 = 986 high. Less the 250 of the view, 736 is the
    // end of the way.
    EXPECT_NEAR(content->anchoredPosition().y, 736, 1);
    HeardAfter(0);
    content->setAnchoredPosition({0, 0});
    Step();
    EXPECT_THAT(HeardAfter(0), testing::EndsWith("8 7 6 5 4 3 2 1 0 "));
    EXPECT_LT(content->childCount(), 30);
    EXPECT_EQ(items[0]->gameObject()->transform()->localScale(), Vector3(1));
    gifts->ClearAll();
    Step();
    EXPECT_EQ(content->childCount(), 0);
}

TEST_F(GiftViewTest, AListenerMayClearTheView)
{
    Make(30);
    Transform* content = gifts->transform()->Find("Content");
    // This empties the view while it is still making a reward, so the view must not go on with
    // that item or leave later ones behind.
    gifts->onCreateRenderer()->AddListener([this](VirtualList::ListItemRenderer*) { gifts->ClearAll(); });
    gifts->ShowGiftImmediately();
    Steps(5);
    EXPECT_EQ(content->childCount(), 0);
    // The first listener stays, and this one runs as well. It destroys the view within its own
    // callback, after which the Ref reads as null. The plain content pointer must not be used from
    // here on.
    gifts->onCreateRenderer()->AddListener([this](VirtualList::ListItemRenderer*)
                                           { DestroyNow(gifts->sceneObject()); });
    gifts->PlayGiftAnim();
    Steps(2);
    EXPECT_EQ(gifts, nullptr);
}

TEST_F(GiftViewTest, EndsWithoutAWord)
{
    Make(3);
    LuaState::Set("gifts", gifts);
    // Destroying the view does not call this listener, so told stays 0.
    Lua("told = 0; gifts.onDestroy:AddListener(function() told = told + 1 end)");
    DestroyNow(gifts->sceneObject());
    Step();
    EXPECT_EQ(Lua("return told"), "0");
}
} // namespace
