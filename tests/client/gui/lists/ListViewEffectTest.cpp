/*
 * Checks XListViewEffect, which plays copies of a prefab over chosen items of a list, one after
 * another. The fixture fills a column of 20 items in a view 1000 high, so items 0 to 9 are in
 * view, and the tests drive the effect from Lua. PlayAnim takes the prefab, the item indices, how
 * long a copy shows and the pause between items. Copies live under __EffectRoot in the content,
 * and Shown reports the active ones by the upper edges of their items, 110 apart.
 */
#include "client/gui/lists/XListView.h"
#include "client/gui/lists/XListViewEffect.h"
#include "client/gui/screen/XSortingOrder.h"
#include "engine/rendering/renderers/MeshRenderer.h"
#include "tests/client/gui/ListFixture.h"

using namespace XGUI;

namespace
{
class ListViewEffectTest : public ListTest
{
protected:
    void SetUp() override
    {
        ListTest::SetUp();
        Offer({{"glow.prefab", R"({"components": [{"type": "MeshRenderer"}]})"}});
        list = &Make<XListView>({100, 1000}, R"("m_ListLayout": 1, "m_WaitCreateCount": 50)");
        list->setDataCount(20);
        Steps(2);
        effects = list->AddComponent<XListViewEffect>();
        LuaState::Set("effects", Ref<XListViewEffect>(effects));
    }
    /// Where effects show, from the content's upper edge to their own.
    std::vector<int> Shown()
    {
        std::vector<int> shown;
        // Without a root nothing counts as shown. A copy stands at its item's middle, so half the
        // item's height is taken off: over item 3 it is at 380 and gives 330.
        if (Transform* root = list->content()->Find("__EffectRoot"))
            for (Transform* copy : root->children())
                if (copy->sceneObject()->activeSelf())
                    shown.push_back(static_cast<int>(
                        std::lround(-list->content()->InverseTransformPoint(copy->position()).y - 50)));
        return shown;
    }
    // Counts hidden copies too, and needs the root to exist.
    int copies() { return list->content()->Find("__EffectRoot")->childCount(); }

    XListView* list = nullptr;
    XListViewEffect* effects = nullptr;
};
} // namespace

TEST_F(ListViewEffectTest, PlaysOverOneItemAfterAnother)
{
    Clock::setTimeScale(0.5); // between items it is game time that counts, for each copy real time
    // At half speed the pause of 0.2 takes 0.4 real seconds.
    Lua("effects:PlayAnim('glow.prefab', {3, 5, 19, 7}, 1.5, 0.2)");
    StepUntil([&] { return !Shown().empty(); });
    EXPECT_EQ(Shown(), std::vector{330});
    Steps(21);
    EXPECT_EQ(Shown(), (std::vector{330, 550}));
    // Item 19 still takes its turn, so item 7 follows two pauses after item 5.
    Steps(40); // the next one is out of view
    EXPECT_EQ(Shown(), (std::vector{330, 550, 770}));
    Steps(17);
    EXPECT_EQ(Shown(), (std::vector{550, 770}));
    Steps(70);
    EXPECT_TRUE(Shown().empty());
    // Copies whose time is up are hidden and kept, and item 19 was not given one.
    EXPECT_EQ(copies(), 3);
    // The argument true includes inactive objects, since the copies are hidden by now.
    auto* renderer =
        list->content()->GetComponent<Component>()->sceneObject()->GetComponentInChildren<MeshRenderer>(true);
    EXPECT_EQ(renderer->sortingOrder, canvas->sortingOrder() + 1);

    Lua("effects:PlayAnim('glow.prefab', {1, 2}, 1.5, 0)");
    // With no pause both copies show within the call, before another frame.
    EXPECT_EQ(Shown(), (std::vector{110, 220}));
    EXPECT_EQ(copies(), 3) << "the first two serve again";
}

TEST_F(ListViewEffectTest, ANewRoundEndsTheOldOne)
{
    Lua("effects:PlayAnim('glow.prefab', {0, 1, 2}, 1, 0.2)");
    StepUntil([&] { return !Shown().empty(); });
    Lua("effects:PlayAnim('glow.prefab', {5}, 1, 0.2)");
    Steps(30);
    // The copy over item 0 is left to play on, but items 1 and 2 of the old round do not follow.
    EXPECT_EQ(Shown(), (std::vector{0, 550}));
    Lua("effects:StopAnim()");
    EXPECT_TRUE(Shown().empty());
    Lua("effects:PlayAnim('glow.prefab', {4}, 1, 0)");
    Steps(40); // the old copies' time would be up
    EXPECT_EQ(Shown(), std::vector{440});
    Lua("effects:ClearAll()");
    Step();
    EXPECT_EQ(copies(), 0);
}

TEST_F(ListViewEffectTest, PlaysOverItemsThatComeWithTheNextFrames)
{
    // With the prefab loaded beforehand, the items are what is left to wait for.
    Lua("effects:LoadTemplateAsset('glow.prefab', function() loaded = true end)");
    StepUntil([&] { return Lua("return loaded") == "true"; });
    list->setDataCount(0);
    Steps(2);
    list->setDataCount(5);
    Lua("effects:PlayAnim('glow.prefab', {0, 2}, 1, 0)");
    Steps(3);
    EXPECT_EQ(Shown(), (std::vector{0, 220}));

    // The page is hidden until it is filled.
    Lua("effects:StopAnim()");
    list->sceneObject()->SetActive(false);
    list->setDataCount(9);
    // The request has to outlast the hidden frames and take effect once the list is active.
    Lua("effects:PlayAnim('glow.prefab', {8}, 1, 0)");
    Steps(3);
    list->sceneObject()->SetActive(true);
    Steps(3);
    EXPECT_EQ(Shown(), std::vector{880});
}

TEST_F(ListViewEffectTest, MayPlayOnlyWhatWasLoadedAtTheStart)
{
    // With isPrestrain set, PlayAnim does not load the prefab by itself.
    Lua("effects.isPrestrain = true effects:PlayAnim('glow.prefab', {1}, 1, 0)");
    Steps(20);
    EXPECT_TRUE(Shown().empty());
    Lua("effects:LoadTemplateAsset('glow.prefab', function() loaded = true end)");
    StepUntil([&] { return Lua("return loaded") == "true"; });
    Lua("effects:PlayAnim('glow.prefab', {1}, 1, 0)");
    EXPECT_EQ(Shown(), std::vector{110});
}
