/*
 * Tests XRealSceneListView, which gives objects to the items of a loaded scene that come into the
 * camera's sight. The fixture builds the view with its scroll and click parts from JSON, lets Lua
 * listeners write the view's events into the string heard, and waits for the scene's camera. Items
 * go in through AddItem and take effect with ForceRefresh; their templates load over the following
 * frames, so tests step until Content has the children they expect. One test uses StagedScene
 * directly, to see how a scene is cancelled, pooled and ended.
 */
#include "client/assets/GopManager.h"
#include "client/gui/touch/XTouchClick.h"
#include "client/scene/stages/SceneHeads.h"
#include "client/scene/stages/XRealSceneListView.h"
#include "engine/rendering/renderers/LineRenderer.h"
#include "tests/client/PackageAssets.h"
#include "tests/engine/ui/UIFixture.h"

using namespace XGUI;
using testing::ElementsAre;

namespace
{
/// A view over a scene whose camera looks along z, from the middle of the stage.
class RealSceneTest : public UITestOf<PackageAssetsTest>
{
protected:
    void SetUp() override
    {
        UITestOf<PackageAssetsTest>::SetUp();
        Offer({{"map.prefab", R"({"children": [{"name": "Camera", "children": [{"name": "Eye"}]}]})"},
               {"place.prefab", R"({"components": [{"type": "XGUI::XView"}, {"type": "BoxCollider"}]})"}});
        SceneObject* gui = SceneObject::Make("gui");
        gui->tag = "GUICamera";
        gui->AddComponent<Camera>();

        SceneObject* object = ObjectFromJson(R"({"rect": {}, "components": [
            {"type": "XGUI::XTouchClick"}, {"type": "XGUI::XCameraScroll", "fields": {"dragBound": [50, -50, 50, -50]}},
            {"type": "XGUI::XRealSceneListView", "fields": {"_SceneAssetName": "map.prefab",
             "_cameraScroll": {"ref": ""}, "_mapViewport": {"ref": "Map"}, "_mapContent": {"ref": "Map/Content"}}}],
            "children": [{"name": "Map", "rect": {"sizeDelta": [100, 100]},
                          "children": [{"name": "Content", "rect": {"sizeDelta": [300, 300]}}]}]})");
        object->transform()->SetParent(canvas->transform(), false);
        view = object->GetComponent<XRealSceneListView>();
        scroll = object->GetComponent<XCameraScroll>();
        LuaState::Set("view", Ref<XRealSceneListView>(view));
        // Each event leaves a word with the list number, such as show3. Only onCreateRenderer
        // leaves the item's index instead, such as new7.
        Lua(R"(
            heard = ''
            local function Hear(event, what)
                view[event]:AddListener(function(list, id) heard = heard .. what .. list .. ' ' end)
            end
            Hear('onUpdateRendererLua', 'show') Hear('onRecycleRendererLua', 'leave')
            Hear('onPointDownRendererLua', 'down') Hear('onPointUpRendererLua', 'up')
            Hear('onClickRendererLua', 'click')
            view.onCreateRenderer:AddListener(function(list, item) heard = heard .. 'new' .. item.index .. ' ' end)
            view.onSceneLoadFinish = function() heard = heard .. 'ready ' end)");
        // The listeners have to be in place before this, since it starts the load whose end is
        // recorded as ready.
        view->OnInitialize();
        StepUntil([&] { return scroll->camera() != nullptr; });
    }
    // Reading also empties the record, so each check sees only what happened since the last call.
    std::string Heard() { return Lua("local was = heard heard = '' return was"); }
    /// Item 0 stands 10 before the camera, the next ones 100 to the right of one another.
    void AddItem(int index, const std::string& asset = "place.prefab", float x = 0)
    {
        // All items go into list 3, which is the 3 in the recorded events.
        view->SetTemplateListItem(3,
                                  {.Index = index,
                                   .PositionX = x,
                                   .PositionZ = 10,
                                   .TemplateAssetName = asset,
                                   .SizeX = 1,
                                   .SizeY = 1,
                                   .SizeZ = 1},
                                  true);
    }
    Transform* Content() { return view->GetTemplateList(3)->transform()->Find("Content"); }
    // Calls the handler directly, with a place counted from the point 640, 360. The event is a
    // member: a pointerId or delta that a test sets stays in force for later calls.
    void Send(void (XTouchClick::*handler)(PointerEvent&), Vector2 place = {0, 0})
    {
        event.position = Vector2(640, 360) + place;
        (view->GetComponent<XTouchClick>()->*handler)(event);
    }

    XRealSceneListView* view = nullptr;
    XCameraScroll* scroll = nullptr;
    PointerEvent event;
};
} // namespace

