/*
 * Runs the download queues against a real local web server and checks what was asked for, in which
 * order, and what arrived on disk. Make() puts a file into the served folder and describes it, a
 * queue gets a list of such files and is started, and the tests wait while frames pass. Server
 * faults such as delays, low rates, stalls and error replies hold a transfer at the moment a test
 * needs. Typed suites put the single and the multiple queues through the same tests.
 */
#include "client/assets/AssetDownloadManager.h"
#include "client/assets/AssetManager.h"
#include "client/assets/BackgroundDownloadMultiQueue.h"
#include "client/assets/BackgroundDownloadQueue.h"
#include "client/assets/DefaultAssetLoaderOptions.h"
#include "client/core/LocalPrefs.h"
#include "engine/io/Digest.h"
#include "tests/client/ClientFixture.h"
#include "tools/server/WebServer.h"

using namespace AssetManagement;
using testing::AnyOf;
using testing::ElementsAre;

namespace
{
using File = Ref<FileQueue::FileStruct>;

/// Assets lie in the bundle of their name, and "pair" needs two more.
class Options : public DefaultAssetLoaderOptions
{
public:
    // How many downloads may run together. A test may change it while a queue works; at 0 nothing
    // new gets a turn.
    std::int32_t places = 2;
    std::int32_t GetDownLoaderMaxNum() const override { return places; }
    std::int32_t GetLaunchDownLoaderMaxNum() const override { return 5; }
    std::string GetAssetBundleName(const std::string& name) const override { return name == "?" ? "" : name; }
    std::vector<std::string> GetAssetBundleDependence(const std::string& bundle) const override
    {
        return bundle == "pair" ? std::vector<std::string>{"p1", "p2"} : std::vector<std::string>();
    }
};

class DownloadQueueTest : public ClientTest
{
protected:
    void SetUp() override
    {
        ClientTest::SetUp();
        server.AddFolder("/", folder / "served");
        AssetDefine::RemoteDownloadUrl = AssetDefine::RemoteSpareUrls.emplace_back(server.address() + "/");
        AssetManager::Instance()->Initialize(options);
    }
    // Pads the path with dots up to size, so that files differ in content and checksum: f0 with
    // 1000 bytes gets 998 dots. The size must not be below the length of the path, or the unsigned
    // subtraction wraps round. Priority and tag are narrowed to 16 and 8 bits.
    File Make(const std::string& path, int priority = 0, int tag = -1, int size = 1000)
    {
        const std::string content = path + std::string(std::size_t(size) - path.size(), '.');
        WriteFile(folder / "served/" + path, content);
        File file = New<FileQueue::FileStruct>();
        file->path = path;
        file->md5 = Md5Hex(content);
        file->size = size;
        file->priority = std::int16_t(priority);
        file->tag = std::int8_t(tag);
        return file;
    }
    template <class Queue>
    Queue& Add()
    {
        return *AssetManager::Instance()->AddComponent<Queue>();
    }
    void Finish(FileQueue& queue)
    {
        WaitUntil([&queue] { return queue.isDone(); });
    }
    // Paths in the order of the requests, without leading slash and query: /f1?v=2 has its
    // question mark at 3, so two characters are taken and f1 remains.
    std::vector<std::string> Asked() const
    {
        std::vector<std::string> paths;
        for (const WebServer::Entry& entry : server.requests())
            paths.push_back(entry.target.substr(1, entry.target.find('?') - 1));
        return paths;
    }
    // A missing file gives an empty checksum and so counts as not saved.
    static bool IsSaved(const File& file)
    {
        return Files::Md5(AssetDefine::ExternalSDCardsPath() + file->path).ValueOr("") == file->md5;
    }

