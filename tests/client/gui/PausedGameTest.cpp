/*
 * Stops the game clock and checks that menu widgets still finish what they do. SetUp sets the time
 * scale to zero after the base fixture is ready; the tests then run plain frames and look at the
 * end state of knobs, clicks, tabs, pages, tips and alerts. A widget that measured its delays or
 * fades in scaled time would never get there, and its expectation would fail.
 */
#include "client/gui/controls/XNormalButton.h"
#include "client/gui/controls/XToggle.h"
#include "client/gui/lists/XTabListView.h"
#include "client/gui/messages/SystemTipGUI.h"
#include "client/gui/messages/XAlert.h"
#include "client/gui/touch/XDoubleClick.h"
#include "client/gui/views/XViewport.h"
#include "engine/ui/CanvasGroup.h"
#include "tests/client/gui/WidgetCases.h"
#include "tests/client/PackageAssets.h"
#include "tests/engine/ui/UIFixture.h"

using namespace XGUI;

/// A menu is used while the game stands still, or goes in slow motion.
class PausedGameTest : public UITestOf<PackageAssetsTest>
{
protected:
    void SetUp() override
    {
        UITestOf::SetUp();
        // At a scale of zero scaled time does not advance at all, however many frames are run.
        Clock::setTimeScale(0);
    }
};

TEST_F(PausedGameTest, ControlsAnswerThePlayer)
{
    auto& toggle = Add<XToggle>("toggle", {100, 40});
    // The knob is a child of the toggle, so its localPosition can be compared with EndVec3
    // directly.
    toggle.m_MoveGameObject = &Add<RectTransform>("knob", {30, 30}, {0, 0}, toggle.transform());
    Step();
    PointerEvent event;
    toggle.OnPointerClick(event);
    // The knob travels over several frames, and the exact end position is expected once they are
    // through.
    Steps(20);
    EXPECT_EQ(toggle.m_MoveGameObject->localPosition(), toggle.EndVec3);

    auto& button = Add<XNormalButton>("button");
    auto& clicks = Add<XDoubleClick>("clicks");
    int longPresses = 0, clickCount = 0;
    button.onLongClickHandler = [&] { ++longPresses; };
    clicks.onClickCount = [&](int count) { clickCount = count; };
    event.clickCount = 1;
    // No OnPointerUp follows, so the button counts as held through the coming 30 frames. The long
    // press has to come exactly once in that time, not again and again.
    button.OnPointerDown(event);
    // A single click can be told only after the wait for a second one is over, which is why the
    // count is looked at after the frames.
    clicks.OnPointerClick(event);
    Steps(30);
    EXPECT_EQ(longPresses, 1);
    EXPECT_EQ(clickCount, 1);

    // Three tabs with three rows each; Inner serves both as the view of the rows and as the list
    // in it.
    const WidgetCase tabList{"XGUI::XTabListView",
                             R"("m_templateItem": {"ref": "Item"}, "totalCount": 3, "viewChildCount": 3,
                                "m_listViewRect": {"ref": "Inner"}, "m_childList": {"ref": "Inner"})",
                             "",
                             {}};
    auto* tabs = MakeWidget(tabList, *canvas->transform())->GetComponent<XTabListView>();
    tabs->sceneObject()->SetActive(true);
    int opened = 0;
    // The listener is there before ForceRefresh, so the single call expected below is counted over
    // the refresh and the opening together.
    tabs->onRefresh()->AddListener([&] { ++opened; });
    tabs->ForceRefresh();
    Steps(2);
    tabs->OpenExpanded(0, 2);
    Steps(20);
    EXPECT_EQ(opened, 1);
}

TEST_F(PausedGameTest, PagesAppearAndTipsLeave)
{
    Offer({{"menu.prefab", R"({"rect": {}})"}});
    auto& pages = Add<XViewport>("pages");
    pages.setActiveView("menu.prefab");
    // The info may be null at first and its object may come later still, so both are awaited
    // before canvasGroup is asked for below.
    StepUntil([&]
              { return pages.GetViewInfo("menu.prefab") && pages.GetViewInfo("menu.prefab")->m_GameObject; });
    // The page fades in after it has loaded, so its alpha is looked at some frames later.
    Steps(30);
    EXPECT_EQ(pages.GetViewInfo("menu.prefab")->canvasGroup()->alpha, 1);

    SystemTipGUI::ShowTip("Saved", true);
    Ref<CanvasGroup> tip = SystemTipGUI::Instance()->sceneObject()->GetComponentInChildren<CanvasGroup>();
    ASSERT_TRUE(tip);
    // These frames have to cover the whole life of the tip, up to an alpha of exactly 0.
    Steps(200);
    EXPECT_EQ(tip->alpha, 0);

    const WidgetCase messages{
        "XGUI::XAlert", R"("m_Template": {"ref": "Item"}, "m_itemMask": {"ref": "Content"})", "", {}};
    auto* alert = MakeWidget(messages, *canvas->transform())->GetComponent<XAlert>();
    alert->sceneObject()->SetActive(true);
    int closed = 0;
    alert->onCloseFunLua()->AddListener([&] { ++closed; });
    // The second round shows that an alert which has closed once can be shown and closed again.
    for (int i = 0; i < 2; ++i)
    {
        alert->ShowAlert("Saved", true, 0, false);
        Steps(200);
    }
    EXPECT_EQ(closed, 2);
}
