/*
 * Drives loaders that fill themselves with copies of a template: plainly, as a grid, with a
 * centred last row, or as a horizontal row. Make builds a loader from JSON, starts it and writes
 * its events into heard. Setting a count there makes nothing yet; the next Step makes copies,
 * reuses them or puts them away. So the tests set a count, step, and compare the text, the listed
 * items or their places. The horizontal row is built separately and answers Count at once.
 */
#include "client/gui/lists/XCenterLayoutLoader.h"
#include "client/gui/lists/XLayoutLoaderList.h"
#include "client/gui/lists/XListHorizontalLayoutGroup.h"
#include "engine/ui/LayoutElement.h"
#include "tests/client/PackageAssets.h"
#include "tests/engine/ui/UIFixture.h"

using namespace XGUI;

namespace
{
class LayoutLoaderTest : public UITestOf<PackageAssetsTest>
{
protected:
    /// With a template of that size beside it, set in content.
    template <class Loader>
    Loader& Make(Vector2 size, const std::string& fields = "")
    {
        const std::string rect = std::to_string(size.x) + "," + std::to_string(size.y);
        SceneObject* object = ObjectFromJson(
            R"({"rect": {"sizeDelta": [800, 600], "pivot": [0, 1]}, "components": [{"type": ")" +
            std::string(Loader::StaticClass().name()) + R"(", "fields": {"m_Template": {"ref": "Item"})" +
            fields + R"(}}], "children": [{"name": "Item", "rect": {"sizeDelta": [)" + rect + "]}}]}");
        object->transform()->SetParent(canvas->transform(), false);
        auto& loader = *object->GetComponent<Loader>();
        loader.StartLoad();
        // No count has been set yet, so nothing is missed by listening only after StartLoad.
        loader.onCreateRenderer()->AddListener([this](XLayoutLoader::LayoutItemRenderer* item)
                                               { heard += "new" + std::to_string(item->index()) + " "; });
        // The event carries only an instance id, so the index is looked up among the listed items;
        // a copy that is not listed when its event comes would leave no entry. The lambda refers
        // to the component itself and stays valid after Make returns, as long as the component
        // lives.
        loader.onUpdateRendererLua()->AddListener(
            [this, &loader](int id)
            {
                for (const auto& item : loader.listItems())
                    if (item->instanceID() == id)
                        heard += "show" + std::to_string(item->index()) + " ";
            });
        loader.onCompleteLua()->AddListener([this] { heard += "complete "; });
        Step();
        return loader;
    }
    std::string HeardInStep()
    {
        Step();
        return std::exchange(heard, {});
    }
    static std::vector<Vector2> Places(const XLayoutLoader& loader)
    {
        std::vector<Vector2> places;
        for (const auto& item : loader.listItems())
            places.push_back(item->transform()->anchoredPosition());
        return places;
    }

    std::string heard;
};
} // namespace

TEST_F(LayoutLoaderTest, EachCopyKeepsItsPlace)
{
    auto& loader = Make<XLayoutLoader>({100, 50});
    // Of two counts set before a step only the last takes effect: three copies are made, not
    // seven.
    loader.setDataCount(7);
    loader.setDataCount(3);
    EXPECT_EQ(heard, "");
    EXPECT_EQ(HeardInStep(), "new0 show0 new1 show1 new2 show2 complete ");
    loader.setDataCount(3);
    EXPECT_EQ(HeardInStep(), "");
    // A new count updates the old copies too, but makes only the two that are lacking. The same
    // count again, as above, does nothing at all.
    loader.setDataCount(5);
    EXPECT_EQ(HeardInStep(), "show0 show1 show2 new3 show3 new4 show4 complete ");

    const Ref<XLayoutLoader::LayoutItemRenderer> last = loader.listItems()[4];
    // At zero the copies are kept: still active, but left out of the layout and moved far away,
    // and no complete is heard. The Ref taken above shows that the same object returns for index
    // 4.
    loader.setDataCount(0);
    EXPECT_EQ(HeardInStep(), "");
    EXPECT_TRUE(last->gameObject()->activeSelf());
    EXPECT_TRUE(last->layoutElement()->ignoreLayout());
    EXPECT_EQ(last->transform()->localPosition(), Vector3(-9999, -9999, 0));
    loader.setDataCount(5);
    EXPECT_EQ(HeardInStep(), "show0 show1 show2 show3 show4 complete ");
    EXPECT_EQ(loader.listItems()[4], last);
    EXPECT_FALSE(last->layoutElement()->ignoreLayout());

    loader.sceneObject()->AddComponent<HorizontalLayoutGroup>()->setSpacing(10);
    loader.setDataCount(2);
    Step();
    EXPECT_EQ(last->transform()->localPosition(), Vector3(-9999, -9999, 0)) << "the row leaves it out";

    LuaState::Set("loader", Ref<XLayoutLoader>(&loader));
    // Update called by the script applies the count within the call, with no frame between.
    EXPECT_EQ(Lua("loader.dataCount = 1 loader:Update() return #loader.listItems"), "1");
}