TEST_F(RealSceneTest, ItemsInSightGetObjects)
{
    EXPECT_EQ(Heard(), "ready ");
    // Index 7 is set twice with the last argument false. The object that comes stands at z 10 and
    // is made from place.prefab, so the first data stay.
    Lua(R"(view:SetTemplateListItem(3, {Index = 7, PositionZ = 10, TemplateAssetName = 'place.prefab', SizeX = 1}, false)
        view:SetTemplateListItem(3, {Index = 7, PositionZ = 20, TemplateAssetName = 'other'}, false))");
    // At 40 to the side and only 10 ahead this one is out of sight, so a single object is
    // expected.
    AddItem(8, "place.prefab", 40);
    view->ForceRefresh(3);
    StepUntil([&] { return Content()->childCount() == 1; });
    EXPECT_EQ(Heard(), "new7 show3 ");
    EXPECT_EQ(Content()->GetChild(0)->name(), "ItemRenderer_7");
    // The stage itself lies at -5000, -5000 in the world, which is added to the item's own place
    // of 0, 0, 10.
    EXPECT_TRUE(NearlyEqual(Content()->GetChild(0)->position(), {-5000, -5000, 10}));

    // The same object serves the next one.
    view->ScrollToIndex(3, 8, 0, -10, 0.1f);
    Steps(60);
    // A freshly made object would have left new8 in the record.
    EXPECT_EQ(Heard(), "leave3 show3 ");
    EXPECT_EQ(Content()->childCount(), 1);
    EXPECT_EQ(Content()->GetChild(0)->name(), "ItemRenderer_8");
    EXPECT_EQ(Content()->GetChild(0)->localPosition(), Vector3(40, 0, 10));
    const Vector2 map = RectTransform::Of(view->transform()->Find("Map/Content"))->anchoredPosition();
    // The content is 300 wide in a viewport of 100, so it has 200 to travel for the 100 units
    // between the drag bounds 50 and -50. Scrolling 40 units therefore moves the map by 80.
    EXPECT_NEAR(map.x, 200 * 40 / 100.0f, 0.5f);

    view->ForceRefresh(3);
    Step();
    // An item that stays in sight is shown again without leaving first.
    EXPECT_EQ(Heard(), "show3 ");
}

TEST_F(RealSceneTest, ASceneThatArrivesBehindAHiddenViewWaitsForIt)
{
    view->sceneObject()->SetActive(false);
    // The view is hidden while it initialises, so the scene must stay off until OnEnabled, which
    // the test calls by hand.
    view->OnInitialize();
    EXPECT_FALSE(scroll->cameraRoot()->sceneObject()->activeInHierarchy());
    view->sceneObject()->SetActive(true);
    view->OnEnabled();
    EXPECT_TRUE(scroll->cameraRoot()->sceneObject()->activeInHierarchy());
    EXPECT_TRUE(scroll->camera()->isActiveAndEnabled());
}

TEST_F(RealSceneTest, FiveBeginToLoadInAFrame)
{
    AddItem(0);
    view->ForceRefresh(3);
    StepUntil([&] { return Content()->childCount() == 1; }); // from now on the template is there
    // They all stand where item 0 stands, so every one is in sight and only the limit per frame
    // holds them back.
    for (int i = 1; i <= 12; ++i)
        AddItem(i);
    view->ForceRefresh(3);
    std::vector<int> made;
    for (int i = 0; i < 3; ++i)
    {
        Step();
        made.push_back(Content()->childCount());
    }
    // One object is there already: 1 + 5 = 6, then 11, and the last two make 13.
    EXPECT_THAT(made, ElementsAre(6, 11, 13));
}

