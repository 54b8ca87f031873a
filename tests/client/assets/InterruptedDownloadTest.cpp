/*
 * Runs this same test binary a second time as a downloading player, then kills it and troubles its
 * server, its network and its disk to see that files still arrive whole. The fixture writes a list
 * of files into a folder and serves their contents; the child learns folder, address and speed
 * from its environment and prints lines about what happens, which the parent reads through a pipe
 * to time the next blow. Files on disk are compared with the served contents, and the server
 * counts requests for files already saved.
 */
#include "client/assets/AssetBundleManager.h"
#include "client/assets/AssetDownloadManager.h"
#include "client/assets/AssetManager.h"
#include "client/assets/BackgroundDownloadMultiQueue.h"
#include "client/assets/DefaultAssetLoaderOptions.h"
#include "engine/assets/JsonRecord.h"
#include "engine/io/Digest.h"
#include "engine/io/Threads.h"
#include "tests/client/ClientFixture.h"
#include "tools/server/WebServer.h"

#include <csignal>

#include <fcntl.h>
#include <spawn.h>
#include <sys/resource.h>
#include <sys/wait.h>

using namespace AssetManagement;
using namespace std::chrono_literals;

namespace
{
constexpr int c_files = 3000;
constexpr const char* c_folder = "VIRAD_TEST_FOLDER"; ///< what the player's program is told, as are the next
constexpr const char* c_server = "VIRAD_TEST_SERVER";
constexpr const char* c_speed = "VIRAD_TEST_SPEED";
const std::string c_large = "0/0"; ///< comes first, and is written in several parts

class Options : public DefaultAssetLoaderOptions
{
public:
    std::int32_t GetDownLoaderMaxNum() const override { return 4; }
    bool GetAssetBundleIsBuildin(const std::string&) const override { return false; }
};

/// The player's program, which the other test starts and kills: it fetches in the background what is not saved yet.
class DISABLED_Player : public ClientTest
{
};

// The DISABLED_ prefix keeps googletest from running this in an ordinary run; Player passes the
// flag that allows it.
TEST_F(DISABLED_Player, Downloads)
{
    ASSERT_TRUE(std::getenv(c_folder)) << "runs as part of another test";
    // A write beyond the file size limit raises this signal, which by default ends the process.
    // Ignored, it leaves the write to fail with EFBIG, the error that the parent waits for.
    std::signal(SIGXFSZ, SIG_IGN);
    const std::string home = std::getenv(c_folder);
    Files::SetRoots({.package = home, .persistentData = home});
    AssetDefine::Reset();
    AssetDefine::RemoteDownloadUrl = AssetDefine::RemoteSpareUrls.emplace_back(std::getenv(c_server));
    AssetBundleManager::testlog = false;
    AssetManager::Instance()->Initialize(New<Options>());

    // It tells what happens to it, a line each.
    AssetDownloadManager::Instance()->onComplete.Add(
        [](AssetDownloader* loader)
        { std::puts(loader->Error().empty() ? "saved" : loader->Error().c_str()); });
    Log::onLine.Add(
        [](const std::string& text, const std::string&, Log::Level)
        {
            if (text.find("下载超时重试修复") != text.npos)
                std::puts("timed out");
        });

    const Ref<XAssetsFiles> list = *FromJson<XAssetsFiles>(*Files::ReadText(home + "/files"));
    FileQueue::FileList needed;
    // A restarted player asks only for what the previous ones did not finish.
    for (const Ref<XAssetsFiles::FileStruct>& file : list->p_AllFiles)
        if (AssetManager::Instance()->IsNeedDownloadAssetBundle(file->path))
            needed.push_back(file);
    BackgroundDownloadMultiQueue& queue = *BackgroundDownloadMultiQueue::Instance();
    queue.SetFiles(needed);
    queue.StartAutoDownload();

    const int speed = std::stoi(std::getenv(c_speed));
    auto last = std::chrono::steady_clock::now();
    const auto end = last + 120s;
    while (!queue.totalNeedDownload().empty() && last < end)
    {
        MainThread::WaitForPost(200us);
        const auto now = std::chrono::steady_clock::now();
        // Game time is real time multiplied by the speed: at 100, a timeout of 30 seconds passes
        // in 0.3.
        Step(std::chrono::duration<double>(now - std::exchange(last, now)).count() * speed);
        // Output to a pipe is buffered in blocks, so without this the parent would wait for lines
        // that were already printed.
        std::fflush(stdout);
        if (queue.isDone()) // some failed; scripts try again now and then
        {
            std::this_thread::sleep_for(20ms);
            queue.StartAutoDownload();
        }
    }
    EXPECT_TRUE(queue.totalNeedDownload().empty());
}

/// That program, running, with clocks so many times as fast.
class Player
{
public:
    Player(const std::string& home, const std::string& server, int speed = 1)
    {
        setenv(c_folder, home.c_str(), 1);
        setenv(c_server, (server + "/").c_str(), 1);
        setenv(c_speed, std::to_string(speed).c_str(), 1);
        char* arguments[] = {const_cast<char*>("player"),
                             const_cast<char*>("--gtest_filter=DISABLED_Player.Downloads"),
                             const_cast<char*>("--gtest_also_run_disabled_tests"),
                             const_cast<char*>("--gtest_brief=1"), nullptr};
        int ends[2];
        if (pipe2(ends, O_CLOEXEC) != 0)
            throw std::runtime_error("no pipe for the player's program");
        m_output = fdopen(ends[0], "r");
        posix_spawn_file_actions_t output;
        posix_spawn_file_actions_init(&output);
        posix_spawn_file_actions_adddup2(&output, ends[1], STDOUT_FILENO);
        const int error = posix_spawn(&m_process, "/proc/self/exe", &output, nullptr, arguments, environ);
        posix_spawn_file_actions_destroy(&output);
        // The child must be the only writer, or reading would not end when it dies.
        close(ends[1]);
        if (error != 0)
            throw std::runtime_error("the player's program does not start");
    }
    ~Player()
    {
        // Kill and Finish set m_process to 0. The check matters because kill with process 0
        // signals the caller's whole process group.
        if (m_process)
            Kill();
        std::fclose(m_output);
    }

