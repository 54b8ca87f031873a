#include "engine/io/Files.h"
#include "tests/support/Bundles.h"
#include "tests/support/ScratchFolder.h"

#include <chrono>

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <signal.h>

using testing::AllOf;
using testing::EndsWith;
using testing::HasSubstr;
using testing::StartsWith;

namespace
{
/// The program itself, run as a child.
class ProgramTest : public testing::Test
{
protected:
    /// All that it prints, and its exit code in the last line.
    std::string Run(const std::string& options, const std::string& before = "")
    {
        std::string command =
            before +
            "env -u DISPLAY -u WAYLAND_DISPLAY XDG_RUNTIME_DIR=/tmp timeout 60 " PROGRAM " --content " +
            scratch.path() + " --storage " + scratch / "storage" + " " + options + " 2>&1; echo $?";
        std::unique_ptr<FILE, int (*)(FILE*)> output(popen(command.c_str(), "r"), pclose);
        std::string text;
        char piece[1000];
        while (std::fgets(piece, sizeof piece, output.get()))
            text += piece;
        return text;
    }
    void Script(const std::string& source) { ASSERT_TRUE(Files::Write(scratch / "main.lua", source)); }
    /// One whose function `step` runs in each frame.
    void SteppingScript(std::string source)
    {
        source += R"(
            local host = native.SceneObject("host"):AddComponent("Component")
            host:StartRoutine(native.util.routine(function()
                while true do coroutine.yield() step() end
            end)))";
        Script(source);
    }

    ScratchFolder scratch;
};
} // namespace

TEST_F(ProgramTest, StartsTheFirstSceneOfThePackage)
{
    ASSERT_TRUE(Files::Write(
        scratch / "scenes.bundle",
        BundleBytes({{"Scenes/First.scene",
                      R"({"objects": [{"name": "start", "components": [{"type": "HierarchyInspector"}]}]})"},
                     {"Scenes/Another.scene", R"({"objects": [{"name": "other"}]})"}})));
    EXPECT_EQ(Run("--headless --step 0.1 --frames 10"), "start: Transform HierarchyInspector\n\n0\n");
}