    WebServer server;
    Ref<Options> options = New<Options>();
};

// The queue accepts file records made by the program, not tables written in a script, so a script
// cannot choose the path that is written to.
TEST_F(DownloadQueueTest, ScriptsNameNoFilesOfTheirOwn)
{
    LuaState::Set("queue", Ref(&Add<AssetFileDownloadMultiQueue>()));
    EXPECT_THAT(LuaFails("queue:SetFiles({{path = '../../preferences.json'}})"),
                testing::HasSubstr("FileStruct expected, got table"));
}

// The fixture depends on a type parameter, so the tests below must reach inherited members through
// this-> and call Add as this->template Add.
template <class Queue>
class EachQueueTest : public DownloadQueueTest
{
};
using Queues = testing::Types<AssetFileDownloadQueue, AssetFileDownloadMultiQueue>;
TYPED_TEST_SUITE(EachQueueTest, Queues);

TYPED_TEST(EachQueueTest, BringsAllFilesOnce)
{
    FileQueue::FileList files;
    for (int i = 0; i < 30; ++i)
        files.push_back(this->Make("f" + std::to_string(i), i));
    this->server.SetFault("/",
                          {.delay = 5}); // else one connection may bring many while the other thread waits
    TypeParam& queue = this->template Add<TypeParam>();
    int completions = 0;
    queue.onComplete.Add([&completions] { ++completions; });
    queue.SetFiles(files)->StartDownload();
    this->Finish(queue);
    EXPECT_EQ(completions, 1);
    EXPECT_EQ(queue.bytesReceived(), 30'000);
    EXPECT_FLOAT_EQ(queue.progress(), 1);
    auto asked = this->Asked();
    auto first = std::find(asked.begin(), asked.end(), "f29") - asked.begin();
    EXPECT_LT(first, 15)
        << "the highest priority comes first; those under way together may overtake each other";
    EXPECT_EQ(this->Asked().size(), 30u);
    for (const File& file : files)
        EXPECT_TRUE(this->IsSaved(file)) << file->path;
}

TYPED_TEST(EachQueueTest, APauseLosesAndRepeatsNothing)
{
    FileQueue::FileList files;
    for (int i = 0; i < 6; ++i)
        files.push_back(this->Make("f" + std::to_string(i), 0, -1, 20'000));
    this->server.SetFault("/", {.rate = 200'000});
    TypeParam& queue = this->template Add<TypeParam>();
    queue.SetFiles(files)->StartDownload();
    // Waits until a file is partly here, then pauses. The part must vanish from the count, leaving
    // whole files of 20,000 bytes, and the file is fetched anew later. The steps between pause and
    // start grow from 0 to 21, to meet the queue in different states.
    for (int pauses = 0; pauses < 4; ++pauses)
    {
        this->WaitUntil([&queue] { return queue.bytesReceived() % 20'000 > 0; });
        queue.Pause();
        this->Steps(pauses * 7);
        EXPECT_EQ(queue.bytesReceived() % 20'000, 0);
        queue.StartDownload();
    }
    this->Finish(queue);
    EXPECT_EQ(queue.bytesReceived(), 120'000);
    for (const File& file : files)
        EXPECT_TRUE(this->IsSaved(file)) << file->path;
}

// The manager is destroyed once before the queue starts and once while it works. Starting and
// pausing must not touch the ended one; at the end a new one exists.
TYPED_TEST(EachQueueTest, GoesOnWithoutTheManagerThatAScriptHasEnded)
{
    const auto file = this->Make("file");
    TypeParam& queue = this->template Add<TypeParam>();
    DestroyNow(AssetDownloadManager::Instance());
    queue.SetFiles({file})->StartDownload();
    this->Step();
    DestroyNow(AssetDownloadManager::Instance());
    queue.Pause();
    queue.StartDownload();
    this->Step();
    EXPECT_TRUE(AssetDownloadManager::exists());
}

TYPED_TEST(EachQueueTest, NothingTravelsWhileItIsPaused)
{
    const auto file = this->Make("waiting", 0, -1, 20'000);
    this->server.SetFault("/", {.rate = 200'000});
    TypeParam& queue = this->template Add<TypeParam>();
    queue.SetFiles({file})->StartDownload();
    this->options->places = 0; // it travels ahead of its turn
    this->Steps(3);
    queue.Pause();
    // No frame runs during this sleep. At the given rate the whole file needs about 100
    // milliseconds, so a transfer that went on by itself would be complete after 300.
    std::this_thread::sleep_for(std::chrono::milliseconds(300));
    for (const WebServer::Entry& entry : this->server.requests())
        EXPECT_LT(entry.sent, 20'000);
    this->options->places = 2;
    queue.StartDownload();
    this->Finish(queue);
    EXPECT_TRUE(this->IsSaved(file));
}

// Without errorPause the bad file is skipped and booked as an error, and starting again does not
// bring it: 2000 bytes. With errorPause the queue halts without booking it and gets it after the
// restart: 3000 bytes. The mark keeps the file names of the two passes apart.
TYPED_TEST(EachQueueTest, AFailedFileIsPassedOverOrWaitedFor)
{
    for (const bool errorPause : {false, true})
    {
        const std::string mark = errorPause ? "p" : "n";
        const FileQueue::FileList files = {this->Make(mark + "1", 3), this->Make(mark + "2", 2),
                                           this->Make(mark + "3", 1)};
        this->server.SetFault("/" + mark + "2", {.status = 503});
        TypeParam& queue = this->template Add<TypeParam>();
        queue.errorPause = errorPause;
        queue.SetFiles(files)->StartDownload();
        this->WaitUntil([&queue] { return queue.isDone() || queue.isPause(); });
        EXPECT_EQ(queue.isPause(), errorPause);
        EXPECT_NE(queue.error(), "");
        EXPECT_EQ(queue.errorCount(), errorPause ? 0 : 1);
        EXPECT_EQ(queue.bytesReceivedError(), errorPause ? 0 : 1000);
        this->server.SetFault("/" + mark + "2", {});
        queue.StartDownload();
        this->Finish(queue);
        EXPECT_EQ(this->IsSaved(files[1]), errorPause);
        EXPECT_TRUE(this->IsSaved(files[2]));
        EXPECT_EQ(queue.bytesReceived(), errorPause ? 3000 : 2000);
    }
}

// With no bytes to expect, progress must still be 1 and not the result of a division by zero.
TYPED_TEST(EachQueueTest, AnEmptyListIsDoneAtOnce)
{
    TypeParam& queue = this->template Add<TypeParam>();
    queue.SetFiles({})->StartDownload();
    this->Steps(10);
    EXPECT_TRUE(queue.isDone());
    EXPECT_FLOAT_EQ(queue.progress(), 1);
}

TEST_F(DownloadQueueTest, AServersRateLimitOnlySlowsItDown)
{
    std::mutex lock;
    double left = 20; // requests, and 100 more a second
    int refused = 0;
    auto last = std::chrono::steady_clock::now();
    server.Add("/limited/",
               [&](const HttpRequest& request)
               {
                   const std::lock_guard guard(lock);
                   const auto now = std::chrono::steady_clock::now();
                   // The allowance fills up with time, to 20 at most: after 0.05 seconds five more
                   // requests pass. A refused request costs nothing. The lock is needed because
                   // the state is shared between requests that may be handled at the same time.
                   left = std::min(20.0, left + std::chrono::duration<double>(now - last).count() * 100);
                   last = now;
                   if (left < 1)
                       return ++refused, HttpReply{.status = 503};
                   left -= 1;
                   return HttpReply{.body = *Files::ReadBytes(folder / "served" + request.path)};
               });
    FileQueue::FileList files;
    for (int i = 0; i < 200; ++i)
        files.push_back(Make("limited/" + std::to_string(i)));
    auto& queue = Add<AssetFileDownloadMultiQueue>();
    // A file given up on would pause the queue and leave an error, so the checks below fail if the
    // refusals are treated as more than a delay.
    queue.errorPause = true;
    queue.SetFiles(files)->StartDownload();
    WaitUntil([&queue] { return queue.isDone() || queue.isPause(); });
    EXPECT_EQ(queue.error(), "");
    EXPECT_TRUE(queue.isDone());
    EXPECT_GT(refused, 0);
}

TEST_F(DownloadQueueTest, WhatOthersDownloadIsCountedAndPassedOver)
{
    auto& queue = Add<AssetFileDownloadMultiQueue>();
    const FileQueue::FileList files = {Make("a", 2), Make("b", 1)};
    queue.SetFiles(files);
    // Somebody else fetches b before the queue is started. The queue counts its 1000 bytes even so
    // and later asks for a alone, although b is on its list.
    AssetBundleDownloader::GetAssetBundle("b", {}, files[1]->md5);
    WaitUntil([&] { return queue.CheckContainsExtra(*files[1]); });
    EXPECT_EQ(queue.bytesReceived(), 1000);
    queue.StartDownload();
    Finish(queue);
    EXPECT_EQ(queue.bytesReceived(), 2000);
    EXPECT_THAT(Asked(), ElementsAre("b", "a"));
    EXPECT_THROW(queue.SetFiles(files), std::invalid_argument);
}

TEST_F(DownloadQueueTest, ALargeFileWaitsUntilItIsAlone)
{
    auto& queue = Add<AssetFileDownloadMultiQueue>();
    server.SetFault("/", {.stallAt = 0});
    const File large = Make("large", 1);
    // Claims about 31 million bytes; the file on the server stays small. As small never arrives,
    // large has to wait, and last must not slip past it although it would fit.
    large->size = 30 << 20;
    queue.SetFiles({Make("small", 2), large, Make("last", 0)})->StartDownload();
    Steps(30);
    EXPECT_EQ(queue.GetCurFileStructPaths(), "small \n");
}

template <class Queue>
class EachBackgroundQueueTest : public DownloadQueueTest
{
};
using BackgroundQueues = testing::Types<BackgroundDownloadQueue, BackgroundDownloadMultiQueue>;
TYPED_TEST_SUITE(EachBackgroundQueueTest, BackgroundQueues);

// Automatic download takes tag 0, then 5, then the untagged file with -1. Tag 120 is left out and
// waits for StartLimitDownload(120). A tag without files, such as 7, has no group.
TYPED_TEST(EachBackgroundQueueTest, GroupsComeInTheirOrder)
{
    TypeParam& queue = *TypeParam::Instance();
    EXPECT_EQ(TypeParam::Instance(), &queue);
    queue.SetFiles({this->Make("last", 0, -1), this->Make("held", 0, 120), this->Make("five", 0, 5),
                    this->Make("zero", 0, 0)});
    queue.StartAutoDownload();
    this->Finish(queue);
    EXPECT_THAT(this->Asked(), ElementsAre("zero", "five", "last"));
    EXPECT_EQ(queue.totalNeedDownload().size(), 1u);
    EXPECT_EQ(queue.GetDownloadGroup(7), nullptr);
    queue.StartLimitDownload(120);
    this->Finish(queue);
    EXPECT_TRUE(queue.totalNeedDownload().empty());
    for (const Ref<DownloadGroup>& group : queue.allGroups())
        EXPECT_EQ(group->donwloadedBtyes, 1000);
}

TYPED_TEST(EachBackgroundQueueTest, AssetsArePutFirstWithAllThatTheyNeed)
{
    TypeParam& queue = *TypeParam::Instance();
    FileQueue::FileList files;
    for (int i = 0; i < 20; ++i)
        files.push_back(this->Make("f" + std::to_string(i), 100, 1));
    for (const char* path : {"pair", "p1"})
        files.push_back(this->Make(path, 0, 1));
    files.push_back(this->Make("p2", 0, 2));
    this->server.SetFault("/", {.delay = 20}); // else all are here before the next frame
    queue.SetFiles(files);
    queue.StartAutoDownload();
    this->WaitUntil([&] { return this->Asked().size() > 2; });
    // Group 1 starts with 22 files and takes over p2 from group 2, which makes 23 and 0. The name
    // ? has no bundle and is passed over, and the second pair adds nothing. The three files have
    // priority 0 against 100 and must still be among the next to be asked for.
    queue.ExternalDownload("pair,?,pair");
    const std::size_t before = this->Asked().size();
    EXPECT_EQ(queue.GetDownloadGroup(1)->totalFileCount, 23);
    EXPECT_EQ(queue.GetDownloadGroup(2)->totalFileCount, 0);
    this->Finish(queue);
    const std::vector<std::string> asked = this->Asked();
    EXPECT_EQ(asked.size(), 23u);
    for (const char* path : {"pair", "p1", "p2"})
        EXPECT_LE(std::find(asked.begin(), asked.end(), path) - asked.begin(), before + 8) << path;
    EXPECT_TRUE(queue.totalNeedDownload().empty());
}

TYPED_TEST(EachBackgroundQueueTest, APauseAfterTheEndHoldsNothingBack)
{
    TypeParam& queue = *TypeParam::Instance();
    queue.SetFiles({this->Make("a", 0, 3), this->Make("b", 0, 120)});
    queue.StartAutoDownload();
    this->Finish(queue);
    // Nothing is under way at this point, so the pause must not be remembered against the request
    // that follows.
    queue.Pause();
    queue.ExternalDownload("b");
    this->Finish(queue);
    EXPECT_THAT(this->Asked(), ElementsAre("a", "b"));
}

TYPED_TEST(EachBackgroundQueueTest, TheStoredGroupForgetsItsAssets)
{
    TypeParam& queue = *TypeParam::Instance();
    queue.SetFiles({this->Make("a", 0, 3), this->Make("b", 0, 3)});
    LocalPrefs::SetString("DownloadTag127", "a");
    // The 127 names the group for this request; the file itself is tagged 3. When the group ends,
    // its list of assets is cleared in the queue and in the preferences, and the queue goes on to
    // group 3, where b alone is still to be fetched.
    queue.ExternalDownload("a", 127);
    EXPECT_EQ(queue.currentDownloadStr(), "a");
    this->WaitUntil([&queue] { return queue.currentDownloadTag() == 3; });
    EXPECT_EQ(queue.currentDownloadStr(), "");
    EXPECT_EQ(LocalPrefs::GetString("DownloadTag127", "none"), "");
    this->Finish(queue);
    EXPECT_THAT(this->Asked(), ElementsAre("a", "b"));
}

TEST_F(DownloadQueueTest, ScriptsFollowTheBackgroundDownload)
{
    BackgroundDownloadMultiQueue::Instance()->SetFiles({Make("a", 0, 3), Make("b", 0, 4)});
    Lua("q = native.AssetManagement.BackgroundDownloadMultiQueue.Instance; done = ''"
        "q.onGroupComplete = function(tag) done = done .. tag end; q:StartAutoDownload()");
    Finish(*BackgroundDownloadMultiQueue::Instance());
    // Read from left to right: groups 3 and 4 have completed, the current tag is 4, and progress
    // is 1.0.
    EXPECT_EQ(Lua("return done .. q.currentDownloadTag .. q.progress"), "3441.0");
    EXPECT_EQ(Lua("return q:GetDownloadGroup(3).donwloadedBtyes"), "1000");
    // Two files of 1000 bytes were fetched, but the total is that of the current group, which has
    // one.
    EXPECT_EQ(Lua("return q.errorCount + q.bytesTotal"), "1000");
    LuaFails("q:OperateCurFSMap(nil, true)");
}

// Errors thrown by the script's handlers are logged, once a step and once a group, and both groups
// are finished all the same.
TEST_F(DownloadQueueTest, AFaultyScriptDoesNotStopTheGroups)
{
    auto& queue = *BackgroundDownloadMultiQueue::Instance();
    queue.SetFiles({Make("a", 0, 3), Make("b", 0, 4)});
    Lua(R"(
        local q = native.AssetManagement.BackgroundDownloadMultiQueue.Instance
        q.onEndStep = function() error("at the step") end
        q.onGroupComplete = function() error("at the group") end
        q:StartAutoDownload())");
    Finish(queue);
    EXPECT_TRUE(queue.totalNeedDownload().empty());
    for (const char* text : {"at the step", "at the step", "at the group", "at the group"})
        TakeLog(text);
}

TEST_F(DownloadQueueTest, ANewListForgetsWhatStillWaitsOfTheOldOne)
{
    auto& queue = Add<AssetFileDownloadQueue>();
    queue.SetFiles({Make("old")})->StartDownload();
    StepUntil([&] { return queue.currentDownloader() != nullptr; });
    // The old file has a downloader that is not loading yet, which is the moment to replace the
    // list. Its 1000 bytes must not show up beside the 70 of the new one.
    ASSERT_FALSE(queue.currentDownloader()->IsLoading());
    queue.SetFiles({Make("new", 0, -1, 70)});
    Finish(queue);
    EXPECT_EQ(queue.bytesReceived(), 70);
}

TEST_F(DownloadQueueTest, TheMeasuredSpeedLimitsWhatIsHandedOut)
{
    auto& queue = Add<AssetFileDownloadMultiQueue>();
    server.SetFault("/slow", {.stallAt = 1000});
    queue.SetFiles({Make("slow", 9, -1, 2000), Make("fits", 2, -1, 1900), Make("waits", 1, -1, 20'000)});
    // The list is sorted by priority, so index 1 is the second file. Its size is raised for a
    // while because a large file is not handed out beside another one.
    const File fits = queue.currentFiles()[1];
    fits->size = 30 << 20; // until there is a measurement
    queue.StartDownload();
    WaitUntil([&] { return queue.bytesReceived() == 1000; });
    Step(
        10); // a thousand bytes in ten seconds are three thousand in a time-out, and one thousand is still to come
    fits->size = 1900;
    // The steps are tiny so as to leave the measured speed nearly as it is. Of the three thousand
    // bytes, one thousand is spoken for; 1900 fit into the rest, 20,000 do not, so the index stops
    // at 1.
    Steps(30, 0.001);
    EXPECT_EQ(queue.currentFileIdx(), 1);
}
} // namespace
