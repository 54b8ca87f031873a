/*
 * Feeds JSON trees to a list view and compares the rows it shows, the events it sends and the
 * place it scrolls to. A row's key is its path of child indices, so "0_1" is the second child of
 * the first row. The fixture wires up the scroll rect, the content and one row template, and its
 * listeners append to `heard`. Set and Click wait a few frames and return Shown(), the rows from
 * top to bottom, while Heard() returns the events and empties them, so each check covers what came
 * since the last one.
 */
#include "client/gui/controls/XButton.h"
#include "client/gui/lists/XListTreeView.h"
#include "client/gui/texts/XTextMesh.h"
#include "client/gui/touch/XScrollRect.h"
#include "engine/ui/ContentSizeFitter.h"
#include "engine/ui/PointerEvent.h"
#include "engine/ui/Text.h"
#include "tests/engine/ui/UIFixture.h"

using namespace XGUI;

namespace
{
/// A tree of rows 100 high in a view of 400. Each row's key is written with a "*" while it is selected.
class TreeListTest : public UITest
{
protected:
    void SetUp() override
    {
        UITest::SetUp();
        auto& rect = Add<RectTransform>("tree", {200, 400});
        scroll = rect.AddComponent<XScrollRect>();
        tree = rect.AddComponent<XListTreeView>();
        tree->m_scrollRect = scroll;
        tree->m_content = scroll->content = &Add<RectTransform>("content", {200, 0}, {0, 0}, &rect);
        // The template hangs below the view and not below the content, so the helpers that walk
        // the content's children do not meet it.
        auto& row = Add<XButton>("row", {200, 100}, {0, 0}, &rect);
        Add<XTextMesh>("Text", {200, 100}, {0, 0}, row.transform());
        tree->templates = {New<ListTreeObj>(row.sceneObject())};
        tree->onItemClick.Add([this](int id) { heard += "click" + Key(id) + " "; });
        tree->onItemSelected.Add([this](int id, bool on) { heard += (on ? "on" : "off") + Key(id) + " "; });
        tree->onShowItem.Add([this](std::string key) { heard += "show" + key + " "; });
        tree->onCircleItem.Add([this](int id) { heard += "leave" + Key(id) + " "; });
    }
    /// The key that the object had last.
    std::string Key(int id) const
    {
        // The events carry an object's id, so the key is read from the object's name, behind a
        // prefix of five characters. This also works for an object whose row has gone, as long as
        // it is still in the content.
        for (Transform* child : tree->m_content->children())
            if (child->sceneObject()->id() == id)
                return child->name().substr(5);
        return "?";
    }
    std::string Shown() const
    {
        std::vector<std::pair<float, std::string>> rows;
        // Whether a child counts depends on its active state, not on the row found. An inactive
        // child can keep the name of a row that no longer exists, for which GetTreeItem gives
        // null.
        for (Transform* child : tree->m_content->children())
            if (const TreeItem* row = tree->GetTreeItem(child->name().substr(5));
                child->sceneObject()->activeSelf())
            {
                EXPECT_EQ(row->gameObject, child->sceneObject());
                EXPECT_EQ(row->button->isSelected(), row->beSelected);
                // Rows lie at negative heights, so the sign is turned to sort them downwards: a
                // row at -100 sorts as 100, behind the one at 0.
                rows.emplace_back(-child->localPosition().y,
                                  row->m_info->key + (row->beSelected ? "* " : " "));
            }
        std::sort(rows.begin(), rows.end());
        std::string text;
        for (const auto& [y, key] : rows)
            text += key;
        return text;
    }
    std::string Set(const std::string& json)
    {
        tree->SetData(json);
        Steps(3);
        return Shown();
    }
    // Calls the button directly, without a hit test. The row must have an object at that moment,
    // since its button is used unchecked.
    std::string Click(const std::string& key)
    {
        auto event = New<PointerEvent>();
        tree->GetTreeItem(key)->button->OnPointerClick(*event);
        Steps(3);
        return Shown();
    }
    std::string Heard() { return std::exchange(heard, {}); }

