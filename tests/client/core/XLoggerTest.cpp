/*
 * Checks the lines XLogger writes: their head with time and frame, the formatting of values, the
 * level below which nothing is written, and record files kept apart from the log. It also covers
 * the way to CrashReports and the choice of its application id. Level, main thread number and
 * default config are static state, which the tests set before they log.
 */
#include "client/core/XLogger.h"

#include "client/core/PlugManager.h"
#include "client/core/XConfig.h"
#include "engine/device/CrashReports.h"
#include "engine/device/Device.h"
#include "engine/io/Threads.h"
#include "tests/client/ClientFixture.h"

using testing::ElementsAre;
using testing::EndsWith;
using testing::IsEmpty;
using testing::MatchesRegex;

namespace
{
class XLoggerTest : public ClientTest
{
};

constexpr const char* c_head = "\\[[0-9]{4}-[0-9]{2}-[0-9]{2} [0-9]{2}:[0-9]{2}:[0-9]{2} [0-9]{3} ";

TEST_F(XLoggerTest, EachLineTellsTimeAndFrame)
{
    Steps(3);
    // The frame is 0 here although three frames have run, because s_MainThreadId is not set yet.
    // Once it is, lines carry frame 3, including the one written from another thread.
    XLogger::WARNING("before the main thread is known");
    EXPECT_THAT(log(), ElementsAre(MatchesRegex(std::string(c_head) + "〈0〉\\] WARNING before.*")));
    XLogger::s_MainThreadId = Threads::Number();
    XLogger::INFO(35);
    XLogger::DEBUG(nullptr);
    Threads::Run([] { XLogger::INFO_Format("{0} of {1}", 1, "two"); }).Wait();
    EXPECT_THAT(TakeLog("INFO 35"), MatchesRegex(std::string(c_head) + "〈3〉\\] INFO 35"));
    EXPECT_THAT(TakeLog("DEBUG"), EndsWith("〈3〉] DEBUG "));
    EXPECT_THAT(TakeLog("1 of"), EndsWith("〈3〉] INFO 1 of two"));
    EXPECT_EQ(Lua("native.XLogger.INFO_Format('{0}-{1}', 7, true)"), "nil");
    EXPECT_THAT(TakeLog("7-True"), EndsWith("INFO 7-True"));
    // The patterns follow .NET: F2 rounds 1234.567 to 1234.57, and 00 pads 5 to 05.
    Lua("native.XLogger.INFO_Format('{0:F2} {1:00}', 1234.567, 5)");
    TakeLog("INFO 1234.57 05");
    // A pattern that cannot be parsed is logged as it stands instead of throwing, so the message
    // is not lost.
    XLogger::ERROR_Format("100% {0", 5);
    EXPECT_THAT(TakeLog("100%"), EndsWith("ERROR 100% {0"));
}

TEST_F(XLoggerTest, WarningsTellWhichLineOfAScriptAskedForIt)
{
    std::vector<std::string> places;
    Log::onLine.Add([&](const std::string&, const std::string& stack, Log::Level)
                    { places.push_back(stack); });
    Lua("local timers = native.TimerManager\ntimers.SetTimerName(5, '')\nnative.XLogger.WARNING('its own "
        "words')");
    Log::onLine.Clear();
    EXPECT_THAT(places, ElementsAre("test:2", ""));
    EXPECT_THAT(LuaFails("native.XLogger:INFO('x')"), testing::HasSubstr("call it with a dot"));
}

TEST_F(XLoggerTest, WritesNothingBelowItsLevel)
{
    Lua("native.XLogger.s_DebugLevel = native.XLogger.DebugLevel.WARNING");
    XLogger::DEBUG("a");
    XLogger::INFO_Format("{0}", "b");
    Lua("native.XLogger.INFO_Format('{0}', 'c')");
    EXPECT_THAT(log(), IsEmpty());
    XLogger::WARNING("d");
    EXPECT_EQ(log().size(), 1u);

    XLogger::s_DebugLevel = XLogger::DebugLevel::NOLOG;
    XLogger::ERROR("e");
    // With NOLOG the log stays at one line, yet the exception still reaches the crash reports.
    XLogger::ReportException("name", "message", "stack");
    EXPECT_EQ(log().size(), 1u);
    ASSERT_EQ(CrashReports::reports().size(), 1u);
    EXPECT_EQ(CrashReports::reports()[0].message, "message");
}

TEST_F(XLoggerTest, KeepsFilesOfItsOwn)
{
    std::string file = folder / "logs/deep/a.log";
    XLogger::ClearRecordLog(file);
    // Clearing a file that does not exist must not create it. Further down, clearing an existing
    // one empties it but leaves it in place.
    EXPECT_FALSE(Files::Exists(file));
    XLogger::s_DebugLevel = XLogger::DebugLevel::NOLOG;
    XLogger::RecordLog(file, "first");
    // An empty message gives a bare line break without a head, which the pattern below expects
    // between the two lines.
    XLogger::RecordLog(file, "");
    XLogger::RecordLog(file, "last", "TAG ");
    EXPECT_THAT(*Files::ReadText(file),
                MatchesRegex(std::string(c_head) + "〈0〉\\] LOG first\n\n\\[.*TAG last\n"));
    XLogger::ClearRecordLog(file);
    EXPECT_EQ(*Files::Size(file), 0u);
}

TEST_F(XLoggerTest, LinesFromManyThreadsStayWhole)
{
    constexpr int c_threads = 8, c_lines = 400;
    std::string file = folder / "a.log";
    std::vector<std::thread> threads;
    for (int thread = 0; thread < c_threads; ++thread)
        threads.emplace_back(
            [&, thread]
            {
                // Letter and length both come from the thread number: thread 2 writes 52 times
                // 'c'. A line mixed from two threads would therefore fail the comparison.
                std::string text(50 + thread, static_cast<char>('a' + thread));
                for (int i = 0; i < c_lines; ++i)
                {
                    XLogger::INFO_Format("{0} {1}.", text, i);
                    XLogger::RecordLog(file, text + ' ' + std::to_string(i) + '.');
                }
            });
    // Joined before the log and the file are read, so that the counts are final.
    for (std::thread& thread : threads)
        thread.join();

    auto check = [](const std::vector<std::string>& lines)
    {
        std::map<char, int> next;
        for (const std::string& line : lines)
        {
            ASSERT_TRUE(line.starts_with('['));
            // Skips the five bytes of "〉] ", since the bracket takes three in UTF-8; the next step
            // drops the level word. What is left must be the letters and the next number of that
            // thread, so order within a thread is checked while threads may alternate.
            std::string text = line.substr(line.find("〉] ") + 5);
            text = text.substr(text.find(' ') + 1);
            char letter = text[0];
            ASSERT_EQ(text,
                      std::string(50 + letter - 'a', letter) + ' ' + std::to_string(next[letter]++) + '.');
        }
        EXPECT_EQ(lines.size(), static_cast<std::size_t>(c_threads * c_lines));
    };
    check(log());
    std::istringstream content(*Files::ReadText(file));
    std::vector<std::string> lines;
    for (std::string line; std::getline(content, line);)
        lines.push_back(line);
    check(lines);
}

TEST_F(XLoggerTest, CrashReportsGoUnderTheConfiguredApplication)
{
    using Ids = std::vector<std::string>;
    const struct
    {
        Ids ids;
        bool isDevelopment;
        // With exactly three ids, a release build takes the second and a development build the
        // third. Lists of two or four are passed over for the deployment's own ids.
        std::string used;
    } cases[] = {{{"i", "a", "t"}, false, "a"},
                 {{"i", "a", "t"}, true, "t"},
                 {{"i", "a"}, false, "demo-android"},
                 {{"i", "a", "t", "x"}, true, "demo-development"}};
    XConfig::s_DefaultConfig = New<XConfig>();
    for (const auto& [ids, isDevelopment, used] : cases)
    {
        XConfig::s_DefaultConfig->m_BuglyAppIDs = ids;
        Device::facts.developmentBuild = isDevelopment;
        Lua("native.PlugManager.Instance:InitBugly()");
        EXPECT_EQ(CrashReports::applicationId(), used);
    }
    EXPECT_TRUE(CrashReports::handlesExceptions());
    EXPECT_EQ(PlugManager::Instance()->sceneObject()->scene(), Scenes::persistent());
}
} // namespace
