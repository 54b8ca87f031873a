/*
 * Checks how a list makes, places, fills, reuses and drops the objects of its items. Many tests
 * build a list with Make, set a count, step frames and compare the live indices, the places or the
 * events that Heard and HeardInStep return: new for an object made, show for an item filled and
 * leave for one recycled, beside post and complete. m_WaitCreateCount bounds how many objects a
 * frame makes and so how many steps a test needs. Items are 100 by 100 and 10 apart unless a test
 * brings its own template or spacing.
 */
#include "client/assets/AssetCache.h"
#include "client/gui/lists/XListView.h"
#include "engine/device/Input.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/InputField.h"
#include "tests/client/gui/ListFixture.h"

using namespace XGUI;
using testing::ElementsAre;
using testing::HasSubstr;

namespace
{
using ListViewTest = ListTest;

TEST_F(ListViewTest, OnlyItemsInViewExist)
{
    auto& list = Make<XListView>({200, 500}, R"("m_WaitCreateCount": 20)");
    list.setDataCount(100);
    Step();
    // 100 rows of 100 with 99 gaps of 10 make 10990.
    EXPECT_EQ(list.content()->sizeDelta(), Vector2(100, 10990));
    EXPECT_THAT(Live(list), ElementsAre(0, 1, 2, 3, 4));
    EXPECT_EQ(list.GetItemRenderer(3)->transform()->anchoredPosition(), Vector2(0, -330));

    ScrollTo(list, {0, 250});
    Step();
    // The view spans 250 to 750 and cuts both item 2 (220 to 320) and item 6 (660 to 760).
    EXPECT_THAT(Live(list), ElementsAre(2, 3, 4, 5, 6));
    EXPECT_EQ(list.GetItemRenderer(7), nullptr);
    ScrollTo(list, {0, 8000});
    ScrollTo(list, {0, 3000});
    Step();
    // At 8000 six items touch the view, 72 to 77; their objects serve again at 3000.
    EXPECT_EQ(list.content()->childCount(), 6) << "no more than ever were in view at once";

    // Rows now overlap and begin 50 apart. Item 19 spans 950 to 1050 and the view will begin at
    // 1025, while item 18 ends at 1000 and is out.
    list.setVerticalSpacing(-50);
    ScrollTo(list, {0, 3000});
    ScrollTo(list, {0, 1025});
    Step();
    EXPECT_EQ(Live(list).front(), 19) << "its lower quarter shows";
}

TEST_F(ListViewTest, GridsAndRowsStandWhereTheirSettingsSay)
{
    struct Case
    {
        const char* fields;
        int count;
        Vector2 size, last;
    };
    // Ten items in threes need four lines: 3 * 110 - 10 = 320 across and 4 * 110 - 10 = 430 along,
    // with item 9 opening the last line at 330. With m_GridConstraint 1 the two directions change
    // places. A line count of 0 works like 1.
    const Case cases[] = {
        {R"("m_ListLayout": 2, "m_GridConstraintCount": 3)", 10, {320, 430}, {0, -330}},
        {R"("m_ListLayout": 2, "m_GridConstraintCount": 3, "m_GridConstraint": 1)", 10, {430, 320}, {330, 0}},
        {R"("m_ListLayout": 2, "m_GridConstraintCount": 0)", 2, {100, 210}, {0, -110}},
        {R"("m_ListLayout": 0)", 1, {100, 100}, {0, 0}},
        {R"("m_ListLayout": 0)", 3, {320, 100}, {220, 0}},
        {R"("m_ListLayout": 1)", 3, {100, 320}, {0, -220}},
    };
    for (const Case& one : cases)
    {
        auto& list = Make<XListView>({500, 500}, std::string(one.fields) + R"(, "m_WaitCreateCount": 50)");
        list.setDataCount(one.count);
        Step();
        EXPECT_EQ(list.content()->sizeDelta(), one.size) << one.fields;
        ASSERT_EQ(Live(list).size(), one.count) << one.fields;
        EXPECT_EQ(list.GetItemRenderer(one.count - 1)->transform()->anchoredPosition(), one.last)
            << one.fields;
    }
}

TEST_F(ListViewTest, ObjectsAndUpdatesAreSpreadOverFrames)
{
    // The ten rows need 1090 and fit into 1095, so the limit of 3 alone decides what happens in
    // which frame.
    auto& list = Make<XListView>({200, 1095}, R"("m_WaitCreateCount": 3)");
    list.setDataCount(10);
    EXPECT_EQ(HeardInStep(), "new0 new1 new2 show0 show1 show2 ");
    EXPECT_EQ(HeardInStep(), "new3 new4 new5 show3 show4 show5 ");
    EXPECT_EQ(HeardInStep(), "new6 new7 new8 show6 show7 show8 ");
    EXPECT_EQ(HeardInStep(), "new9 post show9 complete ");
    // Setting the count it already has does nothing; a refill has to be asked for with
    // ForceRefresh.
    list.setDataCount(10);
    EXPECT_EQ(HeardInStep(), "");
    list.ForceRefresh();
    // The objects are there already, so they are filled again, three a frame, and none is made.
    EXPECT_EQ(HeardInStep(), "show0 show1 show2 ");
    Steps(5);
    EXPECT_THAT(Heard(), testing::EndsWith("show9 complete "));

    // Without a number of its own: one object a frame, updates at once.
    auto& slow = Make<XListView>({200, 300});
    slow.setDataCount(3);
    EXPECT_EQ(HeardInStep(), "post new0 show0 ");
    EXPECT_EQ(HeardInStep(), "new1 show1 ");
    EXPECT_EQ(HeardInStep(), "new2 show2 post ");
    EXPECT_EQ(HeardInStep(), "");

    // A list without m_WaitCreateCount takes this static value when it is made.
    XListView::GloablFrameCreateCount = 7;
    EXPECT_EQ(Make<XListView>({200, 300}).waitCreateCount, 7);
}

TEST_F(ListViewTest, ItemsThatLeaveServeThoseThatCome)
{
    auto& list = Make<XListView>({200, 300});
    list.setDataCount(50);
    Steps(5);
    // Drops the events of the first filling, so that the scroll's own are what is compared.
    Heard();
    int oldest = list.GetItemRenderer(0)->instanceID();
    LuaState::Set("list", Ref<XListView>(&list));
    Lua("heard = '' "
        "list.onRecycleRendererLua:AddListener(function(id) heard = heard .. 'leave' .. id .. ' ' end) "
        "list.onUpdateRendererLua:AddListener(function(id) heard = heard .. 'show' .. id .. ' ' end)");
    // The view now spans 225 to 525: items 0 and 1 end above it, item 2 (220 to 320) stays, 3 and
    // 4 come in.
    ScrollTo(list, {0, 225});
    EXPECT_EQ(Heard(), "leave0 leave1 show3 show4 ") << "in the frame of the scroll, all leaving first";
    // The object that left first is the first to serve again.
    EXPECT_EQ(list.GetItemRenderer(3)->instanceID(), oldest);
    EXPECT_THAT(Lua("return heard"), HasSubstr("show" + std::to_string(oldest)));
    EXPECT_EQ(Lua("return list.listItems[3].instanceID"), std::to_string(oldest));
    EXPECT_EQ(Lua("return list:GetItemRenderer(3).moveRect.name"), "Button");

    EXPECT_EQ(Lua("return list.layout == native.XGUI.XListView.ListLayout.Vertical"), "true");
    EXPECT_EQ(Lua("return native.XGUI.XAnnulusListView.ListItemRenderer().index"), "0");

    list.setDataCount(0);
    EXPECT_EQ(HeardInStep(), "leave2 leave3 leave4 post ");
    EXPECT_EQ(list.content()->sizeDelta(), Vector2(0));
}

TEST_F(ListViewTest, ItemsAreFilledInTheFrameThatShowsThem)
{
    auto& list = Make<XListView>({100, 300}, R"("m_WaitCreateCount": 3)");
    list.setDataCount(50);
    Steps(5);
    Heard();
    // Moves the content directly, so the list has to notice it in its own step. Items 10 to 12
    // begin at 1100, 1210 and 1320, within a view that ends at 1400.
    list.content()->setAnchoredPosition({0, 1100});
    EXPECT_EQ(HeardInStep(), "leave0 leave1 leave2 show10 show11 show12 complete ");
    EXPECT_EQ(HeardInStep(), "");

    // Nor does its beginning show first, where a script opens it further down.
    list.setDataCount(60);
    // With a duration of 0 one step is enough to stand at 20 * 110 = 2200.
    list.ScrollToIndex(20, 0, false, 0, 0);
    Step();
    EXPECT_NEAR(list.content()->anchoredPosition().y, 2200, 0.1f);
}

TEST_F(ListViewTest, AnItemThatIsGoneIsNotMadeAnyMore)
{
    auto& list = Make<XListView>({200, 500});
    list.setDataCount(5);
    Step();
    // Without a limit of its own the list has made one object so far, and items 1 to 4 still wait.
    // The lower count has to take them out of the queue, or new1 would be heard later.
    list.setDataCount(1);
    Heard();
    Steps(6);
    EXPECT_THAT(Live(list), ElementsAre(0));
    EXPECT_EQ(Heard(), "show0 post post ");
}

TEST_F(ListViewTest, RecycledObjectsArePutAwayAsSet)
{
    struct Case
    {
        const char* fields;
        bool active, live;
        Vector2 place;
    };
    // An object that stays active is moved far away to -9999, while a deactivated one keeps its
    // place at -110. Caching keeps items that scroll out of view, but not one whose index lies
    // beyond the count.
    for (const Case& one : {Case{R"("m_RecycleDeActive": false)", true, false, {-9999, -9999}},
                            Case{R"("m_RecycleDeActive": true)", false, false, {0, -110}},
                            Case{R"("m_IsCacheItem": true)", true, false, {-9999, -9999}}})
    {
        auto& list = Make<XListView>({200, 300}, std::string(one.fields) + R"(, "m_WaitCreateCount": 20)");
        list.setDataCount(2);
        Step();
        // Holds on to the object itself, since the list no longer knows item 1 once it is
        // recycled.
        Ref<SceneObject> object = list.GetItemRenderer(1)->gameObject();
        list.setDataCount(1);
        Step();
        EXPECT_EQ(object->activeSelf(), one.active) << one.fields;
        EXPECT_EQ(list.GetItemRenderer(1) != nullptr, one.live) << one.fields;
        EXPECT_EQ(Vector2(object->transform()->localPosition()), one.place) << one.fields;
    }
}

// Children put into the content of a custom layout. A and B become the parents of items 0 and 1;
// the first child is passed over.
constexpr const char* c_slots = R"({"name": "Ignore it", "rect": {}},
    {"name": "A", "rect": {"anchoredPosition": [0, -100]}}, {"name": "B", "rect": {"anchoredPosition": [0, -500]}})";

