/*
 * Checks the queue of downloads against a local web server: how many run at once, which go first,
 * and what becomes of those that are aborted or fail. Get files a request with the manager and
 * frames then start it, which is why the tests step before they look at what runs. The server
 * stalls by default, which freezes the running downloads until a test lifts the fault.
 */
#include "client/assets/AssetDownloadManager.h"

#include "client/assets/AssetBundleDownloader.h"
#include "client/assets/AssetFileDownloader.h"
#include "client/assets/AssetManager.h"
#include "client/assets/DefaultAssetLoaderOptions.h"
#include "tests/client/ClientFixture.h"
#include "tools/server/WebServer.h"

using namespace AssetManagement;
using testing::ElementsAre;
using testing::IsEmpty;

namespace
{
class Options : public DefaultAssetLoaderOptions
{
public:
    // The limit on downloads at once. It can be changed during a test, as the manager takes up the
    // new value.
    std::int32_t most = 2;
    std::int32_t GetDownLoaderMaxNum() const override { return most; }
    std::int32_t GetAssetBundleByteSize(const std::string&) const override { return 7; }
};

class AssetDownloadManagerTest : public ClientTest
{
protected:
    void SetUp() override
    {
        ClientTest::SetUp();
        server.Add("/", [](const HttpRequest&) { return HttpReply{.body = "content"}; });
        // A stall at byte 0 keeps a started download running, so the contents of the queue do not
        // depend on how fast the server is.
        server.SetFault("/", {.stallAt = 0});
        // emplace_back returns the new element, so the main address and the spare one are the
        // same.
        AssetDefine::RemoteDownloadUrl = AssetDefine::RemoteSpareUrls.emplace_back(server.address() + "/");
        AssetManager::Instance()->Initialize(options);
        manager = AssetDownloadManager::Instance();
    }
    // An unfinished download of the same path is handed back instead of a new one, which the tests
    // use to reach a running one by its path.
    static Ref<AssetBundleDownloader> Get(const std::string& path, int priority = 0)
    {
        return AssetBundleDownloader::GetAssetBundle(path, {}, {}, {}, 0, priority);
    }