    /// Waits for so many more lines with the text. False when the program ends first.
    bool Says(const char* text, int times = 1)
    {
        char line[1000];
        while (times > 0 && std::fgets(line, sizeof line, m_output))
        {
            // A line counts once however often the text occurs in it, and lines read here are gone
            // for later calls.
            times -= std::strstr(line, text) != nullptr;
            m_said += line;
        }
        return times == 0;
    }
    void Kill()
    {
        // SIGKILL leaves the program no chance to tidy up, and waitpid keeps it from staying
        // behind as a zombie.
        kill(m_process, SIGKILL);
        waitpid(std::exchange(m_process, 0), nullptr, 0);
    }
    /// Nothing more can be written.
    void FillDisk(bool isFull)
    {
        rlimit limit;
        prlimit(m_process, RLIMIT_FSIZE, nullptr, &limit);
        // Only the soft limit changes, since a lowered hard limit could not be raised again
        // without privileges. The limit concerns files, so the child can still report through the
        // pipe.
        limit.rlim_cur = isFull ? 0 : limit.rlim_max;
        prlimit(m_process, RLIMIT_FSIZE, &limit, nullptr);
    }
    /// Whether all went well.
    testing::AssertionResult Finish()
    {
        // An empty text matches every line, so this reads until the program closes its output,
        // which also keeps it from blocking on a full pipe.
        Says("", std::numeric_limits<int>::max());
        int status = -1;
        waitpid(std::exchange(m_process, 0), &status, 0);
        return testing::AssertionResult(status == 0) << m_said;
    }

private:
    pid_t m_process = 0;
    std::FILE* m_output;
    std::string m_said;
};

class InterruptedDownloadTest : public ClientTest
{
protected:
    void SetUp() override
    {
        ClientTest::SetUp();
        auto list = New<XAssetsFiles>();
        for (int i = 0; i < c_files; ++i)
        {
            auto file = New<XAssetsFiles::FileStruct>();
            file->path = std::to_string(i % 20) + "/" + std::to_string(i);
            // The path in front makes the contents differ, and the sizes vary: number 41 is "1/41"
            // with 41 letters, 45 bytes, while the large file has 1,000,003.
            const std::string content = file->path + std::string(file->path == c_large ? 1'000'000 : i, 'c');
            file->md5 = Md5Hex(content);
            file->size = static_cast<std::int32_t>(content.size());
            file->tag = static_cast<std::int8_t>(i % 3);
            contents[file->path] = content;
            list->p_AllFiles.push_back(file);
        }
        ASSERT_TRUE(Files::CreateFolders(home));
        WriteFile(home + "/files", ToJson(*list));
    }

