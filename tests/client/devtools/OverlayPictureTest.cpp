/*
 * Opens the overlay's pages with real drawing at 1280 by 720 and keeps a picture of each. SetUp
 * supplies assets and Lua stubs, and the test adds log lines and network calls before it visits
 * the pages. Every picture is checked for a page that runs over the right edge, and pages with a
 * named list must have rows in it. The data has to be there before its page is opened, because the
 * test takes the picture after a few frames.
 */
#include "client/gui/screen/XGUIManager.h"
#include "client/net/NetworkProfiler.h"
#include "client/scripts/LuaEnvironment.h"
#include "tests/client/devtools/OverlayFixture.h"
#include "tests/support/RealDrawing.h"

namespace
{
/// Draws the overlay for real, with something to show on each page.
class OverlayPictureTest : public OverlayTest
{
protected:
    void SetUp() override
    {
        OverlayTest::SetUp();
        // A failure here leaves SetUp at once, and the test body is then not run, though TearDown
        // still is.
        ASSERT_TRUE(OpenDrawing(1280, 720));
        Offer({{"house.prefab", "{}"},
               {"tree.prefab", "{}"},
               {"a_rather_long_name_of_an_effect.prefab", "{}"}});
        XGUIManager::Instance()->Initialize();
        SceneObject::Make("scripts")->AddComponent<LuaEnvironment>();
        Lua(R"(
            perf = {snapshot = function()
                local all = {}
                for i = 1, 60 do
                    all[i] = {name = "table " .. i, size = i * 100, type = i % 4 + 1, pointer = "0x55" .. i, used_in = "game.views:" .. i}
                end
                return all
            end}
            package.preload["game.framework.Context"] = function()
                local views = {}
                for i = 1, 70 do views["GUI_View_" .. i] = {} end
                return {__allView = views}
            end)");
    }
    void TearDown() override
    {
        OverlayTest::TearDown();
        // The layer closes last, after the base has cleaned up what was drawn with it.
        Drawing::layer.close();
    }
};

TEST_F(OverlayPictureTest, EveryPageShowsItsRows)
{
    using Network::NetworkProfiler;
    XProfiler::ActivedProfiler(true);
    Steps(2);
    // Taken before Open, while the small button is on the screen and not the window.
    KeepPicture("overlay_button");
    Open();
    // Multiples of 7 become warnings, so 6 of the 40 lines stand out among the rest.
    for (int i = 0; i < 40; ++i)
        Log::Write(i % 7 ? Log::Level::Info : Log::Level::Warning,
                   "line " + std::to_string(i) + " of the log", "its stack");
    for (int i = 1; i < 30; ++i)
    {
        // The network page has not been opened yet, so recording is switched on by hand.
        NetworkProfiler::Enabled = true;
        NetworkProfiler::BeginProfilerInvoke(i, "IRole", "operation" + std::to_string(i), i * 50);
        // The three steps of a call are matched by its id, so they use the same i.
        NetworkProfiler::BeginProfilerInvokeResponse(i, i * 700);
        NetworkProfiler::EndProfilerInvoke(i);
        NetworkProfiler::BeginProfilerCall(i, i * 10);
        NetworkProfiler::EndProfilerCall(i);
    }
    const struct
    {
        const char* path;
        const char* list; ///< that has rows; none for pages without one
    } pages[] = {{"DeviceInfo", nullptr},
                 {"ModuleAllView", "ListView"},
                 {"LoggerPage", "Horizontal Layout/ListView"},
                 {"NetworkPage", "Horizontal Layout/ListView"},
                 {"AssetPage/AssetCachePage", nullptr},
                 {"AssetPage/AssetBundlePage", nullptr},
                 {"ObjectPoolPage/ObjectPoolTypedPage", "Horizontal Layout/ListView"},
                 {"ObjectPoolPage/ObjectPoolGOPPage", nullptr},
                 {"LuaPage/LuaMemoryPage", "Horizontal Layout/ListView"},
                 {"DebugPage", nullptr}};
    for (const auto& [path, list] : pages)
    {
        SceneObject* page = OpenPage(path);
        Steps(3);
        std::string name = path;
        // A slash would make the picture's name a path into another directory:
        // "LuaPage/LuaMemoryPage" becomes "LuaPage_LuaMemoryPage".
        std::ranges::replace(name, '/', '_');
        const Ref<Texture> picture = KeepPicture("overlay_" + name);
        // The point is 12 pixels from the right edge at half the height. Little blue there means
        // that the page has not spread over that margin.
        EXPECT_LT(picture->GetPixel(1268, 360).b, 0.2f) << path << " lies on the window";
        // A null list passes, so pages without one are checked by their picture alone.
        EXPECT_TRUE(!list || !Rows(page, list).empty()) << path;
    }
}
} // namespace
