/*
 * Checks a list whose rows differ in height and a column of tabs that parts to show a list under
 * one of them. Both are built from JSON, and their listeners append words to one string, so a test
 * compares which rows were filled, left or announced, and in what order. Reading that string
 * empties it. Row heights come from a listener that resizes the template for measuring, while tab
 * places are read after enough steps for the movement to end.
 */
#include "client/gui/lists/XFlexView.h"
#include "client/gui/lists/XListView.h"
#include "client/gui/lists/XTabListView.h"
#include "client/gui/touch/XScrollRect.h"
#include "engine/ui/ContentSizeFitter.h"
#include "engine/ui/Text.h"
#include "tests/engine/ui/UIFixture.h"
#include "tests/support/Bundles.h"

using namespace XGUI;
using testing::ElementsAre;

namespace
{
class RowListsTest : public UITest
{
protected:
    // Hands over the words and leaves an empty string, so each check covers only what came since
    // the last one.
    std::string Heard() { return std::exchange(heard, {}); }
    std::string heard;
};

class FlexViewTest : public RowListsTest
{
protected:
    void SetUp() override
    {
        RowListsTest::SetUp();
        // Unrestricted movement without inertia leaves the content exactly where a test puts it.
        // Its pivot and anchors are at the upper left, so a positive y scrolls down.
        SceneObject* object = ObjectFromJson(R"({"rect": {"sizeDelta": [400, 100]}, "components": [
            {"type": "XGUI::XScrollRect", "fields": {"content": {"ref": "Content"}, "movementType": "Unrestricted",
             "inertia": false}},
            {"type": "XGUI::XFlexView", "fields": {"m_Template": {"ref": "Row"}, "rowSpace": 10}}],
            "children": [{"name": "Content", "rect": {"sizeDelta": [400, 0], "pivot": [0, 1],
                          "anchorMin": [0, 1], "anchorMax": [0, 1]}}, {"name": "Row", "rect": {}}]})");
        object->transform()->SetParent(canvas->transform(), false);
        view = object->GetComponent<XFlexView>();
        content = object->GetComponent<XScrollRect>()->content;
        view->onRefreshRendererLua()->AddListener(
            [this](int, int row) {
                // Resizing the template is how a script gives a row's height: the view measures
                // the template after this call.
                RectTransform::Of(view->m_Template->transform())->setSizeDelta({400, heights[row]});
            });
        view->onUpdateRendererLua()->AddListener([this](int id) { heard += "show" + Row(id) + " "; });
        view->onRecycleRendererLua()->AddListener([this](int id) { heard += "leave" + Row(id) + " "; });
        // Holds the renderers in order of creation. The first is the one for measuring, so rows on
        // show start at made[1].
        view->onCreateRenderer()->AddListener([this](FlexItemRenderer* item) { made.emplace_back(item); });
    }
    // Listeners get an instance id; this finds the row which that item holds at the moment of the
    // call, or "?" for an unknown one.
    std::string Row(int id)
    {
        for (const Ref<FlexItemRenderer>& item : made)
            if (item->instanceID() == id)
                return std::to_string(item->index());
        return "?";
    }
    std::string Scroll(float y)
    {
        content->setAnchoredPosition({0, y});
        Steps(2);
        return Heard();
    }

    XFlexView* view = nullptr;
    RectTransform* content = nullptr;
    std::vector<float> heights{50, 80, 30};
    std::vector<Ref<FlexItemRenderer>> made;
};