TEST_F(ListViewTest, ARefreshReachesItemsThatAreKeptOutOfView)
{
    auto& list = Make<XListView>({200, 300}, R"("m_IsCacheItem": true, "m_WaitCreateCount": 20)");
    list.setDataCount(20);
    Step();
    ScrollTo(list, {0, 1100});
    Step();
    Heard();
    // Items 0 to 2 have left the view but are still in the list, so the new spacing has to reach
    // them as well: item 1 moves from -110 to -120.
    list.setVerticalSpacing(20);
    Step();
    EXPECT_THAT(Heard(), HasSubstr("show0 "));
    EXPECT_EQ(list.GetItemRenderer(1)->transform()->anchoredPosition().y, -120);
}

TEST_F(ListViewTest, SlotsHoldTheFirstItemsAndTheContentTheRest)
{
    auto& list = Make<XListView>({200, 300}, R"("m_ListLayout": 3, "m_WaitCreateCount": 20)", c_slots);
    list.setDataCount(4);
    Step();
    std::string parents;
    std::vector<int> ids;
    for (const auto& [index, item] : list.listItems())
    {
        parents += item->transform()->parent()->name() + " ";
        ids.push_back(item->instanceID());
    }
    EXPECT_EQ(parents, "A B Content Content ");
    // The three slots and item 2 come before it among the content's children.
    EXPECT_EQ(list.GetItemRenderer(3)->transform()->siblingIndex(), 4);

    Heard();
    // A place that a script has given an item has to outlast the new layout that a changed count
    // brings.
    list.GetItemRenderer(1)->transform()->setLocalPosition({3, 4, 0});
    // In this layout even a lower count takes back the items that remain and fills them again.
    list.setDataCount(3);
    Step();
    for (int i = 0; i < 3; ++i)
        EXPECT_EQ(list.GetItemRenderer(i)->instanceID(), ids[i]) << "each gets its own object back";
    EXPECT_EQ(list.GetItemRenderer(1)->transform()->localPosition(), Vector3(3, 4, 0));
    EXPECT_EQ(Heard(), "leave0 leave1 leave2 leave3 show0 show1 show2 complete ");

    // Items that are only added leave the others alone; they come with the next scroll step.
    list.customNotRecalculate = true;
    list.setDataCount(5);
    EXPECT_EQ(HeardInStep(), "");
    // The flag holds for one change of the count: this scroll step makes item 4 and clears it.
    ScrollTo(list, {0, 1});
    EXPECT_FALSE(list.customNotRecalculate);
    EXPECT_EQ(HeardInStep(), "new4 post show3 show4 complete ");
}