    WebServer server;
    Ref<Options> options = New<Options>();
    Ref<AssetDownloadManager> manager;
};

TEST_F(AssetDownloadManagerTest, FreePlacesAreFilledAtOnce)
{
    for (const char* path : {"a", "b", "c", "d", "e"})
        Get(path);
    Steps(2);
    // Two of the five run, as the limit is 2, in the order in which they were asked for.
    EXPECT_THAT(manager->CurDownloadingKeys(), ElementsAre("a", "b"));
    // One place falls free, and c takes it in the next frame.
    Get("a")->Abort();
    Step();
    EXPECT_THAT(manager->CurDownloadingKeys(), ElementsAre("b", "c"));
    // A negative limit means none: b, c, d and e then run together.
    options->most = -1;
    Steps(2);
    EXPECT_EQ(manager->CurDownloadingKeys().size(), 4u);
}

TEST_F(AssetDownloadManagerTest, UrgentOnesAndTheInterfaceGoFirst)
{
    // Already under way when the rest arrives, so it stays in front.
    Get("running");
    Step();
    Get("late", -2);
    Get("soon", 5);
    Get("01/gui.asset", -2);
    Get("later", -2);
    Step();
    // The interface bundle goes ahead of priority 5 in spite of its own -2, and late and later,
    // equal at -2, keep the order of asking.
    EXPECT_THAT(manager->DownloadingKeys(), ElementsAre("running", "01/gui.asset", "soon", "late", "later"));
    EXPECT_THAT(manager->CurDownloadingKeys(), ElementsAre("running", "01/gui.asset"));

    // A queue that hands out what the game waits for does not hold it back.
    Get("soon", -2);
    // With priority 1 this lands behind soon, which shows that soon kept its 5 when it was asked
    // for again with -2.
    Get("next", 1);
    Step();
    EXPECT_THAT(manager->DownloadingKeys(),
                ElementsAre("running", "01/gui.asset", "soon", "next", "late", "later"));
}

TEST_F(AssetDownloadManagerTest, WhatTheGameWaitsForNeedsNoFreePlace)
{
    // These two stall and fill both places.
    const Ref<AssetBundleDownloader> large = Get("large", -2);
    const Ref<AssetBundleDownloader> other = Get("other", -2);
    Steps(2);
    // Only this path is answered, so wanted can end while the other two still hang.
    server.SetFault("/wanted", {});
    // Priority 999 starts beyond the limit of 2, and the later request with -2 does not take that
    // away.
    const Ref<AssetBundleDownloader> wanted = Get("wanted", 999);
    Get("wanted", -2); // a queue comes to it as well
    WaitUntil([&] { return wanted->IsDone(); });
    EXPECT_EQ(wanted->Error(), "");
    EXPECT_TRUE(large->IsLoading() && other->IsLoading());

    // One that is under way already is hurried.
    server.SetFault("/", {});
    Get("other", 999);
    WaitUntil([&] { return manager->Downloading().empty() || manager->downloadTotalCount() == 1; });
}

TEST_F(AssetDownloadManagerTest, ABrokenOffDownloadComesBack)
{
    std::vector<std::string> ended;
    manager->onComplete.Add([&](AssetDownloader* loader) { ended.push_back(loader->AssetBundleName()); });
    const Ref<AssetBundleDownloader> loader = Get("a");
    EXPECT_EQ(BundleDownload::Start("a", 0).get(), loader.get()); // what the bundle loaders call
    Step();
    loader->Abort();
    EXPECT_EQ(manager->RecoverAbort("a"), nullptr); // not filed yet
    Step();
    EXPECT_THAT(ended, ElementsAre("a"));
    EXPECT_TRUE(manager->Aborting().contains("a"));
    EXPECT_THAT(manager->DownloadingKeys(), IsEmpty());
    // Once a frame has filed it among the aborted ones, the same loader is taken back and runs
    // again.
    EXPECT_EQ(manager->RecoverAbort("a"), loader);
    EXPECT_TRUE(loader->IsLoading());

    // Who asks again from within the callback gets a download that runs to its end.
    server.SetFault("/", {});
    loader->Abort();
    // Runs while the abort is being reported, so the path is asked for before the manager is
    // through with it.
    loader->onComplete.Add([] { Get("a"); });
    WaitUntil([&] { return manager->downloadTotalCount() == 1; });
    EXPECT_EQ(loader->state(), AssetDownloader::State::Done);
    // The two aborts and the final success are reported once each.
    EXPECT_THAT(ended, ElementsAre("a", "a", "a"));
    // 7 is what Options gives as the size, and also the length of the body that the server sends.
    EXPECT_EQ(manager->totalByteSize(), 7);
    EXPECT_THAT(manager->alreadyDownlaod(), ElementsAre(server.address() + "/a"));
    EXPECT_THAT(manager->Aborting(), IsEmpty());
}

TEST_F(AssetDownloadManagerTest, AnErrorStaysUntilThePathIsAskedForAgain)
{
    server.SetFault("/a", {.status = 404});
    Get("a");
    EXPECT_EQ(AssetFileDownloader::Get("a"), nullptr); // of another kind
    WaitUntil([&] { return manager->AllError().contains("a"); });
    // Joined without separators: no finished downloads, logging off and a limit of 2.
    EXPECT_EQ(Lua("local m = native.AssetManagement.AssetDownloadManager; "
                  "return m.Instance.downloadTotalCount .. tostring(m.LogEnabled) .. "
                  "m.Instance.MaxDownLoaderCount"),
              "0false2");
    // Asking again clears the error at once, without a frame in between.
    Get("a");
    EXPECT_THAT(manager->AllError(), IsEmpty());
}

TEST_F(AssetDownloadManagerTest, AKeyWithoutADownloadIsDropped)
{
    Get("a", 1);
    // A script can reach the list itself and put a key at its front that no download belongs to.
    // The next frames log and drop it, and a is not lost.
    Lua("native.AssetManagement.AssetDownloadManager.Instance.DownloadingKeys:Insert(0, 'stray')");
    Steps(2);
    TakeLog("m_Downloading no exist stray");
    EXPECT_THAT(manager->DownloadingKeys(), ElementsAre("a"));
}
} // namespace
