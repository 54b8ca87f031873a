/*
 * Checks a viewport that shows one page at a time, loaded by name, and a panel list that loads its
 * entries together. A test makes a viewport with Make, sets its active view through Lua in Show,
 * and waits until loading is over; a fade may still be running then. The script global "shown"
 * collects the names reported by onChange, and Shown reads and empties it. Hidden pages are kept,
 * either moved out of sight or put on a hidden layer, so the tests look at position, layer and
 * alpha.
 */
#include "client/assets/AssetCache.h"
#include "client/assets/AssetUtility.h"
#include "client/core/QualityManager.h"
#include "client/gui/base/XDefine.h"
#include "client/gui/views/XViewPanels.h"
#include "client/gui/views/XViewport.h"
#include "engine/assets/Resources.h"
#include "engine/assets/TextAsset.h"
#include "engine/ui/CanvasGroup.h"
#include "tests/client/PackageAssets.h"

using namespace XGUI;

namespace
{
class ViewportTest : public PackageAssetsTest
{
protected:
    void SetUp() override
    {
        PackageAssetsTest::SetUp();
        // The pages differ in the AnimationController of "b.prefab", which the test of animated
        // pages relies on.
        Offer({{"a.prefab", R"({"rect": {}})"},
               {"b.prefab", R"({"rect": {}, "components": [{"type": "AnimationController"}]})"}});
    }
    XViewport& Make()
    {
        // Each call makes a new viewport and points both the member and the script global at it,
        // so the helpers below speak of the newest one.
        pages = SceneObject::Make("pages")->AddComponent<XViewport>();
        LuaState::Set("pages", pages);
        Lua("shown = ''; pages.onChange:AddListener(function(name, page) shown = shown .. name .. ' ' end)");
        return *pages;
    }
    void Show(const std::string& name)
    {
        Lua("pages.activeView = '" + name + "'");
        // A load that fails also ends the wait, so the page's object may be null after Show.
        WaitUntil([this] { return !pages->loading(); });
    }
    std::string Shown() { return Lua("local s = shown; shown = ''; return s"); }
    SceneObject* Page(const std::string& name) { return pages->GetViewInfo(name)->m_GameObject; }
    bool isAway(const std::string& name) { return Page(name)->transform()->localPosition().x < -4000; }

