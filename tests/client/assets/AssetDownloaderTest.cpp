/*
 * Runs the kinds of downloader against a local server that can fail in set ways, and checks what
 * is left on disk. The fixture serves a file of 50,000 bytes from a folder; a test sets a fault,
 * gets a loader, waits with Finish and then compares the saved file. The first three tests repeat
 * their steps for the entries of c_kinds, and the last one follows a bundle into the store, with
 * its timeouts and retries.
 */
#include "client/assets/AssetBundleDownloader.h"
#include "client/assets/AssetCacheloaderMini.h"
#include "client/assets/AssetDownloadManager.h"
#include "client/assets/AssetFileDownloader.h"
#include "client/assets/AssetManager.h"
#include "client/assets/DefaultAssetLoaderOptions.h"
#include "engine/io/Digest.h"
#include "tests/client/ClientFixture.h"
#include "tests/support/Bundles.h"
#include "tests/support/FullDisk.h"
#include "tools/server/WebServer.h"

using namespace AssetManagement;
using testing::HasSubstr;
using Status = AssetDownloader::State;

namespace
{
class AssetDownloaderTest : public ClientTest
{
protected:
    void SetUp() override
    {
        ClientTest::SetUp();
        WriteFile(folder / "served/01/a.asset", content);
        server.AddFolder("/", folder / "served");
        AssetDefine::RemoteDownloadUrl = AssetDefine::RemoteSpareUrls.emplace_back(server.address() + "/");
        AssetManager::Instance()->Initialize(New<DefaultAssetLoaderOptions>());
    }
    static std::string Saved(const std::string& name)
    {
        // The placeholder tells a file that is not there from one that is empty, which is a valid
        // result below.
        return Files::ReadBytes(AssetDefine::ExternalSDCardsPath() + name).ValueOr("(missing)");
    }
    void Finish(AssetDownloader& loader)
    {
        WaitUntil([&loader] { return loader.IsDone(); });
        // One frame more after the end, so a second completion reported then would be counted as
        // well.
        Step();
    }

