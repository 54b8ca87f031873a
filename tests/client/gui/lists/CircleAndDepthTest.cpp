/*
 * Tries a ring that arranges list items and turns under a finger or from Lua, a view that puts
 * copies into named slots, scaling by height, and the counting of clicks. The ring fixture builds
 * a list of seven, gives it to the ring and hands it drag events directly, with a frame after each
 * move. Angles are mostly read back in steps from item to item. The depth and click tests build
 * small scenes of their own, change values, step, and compare transforms or what listeners
 * collected.
 */
#include "client/gui/lists/XDepthSize.h"
#include "client/gui/lists/XDepthView.h"
#include "client/gui/lists/XListView.h"
#include "client/gui/lists/XScrollCircle.h"
#include "client/gui/touch/XDoubleClick.h"
#include "engine/ui/PointerEvent.h"
#include "tests/client/gui/ListFixture.h"

using namespace XGUI;
using testing::ElementsAre;

namespace
{
// The share of one item in a full turn, about 0.898 rad. It fits only while the list in SetUp has
// seven items.
constexpr float c_step = XScrollCircle::c_2PI / 7;

/// Seven items on a ring that is 720 wide.
class CircleTest : public ListTest
{
protected:
    // The list gets its items before the ring is given it. The listener is added before setRadian,
    // so turns may already be above zero when a test starts; tests that read it set it to zero
    // first.
    void SetUp() override
    {
        ListTest::SetUp();
        list = &Make<XListView>({2000, 2000}, R"("m_DataCount": 7, "m_ListLayout": 3)");
        list->ForceRefresh();
        Steps(10);
        ring = &Add<XScrollCircle>("ring", {1000, 400});
        ring->m_ListView = list;
        ring->onRadianChanged()->AddListener([this](float) { ++turns; });
        ring->setRadian(3 * c_step);
    }
    /// Over so many frames. Leaves the finger down.
    void Drag(float distance, int frames = 10)
    {
        finger->position = {640, 360};
        ring->OnPotentialDrag(*finger);
        ring->OnBeginDrag(*finger);
        for (int i = 0; i < frames; ++i)
        {
            finger->position.x += distance / static_cast<float>(frames);
            ring->OnDrag(*finger);
            Step();
        }
    }
    float steps() const { return ring->radian() / c_step; }

