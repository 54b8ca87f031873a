#include "client/assets/AssetBundleManager.h"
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
constexpr const char* c_folder = "VIRAD_TEST_FOLDER"; ///< what the player's program is told, as is the next
constexpr const char* c_server = "VIRAD_TEST_SERVER";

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

TEST_F(DISABLED_Player, Downloads)
{
    ASSERT_TRUE(std::getenv(c_folder)) << "runs as part of another test";
    std::signal(SIGXFSZ, SIG_IGN);
    const std::string home = std::getenv(c_folder);
    Files::SetRoots({.package = home, .persistentData = home});
    AssetDefine::Reset();
    AssetDefine::RemoteDownloadUrl = AssetDefine::RemoteSpareUrls.emplace_back(std::getenv(c_server));
    AssetBundleManager::testlog = false;
    AssetManager::Instance()->Initialize(New<Options>());

    const Ref<XAssetsFiles> list = *FromJson<XAssetsFiles>(*Files::ReadText(home + "/files"));
    FileQueue::FileList needed;
    for (const Ref<XAssetsFiles::FileStruct>& file : list->p_AllFiles)
        if (AssetManager::Instance()->IsNeedDownloadAssetBundle(file->path))
            needed.push_back(file);
    BackgroundDownloadMultiQueue& queue = *BackgroundDownloadMultiQueue::Instance();
    queue.SetFiles(needed);
    queue.StartAutoDownload();

    // The clocks run a hundred times as fast, so that half a minute of silence is soon over.
    auto last = std::chrono::steady_clock::now();
    const auto end = last + 60s;
    while (!queue.totalNeedDownload().empty() && last < end)
    {
        MainThread::WaitForPost(200us);
        const auto now = std::chrono::steady_clock::now();
        Step(std::chrono::duration<double>(now - std::exchange(last, now)).count() * 100);
        if (queue.isDone()) // some failed; scripts try again now and then
        {
            std::this_thread::sleep_for(20ms);
            queue.StartAutoDownload();
        }
    }
    EXPECT_TRUE(queue.totalNeedDownload().empty());
}

/// That program, running. Its output is kept.
class Player
{
public:
    Player(const std::string& home, const std::string& server) : log(home + "/output")
    {
        setenv(c_folder, home.c_str(), 1);
        setenv(c_server, (server + "/").c_str(), 1);
        char* arguments[] = {const_cast<char*>("player"),
                             const_cast<char*>("--gtest_filter=DISABLED_Player.Downloads"),
                             const_cast<char*>("--gtest_also_run_disabled_tests"),
                             const_cast<char*>("--gtest_brief=1"), nullptr};
        posix_spawn_file_actions_t output;
        posix_spawn_file_actions_init(&output);
        posix_spawn_file_actions_addopen(&output, STDOUT_FILENO, log.c_str(), O_WRONLY | O_CREAT | O_TRUNC,
                                         0600);
        const int error = posix_spawn(&m_process, "/proc/self/exe", &output, nullptr, arguments, environ);
        posix_spawn_file_actions_destroy(&output);
        if (error != 0)
            throw std::runtime_error("the player's program does not start");
    }
    ~Player()
    {
        if (m_process)
            Kill();
    }

    const std::string log;

    void Kill()
    {
        kill(m_process, SIGKILL);
        waitpid(std::exchange(m_process, 0), nullptr, 0);
    }
    /// Nothing more can be written.
    void FillDisk(bool isFull)
    {
        rlimit limit;
        prlimit(m_process, RLIMIT_FSIZE, nullptr, &limit);
        limit.rlim_cur = isFull ? 0 : limit.rlim_max;
        prlimit(m_process, RLIMIT_FSIZE, &limit, nullptr);
    }
    /// Whether all went well.
    bool Finish()
    {
        int status = -1;
        waitpid(std::exchange(m_process, 0), &status, 0);
        return status == 0;
    }

private:
    pid_t m_process = 0;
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
            const std::string content = file->path + std::string(i % 4000, 'c');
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
    std::optional<WebServer> server;
};

TEST_F(InterruptedDownloadTest, EveryFileArrivesOnceAndWhole)
{
    StartServer();
    const int port = server->port();
    const std::string address = server->address();
    std::mt19937 random(7);
    const auto wait = [&random](int least, int most)
    { std::this_thread::sleep_for(std::chrono::milliseconds(least + int(random() % (most - least)))); };

    for (int kills = 0; kills < 8; ++kills)
    {
        Player player(home, address);
        wait(100, 500);
        player.Kill();
        CountSaved();
    }

    Player player(home, address);
    wait(200, 300);
    server.reset(); // it goes away
    wait(200, 300);
    StartServer(port);
    wait(200, 300);
    server->SetFault("/", {.stallAt = 100}); // the network changes: what is open falls silent
    wait(100, 200);
    server->SetFault("/", {.delay = 3});
    wait(200, 300);
    player.FillDisk(true);
    wait(100, 200);
    EXPECT_LT(CountSaved(), c_files) << "all this happened on the way";
    player.FillDisk(false);

    EXPECT_TRUE(player.Finish()) << Files::ReadText(player.log).ValueOr("");
    EXPECT_EQ(CountSaved(), c_files);
    EXPECT_EQ(fetchedAgain, 0);
    for (const Files::Entry& part : *Files::List(saved))
        for (const Files::Entry& file : *Files::List(saved + part.name))
            EXPECT_TRUE(contents.contains(part.name + "/" + file.name)) << "left over: " << file.name;
}
} // namespace