    // md5 is computed from content, so content has to be declared first.
    const std::string content = std::string(50'000, 'c'), md5 = Md5Hex(content);
    WebServer server;
};

using Get = std::function<Ref<AssetDownloader>(const std::string& path, const std::string& md5)>;
// The three share one signature, so a test can loop over them. The digest is passed twice, as the
// last two arguments.
const std::pair<const char*, Get> c_kinds[] = {
    {"file", [](auto& path, auto& md5) { return AssetFileDownloader::Get(path, {}, md5, md5); }},
    {"thread", [](auto& path, auto& md5) { return AssetFileThreadDownloader::Get(path, {}, md5, md5); }},
    {"bundle",
     [](auto& path, auto& md5) { return AssetBundleDownloader::GetAssetBundle(path, {}, md5, md5); }}};

TEST_F(AssetDownloaderTest, OnlyAGoodFileReplacesTheOldOne)
{
    // What the server does wrong, and the state in which the loader then has to end.
    struct Case
    {
        WebServer::Fault fault;
        Status state;
    };
    for (const auto& [kind, get] : c_kinds)
        for (const Case& c : {Case{{}, Status::Done},
                              {{.status = 404}, Status::Error},
                              {{.cutAt = 40'000}, Status::Error},
                              {{.wrongAt = 7}, Status::ErrorMd5}})
        {
            SCOPED_TRACE(kind + std::to_string(int(c.state)));
            // Puts the old file back for each round, so a failed download has something to spoil
            // and a good one something to replace.
            WriteFile(AssetDefine::ExternalSDCardsPath() + "01/a.asset", "old");
            // The cases are a plain reply, a 404, a reply cut at 40,000 of its 50,000 bytes, and a
            // wrong one that ends as a digest error.
            server.SetFault("/01/a.asset", c.fault);
            int completions = 0;
            const Ref<AssetDownloader> loader = get("01/a.asset", md5);
            loader->onComplete.Add([&completions] { ++completions; });
            // A second request for the path joins the first instead of starting another download.
            EXPECT_EQ(get("01/a.asset", md5), loader);
            Finish(*loader);
            EXPECT_EQ(loader->state(), c.state) << loader->Error();
            EXPECT_EQ(loader->Error().empty(), c.state == Status::Done);
            EXPECT_EQ(completions, 1);
            EXPECT_EQ(Saved("01/a.asset"), c.state == Status::Done ? content : "old");
            // One file in the folder: neither success nor failure leaves a partial one beside it.
            EXPECT_EQ(Files::List(AssetDefine::ExternalSDCardsPath() + "01")->size(), 1u);
        }
}

TEST_F(AssetDownloaderTest, WithoutADigestAFileIsStillWholeOrAnError)
{
    for (const auto& [kind, get] : c_kinds)
        for (const std::string served : {"", "too much for the disk"})
        {
            SCOPED_TRACE(kind + served);
            WriteFile(folder / "served/b", served);
            WriteFile(AssetDefine::ExternalSDCardsPath() + "b", "old");
            // The digest is empty, so there is nothing to compare the file with, and errors must
            // show in another way.
            const Ref<AssetDownloader> loader = get("b", "");
            {
                // Covers only the download. It ends with the block, so Saved and the writes of the
                // next round do not run under it.
                const FullDisk full(5);
                Finish(*loader);
            }
            // An empty reply is a good file and replaces the old one. The text of 21 bytes meets
            // the full disk, which is an error and leaves the old one in place.
            EXPECT_EQ(loader->state(), served.empty() ? Status::Done : Status::Error);
            EXPECT_EQ(Saved("b"), served.empty() ? "" : "old");
        }
}

TEST_F(AssetDownloaderTest, WhatWasStoppedLeavesNothingAndStartsAnew)
{
    for (const auto& [kind, get] : c_kinds)
        for (const bool isPause : {true, false})
        {
            SCOPED_TRACE(kind);
            // Slows the reply, so the loader can be stopped between its first and its last byte.
            server.SetFault("/01/a.asset", {.rate = 100'000});
            const Ref<AssetDownloader> loader = get("01/a.asset", md5);
            // Stopping it before it has started has no effect: the state is still None, and the
            // wait below sees it receive bytes.
            isPause ? loader->Pause() : loader->Abort();
            EXPECT_EQ(loader->state(), Status::None); // nothing runs yet
            WaitUntil([&] { return loader->bytesReceived() > 0; });
            isPause ? loader->Pause() : loader->Abort();
            EXPECT_EQ(loader->state(), isPause ? Status::Pause : Status::Abort);
            server.SetFault("/01/a.asset", {});
            // A paused loader goes on with the next frames, without a new request. An aborted one
            // needs a frame to be filed and then a new request, which gives back the same loader.
            if (!isPause)
            {
                Step();
                EXPECT_EQ(get("01/a.asset", md5), loader);
            }
            Finish(*loader);
            EXPECT_EQ(loader->state(), Status::Done);
            // The whole file, with nothing missing or doubled from the stop in between.
            EXPECT_EQ(Saved("01/a.asset"), content);
        }
}

TEST_F(AssetDownloaderTest, ABundleGoesIntoTheStore)
{
    // Nothing arrives, so only the clock can move the loader on.
    server.SetFault("/", {.stallAt = 0});
    const Ref<AssetCacheloaderMini> loader = AssetCacheloaderMini::Get("01/a.asset", {}, md5);
    Steps(3);
    for (int retries = 1; retries <= 3; ++retries)
    {
        // One frame of 121 seconds exceeds the time limit. The timeout is logged and retryTimes
        // goes up by one, to 3 at the end of the loop.
        Step(121);
        EXPECT_THAT(TakeLog("下载时间过长"), HasSubstr("01/a.asset"));
        EXPECT_EQ(loader->retryTimes, retries);
        EXPECT_TRUE(loader->isTimeout);
    }
    // The fourth timeout also logs that there were more than three, but the loader keeps loading.
    Step(121);
    TakeLog("下载时间过长");
    TakeLog("超过三次");
    EXPECT_TRUE(loader->IsLoading());

    // A reply that is no bundle is an error.
    loader->Abort();
    server.SetFault("/", {});
    Step();
    EXPECT_EQ(AssetCacheloaderMini::Get("01/a.asset", {}, md5), loader);
    // The served text matches its digest, so the error comes from its not being a bundle, and it
    // is logged too.
    Finish(*loader);
    EXPECT_EQ(loader->state(), Status::Error);
    EXPECT_THAT(TakeLog(" AssetCacheloaderMini Error"), HasSubstr(loader->Error()));

    const std::string bundle = BundleBytes({{"a.txt", "text"}});
    WriteFile(folder / "served/01/b.asset", bundle);
    Finish(*AssetCacheloaderMini::Get("01/b.asset", {}, Md5Hex(bundle)));
    // Stored under the file name without its folder, 01/b.asset becoming b.asset, together with
    // the digest.
    EXPECT_TRUE((CachedBundle{"b.asset", Md5Hex(bundle)}.isStored()));
}
} // namespace
