/*
 * Checks how GameLoaderOptions answers questions about bundles from the state around it: manifest
 * files on disk, the static lists of XAssetsFiles, the configuration and device facts, and the
 * launch modes. The fixture runs the initialising routine on a host component, frame by frame, and
 * puts the launch modes, the configuration and the device fact back after a test. The last test
 * leaves the options aside and checks that a routine can co_await an AssetLoader.
 */
#include "client/assets/GameLoaderOptions.h"

#include "client/assets/AssetLoader.h"
#include "client/assets/AssetsRecord.h"
#include "client/core/LaunchMode.h"
#include "client/core/XAssetsFiles.h"
#include "client/core/XConfig.h"
#include "engine/assets/JsonRecord.h"
#include "engine/device/Device.h"
#include "tests/client/ClientFixture.h"
#include "tests/support/Bundles.h"

using AssetManagement::AssetDefine;
using testing::ElementsAre;

namespace
{
class GameLoaderOptionsTest : public ClientTest
{
protected:
    void SetUp() override
    {
        ClientTest::SetUp();
        host = SceneObject::Make("host")->AddComponent<Component>();
    }
    void TearDown() override
    {
        LaunchMode::assetBundleMode = LaunchMode::assetRecordMode = false;
        XConfig::s_DefaultConfig = nullptr;
        Device::facts.developmentBuild = m_development;
        ClientTest::TearDown();
    }

    // The lists refer to each other by position: "one.png" has index 0 and so lies in the given
    // bundle, whose info is the first one, with CRC 7 and a dependency on index 1, "b.asset".
    static std::string Manifest(const std::string& bundle)
    {
        return BundleBytes({{"xassetmanifest.asset", R"({"type": "XAssetManifest", "fields": {
            "m_AssetBundleNames": [")" + bundle + R"(", "b.asset"],
            "m_AssetBundleInfos": [{"m_AssetBundleCrc": 7, "m_AssetBundleDependencies": [1]}, {}],
            "m_AssetRomKeySer": ["one.png"], "m_AssetRomIndexSer": [0]}})"}});
    }
    // The limit of 20000 rounds makes a routine that hangs fail after some 20 seconds instead of
    // blocking the run. A repeated call depends on StartRoutine leaving initProgress below 1, or
    // else the loop ends before the first frame.
    void Initialize(GameLoaderOptions& options)
    {
        host->StartRoutine(options.InitLoaderOptions());
        float before = 0;
        for (int i = 0; i < 20000 && options.initProgress < 1; ++i)
        {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            Step(0.001);
            ASSERT_GE(options.initProgress, before);
            before = options.initProgress;
        }
        ASSERT_EQ(options.initProgress, 1);
    }

    Ref<Component> host;

private:
    // Read when the fixture is constructed, so before a test body can change the fact, and written
    // back in TearDown.
    const bool m_development = Device::facts.developmentBuild;
};

TEST_F(GameLoaderOptionsTest, TheDownloadedManifestWinsOverTheShippedOne)
{
    auto options = New<GameLoaderOptions>();
    Initialize(*options);
    // With neither file there, initialisation still completes, and a name gives an empty path, not
    // the name itself as an unknown one does later.
    EXPECT_FALSE(options->xAssetManifest());
    EXPECT_EQ(options->GetAssetPathAtName("one.png"), "");

    WriteFile(AssetDefine::BuildinAssetPath() + "xassetmanifest", Manifest("shipped.asset"));
    Initialize(*options);
    EXPECT_EQ(options->GetAssetBundleName("one.png"), "shipped.asset");

    WriteFile(AssetDefine::ExternalSDCardsPath() + "xassetmanifest", Manifest("a.asset"));
    Initialize(*options);
    EXPECT_EQ(options->GetAssetBundleName("one.png"), "a.asset");
    EXPECT_THAT(options->GetAssetBundleDependence("a.asset"), ElementsAre("b.asset"));
    EXPECT_EQ(options->GetAssetBundleCrc("a.asset"), 7u);
    EXPECT_EQ(options->GetAssetPathAtName("unknown"), "unknown");
    EXPECT_TRUE(options->ContainsAsset("one.png"));
    EXPECT_FALSE(options->ContainsAsset("unknown"));
}

TEST_F(GameLoaderOptionsTest, OnlyTheCurrentShippedCopyCounts)
{
    auto list = [](const char* md5, int flags)
    {
        return *FromJson<XAssetsFiles>(R"({"p_AllFiles":[{"path":"a","size":5,"md5":")" + std::string(md5) +
                                       R"(","options":)" + std::to_string(flags) + "}]}");
    };
    auto options = New<GameLoaderOptions>();
    EXPECT_FALSE(options->GetAssetBundleIsBuildin("a"));
    EXPECT_EQ(options->GetAssetBundleByteSize("a"), 0);
    // A copy counts when the checksums agree and both entries have the lowest option bit: 17 and 3
    // share only that bit and pass, while 1 against 0 fails.
    struct
    {
        const char* md5;
        int current, shipped;
        bool isCurrent;
    } cases[] = {
        {"m", 1, 1, true}, {"m", 17, 3, true}, {"m", 0, 0, false}, {"m", 1, 0, false}, {"n", 1, 1, false}};
    for (const auto& [md5, current, shipped, isCurrent] : cases)
    {
        XAssetsFiles::s_CurrentAssets = list("m", current);
        XAssetsFiles::s_BuildingtAssets = list(md5, shipped);
        EXPECT_EQ(options->GetAssetBundleIsBuildin("a"), isCurrent) << md5 << current << shipped;
    }
    // The last case left "m" in the current list and "n" in the shipped one, so this shows that
    // the checksum comes from the current list.
    EXPECT_EQ(options->GetAssetBundleMd5("a"), "m");
    EXPECT_EQ(options->GetAssetBundleByteSize("a"), 5);
    EXPECT_EQ(options->GetAssetBundleMd5("b"), "");
}

