/*
 * Runs complete starts of the client against two local servers, one with the content and one
 * acting as the web back end. The tests publish a version with Serve, run a start with Play, and
 * then look at what was asked for, saved, shown on the loading screen and set by the scripts.
 * Later starts in a test build on what earlier ones saved, so their order matters. A Lua variable
 * named story tells which version of the scripts ran.
 */
#include "client/core/ClientSettings.h"
#include "client/core/GameSdkData.h"
#include "client/core/UpdateConst.h"
#include "client/launch/DefaultLoaderGUI.h"
#include "client/launch/Launcher.h"
#include "client/scene/sound/AudioManager.h"
#include "client/scripts/LuaEnvironment.h"
#include "engine/ui/Slider.h"
#include "tests/client/launch/LaunchFixture.h"
#include "tools/server/BackEnd.h"

#include <nlohmann/json.hpp>

using testing::Each;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;
using testing::UnorderedElementsAre;

namespace
{
/// From the launcher's first step to the scripts, which come from a content server that the web back end names.
class WholeStartTest : public LaunchTest
{
protected:
    void SetUp() override
    {
        LaunchTest::SetUp();
        const ClientSettings& settings = ClientSettings::Get();
        // The back end gets the same key and suffix as the client, and the channel equals the
        // resource code in the configuration below, so that both sides agree on the requests and
        // replies.
        backEnd.emplace(BackEnd::Secrets{settings.signingKey, settings.replySuffix, "channel"});
        backEnd->SetContent(server.address());
        backEnd->AddTo(web);
        const nlohmann::json file = {
            {"m_GetUrlByPHP", true},   {"m_CenterUrl", web.address()},     {"m_VerifyAppUrl", web.address()},
            {"m_IsGameMonitor", true}, {"m_MonitorAppUrl", web.address()}, {"m_ResourceCode", "channel"}};
        // The configuration carries the address of the web server, so it is written when that
        // server exists and before a launcher reads it.
        WritePackage("default.xcfg", file.dump());
        Ship("1", {});
    }
    void TearDown() override
    {
        DropLog(); // this game has neither sound nor shaders
        LaunchTest::TearDown();
    }

    // The text passed in becomes the body of the main function: "story = 'two'" gives "return
    // {main = function() story = 'two' end}". The required module reports a progress of 1 at once,
    // so no test has to wait for it.
    static File Scripts(const std::string& main)
    {
        const char* start = "return {progress = 1, progressText = 'ready', start = function() end}";
        const std::string bundle =
            BundleBytes({{"game.config.zh_cn.lua", ""},
                         {"game.require.lua", start},
                         {"game.main.lua", "return {main = function() " + main + " end}"}});
        return {LuaLoader::s_LuaAssetBundleName, bundle, c_launch | c_script};
    }

    /// One start, until the loading screen is gone or the player is told something. `watch` sees each frame.
    bool Play(const std::function<void()>& watch = [] {})
    {
        Restart();
        lines.clear();
        SceneObject::Make("launcher")->AddComponent<Launcher>();
        Step();
        EXPECT_TRUE(DefaultLoaderGUI::GetIsInit());
        // The limit on the rounds ends a start that hangs. Such a start returns false, just like
        // one that stops at an alert.
        for (int i = 0; i < 20000 && DefaultLoaderGUI::GetIsInit() && !DefaultAlertGUI::IsOpen(); ++i)
        {
            // A line is kept when it differs from the last one, so a text that stands for many
            // frames is listed once.
            if (lines.empty() || lines.back() != Line())
                lines.push_back(Line());
            watch();
            AudioManager::isInitSuccessful = true;
            // The servers need real time to answer, while the game's own time moves in small
            // steps. These grow once the game is being entered, so that the rest takes fewer
            // rounds.
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            Step(DefaultLoaderGUI::isEnterGame ? 0.1 : 0.002);
        }
        return !DefaultLoaderGUI::GetIsInit();
    }
    // The loading screen must be open when this is called.
    static Transform& OnScreen(const char* path)
    {
        return *DefaultLoaderGUI::Instance()->transform()->GetChild(0)->Find(path);
    }
    static std::string Line() { return OnScreen("Canvas/Text").GetComponent<Text>()->text(); }

    /// The steps that the back end has heard of, once there are so many.
    std::vector<std::string> Beacons(std::size_t count)
    {
        // Reports arrive some time after the step they tell of. The list is read again after the
        // wait, so surplus reports show up too.
        WaitUntil([&] { return backEnd->queries("/client/step_record").size() >= count; });
        std::vector<std::string> steps;
        for (const BackEnd::Query& query : backEnd->queries("/client/step_record"))
            steps.push_back(query.fields.at("type"));
        return steps;
    }

