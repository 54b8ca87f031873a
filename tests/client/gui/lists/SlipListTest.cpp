/*
 * Starts selection runs on a list from Lua, steps the frames and checks where the highlight rests
 * and when the finish callback sets the Lua global `done`. The fixture puts a button into the item
 * template, so the highlighted item can be read from the selected state of the list's buttons. Lua
 * and the tests share `done`, which has to be reset before a further run can be judged.
 */
#include "client/gui/controls/XButton.h"
#include "client/gui/lists/XSlipListView.h"
#include "tests/client/gui/ListFixture.h"

using namespace XGUI;

namespace
{
class SlipListTest : public ListTest
{
protected:
    void SetUp() override
    {
        ListTest::SetUp();
        list = &Make<XSlipListView>({200, 320}, R"("m_WaitCreateCount": 20)");
        list->itemTemplate()->transform()->GetChild(0)->AddComponent<XButton>();
        LuaState::Set("list", Ref<XSlipListView>(list));
        Lua("done = false list.onFinishFun = function() done = true end");
    }
    /// The item that shows as selected; -1 for none.
    int selected() const
    {
        int found = -1;
        for (const auto& [index, item] : list->listItems())
            if (item->gameObject()->GetComponentInChildren<XButton>()->isSelected())
            {
                EXPECT_EQ(found, -1) << "only one";
                found = index;
            }
        return found;
    }
    bool isDone() { return Lua("return done") == "true"; }

    XSlipListView* list = nullptr;
};
} // namespace

TEST_F(SlipListTest, TheHighlightSlowsDownAndStopsOnTheChosenItem)
{
    list->setDataCount(10);
    Step();
    Lua("list:PlayCheckAnim(23, 2)");
    EXPECT_EQ(selected(), 0);
    double seconds = 0, last = 0, longest = 0;
    // `before` begins at 0 because item 0 already has the highlight. The limit of 60 seconds ends
    // the loop if the run does not finish.
    for (int before = 0; !isDone() && seconds < 60; seconds += 0.02)
    {
        Step();
        if (int now = selected(); now != -1 && now != before)
        {
            before = now;
            longest = std::max(longest, seconds - last);
            last = seconds;
        }
    }
    // With 10 items, 23 makes two rounds and 3 more, which is the third item, index 2.
    EXPECT_EQ(selected(), 2) << "the third";
    EXPECT_GE(seconds, 1.75);
    EXPECT_NEAR(longest, 0.9, 0.1);
}

TEST_F(SlipListTest, ARunCanBeStopped)
{
    Lua("list:PlayCheckAnim(1, 1)"); // there is nothing to choose from
    EXPECT_TRUE(isDone());
    Lua("done = false");
    list->setDataCount(10);
    Step();
    Lua("list:PlayCheckAnim(1, 0.1) list:PlayCheckAnim(2, 0.1)");
    Steps(20);
    Lua("list:CloseCheckAnim()");
    int stopped = selected();
    // Both runs started above must be over: one left behind would move the highlight or set `done`
    // in these steps.
    Steps(1000);
    EXPECT_EQ(selected(), stopped);
    EXPECT_FALSE(isDone());
}

TEST_F(SlipListTest, ARunGoesOnOnceItsPageIsShown)
{
    list->setDataCount(10);
    Step();
    for (bool isHiddenFirst : {true, false})
    {
        list->sceneObject()->SetActive(!isHiddenFirst);
        Lua("done = false list:PlayCheckAnim(2, 0.1)");
        list->sceneObject()->SetActive(false);
        Steps(5);
        list->sceneObject()->SetActive(true);
        StepUntil([this] { return isDone(); });
        // Hiding and showing the page again must not repeat a finished run.
        list->sceneObject()->SetActive(false);
        list->sceneObject()->SetActive(true);
        Lua("done = false");
        Steps(500);
        EXPECT_FALSE(isDone()) << "once";
    }
}