TEST_F(FlexViewTest, RowsHaveTheHeightsThatTheScriptsGive)
{
    view->totalCount = 3;
    view->ForceRefresh();
    EXPECT_EQ(content->sizeDelta(), Vector2(400, 0)) << "there is nothing to measure with yet";
    view->Init();
    view->ForceRefresh();
    // Each row brings its space along: 50 + 80 + 30 + 3 * 10 = 190.
    EXPECT_EQ(content->sizeDelta(), Vector2(400, 190));
    Step();
    // The view is 100 high; row 0 takes 60 with its space, row 1 starts there and reaches the
    // lower edge, and row 2 starts at 150.
    EXPECT_EQ(Heard(), "show0 show1 ");
    EXPECT_EQ(made[2]->offset, Vector2(400, -60));
    Step(); // the content has a new size
    Heard();
    // 55 to 155 is in view: row 0 ended at 50 and row 2 begins at 150. The item that row 0 leaves
    // is used for row 2, and row 1 is filled again.
    EXPECT_EQ(Scroll(55), "leave0 show1 show2 ");
    EXPECT_EQ(made.size(), 3u) << "the measuring one and two rows";
    EXPECT_EQ(Scroll(0), "leave2 show1 show0 ");
    // 190 - 100 = 90 is the furthest scroll that still fills the view.
    content->setAnchoredPosition({0, 90});
    Step();
    EXPECT_EQ(Heard(), "leave0 show1 show2 ") << "also exactly at the end, and with the same frame";

    // Row 2 starts at 60 + 90 = 150, and the offset of -100 makes that 50.
    view->ScrollToIndex(2, 0.01f, 0, -100);
    Steps(60);
    EXPECT_NEAR(content->anchoredPosition().y, 50, 0.1f);

    view->totalCount = 1;
    view->ForceRefresh();
    Heard();
    Scroll(0);
    EXPECT_EQ(content->sizeDelta(), Vector2(400, 60));
    EXPECT_TRUE(made[1]->gameObject()->activeSelf());
    EXPECT_FALSE(made[2]->gameObject()->activeSelf());

    view->totalCount = 0;
    view->ForceRefresh();
    Step();
    EXPECT_FALSE(made[1]->gameObject()->activeSelf()) << "the last row has gone too";
    EXPECT_EQ(content->sizeDelta(), Vector2(400, 0));
}

TEST_F(FlexViewTest, RowsMayFitTheirText)
{
    auto& text = *view->m_Template->AddComponent<Text>();
    text.AddComponent<ContentSizeFitter>()->setVerticalFit(ContentSizeFitter::Fit::Preferred);
    // Comes on top of the listener from SetUp; the fitter then sets the height by the text. Row n
    // has n line breaks and so n + 1 lines.
    view->onRefreshRendererLua()->AddListener([&](int, int row)
                                              { text.setText(std::string(row, '\n') + "end"); });
    view->Init();
    view->totalCount = 1;
    view->ForceRefresh();
    // A single row of one line gives the height of a line, whatever the font.
    const float line = content->sizeDelta().y - view->rowSpace;
    view->totalCount = 3;
    view->ForceRefresh();
    EXPECT_GT(line, 0);
    // One, two and three lines make six.
    EXPECT_NEAR(content->sizeDelta().y, 6 * line + 3 * view->rowSpace, 0.1f);
}

TEST_F(FlexViewTest, FollowsTheSizeOfItsView)
{
    auto& frame = Add<RectTransform>("frame", {400, 500});
    RectTransform& rect = *RectTransform::Of(view->transform());
    rect.SetParent(&frame, false);
    // Stretched anchors with no size of its own make the view exactly as large as the frame.
    rect.setAnchorMin({0, 0});
    rect.setAnchorMax({1, 1});
    rect.setSizeDelta({0, 0});
    // Rows are 20 + 10 = 30 apart, so 500 shows 17 of them, the last one in part, and 700 shows
    // 24.
    heights.assign(30, 20);
    view->totalCount = 30;
    view->Init();
    view->ForceRefresh();
    Step();
    EXPECT_EQ(made.size(), 1 + 17u) << "the measuring one and those in view";
    frame.setSizeDelta({400, 700});
    Steps(2);
    EXPECT_EQ(made.size(), 1 + 24u);
}

class TabListTest : public RowListsTest
{
protected:
    void SetUp() override
    {
        RowListsTest::SetUp();
        SceneObject* object = ObjectFromJson(R"({"rect": {}, "components": [
            {"type": "XGUI::XTabListView", "fields": {"m_templateItem": {"ref": "Tab"}, "totalCount": 4,
             "viewChildCount": 5, "m_listViewRect": {"ref": "List"}, "m_childList": {"ref": "List"}}}],
            "children": [{"name": "Tab", "rect": {"sizeDelta": [200, 40]}},
                {"name": "List", "rect": {"sizeDelta": [200, 310]},
                 "components": [{"type": "XGUI::XListView",
                    "fields": {"m_Template": {"ref": "List/Row"}, "m_Spacing": [0, 10]}}],
                 "children": [{"name": "Row", "rect": {"sizeDelta": [200, 60]}}]}]})");
        tabs = object->GetComponent<XTabListView>();
        list = RectTransform::Of(object->transform()->Find("List"));
        tabs->onCreateRenderer()->AddListener([this](XTabListView::XTabItemRenderer* tab)
                                              { made.emplace_back(tab); });
        tabs->onUpdateRendererLua()->AddListener([this](int) { heard += "fill "; });
        tabs->onRefresh()->AddListener([this] { heard += "open "; });
        tabs->ForceRefresh();
        Step();
    }
    std::vector<float> Places() const
    {
        // Tabs are in order of creation; rounding drops what the movement leaves behind the point.
        std::vector<float> places;
        for (const auto& tab : made)
            places.push_back(std::round(tab->transform()->anchoredPosition().y));
        return places;
    }

    XTabListView* tabs = nullptr;
    RectTransform* list = nullptr;
    std::vector<Ref<XTabListView::XTabItemRenderer>> made;
};