    XListTreeView* tree = nullptr;
    XScrollRect* scroll = nullptr;
    std::string heard;
};

TEST_F(TreeListTest, ItTakesTheSizeOfWhatItIsPutInto)
{
    SceneObject* object = SceneObject::Make("view");
    auto& rect = *object->AddComponent<RectTransform>();
    rect.setAnchorMin({0, 0});
    rect.setAnchorMax({1, 1});
    rect.setSizeDelta({-80, -20});
    object->AddComponent<XListTreeView>();
    rect.SetParent(canvas->transform(), false);
    Step();
    // The anchors span the canvas, so the size is the canvas less the delta: 1280 - 80 and 720 -
    // 20. Afterwards the anchors meet in the middle, and the size has to survive that change.
    EXPECT_EQ(rect.size(), Vector2(1200, 700));
    EXPECT_EQ(rect.anchorMin(), Vector2(0.5f));
}

TEST_F(TreeListTest, ASelectedRowShowsWhatIsBelowIt)
{
    EXPECT_EQ(Set(R"({"list": [{"title": "food", "list": [{"title": "bread", "list": {}}, {"title": "fish"}]},
                               {"title": "tools"}]})"),
              "0 1 ");
    EXPECT_EQ(tree->GetTreeItem("0_1")->m_info->title, "fish");
    EXPECT_EQ(Heard(), "show0 show1 ");
    EXPECT_EQ(Click("0"), "0* 0_0 0_1 1 ");
    // The children are shown from the last to the first, after the selection of their parent has
    // been announced.
    EXPECT_EQ(Heard(), "click0 on0 show0_1 show0_0 ");
    EXPECT_EQ(Click("0_1"), "0* 0_0 0_1* 1 ");
    // The root allows one selected child by default, so selecting row 1 closes row 0 and takes its
    // children away. A second click on row 1 then clears it.
    EXPECT_EQ(Click("1"), "0 1* ");
    EXPECT_EQ(Click("1"), "0 1 ");
    EXPECT_EQ(Click("0"), "0* 0_0 0_1 1 ") << "what was selected below is forgotten";
    EXPECT_EQ(tree->GetTreeItem("0_1")->button->label(), "fish");
}

TEST_F(TreeListTest, RowsMayFitTheirText)
{
    SceneObject& row = *tree->templates[0]->m_template;
    // The template has to be changed before Set, because the rows are made from it.
    row.AddComponent<Text>();
    row.AddComponent<ContentSizeFitter>()->setVerticalFit(ContentSizeFitter::Fit::Preferred);
    tree->onShowItem.Add(
        [this](std::string key)
        { tree->GetTreeItem(key)->gameObject->GetComponent<Text>()->setText("more\n" + key); });
    Set(R"({"list": [{}, {}, {}]})");
    const float height = tree->GetTreeItem("0")->height();
    EXPECT_GT(height, 0);
    // The text arrives in the show event, when the row already exists, so the rows must be placed
    // by the height that results. All three hold two lines, which puts the third exactly two
    // heights down.
    EXPECT_EQ(tree->GetTreeItem("2")->gameObject->transform()->localPosition().y, -2 * height);
}