    XListView* list = nullptr;
    XScrollCircle* ring = nullptr;
    Ref<PointerEvent> finger = New<PointerEvent>();
    int turns = 0;
};

TEST_F(CircleTest, ItemsStandOnAnEllipse)
{
    ring->setRadian(0);
    ring->Calculate();
    Vector2 first = list->GetItemRenderer(0)->transform()->anchoredPosition();
    EXPECT_NEAR(first.x, 0, 0.01f);
    EXPECT_NEAR(first.y, -110, 0.01f);
    // A quarter turn takes item 0 to the right end, x = 720 / 2 = 360 and y = 0. Calculate is not
    // called again, so the setter of the axis length has to place the items, with the new
    // startRadian.
    ring->startRadian = XScrollCircle::c_2PI / 4;
    ring->setVerticalAxisLength(300);
    first = list->GetItemRenderer(0)->transform()->anchoredPosition();
    EXPECT_NEAR(first.x, 360, 0.01f);
    EXPECT_NEAR(first.y, 0, 0.01f);
}

TEST_F(CircleTest, ARingLetGoStopsWithAnItemInFront)
{
    // Dragging right lowers the angle. 100 / 360 = 0.28 rad is 0.31 of a step, so the ring is let
    // go at 2.69. With restitution 0 it goes on to 2, with 0.5 it falls back to 3. A drag of -200
    // covers 0.62 of a step and goes on to 4. The drags of 3000 would cover nine steps and end at
    // the limits.
    struct Case
    {
        float distance, restitution, steps;
    };
    // The longer half axis turns it by one radian, which is a little more than an item.
    for (const auto& [distance, restitution, expected] :
         {Case{100, 0, 2}, Case{-100, 0, 4}, Case{100, 0.5f, 3}, Case{-100, 0.5f, 3}, Case{-200, 0.5f, 4},
          Case{-3000, 0, 6.98f}, Case{3000, 0, 1}})
    {
        ring->m_Restitution = restitution;
        ring->setRadian(3 * c_step);
        Drag(distance);
        ring->OnEndDrag(*finger);
        Steps(60);
        EXPECT_NEAR(steps(), expected, 0.03f) << distance << " with " << restitution;
    }
}

TEST_F(CircleTest, ARingCanTurnOnByItself)
{
    ring->m_Continuous = true;
    // Half a radian from item 3 is 3.56 steps, between two items. With m_Continuous set the ring
    // stays there instead of moving on to an item.
    Drag(-180, 25);
    ring->OnEndDrag(*finger);
    float before = ring->radian();
    Steps(20);
    EXPECT_FLOAT_EQ(ring->radian(), before) << "without inertia it stops";

    ring->m_Inertia = true;
    Drag(-180, 25); // a radian a second
    ring->OnEndDrag(*finger);
    before = ring->radian();
    // Falling to 0.087 each second, a speed of 1 rad per second carries about 1 / ln(1 / 0.087) =
    // 0.41 rad, inside the allowed 0.31 to 0.43.
    Steps(100);
    // What is left of the speed after a second is 0.087 of it; so far it gets in all.
    EXPECT_NEAR(ring->radian() - before, 0.37f, 0.06f);
    turns = 0;
    Steps(20);
    EXPECT_EQ(turns, 0) << "it stands still";

    Drag(-180, 25);
    // Forty frames without a move let the measured speed fade, so the same drag that threw the
    // ring above now leaves nearly nothing to carry on.
    Steps(40);
    before = ring->radian();
    ring->OnEndDrag(*finger);
    Steps(20);
    EXPECT_NEAR(ring->radian(), before, 0.02f) << "the finger had come to rest";
}

TEST_F(CircleTest, ScriptsTurnTheRing)
{
    Steps(10);
    EXPECT_NEAR(steps(), 3, 0.001f) << "a set angle stays";
    LuaState::Set("ring", Ref<XScrollCircle>(ring));
    Lua("ring:ScrollTo(" + std::to_string(5 * c_step) + ")");
    Steps(60);
    EXPECT_NEAR(steps(), 5, 0.03f);
    // From 5 steps, 4.49 rad, the way up past a full turn to 0.1 is 1.9 rad and the way down 4.39.
    // The ring goes up and is held at the limit.
    Lua("ring:SetTargetRadian(0.1)");
    Steps(100);
    EXPECT_FLOAT_EQ(ring->radian(), ring->m_MaxLimitedRadian) << "the short way, up to the limit";
    turns = 0;
    Steps(10);
    EXPECT_EQ(turns, 0);
    ring->ScrollTo(c_step);
    Steps(100);
    EXPECT_NEAR(steps(), 1, 0.03f) << "the long way, since the limits bar the other one";
}

class DepthTest : public UITestOf<PackageAssetsTest>
{
};

TEST_F(DepthTest, ItemsStandInTheirPlaces)
{
    // Slot1 and MySlot have the parent name in theirs and take items in child order; Back is
    // passed over. The third item finds no slot left and goes under Content itself.
    SceneObject* object = ObjectFromJson(R"({"rect": {"sizeDelta": [400, 600]}, "components": [
        {"type": "XGUI::XScrollRect", "fields": {"content": {"ref": "Content"}, "inertia": false}},
        {"type": "XGUI::XDepthView", "fields": {"m_Template": {"ref": "Item"}, "m_Template_ParentName": "Slot"}}],
        "children": [{"name": "Item", "rect": {"anchoredPosition": [5, 5]}},
            {"name": "Content",
             "rect": {"sizeDelta": [400, 2000], "pivot": [0, 1], "anchorMin": [0, 1], "anchorMax": [0, 1]},
             "children": [{"name": "Slot1", "rect": {}}, {"name": "Back", "rect": {}},
                          {"name": "MySlot", "rect": {"anchorMin": [0, 1], "anchorMax": [0, 1],
                                                      "anchoredPosition": [120, -800]}}]}]})");
    auto* view = object->GetComponent<XDepthView>();
    std::string made;
    int updates = 0;
    view->onCreateRenderer()->AddListener([&](VirtualList::ListItemRenderer* item)
                                          { made += item->transform()->parent()->name() + " "; });
    view->onUpdateRendererLua()->AddListener([&](int) { ++updates; });
    view->dataCount = 3;
    view->ForceRefresh();
    EXPECT_EQ(made, "Slot1 MySlot Content ");
    view->dataCount = 1;
    // Lowering the count takes no item back, so this refresh updates three again: 3 + 3 = 6.
    view->ForceRefresh();
    EXPECT_EQ(updates, 6) << "what was made once stays";
    EXPECT_EQ(view->listItems().at(1)->transform()->anchoredPosition(), Vector2(0, 0));
    // MySlot lies 800 below the top of Content; less half of the 600 high view, that is 500, which
    // brings it to the middle. Index 7 has no item and gives zero.
    EXPECT_EQ(view->GetItemPositionByIndex(1), Vector2(120, 500));
    EXPECT_EQ(view->GetItemPositionByIndex(7), Vector2(0, 0));
    view->ScrollToIndex(1, 0.01f);
    Steps(60);
    EXPECT_NEAR(view->content()->anchoredPosition().y, 500, 0.1f);
    view->ClearAll();
    Step();
    EXPECT_EQ(view->content()->childCount(), 3);
}