TEST_F(ListViewTest, SlotsFurtherDownLookLarger)
{
    auto& list =
        Make<XListView>({200, 300}, R"("m_ListLayout": 3, "m_WaitCreateCount": 20, "m_IsPerspective": true)",
                        R"({"name": "A", "rect": {"anchorMin": [0, 1], "anchorMax": [0, 1],
                                     "anchoredPosition": [0, -100]}},
                                    {"name": "B", "rect": {"anchorMin": [0, 1], "anchorMax": [0, 1],
                                     "anchoredPosition": [0, -820]}})");
    list.content()->setSizeDelta({200, 2000});
    list.setDataCount(2);
    Step();
    // Scrolled by 100, slot A lies at the view's upper edge and keeps its size, while B, 720
    // further down, grows to 1.2.
    ScrollTo(list, {0, 100});
    EXPECT_EQ(list.GetItemRenderer(0)->transform()->localScale(), c_one);
    EXPECT_FLOAT_EQ(list.GetItemRenderer(1)->transform()->localScale().x, 1.2f);
    EXPECT_NEAR(list.GetItemRenderer(1)->moveRect()->anchoredPosition().x, 20, 1e-3f);
}

TEST_F(ListViewTest, ListenersMayFailAndChangeTheList)
{
    using Item = XListView::ListItemRenderer;
    auto& list = Make<XListView>({200, 500});
    list.onCreateRenderer()->AddListener(
        [](Item* item)
        {
            if (item->index() == 0)
                throw std::runtime_error("bad making");
        });
    list.setDataCount(1);
    Step();
    // The exception is logged, and the item is filled all the same.
    TakeLog("bad making");
    EXPECT_THAT(Heard(), HasSubstr("new0 show0"));

    // A length set while the list is being laid out.
    list.onUpdateRenderer()->AddListener([&](Item*) { list.setDataCount(3); });
    // The listener raises the count from 1 to 3 in the middle of filling, and the two new items
    // must still appear.
    list.ForceRefresh();
    Steps(4);
    EXPECT_THAT(Live(list), ElementsAre(0, 1, 2));

    // Item 1 of 4 either clears the list or destroys it while the filling is under way, so the
    // list's own loop has to cope with losing its items or itself.
    for (bool closes : {false, true})
    {
        // The Ref turns null once the object is destroyed, which the guard and the last check rely
        // on.
        Ref<XListView> other = &Make<XListView>({200, 500}, R"("m_WaitCreateCount": 4)");
        other->setDataCount(4);
        Step();
        other->onUpdateRenderer()->AddListener(
            [&](Item* item)
            {
                if (item->index() == 1 && closes)
                    DestroyNow(other->sceneObject());
                else if (item->index() == 1)
                    other->ClearAll();
            });
        // Runs with updates at once (0) and with up to four a frame; the guard skips what remains
        // when the list is gone.
        for (int budget : {0, 4})
            if (other)
            {
                other->waitCreateCount = budget;
                other->ForceRefresh();
                Steps(3);
            }
        EXPECT_EQ(!other, closes);
    }
}

