/*
 * Checks device services that are answered by simple local means: a library loaded by path, crash
 * reports kept in a list and a text file, a folder in place of an asset pack, and plain state that
 * a test sets for the mini program and the bootstrap library. The fixture points the file roots at
 * a scratch folder, so whatever is read or written lands there. Asset packs and the mini program
 * answer in the next Step, the others at once.
 */
#include "engine/device/AssetPackRequest.h"
#include "engine/device/Bootstrap.h"
#include "engine/device/CrashReports.h"
#include "engine/device/MiniProgram.h"
#include "engine/device/SharedLibrary.h"
#include "engine/io/Files.h"
#include "tests/support/Bundles.h"
#include "tests/support/Fixture.h"
#include "tests/support/ScratchFolder.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace
{
class StandInsTest : public FrameTest
{
protected:
    void SetUp() override
    {
        FrameTest::SetUp();
        Files::SetRoots({.package = scratch.path(), .persistentData = scratch.path()});
    }
    // The base class is torn down while the roots still point to the scratch folder, and the old
    // roots come back last.
    void TearDown() override
    {
        FrameTest::TearDown();
        Files::SetRoots(before);
    }

    ScratchFolder scratch;
    // Filled when the fixture is constructed, thus before SetUp changes the roots.
    Files::Roots before = Files::roots();
};
} // namespace

TEST_F(StandInsTest, CallsALibraryThatMayBeMissing)
{
    SharedLibrary missing(scratch / "launcher.so");
    // The first argument is the answer to give when the library or the function cannot be found.
    // The same -1 comes back for KQ_Nothing below, from a library that did load.
    EXPECT_EQ(missing.Call(-1, "KQ_Start"), -1);

    SharedLibrary launcher(PC_PLATFORM);
    // Asks the library itself what it was called with, which proves that the arguments crossed
    // over whole.
    auto last = [&] { return std::string(launcher.Call<const char*>("", "PcPlatform_Last")); };
    EXPECT_EQ(launcher.Call(-1, "KQ_Pay", "s1|u|p|6|x|"), 3);
    EXPECT_EQ(last(), "KQ_Pay(s1|u|p|6|x|)");
    EXPECT_EQ(launcher.Call(-1, "KQ_UserAuthentic", static_cast<void*>(nullptr), "u"), 2);
    EXPECT_EQ(last(), "KQ_UserAuthentic(none, u)");
    EXPECT_EQ(launcher.Call(-1, "KQ_Nothing"), -1);

    // A launcher may bring its library later.
    ASSERT_TRUE(Files::Copy(PC_PLATFORM, scratch / "launcher.so"));
    // The same object that failed at the start now succeeds, so a failed load is not remembered.
    EXPECT_EQ(missing.Call(-1, "KQ_Start"), 1);
}

TEST_F(StandInsTest, CrashReportsStayInAListAndAFile)
{
    CrashReports::Initialize("app-1");
    CrashReports::ReportException("Lua", "message", "stack");
    CrashReports::EnableExceptionHandler();
    // Enabling it twice must not report twice: the list holds one report made by hand and one for
    // the uncaught exception.
    CrashReports::EnableExceptionHandler();
    Log::Exception(std::runtime_error("nobody caught this"));
    TakeLog("nobody caught this");

    ASSERT_EQ(CrashReports::reports().size(), 2u);
    EXPECT_EQ(CrashReports::applicationId(), "app-1");
    EXPECT_EQ(CrashReports::reports()[1].message, "nobody caught this");
    EXPECT_THAT(Files::ReadText(scratch / "crash-reports.txt").ValueOr(""),
                testing::AllOf(HasSubstr(" Lua: message\nstack\n"), HasSubstr("nobody caught this\n")));
    // The list keeps the newest 100. With the two from before, 202 reports have come in and the
    // last is "199".
    for (int i = 0; i < 200; ++i)
        CrashReports::ReportException("Lua", std::to_string(i), "");
    EXPECT_EQ(CrashReports::reports().size(), 100u);
    EXPECT_EQ(CrashReports::reports().back().message, "199");

    // A report of 6 MiB makes the file too large, and the next one starts it anew. That is why
    // less than 1000 bytes remain, ending with "later".
    const std::string large(6 << 20, 'x');
    CrashReports::ReportException("Lua", large, "");
    CrashReports::ReportException("Lua", "later", "");
    EXPECT_THAT(Files::ReadText(scratch / "crash-reports.txt").ValueOr(""),
                testing::EndsWith("Lua: later\n"));
    EXPECT_LT(Files::Size(scratch / "crash-reports.txt").ValueOr(0), 1000u);
}

TEST_F(StandInsTest, AFolderStandsForAnAssetPack)
{
    // Just this folder exists, so the request for "other" has to end as Unavailable.
    ASSERT_TRUE(Files::CreateFolders(scratch / "pack"));
    Ref<AssetPackRequest> pack = AssetPackRequest::Start("pack"), other = AssetPackRequest::Start("other");
    // Not done yet although the folder is there, so a caller has to wait a frame as with a real
    // download.
    EXPECT_FALSE(pack->done());
    Step();
    EXPECT_TRUE(pack->done() && other->done());
    EXPECT_EQ(pack->error(), AssetPackRequest::None);
    EXPECT_EQ(other->error(), AssetPackRequest::Unavailable);
    EXPECT_EQ(pack->PathOf("a/b.asset"), scratch / "pack/a/b.asset");
}

TEST_F(StandInsTest, TheMiniProgramAnswersInTheNextFrame)
{
    std::vector<std::string> heard;
    // The completion handler runs after either of the other two and gets the error, which is empty
    // on success; hence "over " and "over refused".
    MiniProgram::Handlers handlers{
        .success = [&](const MiniProgram::SystemInfo& info)
        { heard.push_back("height " + std::to_string(int(info.statusBarHeight))); },
        .failure = [&](const std::string& error) { heard.push_back(error); },
        .completion = [&](const std::string& error) { heard.push_back("over " + error); }};
    MiniProgram::state.info.statusBarHeight = 44;
    MiniProgram::GetSystemInfo(handlers);
    EXPECT_THAT(heard, ElementsAre());
    Step();
    // Set after the step, so it concerns the second request alone.
    MiniProgram::state.error = "refused";
    MiniProgram::GetSystemInfo(handlers);
    Step();
    EXPECT_THAT(heard, ElementsAre("height 44", "over ", "refused", "over refused"));
}

TEST_F(StandInsTest, TheBootstrapLibraryKeepsWhatItIsTold)
{
    EXPECT_NE(Bootstrap::get_arch_abi(), "");
    // The answer is an error text, and an empty one means success. The path is kept in the state,
    // and a test can script a refusal there, as with "no room".
    EXPECT_EQ(Bootstrap::use_data_dir("/patch", ""), "");
    EXPECT_EQ(Bootstrap::state.dataPath, "/patch");
    Bootstrap::state.answer = "no room";
    EXPECT_EQ(Bootstrap::use_data_dir("/patch", ""), "no room");
}
