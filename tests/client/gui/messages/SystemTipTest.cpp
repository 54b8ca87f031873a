/*
 * Drives on-screen tips through script and native calls and reads back what is visible after
 * measured amounts of time. New tips push older ones up, fade after a while and leave their text
 * objects behind for later tips. The fixture claims a development build at first, since a tip that
 * is not forced is dropped otherwise.
 */
#include "client/gui/messages/SystemTipGUI.h"
#include "engine/device/Device.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Text.h"
#include "tests/support/Fixture.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace
{
class SystemTipTest : public FrameTest
{
protected:
    void SetUp() override
    {
        FrameTest::SetUp();
        Device::facts.developmentBuild = true;
    }
    void TearDown() override
    {
        Device::facts.developmentBuild = m_wasDevelopment;
        FrameTest::TearDown();
    }

    /// From the top of the screen down, with their heights above the middle.
    static std::vector<std::string> Shown()
    {
        // Keyed by height, so two tips at the same rounded height would count as one.
        std::map<float, std::string, std::greater<>> tips;
        // Faded tips stay as children to be used again, so the alpha tells what is shown.
        for (const Transform* child : SystemTipGUI::Instance()->transform()->children())
            if (child->GetComponent<CanvasGroup>()->alpha > 0)
                tips[std::round(RectTransform::Of(const_cast<Transform*>(child))->anchoredPosition().y)] =
                    child->GetComponent<Text>()->text();
        std::vector<std::string> lines;
        for (const auto& [height, text] : tips)
            lines.push_back(text + " " + std::to_string(static_cast<int>(height)));
        return lines;
    }

private:
    // Taken when the test is constructed, before SetUp overwrites the flag.
    const bool m_wasDevelopment = Device::facts.developmentBuild;
};

TEST_F(SystemTipTest, TipsStackUpwardsAndFade)
{
    Lua("native.SystemTipGUI.ShowTip('one')");
    Step(1);
    Lua("native.SystemTipGUI.ShowTip('two') native.SystemTipGUI.ShowTip('one') "
        "native.SystemTipGUI.ShowTip('two')");
    Step(1);
    EXPECT_THAT(Shown(), ElementsAre("one 140", "two 110"));
    // Afterwards the first tip is 6.4 seconds old and gone, the second 5.4 and still there. Asking
    // again for tips on screen has added none.
    Steps(22, 0.2);
    EXPECT_THAT(Shown(), ElementsAre("two 110"));
    Steps(10, 0.2);
    EXPECT_THAT(Shown(), IsEmpty());
    SystemTipGUI::ShowTip("three");
    Step(1);
    EXPECT_THAT(Shown(), ElementsAre("three 110"));
    EXPECT_EQ(SystemTipGUI::Instance()->transform()->childCount(), 2) << "texts are used again";
}

TEST_F(SystemTipTest, TheRestWaits)
{
    SystemTipGUI::s_MaxTipNum = 2;
    for (const char* tip : {"a", "b", "c"})
        SystemTipGUI::ShowTip(tip);
    EXPECT_THAT(Shown(), ElementsAre("a 80", "b 50")) << "from the first moment on";
    Step(0.3);
    EXPECT_THAT(Shown(), ElementsAre("a 140", "b 110"));
    // After 6.5 seconds the first two are gone, and two more frames let the third rise to its
    // place.
    Steps(31, 0.2);
    Steps(2, 0.2);
    EXPECT_THAT(Shown(), ElementsAre("c 110"));
}

TEST_F(SystemTipTest, ReleasesShowForcedTipsOnlyAndKeepTheirLook)
{
    Device::facts.developmentBuild = false;
    SystemTipGUI::ShowTip("hidden");
    SystemTipGUI::ShowTip("forced", true);
    Step(0.3);
    EXPECT_THAT(Shown(), ElementsAre("forced 110"));
    Steps(17, 0.2);
    EXPECT_THAT(Shown(), IsEmpty()) << "2 seconds instead of 5";
    EXPECT_EQ(SystemTipGUI::s_FontSize, 18);
}
} // namespace
