#include "client/launch/Launcher.h"

#include "client/assets/AssetDefine.h"
#include "client/core/ClientSettings.h"
#include "client/core/LuaEnvironment.h"
#include "client/core/XConfig.h"
#include "client/launch/DefaultAlertGUI.h"
#include "client/launch/DefaultLoaderGUI.h"
#include "client/launch/UpdateConst.h"
#include "client/platform/GameSdkProxy.h"
#include "client/platform/SimulatedSdk.h"
#include "client/scene/AudioManager.h"
#include "engine/device/Application.h"
#include "engine/device/Device.h"
#include "engine/device/Screen.h"
#include "engine/device/SimulatedPhone.h"
#include "engine/ui/Text.h"
#include "tests/client/launch/ViewFixture.h"
#include "tools/server/BackEnd.h"

#include <nlohmann/json.hpp>

using AssetManagement::AssetDefine;
using nlohmann::json;
using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;
using Pf = GameSdkData::PfGameState;

namespace
{
/// A package with a few scripts and no sound, started by the launcher without a content server.
class LauncherTest : public ViewTest
{
protected:
    void SetUp() override
    {
        ViewTest::SetUp();
        for (const char* video : {"loadingCg.mp4", "zc_quenx.mp4"})
            WritePackage(video, "a video");
        for (const char* picture : {"start_1.jpg", "start_2.jpg"})
            WritePackage(picture, Packed(picture));
        Script("return {main = function() story = 'main' end}");
    }
    void TearDown() override
    {
        Device::facts.reachability = Reachability::LocalNetwork;
        ViewTest::TearDown();
        XConfig::s_DefaultConfig = nullptr;
    }

    /// Ships the scripts, with this one as the main module.
    static void Script(const std::string& main)
    {
        const char* start = "return {progress = 1, progressText = 'ready', start = function() end}";
        WriteFile(AssetDefine::BuildinAssetPath() + LuaLoader::s_LuaAssetBundleName,
                  BundleBytes({{"game.config.launcher.lua", ""},
                               {"game.config.zh_cn.lua", ""},
                               {"game.require.lua", start},
                               {"game.main.lua", main}}));
    }
    void Start(const json& config = json::object())
    {
        WritePackage("default.xcfg", config.dump());
        launcher = SceneObject::Make("launcher")->AddComponent<Launcher>();
        launcher->checkUpdate = false;
        Step();
    }
    /// Up to the moment in which only the sound is missing.
    void StartUpToSound(const json& config = json::object())
    {
        Start(config);
        WaitUntil([] { return LuaEnvironment::Instance(); });
        Steps(3);
        for (const char* missing : {"VIradAudioMixer.mixer", "GUI_Login_View.prefab",
                                    "Default-Texture.shader", "XShader::InitShaders"})
            TakeLog(missing);
    }
    static std::string Message()
    {
        return DefaultAlertGUI::IsOpen() ? Part("child/Bg/context")->GetComponent<Text>()->text() : "";
    }
    static Transform* Part(const char* path)
    {
        return DefaultAlertGUI::Instance()->transform()->GetChild(0)->Find(path);
    }
    void PressSure() { Press(*Part("child/Bg/layout/sure")); }