TEST_F(RealSceneTest, WhatCannotLoadIsTriedAgain)
{
    AddItem(0, "missing.prefab");
    AddItem(1, "");
    // The second round expects both messages again, so a failed load must not leave the item
    // marked as loaded or still loading.
    for (int round = 0; round < 2; ++round)
    {
        view->ForceRefresh(3);
        Steps(3);
        TakeLog("XRealSceneList.LoadTemplateAsset load error index:0");
        TakeLog("XRealSceneList.LoadTemplateAsset TemplateAssetName IsNullOrEmpty index:1");
    }
    EXPECT_EQ(Content()->childCount(), 0);
}

TEST_F(RealSceneTest, TellsWhichHeadsAreNear)
{
    std::string heads;
    view->onAddRendererHUDLua()->AddListener([&](int, int item) { heads += "+" + std::to_string(item); });
    view->onRemoveRendererHUDLua()->AddListener([&](int, int item) { heads += "-" + std::to_string(item); });
    EXPECT_EQ(SceneHeads::camera(), scroll->camera());
    // With its root at 0 the camera is 20 away from item 0 and about 20.6 from item 1. Both are
    // within the radius of 25, so the angle alone decides.
    scroll->camera()->transform()->setLocalPosition({0, 0, -10});
    scroll->radius = 25;
    scroll->angle = 90;
    AddItem(0);
    AddItem(1, "place.prefab", 5);
    view->ForceRefresh(3);
    StepUntil([&] { return Content()->childCount() == 2; });
    // The sector opens towards -z: only what stands beside the camera or behind it is near.
    heads.clear();
    view->GetTemplateList(3)->CheckVisiableInCameraSector();
    EXPECT_EQ(std::exchange(heads, {}), "-0-1");
    // The camera hangs 10 behind its root, so this puts it at z 10. Item 1 is then 5 to the side,
    // at exactly 90 degrees from -z, which still counts. Item 0 has distance 0 and no direction,
    // and is treated the same way.
    scroll->cameraRoot()->setLocalPosition({0, 0, 20}); // exactly at the first one
    view->GetTemplateList(3)->CheckVisiableInCameraSector();
    EXPECT_EQ(std::exchange(heads, {}), "+0+1");
    // One degree less shuts out both, the item at distance 0 included.
    scroll->angle = 89;
    view->GetTemplateList(3)->CheckVisiableInCameraSector();
    EXPECT_EQ(std::exchange(heads, {}), "-0-1");

    // The view must take its camera back from SceneHeads when it goes, or a destroyed camera would
    // stay registered there.
    Destroy(view->sceneObject());
    Step();
    EXPECT_EQ(SceneHeads::camera(), nullptr);
}

TEST_F(RealSceneTest, APressIsAClickUnlessItBecomesADrag)
{
    AddItem(0);
    view->ForceRefresh(3);
    StepUntil([&] { return Content()->childCount() == 1; });
    Step();
    // Discards what loading the item has recorded.
    Heard();
    Send(&XTouchClick::OnPointerDown, {500, 0}); // beside it
    // The release is over the item, but the press was not, so neither an up nor a click may
    // follow.
    Send(&XTouchClick::OnPointerUp);
    EXPECT_EQ(Heard(), "");
    Send(&XTouchClick::OnPointerDown);
    Steps(20);
    EXPECT_FALSE(scroll->enableDrag) << "a long press holds the camera";
    Send(&XTouchClick::OnPointerUp);
    EXPECT_EQ(Heard(), "down3 up3 click3 ");
    EXPECT_TRUE(scroll->enableDrag);

    Send(&XTouchClick::OnPointerDown);
    // While one pointer holds the item, the press and release of another are ignored. Only the
    // release of the first one ends the press.
    event.pointerId = 1; // a second finger
    Send(&XTouchClick::OnPointerDown);
    Send(&XTouchClick::OnPointerUp);
    EXPECT_EQ(Heard(), "down3 ");
    event.pointerId = -1;
    Send(&XTouchClick::OnPointerUp);
    EXPECT_EQ(Heard(), "up3 click3 ");

    Send(&XTouchClick::OnPointerDown);
    // A single pixel of dragging is enough to lose the click, though the up event still comes.
    event.delta = {1, 0};
    scroll->OnDrag(event);
    Step();
    Send(&XTouchClick::OnPointerUp);
    EXPECT_EQ(Heard(), "down3 up3 ");
    scroll->OnEndDrag(event);

    // Held as long as above, so that enableDrag is false by the time the view is hidden.
    Send(&XTouchClick::OnPointerDown);
    Steps(20);
    view->sceneObject()->SetActive(false);
    EXPECT_TRUE(scroll->enableDrag) << "nobody tells a hidden view of the release";
    EXPECT_FALSE(scroll->camera()->enabled());
}

