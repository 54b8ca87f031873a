/*
 * Checks helpers that sit beside a list: one enlarges items near the middle, one snaps to an item
 * after a drag, and one centres. The fixture makes a list with the helper, applies settings
 * through Lua as a script would, and only then gives the list its items. Tests scroll the content
 * to known places and compare indexes, scales and resting positions with sums from the item pitch,
 * mostly 100 plus a gap of 10.
 */
#include "client/gui/lists/XFlexView.h"
#include "client/gui/lists/XListView.h"
#include "client/gui/lists/XListViewAutoSub.h"
#include "client/gui/lists/XListViewCenter.h"
#include "client/gui/lists/XScroRectAid.h"
#include "engine/io/Text.h"
#include "engine/ui/PointerEvent.h"
#include "tests/client/gui/ListFixture.h"

using namespace XGUI;

namespace
{
class ScrollAidsTest : public ListTest
{
protected:
    /// Beside a list of ten items, with these settings.
    template <class Aid>
    Aid& Make(Vector2 view, const std::string& listFields, const std::string& settings)
    {
        list = &ListTest::Make<XListView>(view, listFields + R"(, "m_WaitCreateCount": 50)");
        auto& aid = *list->AddComponent<Aid>();
        // The settings are Lua text that speaks of "aid", so the name has to be set before they
        // run. A later Make points it and list at the new pair.
        LuaState::Set("aid", Ref<Aid>(&aid));
        Lua(settings);
        list->setDataCount(10);
        Steps(2);
        return aid;
    }
    float Scale(int index) { return list->GetItemRenderer(index)->moveRect()->localScale().x; }
    void Scroll(Vector2 position) { ScrollTo(*list, position); }

    XListView* list = nullptr;
    PointerEvent event;
};
} // namespace

TEST_F(ScrollAidsTest, ItemsNearTheMiddleAreLarger)
{
    Make<XScroRectAid>({600, 100}, R"("m_ListLayout": 0)",
                       "aid.Target = 'Button' aid.mulriple = 1.2 aid.IsBuffer = true aid.IsOverlay = true");
    // Items are 110 apart; the fourth one's middle comes to the view's.
    Scroll({-80, 0});
    const float first = Scale(3);
    Step();
    // With IsBuffer a step covers a fifth of what is left, so after 60 steps practically nothing
    // remains.
    EXPECT_NEAR(Scale(3) - first, (1.2f - first) * 0.2f, 1e-5f);
    Steps(60);
    EXPECT_NEAR(Scale(3), 1.2f, 1e-3f);
    // The scale falls by 0.2 over half the view's width, and an item off the middle loses another
    // 0.1: 1.2 - 0.073 - 0.1 = 1.027.
    EXPECT_NEAR(Scale(4), 1.2f - 110 * 0.2f / 300 - 0.1f, 1e-3f);
    EXPECT_NEAR(Scale(1), 1.2f - 220 * 0.2f / 300 - 0.1f, 1e-3f);

    std::vector<int> order;
    for (Transform* child : list->content()->children())
        for (const auto& [index, item] : list->listItems())
            if (item->transform() == child)
                order.push_back(index);
    // Later children are drawn on top, so the middle item comes last and those on either side lie
    // lower the further out they are.
    EXPECT_EQ(order, (std::vector<int>{0, 1, 2, 6, 5, 4, 3}));
    const std::uint32_t changes = CanvasContent::changes();
    Steps(3);
    EXPECT_EQ(CanvasContent::changes(), changes) << "a list at rest costs nothing";
}