    Ref<Launcher> launcher;
};

TEST_F(LauncherTest, TheFirstSceneBecomesTheGame)
{
    std::string heard;
    Action<> begin = [&] { heard += Lua("return story") + " begins, "; }, end = [&] { heard += "ends"; };
    Launcher::onGameStart().Add(begin);
    Launcher::onGameEnd().Add(end);

    StartUpToSound();
    EXPECT_TRUE(DefaultLoaderGUI::GetIsInit());
    EXPECT_TRUE(GameSdkData::sdCardPermission);
    EXPECT_EQ(Clock::targetFrameRate(), 30);
    EXPECT_EQ(Screen::settings.sleepTimeout, Screen::c_neverSleep);
    EXPECT_EQ(*Files::ReadBytes(AssetDefine::persistentDataPath() + "/loadingCg.mp4"), "a video");
    Steps(14, 1);
    EXPECT_EQ(heard, "");
    AudioManager::isInitSuccessful = true;
    StepUntil([&] { return Lua("return story") == "main"; }, 60);
    EXPECT_EQ(heard, "nil begins, ");
    EXPECT_TRUE(DefaultLoaderGUI::isEnterGame);
    Steps(48, 0.1);
    EXPECT_TRUE(DefaultLoaderGUI::GetIsInit()) << "the bar takes its time";
    Steps(5, 0.1);
    EXPECT_FALSE(DefaultLoaderGUI::GetIsInit());

    // It outlives its scene.
    Scenes::Load(Scenes::Create("next")->name());
    DestroyNow(launcher->sceneObject());
    EXPECT_EQ(heard, "nil begins, ends");
    Launcher::onGameStart().Remove(begin);
    Launcher::onGameEnd().Remove(end);
}

TEST_F(LauncherTest, WithAnSdkItWaitsForItAndShowsTheStartPictures)
{
    SimulatedPhone phone;
    SimulatedSdk sdk(phone);
    Start({{"m_SDKPattern", true}, {"m_startScreenImgs", json::array({"start_1.jpg", "start_2.jpg"})}});
    TakeLog("splashImg"); // the package has none
    EXPECT_FALSE(GameSdkData::IsSdkInitEnd());
    EXPECT_FALSE(Scenes::FindObject("ScreenImage"));
    StepUntil([] { return GameSdkData::IsSdkInitEnd(); });
    Step();
    EXPECT_TRUE(Scenes::FindObject("ScreenImage"));
    EXPECT_FALSE(DefaultLoaderGUI::GetIsInit());
    StepUntil([] { return DefaultLoaderGUI::GetIsInit(); });
    EXPECT_NEAR(Clock::gameTime(), 4, 0.2);
    Step();
    EXPECT_FALSE(Scenes::FindObject("ScreenImage"));
    Frame::Reset(); // nothing of the phone may be left when it ends
}

TEST_F(LauncherTest, WithoutAConfigurationItTellsThePlayerAndEnds)
{
    WritePackage("default.xcfg", "{");
    launcher = SceneObject::Make("launcher")->AddComponent<Launcher>();
    Steps(5);
    TakeLog("XConfig::ReadConfig()");
    EXPECT_THAT(Message(), HasSubstr("default.xcfg"));
    EXPECT_FALSE(DefaultLoaderGUI::GetIsInit());
    PressSure();
    EXPECT_TRUE(Application::hasEnded());
    EXPECT_EQ(Application::exitCode(), 1);
}

TEST_F(LauncherTest, ScriptsThatFailEndInAMessage)
{
    Script("error('the moon is missing')");
    StartUpToSound();
    AudioManager::isInitSuccessful = true;
    StepUntil([] { return DefaultAlertGUI::IsOpen(); }, 60);
    TakeLog("the moon is missing");
    EXPECT_THAT(Message(), AllOf(HasSubstr("the moon is missing"), Not(HasSubstr("traceback"))));
    Steps(100, 0.1);
    EXPECT_TRUE(DefaultLoaderGUI::GetIsInit());
    PressSure();
    EXPECT_TRUE(Application::hasEnded());
}

TEST_F(LauncherTest, WithoutSoundItStopsAfterFifteenSeconds)
{
    StartUpToSound();
    Steps(14, 1);
    EXPECT_EQ(Message(), "");
    Steps(2, 1);
    EXPECT_EQ(Message(), UpdateConst::GetLanguage(12000));
    AudioManager::isInitSuccessful = true;
    Steps(50);
    EXPECT_EQ(Lua("return story"), "nil");
}

TEST_F(LauncherTest, WithoutALoadingScreenTheGameStartsAllTheSame)
{
    WritePackage("load_background", "no bundle");
    StartUpToSound();
    TakeLog("DefaultLoaderGUI::Load");
    AudioManager::isInitSuccessful = true;
    StepUntil([&] { return Lua("return story") == "main"; }, 60);
}

TEST_F(LauncherTest, SomePlatformsLeaveQuittingToTheScripts)
{
    for (const auto& [state, mayQuit] :
         {std::pair{Pf::QQ, false}, {Pf::QZFlash, false}, {Pf::QZPC, false}, {Pf::None, true}})
    {
        GameSdkData::PfState = state;
        Start();
        int asked = 0;
        GameSdkProxy::instance()->onAppEixtEvent = [&] { ++asked; };
        Application::Quit();
        Step();
        EXPECT_EQ(asked, mayQuit ? 0 : 1);
        EXPECT_EQ(Application::hasEnded(), mayQuit);
        if (!mayQuit)
            DestroyNow(launcher->sceneObject());
    }
}

/// The web back end, which can be told what to answer.
class VersionQueryTest : public LauncherTest
{
protected:
    void SetUp() override
    {
        LauncherTest::SetUp();
        const ClientSettings& settings = ClientSettings::Get();
        BackEnd backEnd({settings.signingKey, settings.replySuffix, ""});
        server.Add("/client/get_version", backEnd.Port(
                                              [this](const HttpRequest& request)
                                              {
                                                  std::lock_guard lock(m_lock);
                                                  m_query = request.queryText;
                                                  return m_answer;
                                              }));
    }
    void Answer(json answer)
    {
        std::lock_guard lock(m_lock);
        m_answer = std::move(answer);
    }
    std::string query()
    {
        std::lock_guard lock(m_lock);
        return m_query;
    }
    void Ask(json config = json::object())
    {
        config.update({{"m_GetUrlByPHP", true},
                       {"m_CenterUrl", server.address()},
                       {"m_CodeVer", "7"},
                       {"m_ResourceCode", "channel"}});
        Start(config);
    }
    bool isUpdating() const { return launcher->sceneObject()->GetComponent("LaunchUpdate"); }
    void WaitForFailures(int count)
    {
        WaitUntil([&] { return launcher->getReaptNum == count; });
    }

