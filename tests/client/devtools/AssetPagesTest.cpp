/*
 * Checks the developer overlay's pages about loaded assets, the record they save, and the download
 * monitor. SetUp loads and copies assets in a known pattern, and the tests compare rows, saved
 * entries and labels with it. The last test works the monitor by taps, drags and toggles, some of
 * which change static loader settings.
 */
#include "client/assets/AssetBundleLoader.h"
#include "client/assets/AssetCache.h"
#include "client/assets/AssetUtility.h"
#include "client/assets/GameLoaderOptions.h"
#include "client/devtools/profiler/AssetProfilerDetail.h"
#include "client/devtools/profiler/XProfilerDownloadDetails.h"
#include "engine/ui/CanvasGroup.h"
#include "tests/client/devtools/OverlayFixture.h"

using namespace AssetManagement;
using testing::ElementsAre;
using testing::HasSubstr;

namespace
{
/// With two loaded templates, one of them copied twice, and an asset from elsewhere.
class AssetPagesTest : public OverlayTest
{
protected:
    // Leaves house.prefab with a count of 3 (one reference held in m_used and two copies), and
    // tree.prefab and local.png with 1. The row texts and record sizes below depend on these
    // numbers.
    void SetUp() override
    {
        OverlayTest::SetUp();
        Offer({{"house.prefab", "{}"}, {"tree.prefab", "{}"}});
        for (const char* name : {"house.prefab", "tree.prefab"})
        {
            const Ref<AssetInternalLoader> loader = AssetUtility::LoadAsset<SceneObject>(name);
            // Loading goes on over several frames, so the object is fetched only after the loader
            // is done.
            StepUntil([&] { return loader->IsDone(); });
            m_used.emplace_back(loader->GetRawObject<SceneObject>());
        }
        for (const char* name : {"first", "second"})
            AssetCache::InstantiateObject<SceneObject>("house.prefab")->setName(name);
        m_used.emplace_back(New<Texture>(1, 1));
        // Without a loader the asset belongs to no bundle: the page shows it as Local, and the
        // record finds no bundle for it.
        AssetCache::AddRawObject(nullptr, m_used.back(), "local.png");
    }

