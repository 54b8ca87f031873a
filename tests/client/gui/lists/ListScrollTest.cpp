/*
 * Checks where a list's content comes to rest after scroll calls, drags, flings and snapping, and
 * that rows stay on show under a long random mix of input. Items are 100 by 100 and 10 apart
 * unless a test brings its own template, so item i of a column starts at 110 * i. Content moves up
 * (positive y) in columns and left (negative x) in rows. Several tests ask for a scroll before the
 * layout is known and then step frames until the motion is over. ArcTest adds a camera canvas for
 * the curved list, whose item offsets depend on screen points.
 */
#include "client/gui/lists/XAnnulusListView.h"
#include "client/gui/lists/XListView.h"
#include "client/gui/lists/XListViewCenter.h"
#include "client/gui/screen/XGUIManager.h"
#include "engine/device/Input.h"
#include "engine/ui/GraphicRaycaster.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/ScreenPoints.h"
#include "engine/ui/StandaloneInputModule.h"
#include "tests/client/gui/ListFixture.h"

#include <random>

using namespace XGUI;

namespace
{
using ListScrollTest = ListTest;

TEST_F(ListScrollTest, GoesToAnItem)
{
    struct Case
    {
        const char* layout;
        Vector2 view;
        int index;
        bool center;
        Vector2 end;
    };
    const Case cases[] = {
        {R"("m_ListLayout": 1)", {200, 500}, 5, true, {0, 350}},
        {R"("m_ListLayout": 1)", {200, 500}, 5, false, {0, 550}},
        {R"("m_ListLayout": 1)", {200, 500}, -1, false, {0, 0}},
        {R"("m_ListLayout": 0)", {400, 100}, 3, false, {-330, 0}},
        {R"("m_ListLayout": 0)", {400, 100}, 3, true, {-180, 0}},
        {R"("m_ListLayout": 2)", {210, 500}, 9, false, {0, 440}},
        {R"("m_ListLayout": 2, "m_GridConstraint": 1)", {400, 210}, 9, false, {-440, 0}},
    };
    for (const Case& one : cases)
    {
        auto& list = Make<XListView>(one.view, std::string(one.layout) + R"(, "m_WaitCreateCount": 50)");
        list.setDataCount(30);
        list.ScrollToIndex(one.index, 0.1f, one.center, 0, 0); // waits for the layout
        EXPECT_TRUE(list.xScrollRect->inertia == list.xScrollRect->originInertia);
        Steps(60);
        EXPECT_LT(glm::distance(list.content()->anchoredPosition(), one.end), 0.1f)
            << one.layout << one.index;
        // One past the last of the 30 items gives zero.
        EXPECT_EQ(list.GetItemPositionByIndex(30), Vector2(0));
    }
}

TEST_F(ListScrollTest, GoesToRowsThatHaveJustBeenAdded)
{
    struct Case
    {
        std::string call;
        float end;
    };
    // The 30 rows are 30 * 110 - 10 = 3290 high, so the bottom is reached at 3290 - 500 = 2790.
    // Row 20 ends at 2300 and is just visible at 1800.
    const Case cases[] = {{"list:ScrollToIndex(20, 0.1, false, 0, 0)", 2200},
                          {"list:ScrollToVisible(20, 0.1)", 1800},
                          {"list.xScrollRect:ScrollToBottom(0.1)", 2790},
                          {"list.xScrollRect:ScrollToBottom(0)", 2790}};
    for (const bool isNew : {true, false}) // before its first frame
        for (const auto& [call, end] : cases)
        {
            auto& made = Make<XListView>({200, 500}, R"("m_WaitCreateCount": 50)");
            const Ref<SceneObject> copy =
                isNew ? Instantiate(made.sceneObject(), canvas->transform()) : nullptr;
            auto& list = copy ? *copy->GetComponent<XListView>() : made;
            LuaState::Set("list", Ref<XListView>(&list));
            // Count and call run in one script with no frame between them, so the target has to
            // come from the new count.
            Lua("list.dataCount = 30 " + call);
            Steps(60);
            EXPECT_NEAR(list.content()->anchoredPosition().y, end, 0.2f) << call << isNew;
        }
}

TEST_F(ListScrollTest, GoesToRowsWhoseSizeIsNotKnownYet)
{
    Offer({{"row.prefab", R"({"rect": {"sizeDelta": [200, 52]}})"}});
    const char* calls[] = {"list:ScrollToIndex(100, 0.1, false, 0, 0)", "list:ScrollToVisible(100, 0.1)"};
    // Rows are 52 high and 10 apart: row 100 begins at 100 * 62 = 6200 and ends at 6300 - 48 =
    // 6252, which the lower edge of the view meets at 5752.
    const float ends[] = {6200, 101 * 62 - 10 - 500};
    for (const bool isLoading : {true, false}) // or a script has just given it
        for (int i : {0, 1})
        {
            auto& list = Make<XListView>(
                {200, 500}, R"("m_WaitCreateCount": 50, "m_Template": null)" +
                                std::string(isLoading ? R"(, "m_TemplateAsset": "row.prefab")" : ""));
            LuaState::Set("list", Ref<XListView>(&list));
            if (!isLoading)
                list.setItemTemplate(Add<RectTransform>("row", {200, 52}).sceneObject());
            // A list that is still loading has no template here, so the row size on which the
            // target depends arrives later.
            Lua(std::string("list.dataCount = 1000 ") + calls[i]);
            WaitUntil([&] { return list.itemTemplate() != nullptr; });
            Steps(100);
            EXPECT_NEAR(list.content()->anchoredPosition().y, ends[i], 0.2f) << calls[i] << isLoading;
        }

    // Where items stand as they like, the place is known once the item is there.
    auto& free = Make<XListView>({200, 100}, R"("m_ListLayout": 3, "m_WaitCreateCount": 1)");
    free.content()->setSizeDelta({200, 5000});
    free.onCreateRenderer()->AddListener(
        [](XListView::ListItemRenderer* item) {
            item->transform()->setLocalPosition({0, -100.0f * static_cast<float>(item->index()), 0});
        });
    free.setDataCount(8);
    // One object is made per frame, so item 7 does not exist yet when the scroll is asked for.
    free.ScrollToIndex(7, 0.1f, false, 0, 0);
    Steps(100);
    EXPECT_NEAR(free.content()->anchoredPosition().y, 650, 0.2f);
}

TEST_F(ListScrollTest, GoesNoFurtherThanItMust)
{
    struct Case
    {
        const char* layout;
        Vector2 view, from;
        int index;
        Vector2 end;
    };
    const Case cases[] = {
        {R"("m_ListLayout": 1)", {200, 500}, {0, 0}, 6, {0, 260}},
        {R"("m_ListLayout": 1)", {200, 500}, {0, 0}, 4, {0, 40}}, // its lower part was hidden
        {R"("m_ListLayout": 1)", {200, 500}, {0, 300}, 0, {0, 0}},
        {R"("m_ListLayout": 1)", {200, 500}, {0, 300}, 3, {0, 330}},
        {R"("m_ListLayout": 1)", {200, 500}, {0, 300}, 5, {0, 300}},
        {R"("m_ListLayout": 0)", {500, 100}, {-300, 0}, 0, {0, 0}},
        {R"("m_ListLayout": 0)", {500, 100}, {0, 0}, 6, {-260, 0}},
        {R"("m_ListLayout": 2)", {210, 500}, {0, 0}, 12, {0, 260}},
    };
    for (const Case& one : cases)
    {
        auto& list = Make<XListView>(one.view, std::string(one.layout) + R"(, "m_WaitCreateCount": 50)");
        list.setDataCount(30);
        // One frame lays the list out, so that ScrollTo has content to move.
        Step();
        ScrollTo(list, one.from);
        list.ScrollToVisible(one.index, 0.05f);
        Steps(60);
        EXPECT_LT(glm::distance(list.content()->anchoredPosition(), one.end), 0.1f)
            << one.layout << one.index;
    }
}

TEST_F(ListScrollTest, RowsShowWhateverHappensWhileItScrolls)
{
    canvas->AddComponent<GraphicRaycaster>();
    SceneObject::Make("events")->AddComponent<StandaloneInputModule>();
    auto& list = Make<XListView>({200, 500}, R"("m_WaitCreateCount": 50)");
    list.AddComponent<RawImage>();
    list.xScrollRect->inertia = list.xScrollRect->originInertia = true;
    // Rows of which some part lies in the view, given where the content stands.
    auto inView = [&]
    {
        std::size_t seen = 0;
        // A row hangs 100 down from its top, so some of it shows while the top is under 100 and
        // above -500, the view's lower edge. Inactive rows do not count, wherever they stand.
        for (const auto& [index, item] : list.listItems())
            if (const float top =
                    item->transform()->anchoredPosition().y + list.content()->anchoredPosition().y;
                item->gameObject()->activeInHierarchy() && top > -500 && top < 100)
                ++seen;
        return seen;
    };
    auto touch = [&](int finger, TouchPhase phase, float y) {
        Input::PostTouch(finger, phase, {640.0f + static_cast<float>(finger) * 20, 360 + y});
    };

    // The fixed seed repeats the same course of events, so a frame that fails can be reached
    // again.
    std::mt19937 random(7);
    // Gives 0 to most - 1. The cast to int lets later subtractions such as chance(161) - 80 go
    // below zero.
    auto chance = [&](unsigned most) { return static_cast<int>(random() % most); };
    bool isDown[2] = {false, false};
    float places[2] = {0, 0};
    list.setDataCount(1000);
    Steps(3);
    for (int frame = 0; frame < 3000; ++frame)
    {
        for (int finger : {0, 1})
        {
            // Each finger goes down or up with a chance of 1 in 12 per round.
            const bool changes = chance(12) == 0;
            // A finger that is down moves by up to 80 from where it was; one that is up draws a
            // new place from -200 to 199 for its next touch.
            places[finger] = isDown[finger] ? places[finger] + static_cast<float>(chance(161) - 80)
                                            : static_cast<float>(chance(400) - 200);
            places[finger] = std::clamp(places[finger], -240.0f, 240.0f);
            // A finger that is up and stays up posts nothing.
            if (changes || isDown[finger])
                touch(finger,
                      !isDown[finger] ? TouchPhase::Began
                      : changes       ? TouchPhase::Ended
                                      : TouchPhase::Moved,
                      places[finger]);
            isDown[finger] ^= changes;
        }
        // Four of the sixty values do something: set another count, scroll to an index that may
        // lie beyond the last row, change the count while the list is hidden, or turn the wheel.
        const int event = chance(60);
        if (event == 0)
            list.setDataCount(chance(2) ? 1000 : 5 + chance(20));
        else if (event == 1)
            list.ScrollToIndex(chance(1000), 0.3f, chance(2), 0, 0);
        else if (event == 2)
        {
            // The count changes while the list is inactive for up to 4 frames, so its rows have to
            // catch up once it is active again.
            list.sceneObject()->SetActive(false);
            list.setDataCount(5 + chance(1000));
            Steps(chance(5));
            list.sceneObject()->SetActive(true);
        }
        else if (event == 3)
            Input::PostMouseScroll({0, static_cast<float>(chance(9) - 4)});
        Steps(2); // new objects come in the next frame
        // The count is at least 5 throughout, so three rows can be demanded in each round.
        ASSERT_GE(inView(), 3u) << "frame " << frame << ", " << list.dataCount() << " rows, content at "
                                << list.content()->anchoredPosition().y;
    }
}

TEST_F(ListScrollTest, TheItemNearestToTheMiddleSnapsIntoIt)
{
    auto& list = Make<XListView>({400, 100}, R"("m_ListLayout": 0, "m_WaitCreateCount": 50)");
    auto& snap = *list.AddComponent<XListViewCenter>();
    std::vector<int> chosen;
    snap.OnCenterCallBack = [&](int index) { chosen.push_back(index); };
    snap.setEnabled(false);
    snap.setEnabled(true);
    EXPECT_TRUE(chosen.empty()) << "there is nothing to choose from";
    list.setDataCount(20);
    Step();

    // Without inertia the choice falls as soon as the drag ends.
    snap.isInertia = false;
    ScrollTo(list, {-300, 0});
    PointerEvent event;
    snap.OnBeginDrag(event);
    snap.OnEndDrag(event);
    EXPECT_EQ(chosen, std::vector<int>{4}); // its middle is at 490, the view's at 500
    Steps(60);
    // Item 4 is brought to the middle of a view 400 wide: 490 - 200 = 290.
    EXPECT_NEAR(list.content()->anchoredPosition().x, -290, 0.1f);

    // With a fling it waits until that has nearly come to rest.
    chosen.clear();
    snap.isInertia = true;
    snap.OnBeginDrag(event);
    snap.OnEndDrag(event);
    // A jump of 410 still counts as a fling, while the next move of half a unit is slow enough to
    // choose. The view's middle is then at 900.5, nearest to item 8 with its middle at 930.
    ScrollTo(list, {-700, 0});
    EXPECT_TRUE(chosen.empty());
    ScrollTo(list, {-700.5f, 0});
    EXPECT_EQ(chosen, std::vector<int>{8});
    EXPECT_EQ(snap.Getm_ToIndex(), 8);

    // A list may keep the items that have left it.
    auto& rows = Make<XListView>({100, 300}, R"("m_IsCacheItem": true, "m_WaitCreateCount": 50)");
    rows.setDataCount(20);
    for (int y = 0; y <= 1055; y += 211)
        ScrollTo(rows, {0, static_cast<float>(y)});
    auto& middle = *rows.AddComponent<XListViewCenter>();
    // Item 11, with its middle at 1260, is just as far away, 55, and the lower index is taken. The
    // choice is made as the component is added, with no frame in between.
    EXPECT_EQ(middle.Getm_ToIndex(), 10) << "its middle is at 1150, the view's at 1205";
}

// Gives the canvas a world camera, so that ScreenPoints::FromWorld with that same camera tells
// where an item appears on the screen.
class ArcTest : public ListTest
{
protected:
    void SetUp() override
    {
        ListTest::SetUp();
        XGUIManager::Instance()->Initialize();
        Steps(2);
        // The items stand where the interface's camera sees them.
        canvas->setWorldCamera(XGUIManager::Instance()->camera3d);
        canvas->setRenderMode(RenderMode::ScreenCamera);
    }
};

TEST_F(ArcTest, ItemsFollowACurve)
{
    auto& list = Make<XAnnulusListView>({400, 500}, R"("radianRate": 0.5, "m_WaitCreateCount": 20)");
    list.setDataCount(10);
    Step();
    EXPECT_EQ(list.content()->sizeDelta(), Vector2(400, 1090)) << "as wide as the view";
    Camera* camera = XGUIManager::Instance()->camera3d;
    float line = ScreenPoints::FromWorld(list.viewRect()->position(), camera).y - 250;
    // The line is a divisor below, so it has to be above zero.
    ASSERT_GT(line, 0);
    ASSERT_EQ(list.listItems().size(), 5u);
    for (const auto& [index, item] : list.listItems())
    {
        float away = std::abs(ScreenPoints::FromWorld(item->transform()->position(), camera).y - line);
        // An item on the line stands at 300, the view's width of 400 less its own 100. Further off
        // it moves left by 0.5 * 400 = 200 times its distance over the line's height; at half that
        // height it would stand at 200.
        EXPECT_NEAR(item->transform()->anchoredPosition().x, 300 - 200 * away / line, 0.01f) << index;
    }
    list.radianRate = 0;
    // The new rate is applied by this call, without a frame or a scroll.
    list.UpdateItemsAnnulusOffset();
    EXPECT_EQ(list.GetItemRenderer(2)->transform()->anchoredPosition().x, 300);

    list.setDataCount(0);
    Step();
    EXPECT_TRUE(list.listItems().empty());
    // An arc that has become empty keeps the content size it had.
    EXPECT_EQ(list.content()->sizeDelta(), Vector2(400, 1090));
}

TEST_F(ArcTest, FreeContentStopsWithItsEndInTheMiddle)
{
    auto& list = Make<XAnnulusListView>({400, 500}, R"("m_WaitCreateCount": 20)");
    list.xScrollRect->movementType = ScrollRect::MovementType::Unrestricted;
    list.setDataCount(10);
    Step();
    ScrollTo(list, {0, 5000});
    // The content's end at 1090 stops in the middle of the 500 high view. The view then spans 840
    // to 1340, which item 7 (770 to 870) still reaches into.
    EXPECT_EQ(list.content()->anchoredPosition().y, 1090 - 250);
    Steps(2);
    EXPECT_THAT(Live(list), testing::ElementsAre(7, 8, 9)) << "and shows what is there";
}
} // namespace
