/*
 * Runs the asset loader against a small installed game, with a real content server in the same
 * process. SetUp writes three bundles both to the package and to the server's folder, and Ship
 * then decides whether the file lists count them as shipped. The tests load hero.txt, which pulls
 * in all three bundles, and judge the source by the requests that the server has noted. Time moves
 * on by Step and Steps, so unloading, delays and time limits can be checked without waiting for
 * them.
 */
#include "client/assets/AssetBundleManager.h"
#include "client/assets/AssetManager.h"
#include "client/assets/AssetUtility.h"
#include "client/assets/BackgroundDownloadMultiQueue.h"
#include "client/assets/GameLoaderOptions.h"
#include "client/core/LaunchMode.h"
#include "client/core/XAssetsFiles.h"
#include "engine/assets/TextAsset.h"
#include "engine/io/Digest.h"
#include "tests/client/ClientFixture.h"
#include "tests/support/Bundles.h"
#include "tools/server/WebServer.h"

using namespace AssetManagement;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

namespace
{
using Names = std::vector<std::string>;

/// A game as it is installed: a manifest, file lists, a package, a folder of downloads and a content server. The hero
/// needs the bundles of his body and his coat.
class StoredContentTest : public ClientTest
{
protected:
    void SetUp() override
    {
        ClientTest::SetUp();
        LaunchMode::assetBundleMode = true;
        // The numbers are positions in m_AssetBundleNames: the first bundle depends on 1 and 2,
        // body and coat. m_AssetRomIndexSer goes with m_AssetRomKeySer in the same way, so the
        // fourth asset, like the third, lies in bundle 2, the coat. Reordering one list means
        // adapting the others.
        WriteFile(AssetDefine::BuildinAssetPath() + "xassetmanifest",
                  BundleBytes({{"xassetmanifest.manifest", R"({
                      "m_AssetBundleNames": ["05/hero", "05/body", "05/coat"],
                      "m_AssetBundleInfos": [{"m_AssetBundleDependencies": [1, 2]}, {}, {}],
                      "m_AssetRomKeySer": ["hero.txt", "body.txt", "coat.txt", "披风.txt"],
                      "m_AssetRomIndexSer": [0, 1, 2, 2]})"}}));
        XAssetsFiles::s_CurrentAssets = New<XAssetsFiles>();
        XAssetsFiles::s_BuildingtAssets = New<XAssetsFiles>();
        // Digest and size are taken from the very bytes that are written, so an undamaged copy
        // agrees with its entry in the file list.
        for (const std::string name : {"hero", "body", "coat"})
        {
            const std::string bytes = BundleBytes({{name + ".txt", name}}, "05/" + name);
            auto file = New<XAssetsFiles::FileStruct>();
            file->path = "05/" + name;
            file->md5 = Md5Hex(bytes);
            file->size = static_cast<std::int32_t>(bytes.size());
            file->options = XAssetsFiles::FileOptions::BUILDING;
            XAssetsFiles::s_CurrentAssets->p_AllFiles.push_back(file);
            WriteFile(folder / "served/" + file->path, bytes);
            WriteFile(AssetDefine::BuildinAssetPath() + file->path, bytes);
        }
        XAssetsFiles::s_CurrentAssets->OnAfterRead();
        server.AddFolder("/", folder / "served");
        // emplace_back returns the new element, so the main address and the spare one are the same
        // server, and its notes hold the requests to both.
        AssetDefine::RemoteDownloadUrl = AssetDefine::RemoteSpareUrls.emplace_back(server.address() + "/");

        Ref<GameLoaderOptions> options = New<GameLoaderOptions>();
        AssetManager::Instance()->Initialize(options);
        AssetManager::Instance()->StartRoutine(options->InitLoaderOptions());
        WaitUntil([&] { return options->initProgress == 1; });
    }
    void TearDown() override
    {
        LaunchMode::assetBundleMode = false;
        ClientTest::TearDown();
    }

    // Only the list of shipped files changes, the bundles stay in the package folder. OnAfterRead
    // has to follow each change of p_AllFiles, as it does in SetUp.
    void Ship(bool all)
    {
        auto& shipped = *XAssetsFiles::s_BuildingtAssets;
        shipped.p_AllFiles.clear();
        if (all)
            shipped.p_AllFiles = XAssetsFiles::s_CurrentAssets->p_AllFiles;
        shipped.OnAfterRead();
    }
    static std::string SavePath(const std::string& path) { return AssetDefine::ExternalSDCardsPath() + path; }
    static std::string PathOf(const WebServer::Entry& request)
    {
        // "/05/hero?v=1" has its question mark at 8, so 7 characters from position 1 give
        // "05/hero". Without a query, find gives npos, and the count is large enough to take all
        // the rest.
        return request.target.substr(1, request.target.find('?') - 1);
    }
    Names Asked()
    {
        Names paths;
        for (const WebServer::Entry& request : server.requests())
            paths.push_back(PathOf(request));
        return paths;
    }
    static Names Loaded()
    {
        Names names;
        for (const auto& [name, bundle] : AssetBundleManager::Instance()->XAssetBundleMap())
            names.push_back(name);
        return names;
    }

    WebServer server;
};

TEST_F(StoredContentTest, AnAssetComesFromWhereverItIsAndGoesInOrder)
{
    struct Case
    {
        const char* source;
        bool isShipped;
        const char* damaged;
        Names asked;
    };
    // The cases build on each other and can't be reordered. The second one damages the saved coat,
    // which is then fetched again although the package has one too. That leaves a good saved coat,
    // so the third case asks for two files only, and the fourth finds all three saved.
    const Case cases[] = {
        {"the package", true, nullptr, {}},
        {"a damaged saved copy", true, "05/coat", {"05/coat"}},
        {"the server", false, nullptr, {"05/hero", "05/body"}}, // the coat is saved by now
        {"saved copies", false, nullptr, {}},
    };
    std::size_t before = 0;
    for (const Case& c : cases)
    {
        SCOPED_TRACE(c.source);
        Ship(c.isShipped);
        if (c.damaged)
            WriteFile(SavePath(c.damaged), "damaged");
        // Two loads of one asset must end in the same object, which then counts two holders. Only
        // the first is waited for below, so the second has to be finished by then as well.
        Ref<AssetInternalLoader> one = AssetUtility::LoadAsset<TextAsset>("hero.txt");
        Ref<AssetInternalLoader> two = AssetUtility::LoadAsset<TextAsset>("hero.txt");
        WaitUntil([&] { return one->IsDone(); });
        if (c.damaged)
            TakeLog("本地文件异常修复 m_LoaderType=LocalSave  assetBundleName=05/coat");
        EXPECT_EQ(one->Error(), "");
        const Names asked = Asked();
        // The server's notes grow through all cases, so only those after the last count are
        // compared. Their order is left open.
        EXPECT_THAT(Names(asked.begin() + before, asked.end()), testing::UnorderedElementsAreArray(c.asked));
        before = asked.size();

        const Ref<TextAsset> held = one->GetRawObject<TextAsset>(), shared = two->GetRawObject<TextAsset>();
        ASSERT_TRUE(held);
        EXPECT_EQ(held, shared);
        EXPECT_EQ(held->text(), "hero");
        // Giving back one of two holds must keep everything loaded, however long it lasts. After
        // the second, the hero stays at 3.9 seconds and is gone at 3.9 + 1.1 = 5. His two bundles
        // follow in the next two frames, one in each.
        AssetUtility::DestroyAsset(held);
        Steps(3, 40);
        EXPECT_THAT(Loaded(), UnorderedElementsAre("05/hero", "05/body", "05/coat")) << "still held once";
        AssetUtility::DestroyAsset(shared);
        Step(3.9);
        EXPECT_EQ(Loaded().size(), 3u);
        Step(1.1); // five seconds in all
        EXPECT_THAT(Loaded(), UnorderedElementsAre("05/body", "05/coat")) << "he goes before what he needed";
        Step();
        EXPECT_EQ(Loaded().size(), 1u) << "one a frame";
        Step();
        EXPECT_THAT(Loaded(), IsEmpty());
        // The reference itself was never cleared: it turns false because the object behind it is
        // gone. A Ref doesn't keep an unloaded asset alive.
        EXPECT_FALSE(held);
    }
}

TEST_F(StoredContentTest, ScriptsFindAssetsAndFollowTheirDownload)
{
    Lua(R"(
        Utility = native.AssetManagement.AssetUtility
        function Joined(list)
            local text = ""
            for _, name in pairs(list) do text = text .. name .. " " end
            return text
        end)");
    EXPECT_EQ(Lua("return Joined(Utility.FindAssets('o.*txt$'))"), "hero.txt body.txt coat.txt ");
    // Four backslashes here are two in the Lua source and one in the pattern. The word class must
    // match a Chinese character too.
    EXPECT_EQ(Lua("return Joined(Utility.FindAssets('^\\\\w+风'))"), "披风.txt ");
    // No match gives nil rather than an empty list, and so does a pattern with an unclosed
    // bracket.
    EXPECT_EQ(Lua("return Utility.FindAssets('hat')"), "nil");
    EXPECT_EQ(Lua("return Utility.FindAssets('(')"), "nil");
    TakeLog("AssetUtility.FindAssets ");
    const XAssetsFiles::FileStruct& hero = *XAssetsFiles::s_CurrentAssets->p_AllFiles[0];
    EXPECT_EQ(Lua("return Utility.GetAssetMD5('hero.txt')"), hero.md5);
    // Columns are padded with blanks to a width of 50: "05/hero" has 7 characters and 43 blanks
    // follow. The column before the digest is empty, hence 50 blanks.
    EXPECT_THAT(Lua("return Utility.GetAssetConcernInfo('hero.txt')"),
                testing::ContainsRegex("\n05/hero {43},[0-9]+ +,0{32} +, {50}," + hero.md5));

    // Ship isn't called in this test, so the list of shipped files is empty and all three bundles
    // must be downloaded. Each transfer stops after 10 bytes, so two at a time make the 20 waited
    // for below.
    server.SetFault("/", {.stallAt = 10});
    Lua(R"(
        loader = Utility.LoadAsset("hero.txt", native.TextAsset)
        files = loader.downloadFiles
        loader.onComplete = function() isOver = true end)");
    EXPECT_EQ(Lua("return Joined(files)"), "05/hero 05/body 05/coat ");
    WaitUntil([&] { return Lua("return loader:GetDownloadReceivedBytesSize()") == "20"; }); // two at once
    EXPECT_EQ(Lua("return loader:IsDownloading() and loader:GetCurDownloadFile()"), "05/hero");
    EXPECT_EQ(Lua("return loader:GetDownloadTotalBytesSize() == loader:GetTotalBytes()"), "true");
    EXPECT_THAT(Lua("return loader:GetDownLoaderSizeInfo()"),
                testing::HasSubstr("<color=#00ff00>05/coat</color>\n"));
    server.SetFault("/", {});
    Step(30); // the silent ones are tried again
    WaitUntil([&] { return Lua("return isOver") == "true"; });
    // Three results are joined, so "hero" alone proves that the error is empty, the text is right
    // and the list is empty. The script took that list before the download ended, so it must be
    // the loader's own and not a copy.
    EXPECT_EQ(Lua("return loader.Error .. loader:Instantiate().text .. Joined(files)"), "hero");
    Lua("Utility.UnloadAllObjectPool(nil) Utility.UnloadAsset(nil)");
}

TEST_F(StoredContentTest, SlowLoadsTakeTheirSecondsWhileTheGameStandsStill)
{
    Ship(true);
    AssetBundleLoader::delayTest = 5;
    Clock::setTimeScale(0);
    Ref<AssetInternalLoader> loader = AssetUtility::LoadAsset<TextAsset>("hero.txt");
    // 49 steps of 0.1 make 4.9 seconds, just short of the delay of 5, and three more make 5.2.
    // With the time scale at 0, only unscaled time can bring the loader to its end.
    Steps(49, 0.1);
    EXPECT_FALSE(loader->IsDone());
    Steps(3, 0.1);
    WaitUntil([&] { return loader->IsDone(); });
    EXPECT_EQ(loader->Error(), "");
}

TEST_F(StoredContentTest, ABundleThatTheBackgroundFetchesTooIsFetchedOnce)
{
    Ship(false);
    // The slow rate keeps the background transfer under way until the loader has joined it and
    // Pause has broken it off.
    server.SetFault("/", {.rate = 2000});
    auto& queue = *BackgroundDownloadMultiQueue::Instance();
    queue.SetFiles(XAssetsFiles::s_CurrentAssets->p_AllFiles);
    queue.StartAutoDownload();
    WaitUntil([&] { return queue.bytesReceived() > 0; });
    Ref<AssetInternalLoader> loader = AssetUtility::LoadAsset<TextAsset>("hero.txt");
    Steps(3, 0.001);
    queue.Pause(); // breaks off what the loader waits for
    // The broken transfer has to be noted before the server gets its full speed back. It is the
    // one that must not count as whole below.
    WaitUntil([&] { return Asked().size() > 0; });
    server.SetFault("/", {});
    WaitUntil([&] { return loader->IsDone(); });
    EXPECT_EQ(loader->Error(), "");
    EXPECT_TRUE(queue.totalNeedDownload().empty()) << "it has noticed";
    WaitUntil( // the server notes it afterwards
        [&]
        {
            const Names asked = Asked();
            return std::set(asked.begin(), asked.end()).size() == 3;
        });
    std::map<std::string, int> served; // whole
    // A request adds 1 only if as many bytes were sent as the file has, and a broken one adds 0
    // but still makes its key. Keys keep the query, so three keys also mean that repeated requests
    // used the same address as the first.
    for (const WebServer::Entry& entry : server.requests())
        served[entry.target] +=
            entry.sent == std::int64_t(Files::Size(folder / ("served/" + PathOf(entry))).ValueOr(0));
    EXPECT_EQ(served.size(), 3u);
    for (const auto& [path, times] : served)
        EXPECT_EQ(times, 1) << path;
}
} // namespace