TEST_F(ListViewTest, ARefreshThatIsAskedForWhileARowIsFilledComesNext)
{
    auto& list = Make<XListView>({100, 100});
    list.setDataCount(1);
    int asked = 0;
    list.onUpdateRenderer()->AddListener(
        [&](auto*)
        {
            // The second filling asks for one more refresh. If that request were lost there would
            // be two fillings; the third asks for nothing, so the count ends at 3.
            if (asked++ == 1)
                list.ForceRefresh();
        });
    Steps(3);
    list.ForceRefresh();
    Steps(5);
    EXPECT_EQ(asked, 3);
}

TEST_F(ListViewTest, AClearedListKeepsScrollingInSilence)
{
    auto& list = Make<XListView>({200, 300}, R"("m_WaitCreateCount": 20)");
    list.setDataCount(20);
    Step();
    Heard();
    // This takes off the fixture's listeners too, so new, show and leave fall silent while
    // complete is still heard.
    list.ClearEvent();
    ScrollTo(list, {0, 500});
    Step();
    // The view spans 500 to 800 and cuts item 4 (440 to 540) and item 7 (770 to 870).
    EXPECT_THAT(Live(list), ElementsAre(4, 5, 6, 7));
    EXPECT_EQ(Heard(), "complete ");
}

TEST_F(ListViewTest, TakesItsTemplateFromABundleAndGivesItBack)
{
    Offer({{"row.prefab", R"({"rect": {"sizeDelta": [100, 40]}})"}});
    SceneObject* object = SceneObject::Make("list", canvas->transform());
    object->AddComponent<RectTransform>()->setSizeDelta({100, 100});
    Ref<XListView> list = object->AddComponent<XListView>();
    LuaState::Set("list", list);
    Lua("list.templateAsset = 'row.prefab' list.dataCount = 2");
    SceneObject* ready = SceneObject::Make("ready");
    // An object handed over beforehand serves the first item in place of a copy of the template.
    list->preCreateItemGameObject = {ready};
    ready->AddComponent<RectTransform>();
    WaitUntil([&] { return list->listItems().size() == 2; });
    EXPECT_EQ(list->GetItemRenderer(0)->gameObject(), ready);
    EXPECT_EQ(ready->transform()->parent(), object->transform())
        << "without a scroll view it is its own content";
    // No spacing is set here, so item 1 stands directly below a row of 40.
    EXPECT_EQ(list->GetItemRenderer(1)->transform()->anchoredPosition(), Vector2(0, -40));
    // The end of the copy gives back the copy's own hold and no more, as the original still uses
    // the prefab. When the original goes too, the prefab leaves the cache.
    DestroyNow(Instantiate(object));
    EXPECT_TRUE(AssetManagement::AssetCache::ContainsRawObject("row.prefab"))
        << "the copy held it for itself";
    DestroyNow(object);
    EXPECT_FALSE(AssetManagement::AssetCache::ContainsRawObject("row.prefab"));
}