TEST_F(LayoutLoaderTest, ListenersMayChangeTheNumber)
{
    // The listener changes the count in the middle of an update and then throws. It sets 2 only
    // while the count is 5, so the change does not repeat itself. Whether the loader waits a frame
    // or not, it must settle at two copies, although the pass was begun for five and the callbacks
    // fail.
    for (bool waits : {true, false})
    {
        auto& loader = Make<XLayoutLoader>({100, 50});
        loader.isNextFrameCreate = waits;
        loader.onUpdateRendererLua()->AddListener(
            [&](int)
            {
                if (loader.dataCount() == 5)
                    loader.setDataCount(2);
                throw std::runtime_error("a broken listener");
            });
        loader.setDataCount(5);
        Steps(3);
        EXPECT_EQ(loader.listItems().size(), 2u) << waits;
        // Takes out messages until the log is empty, however often the listener threw.
        while (!TakeLog("a broken listener").empty() && !log().empty())
            ;
    }
}

TEST_F(LayoutLoaderTest, CopiesThatWereHiddenWhileTheyWereFilledComeAgain)
{
    auto& loader = Make<XLayoutLoader>({100, 50});
    loader.setDataCount(2);
    bool isFirst = true;
    loader.onUpdateRendererLua()->AddListener(
        [&](int)
        {
            // The flag is cleared before the calls below, since ForceRefresh can raise this event
            // again and the listener would otherwise start itself anew each time.
            if (!std::exchange(isFirst, false))
                return;
            loader.Recycle();
            loader.ForceRefresh();
        });
    Steps(2);
    EXPECT_EQ(loader.listItems().size(), 2u);
    // After Recycle even an unchanged count brings the copies back, while without it the same
    // number is passed over.
    loader.Recycle();
    loader.setDataCount(2);
    Step();
    EXPECT_EQ(loader.listItems().size(), 2u);
}

TEST_F(LayoutLoaderTest, LoadsItsTemplate)
{
    Offer({{"cell.prefab", R"({"rect": {"sizeDelta": [30, 30]}})"}});
    auto& loader = *Add<RectTransform>("loader").AddComponent<XLayoutLoader>();
    loader.setTemplateAsset("cell.prefab");
    loader.setDataCount(2);
    loader.StartLoad();
    // Copies can only be made once the template has arrived, and that may take any number of
    // frames, so this waits for the result instead of a fixed count.
    StepUntil([&] { return loader.listItems().size() == 2; });
    EXPECT_EQ(loader.listItems()[1]->transform()->parent(), loader.transform());
    EXPECT_TRUE(loader.listItems()[1]->gameObject()->activeInHierarchy());
    const Ref<SceneObject> copy = loader.listItems()[0]->gameObject();
    // The loader's scene object is not destroyed here, so the copies go only because OnDestroy
    // removes them. A Ref to a destroyed object tests as false.
    loader.OnDestroy();
    Step();
    EXPECT_FALSE(copy);
}