    void StartServer(int port = 0)
    {
        server.emplace(port);
        server->Add("/",
                    [this](const HttpRequest& request)
                    {
                        const std::string path = request.path.substr(1);
                        if (Files::Exists(saved + path))
                            ++fetchedAgain;
                        return HttpReply{.body = contents.at(path)};
                    });
        server->SetFault("/", {.delay = 3});
    }
    /// Checks all that counts as done.
    int CountSaved()
    {
        int count = 0;
        // Partial downloads have ".temp" after the name and are not looked at; what bears a final
        // name must be whole.
        for (const auto& [path, content] : contents)
            if (const Result<std::string> found = Files::ReadBytes(saved + path))
            {
                ++count;
                EXPECT_EQ(*found, content);
            }
        return count;
    }

    const std::string home = folder / "home", saved = home + AssetDefine::AssetBundleFolder;
    std::unordered_map<std::string, std::string> contents; ///< by path
    std::atomic<int> fetchedAgain = 0;
    // Declared last and so destroyed first, before the contents and the counter that its handler
    // uses.
    std::optional<WebServer> server;
};

TEST_F(InterruptedDownloadTest, EveryFileArrivesOnceAndWhole)
{
    StartServer();
    const int port = server->port();
    const std::string address = server->address();

    // Killed in the middle of a file.
    server->SetFault("/" + c_large + "?", {.stallAt = 600'000, .times = 1});
    {
        Player player(home, address);
        WaitUntil([this] { return Files::Size(saved + c_large + ".temp").ValueOr(0) > 0; });
    }
    EXPECT_TRUE(Files::Exists(saved + c_large + ".temp"));
    EXPECT_FALSE(Files::Exists(saved + c_large));

    // Killed at any moment.
    std::mt19937 random(7);
    // Eight rounds wait for at most 100 files each, so plenty of the 3000 remain for the troubles
    // below.
    for (int kills = 0, before = CountSaved(); kills < 8; ++kills)
    {
        Player player(home, address);
        ASSERT_TRUE(player.Says("saved", 1 + int(random() % 100)));
        std::this_thread::sleep_for(std::chrono::microseconds(random() % 5000));
        player.Kill();
        const int count = CountSaved();
        EXPECT_GT(count, std::exchange(before, count));
    }

    // Each trouble lasts until the program has felt it. Half a minute of silence is soon over.
    Player player(home, address, 100);
    ASSERT_TRUE(player.Says("saved", 20));
    server.reset(); // it goes away
    ASSERT_TRUE(player.Says("Failed to connect"));
    // The running player knows only the address it was started with, so the server has to come
    // back on the same port.
    StartServer(port);
    ASSERT_TRUE(player.Says("saved", 20));
    server->SetFault("/", {.stallAt = 1}); // the network changes: what is open falls silent
    ASSERT_TRUE(player.Says("timed out", 4));
    server->SetFault("/", {.delay = 3});
    ASSERT_TRUE(player.Says("saved", 20));
    player.FillDisk(true);
    ASSERT_TRUE(player.Says(std::strerror(EFBIG), 20));
    // The count does not matter here; the call checks that failed writes left nothing broken under
    // a final name.
    CountSaved();
    player.FillDisk(false);

    EXPECT_TRUE(player.Finish());
    EXPECT_EQ(CountSaved(), c_files);
    EXPECT_EQ(fetchedAgain, 0);
    for (const Files::Entry& part : *Files::List(saved))
        for (const Files::Entry& file : *Files::List(saved + part.name))
            EXPECT_TRUE(contents.contains(part.name + "/" + file.name)) << "left over: " << file.name;
}
} // namespace