    WebServer server;

private:
    std::mutex m_lock;
    json m_answer;
    std::string m_query;
};

TEST_F(VersionQueryTest, TheReplyChoosesTheContentServers)
{
    const json good = {
        {"code", "1000"},
        {"data", {{"force", "1"}, {"res_url", "http%3A%2F%2Fa%2F"}, {"res_url2", "http%3A%2F%2Fb%2F"}}}};
    json single = good, test = {{"m_UseTestUrl", true}, {"m_TestDownloadUrls", {"http://test/"}}};
    single["data"]["res_url2"] = nullptr;
    const std::tuple<json, json, const char*, const char*> cases[] = {
        {good, json::object(), "http://a/", "http://b/"},
        {single, json::object(), "http://a/", "http://a/"},
        {good, test, "http://test/", "http://b/"},
    };
    for (const auto& [answer, config, main, spare] : cases)
    {
        XConfig::s_DefaultConfig = nullptr;
        Answer(answer);
        Ask(config);
        WaitUntil([&] { return isUpdating(); });
        EXPECT_EQ(AssetDefine::RemoteDownloadUrl, main);
        EXPECT_THAT(AssetDefine::RemoteSpareUrls, ElementsAre(spare));
        EXPECT_TRUE(Launcher::forceUpdate);
        EXPECT_THAT(query(), AllOf(HasSubstr("channel_id=channel"), HasSubstr("code_ver=7"),
                                   HasSubstr("os_code=3"), Not(HasSubstr("openid"))));
        DestroyNow(launcher->sceneObject());
    }
}

TEST_F(VersionQueryTest, ItAsksAnewUntilTheReplyIsOfUse)
{
    Answer({{"code", 1001}});
    Ask();
    WaitForFailures(1);
    TakeLog("code 1001");
    Steps(28, 0.1);
    EXPECT_EQ(launcher->getReaptNum, 1);
    EXPECT_FALSE(DefaultAlertGUI::IsOpen());
    Answer({{"code", 1000}, {"data", {{"force", "0"}}}});
    Steps(3, 0.1);
    WaitForFailures(2);
    EXPECT_EQ(Message(), UpdateConst::GetLanguage(11307));

    server.SetFault("/client/get_version", {.status = 500, .times = 1});
    PressSure();
    WaitForFailures(3);
    Answer({{"code", 1000}, {"data", {{"res_url", "http://a/"}}}});
    PressSure();
    WaitUntil([&] { return isUpdating(); });
    EXPECT_EQ(launcher->getReaptNum, 0);
}

TEST_F(VersionQueryTest, WithoutANetworkItWaits)
{
    Device::facts.reachability = Reachability::None;
    Answer({{"code", 1000}, {"data", {{"res_url", "http://a/"}}}});
    Ask();
    Steps(50, 0.1);
    EXPECT_EQ(Message(), UpdateConst::GetLanguage(11302));
    EXPECT_FALSE(Part("child/Bg/layout/sure")->sceneObject()->activeSelf());
    EXPECT_TRUE(server.requests().empty());
    Device::facts.reachability = Reachability::Carrier;
    WaitUntil([&] { return isUpdating(); });
    EXPECT_FALSE(DefaultAlertGUI::IsOpen());
}
} // namespace
