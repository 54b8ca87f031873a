/*
 * Works the overlay as a user and as a script would: opening and closing it, choosing tabs, and
 * reading the pages for network, pools, Lua memory, views, resolution and device. Most tests
 * prepare data, open a page and compare its rows as text. Profiler state such as the network
 * switch, the log records and the resolution is static, so it is shared by pages and tests.
 * Sorting or selecting acts on toggles inside a page, and a frame has to pass before the rows are
 * read again.
 */
#include "client/assets/AssetCache.h"
#include "client/core/ObjectPool.h"
#include "client/devtools/profiler/XProfilerLoggerPage.h"
#include "client/devtools/profiler/XProfilerLongClick.h"
#include "client/net/NetworkProfiler.h"
#include "client/scripts/LuaEnvironment.h"
#include "engine/device/Device.h"
#include "engine/device/Input.h"
#include "engine/device/PerformanceProfiler.h"
#include "engine/device/Screen.h"
#include "engine/ui/PointerEvent.h"
#include "tests/client/devtools/OverlayFixture.h"

using Network::NetworkProfiler;
using testing::ElementsAre;
using testing::HasSubstr;

namespace
{
class ProfilerTest : public OverlayTest
{
protected:
    // The objects are looked up by name on every call, so the result follows what is active at
    // that moment and may be null.
    static SceneObject* touch() { return Scenes::FindObject("MobileTouch(Clone)"); }
    static SceneObject* window() { return Scenes::FindObject("XProfiler(Clone)"); }
    void PressEscape()
    {
        Input::PostKey(Key::Escape, true);
        Step();
        // The release gets a frame of its own, so that the next call is a new press and not a key
        // still held.
        Input::PostKey(Key::Escape, false);
        Step();
    }
};

TEST_F(ProfilerTest, OpensWithTheFifthTapAndClosesWithEscape)
{
    Lua("native.XProfiler.ActivedProfiler(true)");
    // Held as a reference because the search by name fails while the handle is hidden.
    const Ref<SceneObject> handle = touch();
    auto& button = At<Button>(handle, "Canvas/Root/Button");
    // The second round shows that the count of taps starts at zero again: four more taps are once
    // more not enough.
    for (int round = 0; round < 2; ++round)
    {
        for (int i = 0; i < 4; ++i)
            Click(button);
        EXPECT_FALSE(window());
        Click(button);
        ASSERT_TRUE(window());
        EXPECT_TRUE(Scenes::FindObject("DownloadDetails(Clone)"));
        EXPECT_FALSE(handle->activeInHierarchy());
        PressEscape();
        EXPECT_FALSE(window()) << "an inactive object is not found";
        EXPECT_TRUE(handle->activeInHierarchy());
    }

    // A script may open the window beside the handle, which then stays.
    Lua("native.XProfiler.ActivedProfiler(true)");
    Open();
    // Taps until the window is gone, five times at most. Here the taps close the window instead of
    // opening it, and the handle stays visible.
    for (int i = 0; i < 5 && window(); ++i)
        Click(button);
    EXPECT_FALSE(window());
    EXPECT_TRUE(handle->activeInHierarchy());

    // The close button brings the handle back even when the overlay is off.
    Open();
    // Switching off hides the handle and the download details but leaves the open window, so its
    // close button can still be used.
    Lua("native.XProfiler.ActivedProfiler(false)");
    EXPECT_FALSE(handle->activeInHierarchy());
    EXPECT_FALSE(Scenes::FindObject("DownloadDetails(Clone)")) << "the screen belongs to the game again";
    Click(At<XGUI::XButton>(window(), "Canvas/Root/ListView/closeBtn"));
    EXPECT_FALSE(window());
    EXPECT_TRUE(handle->activeInHierarchy());
    Lua("native.XProfiler.ActivedPerfSdk() native.XProfiler.ActivedPerfSdkUploader()");
    EXPECT_GT(PerformanceProfiler::starts, 0);
}

TEST_F(ProfilerTest, CanBeClosedOnScreensOfAnyShape)
{
    Open();
    // These references are taken once and used for every size, so the window must keep its objects
    // when the resolution changes.
    const auto& close = At<XGUI::XButton>(window(), "Canvas/Root/ListView/closeBtn");
    const auto& tabs = At<XGUI::XListView>(window(), "Canvas/Root/ListView");
    for (const auto& [width, height] : {std::pair(1280, 720), {1024, 768}, {720, 1280}, {2400, 1080}})
    {
        SCOPED_TRACE(width);
        Screen::SetResolution(width, height, false);
        // The layout needs frames to follow the new size before the corners are read.
        Steps(2);
        // Corner 0 is the lower left and corner 2 the upper right, so the two checks hold the left
        // edge of the tabs and the right edge of the close button inside the screen.
        EXPECT_GE(RectTransform::Of(tabs.transform())->worldCorners()[0].x, 0);
        EXPECT_LE(RectTransform::Of(close.transform())->worldCorners()[2].x, float(width));
    }
}

TEST_F(ProfilerTest, TakesItsWindowAlongAndTheNextOneBeginsAnew)
{
    Open();
    // Destroying the profiler must take along both the window and the handle, although they are
    // found as separate objects.
    DestroyNow(Scenes::FindComponent<XProfiler>()->sceneObject());
    Step();
    EXPECT_FALSE(window());
    EXPECT_FALSE(touch());
    Open();
    const std::size_t before = XProfilerLoggerPage::recordLogs().size();
    Log::Info("once");
    // Exactly one more record: had the destroyed profiler kept listening beside the new one, the
    // line would be there twice.
    EXPECT_EQ(XProfilerLoggerPage::recordLogs().size(), before + 1);
}

TEST_F(ProfilerTest, TheFirstTabShowsByItselfAndOthersWhenTapped)
{
    Open();
    auto& tabs = At<XGUI::XListView>(window(), "Canvas/Root/ListView");
    const auto& pages = At<XGUI::XViewport>(window(), "Canvas/Root/Viewport");
    EXPECT_EQ(tabs.listItems().size(), 8u);
    EXPECT_EQ(pages.activeView(), "DeviceInfo");
    Click(*tabs.GetItemRenderer(3)->gameObject()->GetComponent<XGUI::XButton>());
    EXPECT_EQ(pages.activeView(), "NetworkPage");
    // The first tab is chosen without a tap when the list is first filled. Filling it again must
    // not repeat that and lead away from the network page.
    tabs.ForceRefresh(); // fills the rows anew
    Steps(2);
    EXPECT_EQ(pages.activeView(), "NetworkPage");
}

TEST_F(ProfilerTest, NetworkRowsComeInTheChosenOrder)
{
    // The lambda owns the counter, so every call gets its own id, starting with 1, for all three
    // steps.
    auto call = [id = 0](const char* operation, int sent, int received) mutable
    {
        NetworkProfiler::BeginProfilerInvoke(++id, "I", operation, sent);
        NetworkProfiler::BeginProfilerInvokeResponse(id, received);
        NetworkProfiler::EndProfilerInvoke(id);
    };
    // Opening the page switches recording on, so it has to come before the calls.
    SceneObject* page = OpenPage("NetworkPage");
    EXPECT_TRUE(NetworkProfiler::Enabled);
    call("a", 10, 2048);
    call("b", 2048, 5);
    for (int push : {9, 10})
    {
        NetworkProfiler::BeginProfilerCall(push, 7);
        NetworkProfiler::EndProfilerCall(push);
    }
    const std::string list = "Horizontal Layout/ListView";
    // Calls do not reach the list at once; rows appear with the page's next refresh.
    EXPECT_TRUE(Rows(page, list).empty());
    // Setting the clock forward makes that refresh due without waiting for it.
    Clock::SetUtcTicks(Clock::utcTicks() + 70'000'000); // the page refreshes by itself
    Steps(2);
    EXPECT_THAT(Rows(page, list), ElementsAre("I::b | 1 | 0.00 / 0.00 | 2.00 KB / 5 B",
                                              "I::a | 1 | 0.00 / 0.00 | 10 B / 2.00 KB"));
    EXPECT_THAT(Rows(page, list + "_call"), ElementsAre("9 | 1 | 0.00 | 7 B", "10 | 1 | 0.00 | 7 B"));
    // "b" sent 2048 bytes and received 5, while "a" sent 10 and received 2048, so the two can
    // change places under another order.
    At<Toggle>(page, list + "/Head/Button_bytes").setIsOn(true);
    Step();
    EXPECT_THAT(Rows(page, list)[0], HasSubstr("I::a"));
    // Switching off also clears the sums, so the total falls back to zero.
    At<Toggle>(page, "Toggle").setIsOn(false);
    EXPECT_FALSE(NetworkProfiler::Enabled);
    EXPECT_THAT(At<Text>(page, "TotalText").text(), HasSubstr("Total Sender/Receiver：0 B / 0 B"));
}

TEST_F(ProfilerTest, PoolsShowWhatWaitsInThem)
{
    // Static, so that the pool outlives the test and the pages that list it.
    static ObjectPool<std::string> pool;
    std::string* first = pool.Get();
    // The first string is still out, so this takes a second one and puts it back: one in use and
    // one waiting, the "1/1" looked for below.
    pool.Release(pool.Get());
    SceneObject* page = OpenPage("ObjectPoolPage/ObjectPoolTypedPage");
    At<Toggle>(page, "Horizontal Layout/ListView/Head/Button_num").setIsOn(true);
    Step();
    const std::vector<std::string> rows = Rows(page, "Horizontal Layout/ListView");
    // Other pools may be in the list too, so the row is found by its ending.
    const auto row =
        std::ranges::find_if(rows, [](const std::string& text) { return text.ends_with(" | 1/1"); });
    // Stops the test here when no row matches, since the next line reads through the iterator.
    ASSERT_NE(row, rows.end());
    EXPECT_THAT(*row, HasSubstr("string"));
    const auto& list = At<XGUI::XListView>(page, "Horizontal Layout/ListView");
    // Rows are collected in the order of the list, so the position in the vector is also the index
    // of the row to select.
    list.GetItemRenderer(int(row - rows.begin()))->gameObject()->GetComponent<Toggle>()->setIsOn(true);
    Steps(2);
    EXPECT_EQ(Rows(page, "Horizontal Layout/ListView_2").size(), 1u);
    // Returned so that nothing from the static pool stays out after the test.
    pool.Release(first);
    EXPECT_TRUE(Rows(OpenPage("ObjectPoolPage/ObjectPoolGOPPage"), "Horizontal Layout/ListView").empty());
}

TEST_F(ProfilerTest, ScriptsTellOfTheirMemoryAndViews)
{
    SceneObject::Make("scripts")->AddComponent<LuaEnvironment>();
    // The stub counts its snapshots and gives one entry with a very long use and one with an
    // unknown type. The view functions keep what is open in a table that the test can read.
    Lua(R"(
        perf = {snapshot = function()
            snapshots = (snapshots or 0) + 1
            return {{name = "small", size = 1, type = 1, pointer = "0x1", used_in = ("x"):rep(1001)},
                    {name = "large", size = 5, type = 9, pointer = "0x2", used_in = "here"}}
        end}
        package.preload["game.framework.Context"] = function()
            return {__allView = {BagView = {}, ShopView = {}, bigBag = {}}}
        end
        opened = {}
        GUIManager = {
            getView = function(name) return opened[name] and {is_open = true} end,
            openView = function(name) opened[name] = true end,
            closeView = function(name) opened[name] = nil end})");
    SceneObject* memory = OpenPage("LuaPage/LuaMemoryPage");
    const std::string list = "Horizontal Layout/ListView";
    // Type 1 is shown by name, and of the 1001 characters of use 100 are left.
    EXPECT_EQ(Rows(memory, list)[0], "small | 1 | GLOBAL | 0x1 | " + std::string(100, 'x'));
    At<Toggle>(memory, list + "/Head/Button_2").setIsOn(true);
    Step();
    // Type 9 has no name, so its number is shown. Sorting puts the larger table first.
    EXPECT_EQ(Rows(memory, list)[0], "large | 5 | 9 | 0x2 | here");
    // Neither the first showing nor the sorting may take more than this one snapshot.
    EXPECT_EQ(Lua("return snapshots"), "1");

    SceneObject* views = OpenPage("ModuleAllView");
    EXPECT_EQ(At<Text>(views, "Count_Text").text(), "Views Count：3");
    // The search ignores case and finds the text anywhere: "BAG" fits the start of BagView and the
    // end of bigBag, but not ShopView.
    At<InputField>(views, "InputField").setText("BAG");
    Steps(2);
    EXPECT_THAT(Rows(views, "ListView"), ElementsAre("BagView", "bigBag"));
    auto& row =
        *At<XGUI::XListView>(views, "ListView").GetItemRenderer(0)->gameObject()->GetComponent<Button>();
    Click(row);
    EXPECT_EQ(Lua("return opened.BagView"), "true");
    // The same row closes the view, because getView now says that it is open.
    Click(row);
    EXPECT_EQ(Lua("return opened.BagView"), "nil");
}

TEST_F(ProfilerTest, TheDebugPageChangesTheResolution)
{
    // Set before the page opens, because the field starts with this value.
    Lua("native.XProfiler.resolution = native.Vector2(1920, 1080)");
    SceneObject* page = OpenPage("DebugPage");
    const auto& field = At<InputField>(page, "Resolution/InputField");
    EXPECT_EQ(field.text(), "1920 x 1080");
    auto& wider = At<Button>(page, "Resolution/AddButton");
    Click(wider);
    EXPECT_EQ(Screen::width(), 1921);
    // A lone number is a width, and the height follows at 16 to 9: 1280 gives 720. Empty text
    // keeps the size from the case before, so the order matters. Widths are held between 320 and
    // 16384, and the last case returns to 1280 for the long press.
    for (const auto& [typed, shown] : {std::pair("1280", "1280 x 720"),
                                       {"1280 x 720", "1280 x 720"},
                                       {"", "1280 x 720"},
                                       {"-5", "320 x 180"},
                                       {"99999999", "16384 x 9216"},
                                       {"1280", "1280 x 720"}})
    {
        field.onEndEdit->Invoke(typed);
        EXPECT_EQ(field.text(), shown) << typed;
    }

    // A long press goes on, and faster after three seconds. Another finger neither begins a second one nor ends it.
    PointerEvent press, other;
    other.pointerId = 1;
    auto& hold = At<XProfilerLongClick>(page, "Resolution/AddButton");
    hold.OnPointerDown(press);
    hold.OnPointerDown(other);
    hold.OnPointerUp(other);
    Steps(2, 0.1);
    EXPECT_EQ(field.text(), "1280 x 720");
    // The width grows by 3, from 1280 to 1283, although the other finger has already been lifted.
    Steps(3, 0.1);
    EXPECT_EQ(field.text().substr(0, 4), "1283") << "one for each frame after it has become a long one";
    // One frame of three seconds takes the press into its fast phase. From 1283 the two frames
    // must add at least 19 to reach 1302, where the slow pace would add 2.
    Step(3);
    Step();
    hold.OnPointerUp(press);
    const std::string last = field.text();
    EXPECT_GE(std::stoi(last), 1302);
    Steps(3);
    // After the release, frames must no longer change the size.
    EXPECT_EQ(field.text(), last);
}

TEST_F(ProfilerTest, TheDevicePageNamesEveryFact)
{
    SceneObject* page = OpenPage("DeviceInfo");
    const std::string names = At<Text>(page, "Scroll View/Viewport/Content").text();
    // A line break ends each name, so the breaks are as many as the facts. The signed size matches
    // the type that count returns.
    EXPECT_EQ(std::ranges::count(names, '\n'), std::ssize(Device::List()));
    EXPECT_THAT(names, HasSubstr("deviceModel\n"));
    EXPECT_THAT(At<Text>(window(), "Canvas/Root/State/Total_Txt").text(), HasSubstr("Allocated："));
}
} // namespace
