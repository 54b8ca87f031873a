#include "client/core/AssetDefine.h"
#include "client/core/LocalCacheUtility.h"
#include "client/core/UpdateConst.h"
#include "client/launch/IosLauncher.h"
#include "client/platform/GameSdkProxy.h"
#include "engine/assets/Resources.h"
#include "engine/device/SharedLibrary.h"
#include "engine/ui/Dropdown.h"
#include "tests/client/launch/LauncherFixture.h"
#include "tools/server/WebSocketServer.h"

using AssetManagement::AssetDefine;
using nlohmann::json;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;
using testing::Pair;
using testing::UnorderedElementsAre;
using Pf = GameSdkData::PfGameState;
using Arguments = std::vector<std::string>;

namespace
{
/// First scenes, each with the launcher of its platform.
class PlatformLaunchersTest : public VersionQueryTest
{
protected:
    void SetUp() override
    {
        VersionQueryTest::SetUp();
        WritePackage(Resources::c_fileName, Packed(Resources::c_fileName));
        Resources::Use(nullptr);
        WritePackage("default.xcfg", "{}");
    }
    void TearDown() override
    {
        VersionQueryTest::TearDown();
        Resources::Use(nullptr);
        Device::commandLine = m_commandLine;
    }

    void Open(const char* kind, Arguments commandLine = {})
    {
        if (first)
            Frame::Reset();
        Device::commandLine = std::move(commandLine);
        first = SceneObject::Make("first");
        first->AddComponent(kind);
        Step();
    }
    bool isStarted() const { return first->GetComponent<Launcher>(); }