TEST_F(RealSceneTest, LinesBendBetweenItems)
{
    for (int i : {0, 1, 1}) // the other way round it is another line
        view->SetCurveItem(3, {.itemIndex1 = i,
                               .itemIndex2 = 1 - i,
                               .position2X = 3,
                               .tpoint1Y = 4,
                               .tpoint2X = 3,
                               .tpoint2Y = 4});
    Transform* lines = view->GetTemplateList(3)->transform()->Find("Content_Line");
    // Three calls give two lines, 0 to 1 and 1 to 0. The repeated pair reuses its line.
    ASSERT_EQ(lines->childCount(), 2);
    auto* line = lines->Find("LineRenderer_0_1")->GetComponent<LineRenderer>();
    ASSERT_EQ(line->positionCount(), 11);
    EXPECT_TRUE(NearlyEqual(line->GetPosition(0), {0, 0, 0}));
    // The eleven points cut the curve into tenths, so point 5 is its middle. For a cubic curve
    // with the corners (0, 0), (0, 4), (3, 4) and (3, 0) that is x = (3 * 3 + 3) / 8 = 1.5 and y =
    // (3 * 4 + 3 * 4) / 8 = 3.
    EXPECT_TRUE(NearlyEqual(line->GetPosition(5), {1.5f, 3, 0}));
    EXPECT_TRUE(NearlyEqual(line->GetPosition(10), {3, 0, 0}));
}

TEST_F(RealSceneTest, ASceneThatIsLateNeverComes)
{
    // The view's own stage, held only to see at the end that it goes together with the view.
    Ref<SceneObject> scene = scroll->cameraRoot()->parent()->sceneObject();
    Ref<StagedScene> staged = New<StagedScene>();
    int ready = 0;
    staged->Open("map.prefab", [&](SceneObject*) { ++ready; });
    // Closed before the load is done: the callback must stay silent even when the asset arrives
    // later.
    staged->Close();
    Steps(20);
    EXPECT_EQ(ready, 0);
    staged->Open("map.prefab", [&](SceneObject*) { ++ready; });
    StepUntil([&] { return ready == 1; });
    staged->Close();
    staged->Open("map.prefab", [&](SceneObject*) { ++ready; });
    EXPECT_EQ(ready, 2) << "at once, out of the pool";
    const Ref<SceneObject> shown = staged->object();
    // Close keeps the object for the next Open, while End destroys it, after which the Ref tests
    // false.
    staged->End();
    Step();
    EXPECT_FALSE(shown);

    Destroy(view->sceneObject());
    Step();
    EXPECT_FALSE(scene);
    EXPECT_EQ(Scenes::FindObject("XRealSceneList"), nullptr);
}

TEST_F(RealSceneTest, ItemsThatLoadWhileTheListIsHiddenComeLater)
{
    AddItem(0);
    view->ForceRefresh(3);
    Step();
    SceneObject* list = view->GetTemplateList(3)->sceneObject();
    // Hidden after the load has begun, so that it can finish while the list is inactive. The item
    // must then be open to another try, or the second ForceRefresh would bring nothing and the
    // wait below would fail.
    list->SetActive(false);
    Steps(5);
    list->SetActive(true);
    view->ForceRefresh(3);
    StepUntil([&] { return Content()->childCount() == 1; });
}