TEST_F(GameLoaderOptionsTest, AddressesComeFromTheConfiguration)
{
    XConfig::s_DefaultConfig = New<XConfig>();
    XConfig::s_DefaultConfig->m_TestDownloadUrls = {"http://main", "http://one/", "http://two"};
    Device::facts.developmentBuild = true;
    auto options = New<GameLoaderOptions>();
    // Making the options fills RemoteSpareUrls, which is why they are made anew after the fact
    // changes. In a development build both spares are the first address.
    EXPECT_THAT(AssetDefine::RemoteSpareUrls, ElementsAre("http://main", "http://main"));
    Device::facts.developmentBuild = false;
    // The new options replace the spares rather than add to them, so two remain and index 2 is out
    // of range, which gives an empty address and a log line.
    options = New<GameLoaderOptions>();
    EXPECT_EQ(options->GetAssetDownloadUrl("01/a.asset"), "http://main/01/a.asset");
    EXPECT_EQ(options->GetAssetDownloadUrl("01/a.asset", 0), "http://one/01/a.asset");
    EXPECT_EQ(options->GetAssetDownloadUrl("01/a.asset", 1), "http://two/01/a.asset");
    EXPECT_EQ(options->GetAssetDownloadUrl("01/a.asset", 2), "");
    TakeLog("GameLoaderOptions::GetAssetDownloadUrl. AssetDefine.RemoteSpareUrls.Count:2 index:2");
    EXPECT_EQ(options->GetAssetDownloadSavePath("01/a.asset"),
              AssetDefine::ExternalSDCardsPath() + "/01/a.asset");
}

TEST_F(GameLoaderOptionsTest, RequestsAreRecordedOnDemand)
{
    New<GameLoaderOptions>()->RecordAsset("a");
    EXPECT_FALSE(AssetsRecord::s_CurrentRecord);
    LaunchMode::assetRecordMode = true;
    New<GameLoaderOptions>()->RecordAsset("a");
    EXPECT_THAT(AssetsRecord::s_CurrentRecord->p_Assets, ElementsAre("a"));
}

class CountingLoader : public AssetManagement::AssetLoader
{
public:
    void Update() override {}
    bool IsDone() override { return isDone; }
    bool isDone = false;
};

// The coroutine keeps its own reference to the loader, but steps is only referred to and must
// outlive the routine.
Ref<Routine> WaitFor(Ref<CountingLoader> loader, int& steps)
{
    ++steps;
    co_await loader;
    ++steps;
}

TEST_F(GameLoaderOptionsTest, ARoutineWaitsForALoader)
{
    auto loader = New<CountingLoader>();
    int steps = 0;
    host->StartRoutine(WaitFor(loader, steps));
    Steps(3);
    EXPECT_EQ(steps, 1);
    loader->isDone = true;
    Step();
    EXPECT_EQ(steps, 2);
    host->StartRoutine(WaitFor(loader, steps));
    EXPECT_EQ(steps, 3); // done already, and still the next frame
    Step();
    EXPECT_EQ(steps, 4);
}
} // namespace