    Ref<SceneObject> first;

private:
    const Arguments m_commandLine = Device::commandLine;
};

TEST_F(PlatformLaunchersTest, QzPlatformsPassOnWhoPlays)
{
    WritePackage("default.xcfg", R"({"m_ChannelId": "77"})");
    const Arguments complete = {"D:\\g\\game.exe", "uid:42", "extraInfo:signed,more", "auth_key:secret",
                                "odd"};
    Open("QZPCLauncher", complete);
    TakeLog(" Load SDK failed ");
    EXPECT_TRUE(isStarted());
    EXPECT_EQ(GameSdkData::GetGameValue(GameSdkData::PfGameState::QZPC, "is_adult"), "-1")
        << "nobody could tell";

    const std::filesystem::path before = std::filesystem::current_path();
    ASSERT_TRUE(Files::CreateFolders(folder / "game") && Files::CreateFolders(folder / "dll"));
    ASSERT_TRUE(Files::Copy(PC_PLATFORM, folder / "dll/KqGameLauncher.dll"));
    std::filesystem::current_path(folder / "game");
    const auto toldLast = [] {
        return std::string(
            SharedLibrary("../dll/KqGameLauncher.dll").Call<const char*>("", "PcPlatform_Last"));
    };

    Open("QZPCLauncher", complete);
    EXPECT_TRUE(isStarted());
    EXPECT_TRUE(GameSdkData::IsPfState(Pf::QZPC));
    EXPECT_THAT(GameSdkData::arguments(GameSdkData::PfGameState::QZPC),
                UnorderedElementsAre(Pair("D", "\\g\\game.exe"), Pair("uid", "42"),
                                     Pair("extraInfo", "signed,more"), Pair("auth_key", "secret"),
                                     Pair("sdk_sign", "signed"), Pair("is_adult", "2"),
                                     Pair("channel", "77")));
    EXPECT_THAT(GameSdkData::restartParams,
                ElementsAre("D:\\g\\game.exe", "uid:42 extraInfo:signed,more auth_key:secret odd"));
    EXPECT_EQ(toldLast(), "KQ_UserAuthentic(none, 42)");
    EXPECT_THAT(TakeLog("启动命令行参数："), AllOf(HasSubstr("uid:42"), Not(HasSubstr("secret"))));

    Open("QZFlashLauncher", {"/games/virad", "uid:42", "extraInfo:", "auth_key:secret"});
    TakeLog("启动命令行参数：/games/virad uid:42");
    EXPECT_TRUE(isStarted());
    EXPECT_TRUE(GameSdkData::IsPfState(Pf::QZFlash));
    EXPECT_THAT(GameSdkData::arguments(GameSdkData::PfGameState::QZFlash),
                UnorderedElementsAre(Pair("uid", "42"), Pair("extraInfo", ""), Pair("auth_key", "secret"),
                                     Pair("is_adult", "2"), Pair("channel", "141")));
    EXPECT_THAT(GameSdkData::restartParams, ElementsAre("/games/virad", "uid:42 extraInfo: auth_key:secret"));

    struct Case
    {
        Arguments arguments;
        bool isStarted;
    };
    for (const Case& c : {Case{{"game.exe", "uid:42", "extraInfo:x"}, true}, // not started by the platform
                          {{"game.exe", "uid:", "extraInfo:x", "auth_key:k"}, false},
                          {{"game.exe", "uid:42", "extraInfo:x", "auth_key:"}, false}})
    {
        Open("QZFlashLauncher", c.arguments);
        TakeLog("启动命令行参数：game.exe");
        EXPECT_EQ(isStarted(), c.isStarted);
        EXPECT_EQ(toldLast(), "KQ_Isparameter(0)");
        EXPECT_EQ(GameSdkData::GetGameValue(GameSdkData::PfGameState::QZFlash, "channel"),
                  c.isStarted ? "141" : "");
        EXPECT_EQ(GameSdkData::GetGameValue(GameSdkData::PfGameState::QZFlash, "is_adult"), "");
    }
    std::filesystem::current_path(before);
}

TEST_F(PlatformLaunchersTest, TheQqPlatformIsLinked)
{
    WebSocketServer platform;
    const std::string port = std::to_string(platform.port());
    Open("QQGameLauncher", {"C:\\g\\game.exe", "-port=" + port, "id=player", "pfkey=secret1", "key=secret2"});
    EXPECT_TRUE(isStarted());
    EXPECT_TRUE(GameSdkData::IsPfState(Pf::QQ));
    EXPECT_THAT(GameSdkData::arguments(GameSdkData::PfGameState::QQ),
                UnorderedElementsAre(Pair("port", port), Pair("openid", "player"), Pair("pfkey", "secret1"),
                                     Pair("openkey", "secret2"), Pair("pf", "qqgame"), Pair("appid", "0")));
    EXPECT_EQ(GameSdkData::restartParams[0], "C:\\g\\game.exe");
    EXPECT_EQ(LocalCacheUtility::GetInt(GameSdkProxy::CLOSEKEY), 0) << "the game asks before it quits";
    DestroyNow(first->GetComponent<Launcher>()); // it would look for a content server next
    WaitUntil([&] { return !platform.paths().empty(); });
    EXPECT_THAT(platform.paths(), ElementsAre("/websocket/player"));
    for (const std::string& line : log())
        EXPECT_THAT(line, Not(HasSubstr("secret")));

    for (const Arguments& incomplete : {Arguments{},
                                        {"game.exe"},
                                        {"game.exe", "id=player"},
                                        {"game.exe", "port=" + port},
                                        {"port=x", "id=player"}})
    {
        LocalCacheUtility::SaveInt(GameSdkProxy::CLOSEKEY, 0);
        Open("QQGameLauncher", incomplete);
        EXPECT_FALSE(isStarted());
        EXPECT_EQ(LocalCacheUtility::GetInt(GameSdkProxy::CLOSEKEY), 1);
        TakeLog("未检查到openid和端口号!");
    }
}

TEST_F(PlatformLaunchersTest, OnIosTheVersionComesFirst)
{
    const json config = {
        {"m_CenterUrl", server.address()}, {"m_CodeVer", "7"}, {"m_ResourceCode", "channel"}};
    WritePackage("default.xcfg", config.dump());
    Answer({{"code", 1000}}); // says nothing
    Device::facts.reachability = Reachability::None;
    Open("IosLauncher");
    EXPECT_TRUE(Scenes::FindObject("iOSLauncher(Clone)"));
    Steps(3, 1);
    EXPECT_EQ(Message(), UpdateConst::GetLanguage(11302));
    Device::facts.reachability = Reachability::LocalNetwork;
    const auto asked = [this] { return server.requests().size(); };
    for (std::size_t failures = 1; failures <= 5; ++failures)
    {
        WaitFor("PHP get_version 失败 code 1000");
        WaitUntil([&] { return asked() == failures; }); // the server notes it after its reply
        Steps(9, 0.1);
        EXPECT_EQ(asked(), failures) << "a second between them";
        EXPECT_FALSE(DefaultAlertGUI::IsOpen());
        Steps(2, 0.1);
    }
    WaitUntil([] { return DefaultAlertGUI::IsOpen(); });
    EXPECT_EQ(asked(), 6u);
    EXPECT_EQ(Message(), UpdateConst::GetLanguage(11307));
    EXPECT_FALSE(isStarted());

    // From now on every failure is told, of whatever kind.
    server.SetFault("/client/", {.status = 503, .times = 1});
    PressSure();
    WaitFor("PHP get_version 连接失败立即重试! ");
    EXPECT_EQ(Message(), UpdateConst::GetLanguage(11307));

    Answer({{"code", "1000"}, {"data", {{"platform", "p"}}}});
    PressSure();
    WaitUntil([&] { return isStarted(); });
    EXPECT_THAT(query(), AllOf(HasSubstr("channel_id=channel"), HasSubstr("code_ver=7")));
    EXPECT_EQ(GameSdkData::platform, "p");
    Step();
    EXPECT_FALSE(first->GetComponent<IosLauncher>());
    EXPECT_FALSE(Scenes::FindObject("iOSLauncher(Clone)"));
    DestroyNow(first); // before it looks for a content server

    // The mini-game needs no server.
    const Ref<Bundle> scenes = OpenBundle({{"Main.scene", R"({"objects": [{"name": "mini"}]})"}});
    first = SceneObject::Make("first");
    first->AddComponent<IosLauncher>()->m_previewMini = true;
    const std::size_t before = asked();
    Steps(3);
    EXPECT_EQ(asked(), before);
    EXPECT_TRUE(Scenes::FindObject("mini"));
}

TEST_F(PlatformLaunchersTest, DevelopersPickAVersion)
{
    const std::string address = server.address();
    WritePackage("default.xcfg",
                 json{{"m_TestDownloadUrls", {address + "/game/Android/", "http://other/"}}}.dump());
    server.Add("/",
               [](const HttpRequest&)
               {
                   return HttpReply{.body = R"(<a href="assetbundles_1.2.3/">x</a><a href="readme.txt">y</a>
                                             <a href="assetbundles_1.3.0/">z</a>)"};
               });
    const auto view = [] { return Scenes::FindObject("WindowsLauncher(Clone)"); };
    const auto versions = [&] { return view()->GetComponentInChildren<Dropdown>()->options().size(); };
    const auto press = [&](const char* button) { Press(*view()->transform()->Find(button)); };

    Open("WindowsLauncher", {"game.exe", "-window", "1280x720"});
    TakeLog("-window:1280x720");
    WaitUntil([&] { return versions() == 2; });
    press("Canvas/Dropdown/Button");
    EXPECT_FALSE(isStarted()) << "nothing is chosen yet";
    view()->GetComponentInChildren<Dropdown>()->setValue(1);
    press("Canvas/Dropdown/Button_editor");
    ASSERT_TRUE(isStarted());
    EXPECT_EQ(AssetDefine::RemoteDownloadUrl, address + "/assetbundles_1.3.0/StandaloneWindows/");
    EXPECT_THAT(XConfig::s_DefaultConfig->m_TestDownloadUrls,
                testing::Each(AssetDefine::RemoteDownloadUrl.stored()));
    EXPECT_TRUE(XConfig::s_DefaultConfig->isEditorModel);
    EXPECT_FALSE(first->GetComponent("WindowsLauncher"));

    Open("WindowsLauncher"); // it remembers
    WaitUntil([&] { return versions() == 2; });
    press("Canvas/Dropdown/Button");
    EXPECT_TRUE(isStarted());
    EXPECT_FALSE(XConfig::s_DefaultConfig->isEditorModel);
    EXPECT_THAT(AssetDefine::RemoteDownloadUrl, HasSubstr("assetbundles_1.3.0"));

    // A page without links has a list beside it.
    server.Add("/", [](const HttpRequest&) { return HttpReply{.body = "<html>"}; });
    server.Add("/~/api/get_file_list",
               [](const HttpRequest& request)
               {
                   const bool isProper = request.query == std::map<std::string, std::string>{{"uri", "/vq2"}};
                   return HttpReply{.body = isProper ? R"({"list": [{"n": "/only/"}, {}]})" : ""};
               });
    Open("WindowsLauncher");
    WaitUntil([&] { return versions() == 1; });
    press("Canvas/Dropdown/Button");
    EXPECT_EQ(AssetDefine::RemoteDownloadUrl, address + "/only/StandaloneWindows/");

    server.SetFault("/", {.status = 404});
    Open("WindowsLauncher");
    const Text& tip = *view()->transform()->Find("Canvas/Text")->GetComponent<Text>();
    WaitUntil([&] { return tip.text().find("404") != std::string::npos; });
    EXPECT_EQ(versions(), 0u);

    WritePackage("default.xcfg",
                 json{{"m_NoPcStrup", true}, {"m_TestDownloadUrls", {"http://a/", "http://b/"}}}.dump());
    Open("WindowsLauncher");
    EXPECT_TRUE(isStarted());
    EXPECT_EQ(AssetDefine::RemoteDownloadUrl, "http://a/");
    EXPECT_THAT(XConfig::s_DefaultConfig->m_TestDownloadUrls, ElementsAre("http://a/", "http://a/"));
    EXPECT_EQ(*Files::ReadText(folder / "udid.txt"), Device::uniqueId());
}
} // namespace