    // Holds the loaded objects for the length of a test; these references are part of the counts
    // the pages show.
    std::vector<Ref<Object>> m_used;
};

TEST_F(AssetPagesTest, ListWhatIsLoaded)
{
    SceneObject* cache = OpenPage("AssetPage/AssetCachePage");
    const std::string list = "Horizontal Layout/ListView";
    EXPECT_THAT(Rows(cache, list),
                ElementsAre("tree.prefab | 1 | SceneObject | AssetBundle", "local.png | 1 | Texture | Local",
                            "house.prefab | 3 | SceneObject | AssetBundle"));
    // Sorting by number brings house.prefab to the top, and the second list then shows its copies.
    At<Toggle>(cache, list + "/Head/Button_num").setIsOn(true);
    Step();
    EXPECT_THAT(Rows(cache, list)[0], HasSubstr("house.prefab"));
    EXPECT_THAT(Rows(cache, list + "_2")[0], HasSubstr("second | "));
    EXPECT_THAT(Rows(OpenPage("AssetPage/AssetBundlePage"), list), ElementsAre("test | 1 / 4 | -1 / 20"));
}

TEST_F(AssetPagesTest, ARecordOfThemCanBeReadBack)
{
    SceneObject* debug = OpenPage("DebugPage");
    Click(At<Button>(debug, "AssetProfiler"));
    std::string path = TakeLog("sava path: ");
    // Cuts the path out of the log line: everything after the first colon and space.
    path = path.substr(path.find(": ") + 2);
    EXPECT_THAT(path, HasSubstr("/AssetCacheProfiler/20"));
    const Ref<AssetProfilerDetail> detail = AssetProfilerDetail::Deserialize(path);
    ASSERT_TRUE(detail);
    EXPECT_EQ(detail->p_XRawObjectInfos.size(), 3u);
    ASSERT_EQ(detail->p_XAssetBundleInfos.size(), 1u);
    // A reference, not a copy, because the lookup below is compared by address.
    const auto& bundle = *detail->p_XAssetBundleInfos[0];
    EXPECT_TRUE(bundle.rootLoad);
    EXPECT_EQ(bundle.rawObjects.size(), 2u);
    for (const auto& info : detail->p_XRawObjectInfos)
    {
        const bool isOwned = info->assetName != "local.png";
        // The two prefabs lead back to the bundle by identity, which shows that links between
        // entries survive the trip through the file. The names of the two copies are kept under
        // house.prefab.
        EXPECT_EQ(detail->FindXAssetBundleInfoByRawInfo(info), isOwned ? &bundle : nullptr)
            << info->assetName;
        EXPECT_EQ(info->instanceObjectNames.size(), info->assetName == "house.prefab" ? 2u : 0u);
    }

    // Anything else, and damaged records, give none.
    const std::string whole = *Files::ReadText(path);
    // The last text is still well formed, but its first list starting with index 0 now starts with
    // 99. With three assets and one bundle no such entry exists, so the record has to be refused
    // rather than read out of range.
    for (std::string text : {std::string("{}"), std::string("no JSON"), whole.substr(0, whole.size() / 2),
                             whole.substr(0, whole.find("[0")) + "[99" + whole.substr(whole.find("[0") + 2)})
    {
        WriteFile(path, text);
        EXPECT_FALSE(AssetProfilerDetail::Deserialize(path)) << text.substr(0, 40);
    }
}

TEST_F(AssetPagesTest, TheMonitorFoldsAndSlowsLoadsDown)
{
    Open();
    SceneObject* monitor = Scenes::FindObject("DownloadDetails(Clone)");
    const std::string root = "Canvas/Root/";
    const auto& details = At<CanvasGroup>(monitor, root + "Details");
    auto& handle = At<XProfilerDragButton>(monitor, root + "Handle");
    EXPECT_EQ(details.alpha, 0);
    Click(handle);
    EXPECT_EQ(details.alpha, 1);

    // A drag moves it, and its end is no tap.
    const auto& place = At<RectTransform>(monitor, "Canvas/Root");
    const Vector3 before = place.position();
    PointerEvent event;
    event.delta = {30, 20};
    handle.OnDrag(event);
    // The click arrives between the drag and its end, and must be ignored there. Otherwise letting
    // go after a move would fold the details, and alpha would fall back to 0.
    handle.OnPointerClick(event);
    handle.OnEndDrag(event);
    EXPECT_EQ(place.position() - before, Vector3(30, 20, 0));
    EXPECT_EQ(details.alpha, 1);

    Step(1);
    Step();
    Text& label = At<Text>(monitor, root + "Handle/Label");
    EXPECT_EQ(label.text(), "0/3  0 B/s");
    // A marker: if the refresh did not resume after the overlay was switched off and on, this text
    // would still be there.
    label.setText("old");
    Lua("native.XProfiler.ActivedProfiler(false) native.XProfiler.ActivedProfiler(true)");
    Step(1);
    Step();
    EXPECT_EQ(label.text(), "0/3  0 B/s") << "it goes on when the overlay is back";
    for (int view = 0; view < 6; ++view)
    {
        At<Toggle>(monitor, root + "Views/View" + std::to_string(view)).setIsOn(true);
        Step();
        // Views 1 to 3 share the list and view 4 shows the groups; views 0 and 5 show neither.
        EXPECT_EQ(At<SceneObject>(monitor, root + "Details/List").activeSelf(), view >= 1 && view <= 3);
        EXPECT_EQ(At<SceneObject>(monitor, root + "Details/Groups").activeSelf(), view == 4);
    }
    auto& test = At<Toggle>(monitor, root + "Views/Test");
    test.setIsOn(true);
    // While the toggle is on, loads are delayed by 5 and limited to one loader. Both settings are
    // static and outlive the monitor, so switching it off has to bring back 0 and -1.
    EXPECT_EQ(AssetBundleLoader::delayTest, 5);
    EXPECT_EQ(GameLoaderOptions::MAX_ABLOADER_NUM, 1);
    test.setIsOn(false);
    EXPECT_EQ(AssetBundleLoader::delayTest, 0);
    EXPECT_EQ(GameLoaderOptions::MAX_ABLOADER_NUM, -1);
}
} // namespace