TEST_F(ListViewTest, AnotherTemplateReplacesTheObjectsOfTheFirst)
{
    Offer({{"row.prefab", R"({"rect": {"sizeDelta": [100, 40]}})"},
           {"card.prefab", R"({"rect": {"sizeDelta": [100, 60]}})"}});
    auto& list = Add<XListView>("list");
    LuaState::Set("list", Ref<XListView>(&list));
    // The first template comes back at the end, so a return to an earlier one is covered as well.
    for (const std::string name : {"row", "card", "row"})
    {
        Lua("list.templateAsset = '" + name + ".prefab' list.dataCount = 2 list:LoadTemplateAsset()");
        // The old template may still be set while the new one loads, so its name is compared and
        // not just its presence.
        StepUntil([&] { return list.itemTemplate() && list.itemTemplate()->name() == name; });
        Steps(4);
        ASSERT_EQ(list.listItems().size(), 2u);
        for (const auto& [index, item] : list.listItems())
            EXPECT_EQ(item->gameObject()->name(), name + "(Clone)");
    }
}
} // namespace

TEST_F(ListViewTest, ACopyOfAFilledListIsAFreshOne)
{
    for (const char* layout : {"Vertical", "Custom"})
    {
        auto& list = Make<XListView>({200, 500}, R"("m_WaitCreateCount": 9, "m_ListLayout": ")" +
                                                     std::string(layout) + '"');
        list.setDataCount(3);
        Step();
        ASSERT_EQ(list.content()->childCount(), 3);
        auto& copy = *Instantiate(list.sceneObject(), canvas->transform())->GetComponent<XListView>();
        // The item objects that fill the original must not turn up in the copy.
        EXPECT_EQ(copy.xScrollRect->content->childCount(), 0);
        // An unchanged count is ignored, so the copy must not take over the original's 3 as
        // already laid out.
        copy.setDataCount(3); // as many as the original has
        Step();
        EXPECT_EQ(copy.content()->childCount(), 3) << layout;
        EXPECT_EQ(copy.GetItemRenderer(2)->transform()->parent(), copy.content());
    }
}

