/*
 * Checks that effects and masks take their sorting order from the canvas above them. SetUp builds
 * a screen of order 300 with an effect below it and gives both to the scripts. The effect's own
 * order is added to the screen's and written to the renderers it has found, or to a canvas of its
 * own once isUI is set.
 */
#include "client/gui/screen/XSortingOrder.h"
#include "client/gui/screen/XSpriteMaskOrder.h"
#include "engine/rendering/renderers/SpriteMask.h"
#include "engine/rendering/renderers/SpriteRenderer.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/GraphicRaycaster.h"
#include "tests/support/Fixture.h"

using namespace XGUI;

namespace
{
class SortingOrderTest : public FrameTest
{
protected:
    void SetUp() override
    {
        FrameTest::SetUp();
        screen = SceneObject::Make("screen");
        screen->AddComponent<Canvas>()->setSortingOrder(300);
        effect = SceneObject::Make("effect", screen->transform());
        LuaState::Set("screen", Ref<SceneObject>(screen));
        LuaState::Set("effect", Ref<XSortingOrder>(effect->AddComponent<XSortingOrder>()));
    }
    SpriteRenderer* AddRenderer()
    {
        return SceneObject::Make("part", effect->transform())->AddComponent<SpriteRenderer>();
    }

    SceneObject* screen = nullptr;
    SceneObject* effect = nullptr;
};

TEST_F(SortingOrderTest, EffectsKeepTheirPlaceAboveTheirScreen)
{
    auto* part = AddRenderer();
    // Hidden on purpose: the search has to find inactive renderers too.
    part->sceneObject()->SetActive(false);
    Lua("effect.sortingOrder = 5");
    EXPECT_EQ(part->sortingOrder, 305);
    auto* later = AddRenderer();
    // Setting the order reuses the list of the last search. UpdateAllChildSortingOrder below
    // searches anew, and by then one renderer of the old list is destroyed and the screen is at 0,
    // so the other gets 0 + 6.
    Lua("effect.sortingOrder = 6");
    EXPECT_EQ(later->sortingOrder, 0) << "not known yet";
    DestroyNow(part->sceneObject());
    screen->GetComponent<Canvas>()->setSortingOrder(0);
    Lua("screen:UpdateAllChildSortingOrder()");
    EXPECT_EQ(later->sortingOrder, 6);
}

TEST_F(SortingOrderTest, AListThatAScriptKeepsFollowsTheNextSearch)
{
    AddRenderer();
    Lua("list = effect.CacheRenderers");
    AddRenderer();
    // The script still holds the list it was given, so a new search has to refill that one and not
    // make another.
    Lua("effect:UpdateSortingOrder()");
    EXPECT_EQ(Lua("return list.Count"), "2");
}

TEST_F(SortingOrderTest, SortsACanvasOfItsOwnInstead)
{
    // Set twice, since a repeat must not add a second canvas or raycaster.
    Lua("effect.sortingOrder = 2 effect.isUI = true effect.isUI = true");
    auto* canvas = effect->GetComponent<Canvas>();
    EXPECT_TRUE(canvas->overrideSorting());
    EXPECT_EQ(canvas->sortingOrder(), 302) << "its own canvas is not the one that it counts from";
    EXPECT_EQ(effect->GetComponents(ClassOf<Canvas>()).size(), 1u);
    EXPECT_EQ(effect->GetComponents(ClassOf<GraphicRaycaster>()).size(), 1u);
    // Without a screen above it the effect counts from 0, so its order is 0 + 2.
    effect->transform()->SetParent(nullptr);
    Lua("effect:UpdateSortingOrder()");
    EXPECT_EQ(canvas->sortingOrder(), 2);
}

TEST_F(SortingOrderTest, MasksCoverTheOrdersAboveTheirScreen)
{
    auto* mask = effect->AddComponent<SpriteMask>();
    effect->AddComponent<XSpriteMaskOrder>();
    Step();
    EXPECT_TRUE(mask->isCustomRangeActive);
    // One below the screen's 300, and 50 above it at the front.
    EXPECT_EQ(mask->backSortingOrder, 299);
    EXPECT_EQ(mask->frontSortingOrder, 350);
}
} // namespace