TEST_F(ScrollAidsTest, SnapsToTheNearestItemAfterASlowDrag)
{
    auto& aid = Make<XListViewAutoSub>({100, 300}, R"("m_ListLayout": 1)", "aid.scrollType = 1");
    std::vector<int> snapped;
    aid.onFinishCallBack.Add([&](int index) { snapped.push_back(index); });
    auto drag = [&](float to, float velocity)
    {
        aid.OnBeginDrag(event);
        Scroll({0, to});
        // Set after scrolling and just before the release, so that the release sees exactly this
        // speed.
        list->xScrollRect->velocity = {0, velocity};
        aid.OnEndDrag(event);
    };
    // 260 / 110 = 2.36, so item 2 is nearest and the content comes to rest at 220.
    drag(260, 50);
    EXPECT_EQ(snapped, std::vector{2});
    EXPECT_EQ(aid.Getm_ToIndex(), 2);
    Steps(60);
    EXPECT_NEAR(list->content()->anchoredPosition().y, 220, 0.2f);

    drag(0, 0); // at the end
    // Too fast to snap at the release; the helper waits until a later scroll finds the speed low
    // enough.
    drag(260, 500);
    EXPECT_EQ(snapped.size(), 1u);
    list->xScrollRect->velocity = {0, 99};
    // 280 / 110 = 2.55, so it is item 3 by now.
    Scroll({0, 280}); // slow enough now
    EXPECT_EQ(snapped, (std::vector{2, 3}));

    drag(260, 500);
    list->xScrollRect->velocity = {0, 0};
    Scroll({0, 5}); // near the end it is let be
    // Coming near the end has called off the waiting snap, so this slow scroll brings none.
    Scroll({0, 300});
    EXPECT_EQ(snapped.size(), 2u);

    // An exact half goes to the even number: 2.5 gives 2, but 3.5 gives 4.
    for (const auto& [steps, index] : {std::pair(2.5f, 2), {3.5f, 4}, {3.6f, 4}})
    {
        list->content()->setAnchoredPosition({0, steps * 110});
        EXPECT_EQ(aid.GetIndex(), index) << steps;
    }
}

TEST_F(ScrollAidsTest, TheNearestItemSnapsWhateverTheGaps)
{
    struct Case
    {
        const char* fields;
        int axis;
        float step;
    };
    // Only the gap along the scrolling axis counts: 100 + 30 = 130, while a gap across it leaves
    // 100.
    for (const Case& one : {Case{R"("m_ListLayout": 0, "m_Spacing": [30, 0])", 0, 130},
                            Case{R"("m_ListLayout": 0, "m_Spacing": [0, 30])", 0, 100},
                            Case{R"("m_ListLayout": 1, "m_Spacing": [30, 0])", 1, 100}})
        for (const bool isCentered : {false, true})
        {
            auto& aid = Make<XListViewAutoSub>(
                {300, 300}, one.fields,
                Format("aid.scrollType = {0} aid.isCenter = {1}", one.axis, isCentered ? "true" : "false"));
            // Ten items would not reach far enough to scroll to number 20.
            list->setDataCount(50);
            Steps(2);
            aid.ScrollToIndex(20);
            Steps(60);
            for (const float way : {0.4f, 0.6f, 1.4f})
            {
                const Vector2 before = list->content()->anchoredPosition();
                const int item = aid.GetIndex();
                Vector2 dragged = before;
                // Going forward moves the content left in a row but up in a column, hence the
                // sign.
                dragged[one.axis] += (one.axis ? 1 : -1) * way * one.step;
                aid.OnBeginDrag(event);
                Scroll(dragged);
                aid.OnEndDrag(event);
                // 0.4 of a step falls back, 0.6 and 1.4 go on by one, so the three drags lead from
                // 20 to 22.
                EXPECT_EQ(aid.Getm_ToIndex(), item + std::lround(way)) << one.fields << isCentered << way;
                Steps(60);
                EXPECT_NEAR(glm::distance(list->content()->anchoredPosition(), before),
                            static_cast<float>(std::lround(way)) * one.step, 0.3f);
            }
            EXPECT_EQ(aid.GetIndex(), 22);
        }
}

TEST_F(ScrollAidsTest, AGridSnapsToTheFirstOfALine)
{
    auto& aid = Make<XListViewAutoSub>({320, 200}, R"("m_ListLayout": 2, "m_GridConstraintCount": 3)",
                                       "aid.scrollType = 1");
    list->content()->setAnchoredPosition({0, 220});
    EXPECT_EQ(aid.GetIndex(), 6);
}

TEST_F(ScrollAidsTest, ScriptsMayAddTheScrollViewLast)
{
    auto& center = Add<XListViewCenter>("snapping", {300, 300});
    center.isInertia = false;
    // The scroll view comes after the component that needs it, so it can only be found later,
    // within the next step.
    const auto& scroll = *center.AddComponent<XScrollRect>();
    Step();
    EXPECT_FALSE(scroll.checkScrollValid) << "it has found the view";

    auto& rows = Add<XFlexView>("rows", {300, 300});
    auto& content = Add<RectTransform>("content", {300, 0});
    rows.AddComponent<XScrollRect>()->content = &content;
    rows.m_Template = Add<RectTransform>("row", {300, 50}).sceneObject();
    rows.totalCount = 3;
    rows.Init();
    rows.ForceRefresh();
    // Three rows of 50, with no space set between them.
    EXPECT_EQ(content.size().y, 150);
}