TEST_F(ProgramTest, EveryClockAdvancesByTheStep)
{
    SteppingScript(R"(
        local clock = native.Clock
        local began = clock.utcTicks
        function step()
            if clock.frameCount == 4 then
                print(string.format("%.2f %.2f %.2f %d", clock.time, clock.unscaledTime, clock.realtimeSinceStartup,
                                    (clock.utcTicks - began) // 10000))
            end
        end)");
    EXPECT_EQ(Run("--headless --step 100 --frames 5"), "400.00 400.00 400.00 400000\n0\n");
}

TEST_F(ProgramTest, HeadlessKeepsRealTimeAndTheFrameRate)
{
    SteppingScript(R"(
        native.Clock.targetFrameRate = 50
        function step() if native.Clock.frameCount == 26 then print(native.Clock.time) end end)");
    auto start = std::chrono::steady_clock::now();
    double gameTime = std::stod(Run("--headless --frames 26"));
    std::chrono::duration<double> realTime = std::chrono::steady_clock::now() - start;
    EXPECT_GE(gameTime, 0.5);
    EXPECT_LT(gameTime, realTime.count() + 0.02);
}

TEST_F(ProgramTest, TheGameSeesItsOwnCommandLineAlone)
{
    Script(R"(
        local words = {}
        for _, word in pairs(native.Device.commandLine) do words[#words + 1] = word end
        print(table.concat(words, "|", 2), native.Device.platform.name, native.Screen.width, native.Screen.height)
        native.Application.Quit(5))");
    EXPECT_EQ(Run("--headless --phone --size 800x600 -- uid:7 --headless ''"),
              "uid:7|--headless|\tAndroid\t800\t600\n5\n");
    EXPECT_EQ(Run("--headless"), "\tOther\t1280\t720\n5\n");
}

TEST_F(ProgramTest, SavesTheFramesAskedFor)
{
    SteppingScript("function step() print('frame ' .. native.Clock.frameCount) end");
    std::string last = scratch / "last.png", third = scratch / "third.png", never = scratch / "never.png";
    std::string options = "--headless --size 64x32 --step 0.1 --frames 4 --picture " + last + " --picture '" +
                          third + "@frame 2'";
    EXPECT_THAT(Run(options), EndsWith("frame 4\n0\n"));
    for (const std::string& picture : {last, third})
        EXPECT_THAT(Files::ReadBytes(picture).ValueOr(""), StartsWith("\x89PNG")) << picture;
    EXPECT_THAT(Run(options + " --picture '" + never + "@frame 9'"),
                EndsWith("No picture " + never + ": no log line with \"frame 9\" came\n1\n"));
}

TEST_F(ProgramTest, AFaultyStartSaysSoInOneLine)
{
    const std::string prefix = "virad: ";
    EXPECT_EQ(Run("--headless"),
              prefix + "nothing to start in " + scratch.path() + ": no scenes.bundle (see --help)\n2\n");
    Script("native.Application.Quit()");
    EXPECT_EQ(Run("--headless"), "0\n");
    const std::pair<const char*, const char*> cases[] = {
        {"--nonsense", "unknown option --nonsense"},
        {"--headless nonsense", "unknown word nonsense"},
        {"--frames", "--frames needs a value"},
        {"--frames 5.5", "--frames: \"5.5\" is no number above 0"},
        {"--step nan", "--step: \"nan\" is no number above 0"},
        {"--size 800", "--size: \"\" is no number above 0"},
        {"--content /no/such/folder", "there is no content folder /no/such/folder"},
        {"--storage /dev/null/x", "the storage folder cannot be used: "},
        {"--ca /no/such/file", "--ca: "}};
    for (auto [options, message] : cases)
        EXPECT_THAT(Run(options), AllOf(StartsWith(prefix + message), EndsWith(" (see --help)\n2\n")));
    EXPECT_EQ(Run(""), prefix + "There is no display; --headless needs none\n1\n");
    Script("error('broken')");
    EXPECT_THAT(Run("--headless"),
                AllOf(StartsWith(prefix), HasSubstr("main.lua:1: broken"), EndsWith("\n1\n")));
    ASSERT_TRUE(Files::Write(scratch / "scenes.bundle", "damaged"));
    Script("");
    EXPECT_THAT(Run("--headless"), AllOf(StartsWith(prefix), EndsWith("\n1\n")));
}

TEST_F(ProgramTest, AStrictRunEndsAtTheFirstError)
{
    for (const char* fault : {"error('broken')", "native.XLogger.ERROR('broken')"})
    {
        SteppingScript("native.SceneObject('other'):AddComponent('Component'):StartRoutine("
                       "native.util.routine(function() coroutine.yield() " +
                       std::string(fault) +
                       " end)) function step() if native.Clock.frameCount > 5 then print('went on') end end");
        EXPECT_THAT(Run("--headless --step 0.1 --frames 9"), AllOf(HasSubstr("went on"), EndsWith("\n0\n")));
        EXPECT_THAT(Run("--headless --step 0.1 --frames 9 --strict"),
                    AllOf(HasSubstr("broken"), testing::Not(HasSubstr("went on")), EndsWith("\n3\n")));
    }
}

TEST_F(ProgramTest, AFileThatMayNotGrowEndsNothing)
{
    Script(R"(
        native.LocalPrefs.SetString("long", string.rep("x", 100000))
        native.LocalPrefs.Save()
        native.Application.Quit())");
    EXPECT_THAT(Run("--headless", "ulimit -f 10; "), AllOf(HasSubstr("File too large"), EndsWith("\n0\n")));
}

TEST_F(ProgramTest, ScriptsThatTakeAllMemoryLeaveTheGameItsOwn)
{
    Script(R"(
        kept = {}
        local function fill()
            local size = 100000000
            while size > 10000 do
                local isMade, stream = pcall(native.Network.ByteStream, size)
                if isMade then kept[#kept + 1] = stream else size = size // 2 end
            end
        end
        local host = native.SceneObject("host"):AddComponent("Component")
        host:StartRoutine(native.util.routine(function()
            coroutine.yield()
            fill()
            print(#kept > 5 and #kept < 100 and "refused" or #kept .. " made")
            for i = 1, 20 do
                coroutine.yield()
                -- The first one starts the thread for all that comes from the web.
                native.SceneObject("more"):AddComponent("XGUI::XImage").imageUrl = "http://127.0.0.1:9/none.png"
            end
            kept = nil
            collectgarbage()
            coroutine.yield() coroutine.yield()
            print(pcall(native.Network.ByteStream, 100000000) and "free again")
            native.Application.Quit()
        end)))");
    EXPECT_THAT(Run("--headless --step 0.1"), AllOf(StartsWith("refused\n"), EndsWith("free again\n0\n")));
}

TEST_F(ProgramTest, ASignalStopsItCleanly)
{
    // The refusal holds the player, not whoever runs the program.
    Script(R"(
        native.Application.AddQuitFilter(function() return false end)
        native.Clock.targetFrameRate = 100
        print("running"))");
    for (std::string signal : {"INT", "TERM"})
    {
        std::string log = scratch / signal;
        std::string command = PROGRAM " --content " + scratch.path() + " --storage " + scratch / "storage" +
                              " --headless > " + log + " 2>&1 & for i in {1..300}; do grep -qs running " +
                              log + " && break; sleep 0.1; done; kill -" + signal + " $!; wait $!";
        int status = std::system(("bash -c '" + command + "'").c_str());
        EXPECT_EQ(WEXITSTATUS(status), 0) << signal;
        EXPECT_EQ(Files::ReadText(log).ValueOr(""), "running\n");
    }
}