TEST_F(TreeListTest, EachNodeHasRulesForItsChildren)
{
    struct Case
    {
        std::string text;
        std::vector<std::string> clicks;
        std::string shown;
    };
    // In the last case the root lets rows 0 and 1 be open together, while "layerSele" joins their
    // children into one group: clicking 1_0 clears 0_0, although the two have different parents.
    for (const auto& [text, clicks, shown] : std::vector<Case>{
             {R"({"list": [{}, {}]})", {"0", "1"}, "0 1* "},
             {R"({"list": [{}, {}], "multiple": true})", {"0", "1"}, "0* 1* "},
             {R"({"list": [{}, {}], "multiple": true})", {"0", "1", "0"}, "0 1* "},
             {R"({"list": [{}, {}], "notclickCancel": true})", {"0", "0"}, "0* 1 "},
             {R"({"multiple": true, "list": [{"layerSele": true, "list": [{}]},
                                             {"layerSele": true, "list": [{}]}]})",
              {"0", "1", "0_0", "1_0"},
              "0* 0_0 1* 1_0* "},
         })
    {
        // A selection outlives new data where the row still exists, so the clicks of one case
        // would otherwise show in the next.
        tree->CancelSelected();
        Steps(2);
        // The root keeps what a text does not say.
        Set(R"({"multiple": false, "notclickCancel": false, "list": []})");
        std::string now = Set(text);
        for (const std::string& key : clicks)
            now = Click(key);
        EXPECT_EQ(now, shown) << text;
    }
}

TEST_F(TreeListTest, SomeDepthsAreSelectedByTheScriptsAlone)
{
    Set(R"({"list": [{"list": [{"list": [{}, {}]}]}, {}]})");
    // Depth 1 is that of the top rows. A click there is still reported but selects nothing,
    // whereas SetSeleIndex below gets through.
    tree->LayerNotClick(1, false);
    Heard();
    EXPECT_EQ(Click("0"), "0 1 ");
    EXPECT_EQ(Heard(), "click0 ");
    tree->SetSeleIndex("0_0_1");
    Steps(8);
    EXPECT_EQ(Shown(), "0* 0_0* 0_0_0 0_0_1* 1 ");
    // The path opens from the top: each ancestor is selected first, and the rows below it are
    // shown before one of them is selected in turn.
    EXPECT_EQ(Heard(), "on0 show0_0_1 show0_0_0 show0_0 on0_0 on0_0_1 ");
    tree->CancelSelected();
    Steps(3);
    EXPECT_EQ(Shown(), "0 1 ");
}

TEST_F(TreeListTest, AClickCanSelectDownToTheFirstLeaf)
{
    tree->m_autoSelectFirst = true;
    Set(R"({"list": [{}, {"list": [{"list": [{}, {}]}, {}]}]})");
    Click("1");
    Steps(5);
    // 1_1 is missing because it is the sixth row. It would begin at 500, below the view of 400,
    // and so has no object.
    EXPECT_EQ(Shown(), "0 1* 1_0* 1_0_0* 1_0_1 ");
}

TEST_F(TreeListTest, NewDataKeepsWhatIsStillThere)
{
    const std::string text =
        R"({"list": [{"list": [{"title": "old"}, {}]}, {"layerSele": true, "list": [{}]}]})";
    Set(text);
    Click("0");
    Click("0_0");
    Heard();
    // The same data leaves the selection as it was, yet the rows are filled again and the selected
    // ones announce themselves once more.
    EXPECT_EQ(Set(text), "0* 0_0* 0_1 1 ");
    EXPECT_EQ(Heard(), "show1 show0_1 show0_0 on0_0 show0 on0 ") << "filled anew, once";

    EXPECT_EQ(Set(R"({"list": [{"list": [{"title": "new"}, {}, {}]}]})"), "0* 0_0* 0_1 0_2 ");
    EXPECT_EQ(tree->GetTreeItem("0_0")->button->label(), "new");
    EXPECT_EQ(tree->GetTreeItem("1"), nullptr);

    Heard();
    // A text that breaks off leaves the old tree in place.
    EXPECT_EQ(Set(R"({"list": [)"), "0* 0_0* 0_1 0_2 ");
    TakeLog("cannot be read");
    // One title of the wrong type rejects the whole text. Had its list been taken, row 0 would be
    // the only one left.
    EXPECT_EQ(Set(R"({"title": "changed", "list": [{"title": 5}]})"), "0* 0_0* 0_1 0_2 ");
    TakeLog("cannot be read");
    // An empty list, unlike an unreadable text, is valid data and removes the rows.
    EXPECT_EQ(Set(R"({"list": []})"), "");
}

