/*
 * Tests that a start killed at any of many moments is mended by the next one. The test launches
 * its own program again as a second process, which runs a single start on the same folders and
 * server and is killed after a chosen number of requests. Then a start in this process must bring
 * all files up to date. In some rounds the mending is left out, so that a new version meets the
 * remains of the old one.
 */
#include "tests/client/launch/LaunchFixture.h"

#include <csignal>

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>

using testing::ElementsAre;

namespace
{
// Environment variables that carry the folder and the server's address to the second process. The
// first also tells that process what it is.
constexpr const char* c_home = "VIRAD_TEST_HOME";
constexpr const char* c_server = "VIRAD_TEST_SERVER";

class KilledStartTest : public LaunchTest
{
protected:
    void SetUp() override
    {
        // The process to be killed gets all from this one.
        if (getenv(c_home))
            ClientTest::SetUp();
        else
            LaunchTest::SetUp();
    }

    /// One start in a process of its own, on this test's folders and server.
    pid_t StartProcess() const
    {
        // Set here because the new process takes over this one's environment.
        setenv(c_home, folder.path().c_str(), 1);
        setenv(c_server, server.address().c_str(), 1);
        // The test to be run is disabled, so that an ordinary run passes it by, and has to be
        // asked for by both options.
        const char* arguments[] = {"start", "--gtest_filter=KilledStartTest.DISABLED_OneStart",
                                   "--gtest_also_run_disabled_tests", "--gtest_brief=1", nullptr};
        posix_spawn_file_actions_t silent;
        posix_spawn_file_actions_init(&silent);
        posix_spawn_file_actions_addopen(&silent, STDOUT_FILENO, "/dev/null", O_WRONLY, 0);
        pid_t process = 0;
        EXPECT_EQ(posix_spawn(&process, "/proc/self/exe", &silent, nullptr,
                              const_cast<char* const*>(arguments), environ),
                  0);
        posix_spawn_file_actions_destroy(&silent);
        // Removed at once, or later code in this process would take itself for the one to be
        // killed. The server's address may stay, as it is read only after this one is found.
        unsetenv(c_home);
        return process;
    }
};

/// The process that the next test kills.
TEST_F(KilledStartTest, DISABLED_OneStart)
{
    const char* home = getenv(c_home);
    if (!home)
        GTEST_SKIP() << "only for the next test";
    const std::string root = home;
    Files::SetRoots({.programData = root + "/program",
                     .package = root + "/package",
                     .persistentData = root + "/data",
                     .privateFolder = root + "/private",
                     .album = root + "/album"});
    preferences = root + "/preferences";
    urls = {getenv(c_server)};
    Start();
}

TEST_F(KilledStartTest, TheNextStartMakesItGood)
{
    Ship("0", {});
    int killed = 0;
    for (int round = 0; round < 12; ++round)
    {
        const std::string version = std::to_string(round);
        SCOPED_TRACE(version);
        std::vector<File> files;
        for (int i = 0; i < 8; ++i)
        {
            // Half of the files change with each version.
            const std::string mark = i % 2 ? version : "same";
            // Files 0 and 4 are script bundles as well, which are replaced in another way than
            // plain files.
            files.push_back({"01/f" + std::to_string(i), mark + std::string(20'000, '.'),
                             i % 4 ? c_launch : c_launch | c_script});
        }
        Serve(version, files);

        // The server counts on through all rounds, so the moment is measured from here.
        const std::size_t before = server.requests().size();
        const pid_t process = StartProcess();
        // Somewhere after each of its requests, or while it stores its records.
        const std::size_t requests = before + std::size_t(round % 8) + 1;
        // Round 9, for example, waits for the second request, as 9 % 8 is 1. Round 7 waits until
        // the new list has been stored.
        const auto isTime = [&]
        { return round % 8 < 7 ? server.requests().size() >= requests : Saved("files") == Served("files"); };
        int state = 0;
        pid_t ended = 0;
        // waitpid gives 0 while the process runs. If it ends by itself before the moment comes,
        // there is nothing left to kill.
        while (!isTime() && (ended = waitpid(process, &state, WNOHANG)) == 0)
            std::this_thread::sleep_for(std::chrono::microseconds(50));
        if (ended == 0)
        {
            // A further 0 to 1.8 ms spreads the kills over the work that follows a request.
            std::this_thread::sleep_for(std::chrono::microseconds(round % 7 * 300));
            kill(process, SIGKILL);
            waitpid(process, &state, 0);
        }
        // Either our kill or a clean exit will do; a crash or a failed check in the other process
        // ends the test.
        ASSERT_TRUE(WIFSIGNALED(state) ? WTERMSIG(state) == SIGKILL : WEXITSTATUS(state) == 0) << state;
        killed += WIFSIGNALED(state);

        if (round % 3 == 0)
            continue; // the next version comes over the ruins
        Start();
        for (const File& file : files)
            EXPECT_EQ(Saved(file.path), file.content) << file.path;
        EXPECT_EQ(Saved("files"), Served("files"));
        // A second start asks for the version alone, which shows that the first left nothing to
        // fetch.
        Start();
        EXPECT_THAT(Asked(), ElementsAre("version.txt"));
    }
    // If every process had finished in time, the rounds would have proved nothing.
    EXPECT_GT(killed, 0);
}
} // namespace
