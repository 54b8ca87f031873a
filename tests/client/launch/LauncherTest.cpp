/*
 * Plays starts of the launcher from the first frame to the running game, or to the message that
 * stops it. Some cases follow the local part: loading screen, SDK, sound, scripts and quitting.
 * The others hold the start at the back end's reply and look for the update component as the sign
 * that it went on. Time is that of the stepped frames, so Steps(14, 1) passes 14 seconds at once,
 * and setting AudioManager::isInitSuccessful releases a start that waits for sound.
 */
#include "client/launch/Launcher.h"

#include "client/assets/AssetBundleLoader.h"
#include "client/core/AssetDefine.h"
#include "client/core/QualityManager.h"
#include "client/core/UpdateConst.h"
#include "client/launch/DefaultLoaderGUI.h"
#include "client/platform/GameSdkProxy.h"
#include "client/platform/SimulatedSdk.h"
#include "client/scene/scenes/XScene.h"
#include "client/scene/sound/AudioManager.h"
#include "engine/device/Application.h"
#include "engine/device/AssetPackRequest.h"
#include "engine/device/Device.h"
#include "engine/device/Screen.h"
#include "engine/device/SimulatedPhone.h"
#include "tests/client/launch/LauncherFixture.h"

using AssetManagement::AssetDefine;
using nlohmann::json;
using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;
using Pf = GameSdkData::PfGameState;