    WebServer web;
    std::optional<BackEnd> backEnd;
    std::vector<std::string> lines; ///< what the loading screen said in the last start
};

TEST_F(WholeStartTest, TheFirstOneTheSecondAndOneAfterANewVersion)
{
    const File large = {"01/large", std::string(200'000, '.'), c_launch};
    Serve("2", {large, Scripts("story = 'two'")});
    // 200,000 bytes at a rate of 400,000 keep the download going long enough for the callback to
    // see it under way.
    server.SetFault("/01/large", {.rate = 400'000});
    float bar = 0;
    ASSERT_TRUE(Play(
        [&]
        {
            if (Saved(large.path) != "(none)")
                return;
            // The version and the file list must not be saved before the files they describe.
            // Otherwise a start that breaks off here would look complete to the next one.
            EXPECT_EQ(Saved("version.txt") + Saved("files"), "(none)(none)");
            if (Line().starts_with("正在更新文件"))
                bar = OnScreen("Canvas/Slider").GetComponent<Slider>()->value();
        }));
    EXPECT_EQ(Lua("return story"), "two");
    EXPECT_TRUE(bar > 0 && bar < 1) << "it was on its way with the download: " << bar;
    EXPECT_GT(std::ranges::count_if(lines,
                                    [](const std::string& line) { return line.starts_with("正在更新文件"); }),
              1);
    EXPECT_EQ(lines.back(), UpdateConst::GetLanguage(11008));
    EXPECT_EQ(Saved("files"), Served("files"));
    EXPECT_EQ(backEnd->queries("/client/get_version").size(), 1u);
    // The reports are separate requests, so their order of arrival is left open.
    EXPECT_THAT(Beacons(9), UnorderedElementsAre("1", "4", "5", "6", "7", "8", "9", "10", "11"));

    ASSERT_TRUE(Play());
    EXPECT_EQ(Lua("return story"), "two");
    // The version is unchanged, so nothing beyond the version file is asked for.
    EXPECT_THAT(Asked(), ElementsAre("version.txt"));
    EXPECT_THAT(lines, Each(Not(StartsWith("正在更新文件"))));

    Serve("3", {large, Scripts("story = 'three'")});
    ASSERT_TRUE(Play());
    EXPECT_EQ(Lua("return story"), "three");
    // The large file is the same in both versions and is therefore not fetched again.
    EXPECT_THAT(Asked(),
                ElementsAre("version.txt", "files", "xassetmanifest", LuaLoader::s_LuaAssetBundleName));
    EXPECT_EQ(Beacons(9).size(), 9u) << "each is told once";
}

TEST_F(WholeStartTest, BadScriptsAreToldAndTheNextVersionMakesItGood)
{
    const File good = Scripts("story = 'told'");
    // The bundle is absent, unreadable, without a required module, wrong in its syntax, or failing
    // as it runs. Each case must lead to its own message.
    const std::pair<std::vector<File>, const char*> cases[] = {
        {{}, "not exist luaScript"},
        {{{good.path, "no bundle", good.options}}, "not exist luaScript"},
        {{{good.path, BundleBytes({{"game.config.zh_cn.lua", ""}}), good.options}}, "game.require"},
        {{Scripts("assert(load('this is no Lua'))")}, "syntax error"},
        {{Scripts("error('the moon is missing')")}, "the moon is missing"},
    };
    int version = 2;
    for (const auto& [files, message] : cases)
    {
        SCOPED_TRACE(message);
        // Each publication takes a new number, 2 and 3 for the first case up to 10 and 11 for the
        // last, so that the client sees an update every time.
        Serve(std::to_string(version++), files);
        ASSERT_FALSE(Play());
        ASSERT_TRUE(DefaultAlertGUI::IsOpen());
        EXPECT_THAT(Message(), HasSubstr(message));
        Serve(std::to_string(version++), {good});
        ASSERT_TRUE(Play());
        EXPECT_EQ(Lua("return story"), "told");
    }

    // What is lost or damaged here comes again within the same start.
    const std::string copy = AssetManagement::AssetDefine::ExternalSDCardsPath() + good.path;
    for (const bool isLost : {true, false})
    {
        // The version stays the same here, so the client has to notice the bad copy itself, and it
        // fetches that one file.
        ASSERT_TRUE(isLost ? Files::Delete(copy) : Files::Write(copy, std::string("garbage")));
        ASSERT_TRUE(Play());
        EXPECT_EQ(Lua("return story"), "told");
        EXPECT_THAT(Asked(), ElementsAre("version.txt", good.path));
    }
}

TEST_F(WholeStartTest, AStoresReviewSeesNoBarAndNoWordOfDownloads)
{
    Serve("2", {Scripts("")});
    Restart();
    // Set before the loading screen opens, since the bar must be hidden from its first moment.
    GameSdkData::isStoreReview = true;
    DefaultLoaderGUI::Open();
    EXPECT_FALSE(OnScreen("Canvas/Slider").sceneObject()->activeSelf());
    SceneObject::Make("launcher")->AddComponent<Launcher>();
    WaitUntil([] { return Line() == "无需消耗流量、无解压"; });
    WaitUntil([] { return LuaEnvironment::Instance(); });
    EXPECT_FALSE(OnScreen("Canvas/Slider").sceneObject()->activeSelf());
    // A missing text is shown as its number.
    EXPECT_EQ(Line(), "11008") << "there is no such text for the review";
    EXPECT_EQ(UpdateConst::GetLanguage(11301), "提示");
}
} // namespace
