/*
 * Checks how the log page keeps, shortens, filters and shows lines. The records and the filtered
 * view are reached through static functions of the page, so the tests can look at them with or
 * without an open page. Lines come in either straight through the page's receiver or through Log,
 * and the second way works only while the profiler listens. Buttons change the filter, and the
 * list and the details text follow from it.
 */
#include "client/devtools/profiler/XProfilerLoggerPage.h"
#include "tests/client/devtools/OverlayFixture.h"

using Page = XProfilerLoggerPage;
using testing::ElementsAre;

namespace
{
class LoggerTest : public OverlayTest
{
protected:
    // Calls the receiver directly, so a line is recorded whether or not the profiler is listening
    // to Log. The made-up stack lets a test recognise the line in the details.
    void Write(Log::Level level, const std::string& text)
    {
        Page::OnlogMessageReceived(text, "stack of " + text, level);
    }
    static std::vector<std::string> Shown()
    {
        std::vector<std::string> lines;
        for (const Page::LoggerInfo* line : Page::showRecordLogs())
            lines.push_back(line->p_Message);
        return lines;
    }
};

TEST_F(LoggerTest, KeepsTheLatestLines)
{
    // The numbers run from 0 to 1004. With "6" as the oldest one left, 1004 - 6 + 1 = 999 lines
    // are kept, and the view has to drop the same lines as the record.
    for (int i = 0; i < 1005; ++i)
        Write(Log::Level::Info, std::to_string(i));
    EXPECT_EQ(Page::recordLogs().size(), Page::m_MaxLogNum);
    EXPECT_EQ(Page::recordLogs().front()->p_Message, "6");
    EXPECT_EQ(Page::showRecordLogs().front()->p_Message, "6");

    // Lengths count characters.
    for (const auto& [length, kept] : {std::pair(2000, 2000), {2001, 1999}})
    {
        std::string text;
        for (int i = 0; i < length; ++i)
            text += "好";
        Write(Log::Level::Info, text);
        // The character takes three bytes in UTF-8. 2000 of them stay whole at 6000 bytes, while
        // 2001 are cut to 1999, which is 5997 bytes; a limit counted in bytes would fail both.
        EXPECT_EQ(Page::recordLogs().back()->p_Message.size(), std::size_t(kept) * 3) << length;
    }
}

TEST_F(LoggerTest, ShowsWhatPassesTheFilter)
{
    XProfiler::ActivedProfiler(true);
    Log::Info("plain");
    SceneObject* page = OpenPage("LoggerPage");
    auto press = [&](const char* name)
    { Click(At<XGUI::XButton>(page, std::string("Horizontal Layout/Buttons/") + name)); };
    // Removes "plain" and whatever else was recorded while the page opened, so that the lists
    // below can be exact.
    press("clear");
    Write(Log::Level::Info, "a");
    Write(Log::Level::Warning, "b");
    Write(Log::Level::Error, "c");
    Write(Log::Level::Exception, "d");
    EXPECT_THAT(Shown(), ElementsAre("a", "b", "c", "d"));
    press("btn2");
    // Written while only warnings are shown: it stays out of the view now, but is recorded and
    // turns up after "btn0".
    Write(Log::Level::Info, "e");
    EXPECT_THAT(Shown(), ElementsAre("b"));
    press("btn3");
    // Exceptions pass the same filter as errors.
    EXPECT_THAT(Shown(), ElementsAre("c", "d"));
    Step();
    const std::string list = "Horizontal Layout/ListView";
    EXPECT_THAT(Rows(page, list), ElementsAre("<color=#FF0000>c</color>", "<color=#FF0000>d</color>"));
    press("btn0");
    EXPECT_THAT(Shown(), ElementsAre("a", "b", "c", "d", "e"));

    // Row 1 shows "b". The reference is kept because the row is used again after its line has been
    // cleared.
    const Ref<SceneObject> row = At<XGUI::XListView>(page, list).GetItemRenderer(1)->gameObject();
    row->GetComponent<Toggle>()->setIsOn(true);
    const auto& details = At<Text>(page, "Horizontal Layout/Scroll View/Viewport/Content");
    EXPECT_EQ(details.text(), "b\n\nstack of b");
    // A row whose line is gone by now shows nothing else.
    row->GetComponent<Toggle>()->SetIsOnWithoutNotify(false);
    press("clear");
    Write(Log::Level::Info, "new");
    // The toggle was switched off silently above, so this counts as a change and notifies. One
    // line is left and row 1 has none, so the old details stay.
    row->GetComponent<Toggle>()->setIsOn(true);
    EXPECT_EQ(details.text(), "b\n\nstack of b");

    XProfiler::ActivedProfiler(false);
    // Goes through Log on purpose, since Write would reach the record even with the profiler off.
    // Switching the profiler on again does not by itself make the next line count.
    Log::Info("not heard");
    XProfiler::ActivedProfiler(true);
    Log::Info("nor this");
    EXPECT_THAT(Shown(), ElementsAre("new"));
}
} // namespace