    Ref<XViewport> pages;
};

TEST_F(ViewportTest, PagesAreLoadedOnceAndFadeIn)
{
    Make();
    Show("a.prefab");
    Ref<SceneObject> first = Page("a.prefab");
    // The page starts invisible when its load ends, and onChange is raised only once it has faded
    // in, hence nothing is heard before the twenty steps.
    EXPECT_EQ(pages->GetViewInfo("a.prefab")->canvasGroup()->alpha, 0);
    EXPECT_EQ(Shown(), "");
    Steps(20);
    EXPECT_EQ(Shown(), "a.prefab ");
    EXPECT_EQ(Lua("local event, heard = native.XGUI.XViewport.ViewportChangeEvent() "
                  "event:AddListener(function(name) heard = name end) event:Invoke('b', nil) return heard"),
              "b")
        << "scripts have events of their own";
    Show("b.prefab");
    EXPECT_TRUE(isAway("a.prefab"));
    Steps(5);
    // Five steps are too few for "b.prefab" to fade in, so it is left without an event and the
    // text holds just "a.prefab ".
    Lua("pages.activeView = 'a.prefab'");
    EXPECT_TRUE(isAway("b.prefab"));
    Steps(20);
    EXPECT_EQ(Shown(), "a.prefab ") << "the other one was left before it had faded in";
    EXPECT_EQ(Page("a.prefab"), first);
    EXPECT_FALSE(isAway("a.prefab"));
    EXPECT_EQ(pages->lastView(), "b.prefab");

    // Naming the current page again does nothing. After ResetActiveName the same name counts as a
    // change and is reported once more.
    Lua("pages.activeView = 'a.prefab'");
    Steps(20);
    EXPECT_EQ(Shown(), "");
    Lua("pages:ResetActiveName() pages.activeView = 'a.prefab'");
    Steps(20);
    EXPECT_EQ(Shown(), "a.prefab ");
    // Forgetting the name does not forget the page on show: it is still moved away when the next
    // one comes.
    Lua("pages:ResetActiveName()");
    Show("b.prefab");
    EXPECT_TRUE(isAway("a.prefab"));
    Show("a.prefab");
    Steps(20);
    Lua("pages.activeView = ''");
    TakeLog("IsNullOrEmpty");
    EXPECT_EQ(pages->activeView(), "a.prefab");
    // The pages go with the viewport, and their instances leave the cache's map.
    DestroyNow(pages->sceneObject());
    EXPECT_TRUE(AssetManagement::AssetCache::AllInstanceObjectMap().empty());
}

TEST_F(ViewportTest, AnotherPageEndsALoad)
{
    // Without a fade the event comes as soon as the page is loaded, so no extra steps are needed
    // after Show.
    Make().fadeTween = false;
    pages->activeType = XViewport::ActiveType::Layer;
    Lua("pages.activeView = 'a.prefab'");
    EXPECT_TRUE(pages->loading());
    pages->sceneObject()->SetActive(false); // a page may arrive while nobody looks
    Show("b.prefab");
    EXPECT_EQ(Shown(), "b.prefab ");
    // The overtaken load leaves an entry without an object. Asking for that page again loads it
    // properly.
    EXPECT_EQ(Page("a.prefab"), nullptr);
    Show("a.prefab");
    EXPECT_EQ(Shown(), "a.prefab ");
    EXPECT_EQ(Page("a.prefab")->layer(), XDefine::s_UILayer);
    EXPECT_EQ(Page("b.prefab")->layer(), XDefine::s_HideLayer);
    Show("b.prefab");
    EXPECT_EQ(pages->GetViewInfo("b.prefab")->canvasGroup()->alpha, 1);
}

TEST_F(ViewportTest, APageThatFailedIsTriedAgain)
{
    Make();
    Show("late.prefab");
    TakeLog("There is no asset \"late.prefab\"");
    Offer({{"late.prefab", R"({"rect": {}})"}}, "late");
    // After a failure the same name starts a new load, without ResetActiveName.
    Show("late.prefab"); // the player taps its tab again
    Steps(20);
    EXPECT_EQ(Shown(), "late.prefab ");
}

TEST_F(ViewportTest, AnotherKindOfAssetIsNoPage)
{
    Offer({{"words.txt", "words"}}, "words");
    // The text is loaded first and held, so the viewport meets an asset that is there already but
    // is of another type. The load must still end, with no page made.
    const Ref<AssetManagement::AssetInternalLoader> loader =
        AssetManagement::AssetUtility::LoadAsset<TextAsset>("words.txt");
    StepUntil([&] { return loader->IsDone(); });
    ASSERT_TRUE(loader->GetRawObject<TextAsset>());
    Make();
    Show("words.txt");
    EXPECT_EQ(Page("words.txt"), nullptr);
}

TEST_F(ViewportTest, AnAnimatedPageSettlesOutOfSightWhereTheDeviceAffordsIt)
{
    for (auto type : {XViewport::ActiveType::Active, XViewport::ActiveType::Layer})
        for (auto level : {QualityManager::QualityLevel::SLow, QualityManager::QualityLevel::Low})
        {
            // With SLow the page stands in its place as soon as loading ends. With Low it is kept
            // away at first and has come into sight twenty steps later, whichever way pages are
            // hidden.
            QualityManager::SetQuality(level, false, false);
            Make().activeType = type;
            Show("b.prefab");
            EXPECT_EQ(isAway("b.prefab"), level == QualityManager::QualityLevel::Low);
            Steps(20);
            EXPECT_FALSE(isAway("b.prefab"));
        }
}

TEST_F(ViewportTest, APageHiddenByItsLayerTakesNoTouches)
{
    for (const bool fades : {true, false})
    {
        Make().fadeTween = fades;
        pages->activeType = XViewport::ActiveType::Layer;
        auto takes = [this](const char* name)
        { return CanvasGroup::On(*Page(name)->transform()).blocksRaycasts; };
        // The first round has no page to hide, marked by an empty name. Then "b.prefab" replaces
        // "a.prefab" and the other way round, so a page that was hidden must also take touches
        // again when it returns.
        for (const auto& [shown, hidden] :
             {std::pair("a.prefab", ""), {"b.prefab", "a.prefab"}, {"a.prefab", "b.prefab"}})
        {
            Show(shown);
            Steps(20);
            EXPECT_TRUE(takes(shown)) << fades;
            EXPECT_EQ(CanvasGroup::On(*Page(shown)->transform()).alpha, 1);
            if (*hidden)
            {
                EXPECT_FALSE(takes(hidden)) << fades;
                EXPECT_EQ(CanvasGroup::On(*Page(hidden)->transform()).alpha, 0);
            }
        }
    }
}

TEST_F(ViewportTest, PagesCanBePartOfThePackage)
{
    // This bundle is set for the whole program, so it is taken back at the end, after the viewport
    // that uses it is gone.
    Resources::Use(OpenBundle({{"pages/log.prefab", R"({"rect": {}})"}}));
    pages = ObjectFromJson(
                R"({"components": [{"type": "XGUI::XViewport", "fields": {"m_LoadType": "Resources"}}]})")
                ->GetComponent<XViewport>();
    // Pages from Resources are named without the ".prefab" ending.
    pages->setActiveView("pages/log");
    StepUntil([this] { return !pages->loading(); });
    EXPECT_EQ(pages->transform()->childCount(), 1);
    DestroyNow(pages->sceneObject());
    Resources::Use(nullptr);
}

TEST_F(ViewportTest, PanelsLoadTogether)
{
    auto* panels = SceneObject::Make("panels")->AddComponent<XViewPanels>();
    LuaState::Set("panels", Ref<XViewPanels>(panels));
    // Adding a panel only lists it. Switching on and off again within one frame leaves nothing to
    // arrive, so the count is still 0 after twenty steps.
    Lua("got = 0; panels.onPanelInit:AddListener(function(name, panel) got = got + 1 end) "
        "panels:AddPanel('one', 'a.prefab', panels.transform) "
        "panels:AddPanel('two', 'a.prefab', panels.transform) "
        "panels:EnabledDisablePanel(true) panels:EnabledDisablePanel(false)");
    Steps(20);
    EXPECT_EQ(Lua("return got"), "0");
    Lua("panels:EnabledDisablePanel(true)");
    // Both panels use the same prefab, and each gets a copy of its own.
    WaitUntil([this] { return Lua("return got") == "2"; });
    EXPECT_EQ(panels->transform()->childCount(), 2);
    // The panel's name decides, not its prefab: a second "one" is refused although it asks for
    // another asset.
    EXPECT_EQ(Lua("return panels:AddPanel('one', 'b.prefab', nil)"), "false");
    TakeLog("重复增加面板 name=one");
    Lua("panels:Clear()");
    Step();
    EXPECT_EQ(panels->transform()->childCount(), 0);
    EXPECT_TRUE(AssetManagement::AssetCache::AllInstanceObjectMap().empty());
}
} // namespace