TEST_F(TreeListTest, OnlyRowsInViewHaveObjects)
{
    std::string rows = "{}";
    for (int i = 1; i < 1000; ++i)
        rows += ",{}";
    // Rows 0 to 3 fill the 400 of the view, and row 4 is included with its edge exactly at 400.
    EXPECT_EQ(Set(R"({"list": [)" + rows + "]}"), "0 1 2 3 4 ");
    EXPECT_EQ(tree->m_content->sizeDelta(), Vector2(200, 100'000));
    tree->m_content->setAnchoredPosition({0, 50'050});
    Step(); // they come with the frame that shows their place
    // The view covers 50,050 to 50,450, which cuts through row 500 at the top and row 504 at the
    // bottom.
    EXPECT_EQ(Shown(), "500 501 502 503 504 ");
    const int made = tree->m_content->childCount();
    for (int y = 0; y < 2000; y += 130)
    {
        tree->m_content->setAnchoredPosition({0, y});
        Step();
    }
    // Rows that leave the view have to hand their objects on. Without that, scrolling across 2000
    // would add about one object for every 100.
    EXPECT_LE(tree->m_content->childCount(), made + 1);

    // The row's upper edge comes to the middle of the view.
    tree->OnScrollToItem("6");
    Steps(100);
    // Row 6 begins at 600, and half of the view is 200, which leaves 400.
    EXPECT_NEAR(tree->m_content->anchoredPosition().y, 400, 0.2f);
    tree->ScrollToBottom(0);
    Steps(3);
    // 1000 rows of 100 less the view of 400.
    EXPECT_NEAR(tree->m_content->anchoredPosition().y, 99'600, 0.1f);
    tree->m_AutoScrollCenter = false;
    tree->OnScrollToItem("20");
    Steps(200);
    // Without centring, the row's upper edge goes to the top of the view: 20 * 100.
    EXPECT_NEAR(tree->m_content->anchoredPosition().y, 2000, 0.2f);
}

TEST_F(TreeListTest, ScrollsToARowThatASelectionOpens)
{
    std::string rows = "{}";
    for (int i = 1; i < 20; ++i)
        rows += ",{}";
    tree->SetData(R"({"list": [)" + rows + R"(, {"list": [{}, {}]}]})");
    // No frame passes between the data, the selection and the scrolling, so the target is
    // requested before its parent has opened.
    tree->SetSeleIndex("20_1");
    tree->OnScrollToItem("20_1");
    Steps(100);
    // With row 20 open there are 23 rows, 2300 in all, so the content stops at 2300 - 400.
    // Centring 20_1, which begins at 2200, would ask for 2000.
    EXPECT_NEAR(tree->m_content->anchoredPosition().y, 1900, 0.2f) << "at the end";
}

TEST_F(TreeListTest, RowsSlideAndFadeIn)
{
    tree->m_needEffect = true;
    tree->SetData(R"({"list": [{"list": [{}]}, {}]})");
    Step();
    Transform* second = tree->GetTreeItem("1")->transfrom;
    // After one frame the row is still below the lower edge of the view, on its way up to -100.
    EXPECT_LT(second->localPosition().y, -400);
    Steps(15);
    EXPECT_NEAR(second->localPosition().y, -100, 0.01f);
    Click("0");
    Steps(15);
    // Opening row 0 puts one row in between, so the same object slides on from -100 to -200.
    EXPECT_NEAR(second->localPosition().y, -200, 0.01f);
}

TEST_F(TreeListTest, AListenerMayEndTheView)
{
    Ref<XListTreeView> view(tree);
    // The fixture's own listener was added earlier and still notes "show0". Then the view is gone
    // in the middle of showing its rows, and it must not go on to the other two. `tree` dangles
    // from here on, so the check uses the reference.
    tree->onShowItem.Add([view](std::string) { DestroyNow(view ? view->sceneObject() : nullptr); });
    tree->SetData(R"({"list": [{}, {}, {}]})");
    Steps(2);
    EXPECT_EQ(view, nullptr);
    EXPECT_EQ(Heard(), "show0 ");
}

TEST_F(TreeListTest, WithoutAnythingSetItBringsItsOwnParts)
{
    auto* bare = SceneObject::Make("bare", canvas->transform())->AddComponent<XListTreeView>();
    LuaState::Set("bare", Ref<XListTreeView>(bare));
    Lua(R"(bare:SetData('{"list": [{"title": "a"}, {}]}')
           bare:SetData(nil)
           shown = ''
           bare.onShowItem = function(key) shown = shown .. key .. ' ' end)");
    Steps(2);
    EXPECT_EQ(Lua("return shown"), "0 1 ");
    EXPECT_EQ(Lua("return bare:GetTreeItem('0').info.title"), "a");
    // The rows the view makes for itself are 20 high, so the second stands at -20.
    EXPECT_EQ(Lua("return bare:GetTreeItem('1').fPosition.y"), "-20.0");
    DestroyNow(bare->sceneObject());
}
} // namespace

TEST_F(TreeListTest, ALeafFarFromItsAncestorComesIntoView)
{
    std::string leaves = "{}", rows;
    for (int i = 1; i < 20; ++i)
        leaves += ",{}";
    for (int i = 0; i < 100; ++i)
        rows += (i ? ", " : "") + std::string(R"({"list": [)") + leaves + "]}";
    tree->m_scrollToSelect = true;
    Set(R"({"list": [)" + rows + "]}");
    // Row 20 begins at 2000 and its last leaf at 4000, so parent and leaf are too far apart to be
    // in view together. The next two keys jump to the other end of the list and back, each time
    // closing the branch that was open.
    for (const char* key : {"20_19", "99_0", "0_5"})
    {
        tree->SetSeleIndex(key);
        Steps(90);
        // Rows outside the view have no object, so having one shows that the scrolling has
        // arrived.
        ASSERT_TRUE(tree->GetTreeItem(key)->gameObject) << key;
        EXPECT_TRUE(tree->GetTreeItem(key)->beSelected) << key;
    }
}

TEST_F(TreeListTest, ASelectedRowThatRushesByIsNotWhereItGoes)
{
    std::string rows = "{}";
    for (int i = 1; i < 200; ++i)
        rows += ",{}";
    tree->m_scrollToSelect = true;
    for (const bool forces : {false, true})
    {
        tree->m_forceScroll = forces;
        Set(R"({"list": [)" + rows + "]}");
        tree->SetSeleIndex("12");
        Steps(90);
        tree->ScrollToBottom(0);
        Steps(3);
        // Row 12 at 1200 is still selected and passes through the view on the way up. It must not
        // catch the movement; centred, it would hold the content at 1000.
        tree->ScrollToTop(0.1f);
        Steps(100);
        EXPECT_NEAR(tree->m_content->anchoredPosition().y, 0, 0.2f) << forces;
        for (int y = 300; y <= 3000; y += 300) // a swipe at ten frames a second
        {
            tree->m_content->setAnchoredPosition({0, y});
            Step(0.1);
        }
        Steps(100);
        EXPECT_NEAR(tree->m_content->anchoredPosition().y, 3000, 0.2f) << forces;
        // Without this, row 12 would still be selected when the second round selects it.
        tree->CancelSelected();
        Steps(3);
    }
}

TEST_F(TreeListTest, ARefreshReplacesWhatAScriptHasDestroyed)
{
    Set(R"({"list": [{}, {}, {}]})");
    // The row's data stays while its object is gone. Setting equal data must notice that and make
    // a new object.
    DestroyNow(tree->GetTreeItem("1")->gameObject);
    Set(R"({"list": [{}, {}, {}]})");
    Steps(3);
    EXPECT_TRUE(tree->GetTreeItem("1")->gameObject);
}