TEST_F(TabListTest, ATabOpensWithThePage)
{
    XTabListView& copy = *Instantiate(tabs->sceneObject(), canvas->transform())->GetComponent<XTabListView>();
    copy.ForceRefresh();
    // No step passes between the refresh and the opening, yet the list must end up below two tabs
    // of 40.
    copy.OpenExpanded(1, 3);
    Steps(15);
    EXPECT_EQ(RectTransform::Of(copy.transform()->Find("List"))->anchoredPosition(), Vector2(0, -80));
}

TEST_F(TabListTest, TabsMakeRoomForTheListOfOneOfThem)
{
    EXPECT_EQ(Heard(), "fill fill fill fill ");
    EXPECT_THAT(Places(), ElementsAre(0, -40, -80, -120));
    tabs->OpenExpanded(1, 3);
    // Three rows of 60 and 10 more.
    EXPECT_EQ(list->sizeDelta(), Vector2(200, 190));
    // The list waits far outside until the tabs have made room; only then is it placed and "open"
    // told.
    EXPECT_EQ(list->anchoredPosition(), Vector2(5000, -5000));
    EXPECT_EQ(Heard(), "");
    Steps(15);
    EXPECT_EQ(Heard(), "open ");
    // The tabs below the open one move down by the list's height: -80 - 190 = -270.
    EXPECT_THAT(Places(), ElementsAre(0, -40, -270, -310));
    EXPECT_EQ(list->anchoredPosition(), Vector2(0, -80));

    tabs->OpenExpanded(1, 8);
    Steps(15);
    // Eight rows are more than viewChildCount, so the height stays at 310: -80 - 310 = -390.
    EXPECT_THAT(Places(), ElementsAre(0, -40, -390, -430)) << "as high as at first";
    tabs->CloseExpanded();
    Steps(15);
    EXPECT_THAT(Places(), ElementsAre(0, -40, -80, -120));
    EXPECT_EQ(Heard(), "open ");
    // A list without rows makes no room, but its opening is still told.
    tabs->OpenExpanded(0, 0);
    Steps(15);
    EXPECT_THAT(Places(), ElementsAre(0, -40, -80, -120));
    EXPECT_EQ(Heard(), "open ");
}

TEST_F(TabListTest, OnlyTheLastOneOpenedIsAnnounced)
{
    Heard();
    tabs->OpenExpanded(0, 3);
    Steps(3);
    // Comes while the tabs still move for tab 0, whose announcement is then dropped.
    tabs->OpenExpanded(2, 3);
    Steps(15);
    EXPECT_EQ(Heard(), "open ");
    EXPECT_THAT(Places(), ElementsAre(0, -40, -80, -310));
    EXPECT_EQ(list->anchoredPosition(), Vector2(0, -120));

    tabs->OpenExpanded(0, 3);
    Steps(3);
    // No tab lies below the last one, so nothing has to move first.
    tabs->OpenExpanded(3, 3);
    EXPECT_EQ(Heard(), "open ") << "the last tab need not wait";
    Steps(15);
    EXPECT_EQ(Heard(), "");
    EXPECT_THAT(Places(), ElementsAre(0, -40, -80, -120));

    // There are four tabs, so this is only logged, and the view can be refreshed afterwards as
    // usual.
    tabs->OpenExpanded(7, 3);
    TakeLog("no tab 7");
    tabs->ForceRefresh();
    Step();
    EXPECT_EQ(Heard(), "fill fill fill fill ");
}
} // namespace
