/*
 * Plays texts through XSimpleTypeEffect and compares what the XTextMesh shows after each frame.
 * With no time per character each frame goes one step further. Completion is told a frame after
 * the typing ends, so a new Play before that leaves it untold.
 */
#include "client/gui/texts/XSimpleTypeEffect.h"
#include "tests/engine/ui/UIFixture.h"

using XGUI::XTextMesh;

namespace
{
class TypingTest : public UITest
{
protected:
    void SetUp() override
    {
        UITest::SetUp();
        text = &Add<XTextMesh>("text");
        typing = text->AddComponent<XSimpleTypeEffect>();
        typing->secondPerChar = 0;
        typing->onComplete.Add([this] { ++completed; });
    }
    /// What shows after each of the next frames, up to the end.
    std::vector<std::string> Typed(const std::string& content)
    {
        typing->Play(content);
        std::vector<std::string> shown;
        // The limit lets typing that never ends fail the comparison instead of hanging.
        while (!typing->isDone() && shown.size() < 100)
        {
            Step();
            shown.push_back(text->text());
        }
        return shown;
    }

    XTextMesh* text = nullptr;
    XSimpleTypeEffect* typing = nullptr;
    int completed = 0;
};
} // namespace

TEST_F(TypingTest, ColouredPartsShowInTheirColourWhileTheyAreTyped)
{
    using testing::ElementsAre;
    EXPECT_THAT(Typed("你<i>"), ElementsAre("你", "你<", "你<i", "你<i>"));
    typing->UseColorCode = true;
    const std::string tag = "<Color=#ff0000>", end = "</color>";
    // An end tag is added while the coloured part is still open, and the real one takes a frame in
    // which nothing changes.
    EXPECT_THAT(Typed("ab" + tag + "cd</color>e"),
                ElementsAre("a", "ab", "ab" + tag + "c" + end, "ab" + tag + "cd" + end,
                            "ab" + tag + "cd" + end, "ab" + tag + "cd" + end + "e"));
    EXPECT_THAT(Typed("<color=red>a</color>"), ElementsAre("<color=red>a</color>", "<color=red>a</color>"));
    EXPECT_THAT(Typed("1<2"), ElementsAre("1", "1<", "1<2"));
    EXPECT_EQ(completed, 0) << "told in the frame after";
}

TEST_F(TypingTest, ItTakesItsTimeAndTellsOnceWhenItIsDone)
{
    Clock::setTimeScale(0); // real time counts
    typing->secondPerChar = 0.1f;
    typing->Play("abc");
    Steps(9);
    EXPECT_EQ(text->text(), "a");
    typing->Finish();
    EXPECT_EQ(text->text(), "abc");
    EXPECT_EQ(completed, 0);
    Steps(3);
    EXPECT_EQ(completed, 1);

    // This replaces the counter. What a listener throws ends up in the log and does not stop the
    // frame.
    typing->onComplete = [] { throw std::runtime_error("no listener"); };
    typing->Play();
    EXPECT_EQ(text->text(), "");
    typing->Finish();
    Step();
    TakeLog("no listener");
    // The scale is shared, and zero would hold up later tests.
    Clock::setTimeScale(1);
}