namespace
{
TEST_F(LauncherTest, TheFirstSceneBecomesTheGame)
{
    std::string heard;
    // Notes the script's state at the moment of the event. "nil begins" thus proves that the event
    // comes before the main function has run.
    Action<> begin = [&] { heard += Lua("return story") + " begins, "; }, end = [&] { heard += "ends"; };
    Launcher::onGameStart().Add(begin);
    Launcher::onGameEnd().Add(end);

    // An older copy must be replaced by the package's video, not kept because a file of that name
    // exists.
    WriteFile(AssetDefine::persistentDataPath() + "/loadingCg.mp4", "that of an older package");
    StartUpToSound();
    EXPECT_TRUE(DefaultLoaderGUI::GetIsInit());
    EXPECT_TRUE(GameSdkData::sdCardPermission);
    EXPECT_EQ(Clock::targetFrameRate(), 30);
    EXPECT_EQ(Screen::settings.sleepTimeout, Screen::c_neverSleep);
    EXPECT_EQ(*Files::ReadBytes(AssetDefine::persistentDataPath() + "/loadingCg.mp4"), "a video");
    // One second short of the limit at which the start gives up on sound, so it is still waiting.
    Steps(14, 1);
    EXPECT_EQ(heard, "");
    EXPECT_FALSE(launcher->sceneObject()->GetComponent("WeatherManager"));
    AudioManager::isInitSuccessful = true;
    StepUntil([&] { return Lua("return story") == "main"; }, 60);
    EXPECT_EQ(heard, "nil begins, ");
    EXPECT_TRUE(DefaultLoaderGUI::isEnterGame);
    // A name that is no class adds nothing, silently.
    for (const char* kind : {"DevicesComponent", "ScreenOrientationComponent", "WeatherManager"})
        EXPECT_TRUE(launcher->sceneObject()->GetComponent(kind)) << kind;
    // This component comes only with an SDK, as the next test shows.
    EXPECT_FALSE(launcher->sceneObject()->GetComponent("XUISafeAreaAdapter"));
    // After 4.8 seconds the bar is still there, and after 5.3 it is gone.
    Steps(48, 0.1);
    EXPECT_TRUE(DefaultLoaderGUI::GetIsInit()) << "the bar takes its time";
    Steps(5, 0.1);
    EXPECT_FALSE(DefaultLoaderGUI::GetIsInit());

    // It outlives its scene.
    Scenes::Load(Scenes::Create("next")->name());
    // Puts script functions into two native hooks, which must be empty once the scripts have ended
    // with the launcher.
    Lua("native.XScene.onError = print native.QualityManager.onChangeEx = print");
    DestroyNow(launcher->sceneObject());
    EXPECT_FALSE(XScene::onError || QualityManager::onChangeEx) << "the scripts end as well";
    EXPECT_EQ(heard, "nil begins, ends");
    // The events outlive this test, while the handlers refer to its local text.
    Launcher::onGameStart().Remove(begin);
    Launcher::onGameEnd().Remove(end);
}

TEST_F(LauncherTest, WithAnSdkItWaitsForItAndShowsTheStartPictures)
{
    SimulatedPhone phone;
    SimulatedSdk sdk(phone);
    Start({{"m_SDKPattern", true}, {"m_startScreenImgs", json::array({"start_1.jpg", "start_2.jpg"})}});
    TakeLog("splashImg"); // the package has none
    // The pictures wait for the SDK, and the loading screen waits for the pictures.
    EXPECT_FALSE(GameSdkData::IsSdkInitEnd());
    EXPECT_FALSE(Scenes::FindObject("ScreenImage"));
    StepUntil([] { return GameSdkData::IsSdkInitEnd(); });
    Step();
    EXPECT_TRUE(Scenes::FindObject("ScreenImage"));
    EXPECT_TRUE(launcher->sceneObject()->GetComponent("XUISafeAreaAdapter"));
    EXPECT_FALSE(DefaultLoaderGUI::GetIsInit());
    StepUntil([] { return DefaultLoaderGUI::GetIsInit(); });
    // With two pictures in the list, the loading screen opens about four seconds into the game
    // time.
    EXPECT_NEAR(Clock::gameTime(), 4, 0.2);
    Step();
    EXPECT_FALSE(Scenes::FindObject("ScreenImage"));
    Frame::Reset(); // nothing of the phone may be left when it ends
}

TEST_F(LauncherTest, WithoutAConfigurationItTellsThePlayerAndEnds)
{
    WritePackage("default.xcfg", "{");
    // Created by hand, as Start would overwrite the broken configuration with a valid one.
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
    // Without sound the scripts would not run, and the message would be the one about sound.
    AudioManager::isInitSuccessful = true;
    StepUntil([] { return DefaultAlertGUI::IsOpen(); }, 60);
    TakeLog("the moon is missing");
    // The log takes the whole error, while the player reads it without the call trace.
    EXPECT_THAT(Message(), AllOf(HasSubstr("the moon is missing"), Not(HasSubstr("traceback"))));
    // Ten seconds, about twice what the bar needs after a good start, and the loading screen is
    // still there behind the message.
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
    // Sound that comes after the message does not revive the start: the main function is never
    // called.
    AudioManager::isInitSuccessful = true;
    Steps(50);
    EXPECT_EQ(Lua("return story"), "nil");
}

TEST_F(LauncherTest, WithoutALoadingScreenTheGameStartsAllTheSame)
{
    // A background that cannot be read costs only the loading screen and a log line.
    WritePackage("load_background", "no bundle");
    StartUpToSound();
    TakeLog("DefaultLoaderGUI::Load");
    AudioManager::isInitSuccessful = true;
    StepUntil([&] { return Lua("return story") == "main"; }, 60);
}

TEST_F(LauncherTest, TheStoresPackIsFetchedOnTheWay)
{
    Start({{"m_usePAD", true}});
    WaitFor("Couldn't load bundle pack : 1");
    // Ends the first launcher, which found no pack, before the second one starts with a file in
    // place.
    Frame::Reset();
    WriteFile(folder / "package/pack/a.asset", "a bundle");
    Start({{"m_usePAD", true}});
    WaitFor("LoadAssetBundlesFromAssetPacksIn complete");
    EXPECT_TRUE(Files::Exists(AssetManagement::AssetBundleLoader::s_playAssetPackRequest->PathOf("a.asset")));
}

TEST_F(LauncherTest, SomePlatformsLeaveQuittingToTheScripts)
{
    for (const auto& [state, mayQuit] :
         {std::pair{Pf::QQ, false}, {Pf::QZFlash, false}, {Pf::QZPC, false}, {Pf::None, true}})
    {
        // The last state lets the application end; the three before it hand the wish to quit to
        // the hook instead.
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

TEST_F(VersionQueryTest, TheReplyChoosesTheContentServers)
{
    // Code and force may come as text, and the addresses are percent-encoded: %3A%2F%2F has to
    // become "://".
    const json good = {
        {"code", "1000"},
        {"data", {{"force", "1"}, {"res_url", "http%3A%2F%2Fa%2F"}, {"res_url2", "http%3A%2F%2Fb%2F"}}}};
    json single = good, test = {{"m_UseTestUrl", true}, {"m_TestDownloadUrls", {"http://test/"}}};
    // Without a second address the first also serves as the spare.
    single["data"]["res_url2"] = nullptr;
    // The test address replaces only the main one, so a reply without a main address is of use
    // here, and its spare still counts.
    json nowhere = good;
    nowhere["data"]["res_url"] = "";
    const std::tuple<json, json, const char*, const char*> cases[] = {
        {good, json::object(), "http://a/", "http://b/"},
        {single, json::object(), "http://a/", "http://a/"},
        {good, test, "http://test/", "http://b/"},
        {nowhere, test, "http://test/", "http://b/"},
    };
    for (const auto& [answer, config, main, spare] : cases)
    {
        // The previous round's configuration must not carry over into this one.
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
    // After the first failure the launcher stays quiet and tries again by itself after about three
    // seconds: 2.8 have passed here, and the three frames below make it 3.1.
    Steps(28, 0.1);
    EXPECT_EQ(launcher->getReaptNum, 1);
    EXPECT_FALSE(DefaultAlertGUI::IsOpen());
    // A good code without any address is a failure too. As the second in a row, it opens the
    // message.
    Answer({{"code", 1000}, {"data", {{"force", "0"}}}});
    Steps(3, 0.1);
    WaitForFailures(2);
    EXPECT_EQ(Message(), UpdateConst::GetLanguage(11307));

    server.SetFault("/client/get_version", {.status = 500, .times = 1});
    PressSure();
    WaitForFailures(3);
    // Set before the button is pressed, since the press sends the next request. It strikes once,
    // so the attempt after it gets through.
    server.SetFault("/client/get_version", {.stallAt = 5, .times = 1});
    PressSure();
    WaitForFailures(4);
    EXPECT_EQ(Message(), UpdateConst::GetLanguage(11307));
    Answer({{"code", 1000}, {"data", {{"res_url", "http://a/"}}}});
    PressSure();
    WaitUntil([&] { return isUpdating(); });
    // Success sets the count back.
    EXPECT_EQ(launcher->getReaptNum, 0);
}

TEST_F(VersionQueryTest, APcHasNoSdkToNameItsChannel)
{
    Answer({{"code", 1000}, {"data", {{"res_url", "http://a/"}}}});
    // The SDK is switched on, but none is simulated and no channel is configured, so the query
    // falls back to a fixed channel.
    Start({{"m_GetUrlByPHP", true},
           {"m_CenterUrl", server.address()},
           {"m_SDKPattern", true},
           {"m_ResourceCode", nullptr}});
    TakeLog("no splash picture");
    WaitUntil([&] { return isUpdating(); });
    EXPECT_THAT(query(), HasSubstr("channel_id=100100"));
}

TEST_F(VersionQueryTest, ItsTextsMayHoldQuotes)
{
    const char* reply =
        R"({"code": 1000, "token": "hunter2", "data": {"res_url": "http://a/", "qq": "the \"one\""}})";
    // Takes the place of the fixture's handler and sends this exact text, so the escaped quotes
    // reach the client as written.
    server.Add("/client/get_version",
               [reply](const HttpRequest&) { return HttpReply{.body = BackEnd::Compress(reply)}; });
    Ask();
    WaitUntil([&] { return isUpdating(); });
    EXPECT_EQ(GameSdkData::versionData.Get<std::string>("qq"), "the \"one\"");
    // The reply is logged, but the token's value must not appear there.
    EXPECT_THAT(TakeLog("get_version"), testing::Not(testing::HasSubstr("hunter2")));
}

TEST_F(VersionQueryTest, WithoutANetworkItWaits)
{
    Device::facts.reachability = Reachability::None;
    Answer({{"code", 1000}, {"data", {{"res_url", "http://a/"}}}});
    Ask();
    Steps(50, 0.1);
    EXPECT_EQ(Message(), UpdateConst::GetLanguage(11302));
    // There is nothing to press, since the start goes on by itself when a network appears.
    EXPECT_FALSE(Part("child/Bg/layout/sure")->sceneObject()->activeSelf());
    EXPECT_TRUE(server.requests().empty());
    // Mobile data is enough for the query; no question is asked at this point.
    Device::facts.reachability = Reachability::Carrier;
    WaitUntil([&] { return isUpdating(); });
    EXPECT_FALSE(DefaultAlertGUI::IsOpen());
}
} // namespace