TEST_F(LayoutLoaderTest, AGridFillsLineByLine)
{
    auto& rows = Make<XLayoutLoaderList>({100, 50}, R"(, "m_Spacing": [10, 5], "m_ListLayout": 2)");
    std::vector<Vector2> sizes;
    rows.UpdateContentSize.Add([&](float width, float height) { sizes.emplace_back(width, height); });
    rows.setDataCount(5);
    Step();
    // Two stand in a row, and a cell takes 100 + 10 across and 50 + 5 down, so item 3 is at (110,
    // -55). Three rows are 3 * 50 + 2 * 5 = 160 high, and the size is told once for the whole
    // refresh.
    EXPECT_EQ(Places(rows), (std::vector<Vector2>{{0, 0}, {110, 0}, {0, -55}, {110, -55}, {0, -110}}));
    EXPECT_EQ(sizes, std::vector{Vector2(100, 160)});
    EXPECT_EQ(rows.content->size(), Vector2(100, 160));
    EXPECT_EQ(rows.listItems()[4]->gameObject()->name(), "ItemClone_4");
    rows.setHorizontalSpacing(0);
    Step();
    EXPECT_EQ(Places(rows)[3], Vector2(100, -55));

    // With the constraint at 0 the grid fills downwards: items 0 and 1 make the first column, and
    // item 2 starts the next at x = 100.
    auto& columns = Make<XLayoutLoaderList>({100, 50}, R"(, "m_ListLayout": 2, "m_GridConstraint": 0)");
    columns.setDataCount(4);
    Step();
    EXPECT_EQ(Places(columns), (std::vector<Vector2>{{0, 0}, {0, -50}, {100, 0}, {100, -50}}));
}

TEST_F(LayoutLoaderTest, ALastRowStandsInTheMiddle)
{
    auto& loader = Make<XCenterLayoutLoader>({80, 80});
    int told = 0;
    loader.onLayoutCompleteLua()->AddListener([&] { ++told; });
    auto xs = [&](int count)
    {
        loader.setDataCount(count);
        Step();
        std::vector<float> found;
        for (const auto& item : loader.listItems())
            found.push_back(item->transform()->localPosition().x);
        return found;
    };
    // A row holds five cells of 80, so 400, and the loader's own width of 800 plays no part. Two
    // in the last row start at (400 - 160) / 2 = 120, three at (400 - 240) / 2 = 80. Ten fill both
    // rows, so the last one stands at 4 * 80 = 320.
    EXPECT_EQ(xs(7), (std::vector<float>{0, 80, 160, 240, 320, 120, 200}));
    EXPECT_EQ(loader.listItems()[5]->transform()->localPosition().y, -80);
    EXPECT_EQ(loader.contentHeight(), 160);
    EXPECT_EQ(xs(3), (std::vector<float>{80, 160, 240}));
    EXPECT_EQ(xs(10)[9], 320);
    EXPECT_EQ(told, 3);
    loader.setColumnCount(0); // counts as one
    // Ten items in one column make ten rows, 10 * 80 = 800.
    Step();
    EXPECT_EQ(loader.contentHeight(), 800);
}

TEST_F(LayoutLoaderTest, ARowShowsAsManyAsItIsTold)
{
    SceneObject* object = ObjectFromJson(R"({"rect": {"sizeDelta": [600, 100]}, "components": [
        {"type": "XGUI::XListHorizontalLayoutGroup", "fields": {"m_Template": {"ref": "Item"},
         "childControlWidth": false, "childForceExpandWidth": false}}],
        "children": [{"name": "Item", "rect": {"sizeDelta": [50, 50]}}]})");
    object->transform()->SetParent(canvas->transform(), false);
    auto& row = *object->GetComponent<XListHorizontalLayoutGroup>();
    row.onLuaEnableItem.Add([&](int index) { heard += "on" + std::to_string(index) + " "; });
    row.onLuaDisableItem.Add([&](int index) { heard += "off" + std::to_string(index) + " "; });

    row.Count(3);
    row.Count(1);
    EXPECT_EQ(std::exchange(heard, {}), "on0 on1 on2 off1 off2 ");
    row.Count(2);
    EXPECT_EQ(row.GetCount(), 2);
    EXPECT_EQ(row.GetObjByIndx(1)->gameObject->name(), "Item2");
    // A copy for index 2 exists from the first Count(3) but is switched off, and past the count it
    // is not handed out.
    EXPECT_EQ(row.GetObjByIndx(2), nullptr);
    EXPECT_EQ(row.GetObjByIndx(-1), nullptr);

    // Copies come back in the order in which they were put away. Item3 has waited since the first
    // Count(1) and Item2 now goes behind it, so index 1 gets Item3 and index 2 gets Item2. The row
    // has to follow the index, not the order in which copies were made, for x to rise below.
    row.Count(1);
    row.Count(3); // the third copy comes back first now, and stands where it is counted
    EXPECT_EQ(row.GetObjByIndx(1)->gameObject->name(), "Item3");
    Step();
    for (int i : {1, 2})
        EXPECT_GT(row.GetObjByIndx(i)->gameObject->transform()->localPosition().x,
                  row.GetObjByIndx(i - 1)->gameObject->transform()->localPosition().x);
}