TEST_F(DepthTest, AnObjectIsSmallerTheHigherItStands)
{
    auto& view = Add<XScrollRect>("view", {400, 400});
    view.content = &Add<RectTransform>("content", {400, 800}, {0, 0}, view.transform());
    auto& target = Add<RectTransform>("target", {100, 1000});
    // The scale is 1 - multiple * height / target height, so 1 - 0.5 * 500 / 1000 = 0.75. The
    // shift is offset * height / target height, 30 * 0.5 = 15, without the multiple.
    struct Case
    {
        float height, scale, x;
    };
    for (const auto& [height, scale, x] : {Case{500, 0.75f, 15}, Case{-200, 1.1f, -6}, Case{0, 1, 0}})
    {
        SceneObject* page = SceneObject::Make("page", canvas->transform());
        page->SetActive(height == 0); // scripts fill pages before they show them
        auto& item = Add<RectTransform>("item", {50, 50}, {0, height}, page->transform());
        auto& depth = *item.AddComponent<XDepthSize>();
        depth.xScrollRect = &view;
        depth.setTarget(&target);
        depth.setOffsetX(30);
        depth.setMultiple(0.5f);
        page->SetActive(true);
        EXPECT_EQ(item.localPosition().y, height);
        EXPECT_NEAR(item.localScale().y, scale, 1e-4f) << height;
        EXPECT_NEAR(item.localPosition().x, x, 1e-3f) << height;
        target.setSizeDelta({100, 0});
        // With a target height of zero there is no ratio, so the last scale stays: 0.75 at height
        // 500, where the full target would now give 0.875.
        depth.setMultiple(0.25f);
        EXPECT_NEAR(item.localScale().y, scale, 1e-4f) << "a flat target shows no depth";
        target.setSizeDelta({100, 1000});
    }
}

TEST_F(DepthTest, ASeriesOfClicksIsToldOnce)
{
    auto& clicks = Add<XDoubleClick>("clicks");
    std::vector<int> told;
    clicks.onClickCount.Add([&](int count) { told.push_back(count); });
    auto click = [&](int count, bool dragging = false)
    {
        auto event = New<PointerEvent>();
        event->clickCount = count;
        event->dragging = dragging;
        clicks.OnPointerClick(*event);
    };
    click(1);
    Steps(5);
    click(2);
    EXPECT_THAT(told, ElementsAre());
    Steps(8);
    EXPECT_THAT(told, ElementsAre(2));
    // Neither a third click nor one that ends a drag is told; only the plain click after them adds
    // its 1.
    click(3);
    Steps(20);
    click(1, true);
    Steps(20);
    click(1);
    Steps(20);
    EXPECT_THAT(told, ElementsAre(2, 1));
    click(1);
    // Both events carry the count 1, so the 2 that is told comes from the component's own
    // counting.
    click(1); // by another finger
    Steps(20);
    EXPECT_THAT(told, ElementsAre(2, 1, 2));
}
} // namespace