TEST_F(ListViewTest, ItemsThatWaitTakeTheirPlacesWhenTheyAreMade)
{
    auto& list = Make<XListView>({400, 600}, R"("m_WaitCreateCount": 2, "m_DataCount": 6)");
    Step();
    EXPECT_TRUE(Live(list).empty()) << "nothing has asked for them yet";
    list.ForceRefresh();
    Step();
    list.setLayout(VirtualList::ListLayout::Grid);
    Steps(5);
    ASSERT_EQ(Live(list).size(), 6);
    EXPECT_EQ(list.GetItemRenderer(3)->transform()->anchoredPosition(), Vector2(110, -110));
    EXPECT_EQ(list.GetItemRenderer(5)->transform()->anchoredPosition(), Vector2(110, -220));
}

TEST_F(ListViewTest, ARefreshReplacesWhatAScriptHasDestroyed)
{
    auto& list = Make<XListView>({200, 500}, "");
    list.setDataCount(3);
    Steps(6);
    // The list still holds item 1 although its object is gone, so the refresh has to make a new
    // object before filling it.
    DestroyNow(list.GetItemRenderer(1)->gameObject());
    list.ForceRefresh();
    Steps(3);
    ASSERT_TRUE(list.GetItemRenderer(1));
    EXPECT_TRUE(list.GetItemRenderer(1)->gameObject());
}

TEST_F(ListViewTest, TypingEndsBeforeARowShowsAnotherItem)
{
    SceneObject::Make("events")->AddComponent<EventSystem>();
    auto& list = Make<XListView>({200, 100}, "");
    int ended = -1;
    list.onCreateRenderer()->AddListener(
        [&](XListView::ListItemRenderer* item)
        {
            auto* field = item->gameObject()->AddComponent<InputField>();
            field->onEndEdit->AddListener(
                [&ended, item, field](const std::string&)
                {
                    // The index is read as the editing ends, so a result of 0 shows that the row
                    // had not yet been given its next item.
                    ended = item->index();
                    field->ActivateInputField(); // not long enough yet
                });
        });
    list.setDataCount(50);
    Steps(20);
    EventSystem::current()->SetSelected(list.GetItemRenderer(0)->gameObject());
    ASSERT_NE(Input::textField(), nullptr);
    // Row 0 leaves the view while its field is still being edited.
    list.content()->setAnchoredPosition({0, 1000});
    Steps(3);
    EXPECT_EQ(ended, 0);
    // The listener has taken the focus back in the meantime, and the field still has to be closed
    // in the end.
    EXPECT_EQ(Input::textField(), nullptr);
}
