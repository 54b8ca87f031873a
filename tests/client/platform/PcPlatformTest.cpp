/*
 * Tries the PC platforms through a test library copied to where each one's own would lie, and the
 * QQ launcher through a local WebSocket server. The client finds the libraries by paths relative
 * to the current folder, so the fixture moves the process into game/ and back again afterwards.
 * The library remembers only its latest call, which LastOf reads, so a check has to follow
 * directly after the call it is about. Each library test begins without the file, to see the
 * failure, and installs it halfway. Logins stay offline until the 360 test brings up a server.
 */
#include "client/core/ClientSettings.h"
#include "client/platform/Cj360.h"
#include "client/platform/GameEngine360.h"
#include "client/platform/KQGAMEHelper.h"
#include "engine/device/Device.h"
#include "engine/device/SharedLibrary.h"
#include "engine/io/WebTransfer.h"
#include "tests/client/platform/PhoneFixture.h"
#include "tools/server/Authority.h"
#include "tools/server/BackEnd.h"
#include "tools/server/WebSocketServer.h"

using testing::ElementsAre;
using testing::HasSubstr;
using Pf = GameSdkData::PfGameState;

namespace
{
/// Started as the platforms do it, from a folder with their libraries around it.
class PcPlatformTest : public PhoneTest
{
protected:
    // The base class comes first because it provides the folder. The former current folder has
    // been noted by then, as m_before is set when the fixture is constructed.
    void SetUp() override
    {
        PhoneTest::SetUp();
        ASSERT_TRUE(Files::CreateFolders(folder / "game") && Files::CreateFolders(folder / "dll"));
        std::filesystem::current_path(folder / "game");
        Device::facts.reachability = Reachability::None; // logins go no further
    }
    // Leaves the test's folder before the base class takes its things down; Windows does not
    // delete a folder that a process stands in.
    void TearDown() override
    {
        std::filesystem::current_path(m_before);
        PhoneTest::TearDown();
    }
    // The name starts from game/ and may climb out of it, as "../dll/" does. A failing ASSERT
    // leaves only this function, not the test that called it.
    void Install(const char* library) { ASSERT_TRUE(Files::Copy(PC_PLATFORM, folder / "game/" + library)); }
    /// What the library was last asked.
    static std::string LastOf(const std::string& library)
    {
        // Opening a library that is already loaded yields the same instance, so this sees the
        // client's calls. The text belongs to the library and is copied into the string before the
        // library object goes.
        return SharedLibrary(library).Call<const char*>("", "PcPlatform_Last");
    }

private:
    const std::filesystem::path m_before = std::filesystem::current_path();
};

TEST_F(PcPlatformTest, TheLauncherTakesPayments)
{
    auto* launcher = KQGAME::KQGAMEHelper::Instance();
    EXPECT_EQ(launcher->KqcallbackGame(), -1);
    EXPECT_EQ(launcher->KQIsparameter(1), -1);
    TakeLog(" Load SDK failed " + folder.path());

    // The failed attempts above are not remembered: once the file is there, the next call loads
    // it.
    Install("../dll/KqGameLauncher.dll");
    auto last = [] { return LastOf("../dll/KqGameLauncher.dll"); };
    EXPECT_EQ(launcher->KqcallbackGame(), 1);
    EXPECT_EQ(launcher->KQIsparameter(1), 0);
    EXPECT_EQ(last(), "KQ_Isparameter(1)");
    EXPECT_EQ(launcher->KqUserAuthentic(KQGAME::Win32API::GetProcessWnd(), "u"), 2);
    EXPECT_EQ(last(), "KQ_UserAuthentic(none, u)");
    // The price comes in hundredths and is divided as a whole number, so the rest is cut towards
    // zero: 12345 becomes 123, 99 becomes 0 and -150 becomes -1.
    for (const auto& [money, units] : {std::pair(600, "6"), {12345, "123"}, {99, "0"}, {-150, "-1"}})
    {
        launcher->QzPay("s1", "u", "p", money, "x");
        EXPECT_EQ(last(), std::string("KQ_Pay(s1|u|p|") + units + "|x|)");
    }

    GameSdkData::SetGameInfo(Pf::QZPC, {{"uid", "player"}});
    // One payment of a script goes to the launcher and to the channel's SDK. The launcher gets 600
    // as 6 and the uid from the game info, the SDK the order as it was given.
    Lua("native.GameSdkProxy.instance:Pay('order', 's1', '', '', '', '', '', '', 600, 1, '', 'gold')");
    EXPECT_EQ(last(), "KQ_Pay(s1|player|gold|6|order|)");
    EXPECT_THAT(TakeSdkCalls(), ElementsAre(HasSubstr("pay(\"order\"")));
    // Without a phone the launcher must still be paid. The new order name tells this call from the
    // one before.
    sdk.reset();
    phone.reset();
    Lua("native.GameSdkProxy.instance:Pay('again', 's1', '', '', '', '', '', '', 600, 1, '', 'gold')");
    EXPECT_EQ(last(), "KQ_Pay(s1|player|gold|6|again|)");
}

TEST_F(PcPlatformTest, The360PlatformLogsInAndTakesPayments)
{
    // Does nothing under the fixture's resource code; only the code set below selects this
    // platform, and then the missing library is reported.
    GameSdkProxy::IsInitCj360SDK();
    EXPECT_EQ(GameSdkData::PfState, Pf::None);
    config->m_ResourceCode = "600002";
    GameSdkProxy::IsInitCj360SDK();
    TakeLog("初始化失败");
    // Without the library a payment is refused with a log line, and a value asked for is empty.
    EXPECT_FALSE(Cj360::ShowIapPayWnd("u", "s", "6"));
    TakeLog("ShowIapPayWnd cj360NativeObject is null");
    EXPECT_EQ(Cj360::GetCj360GameValue("uid"), "");

    Install("360GameEngine.dll");
    int starts = 0;
    // Adds the bool itself, so only a start that succeeded is counted, and 1 also rules out a
    // second one.
    bridge->onLoginFullEvent = [&](bool runs) { starts += runs; };
    Lua("native.GameSdkProxy.IsInitCj360SDK()");
    EXPECT_EQ(GameSdkData::PfState, Pf::CJ360);
    EXPECT_EQ(starts, 1);
    TakeLog("初始化成功");
    auto last = [] { return LastOf("./360GameEngine.dll"); };
    EXPECT_EQ(last(), "GameEngine_Init_f(demo, 2, none)");
    EXPECT_EQ(Cj360::GetCj360GameValue("skey"), "value of skey");

    // The web login tells what the platform knows, partly under other names.
    Authority authority;
    // The server holds a pointer to the authority, which is therefore declared first and destroyed
    // last. Port 0 lets the system choose a free one.
    WebServer server(0, &authority);
    ASSERT_TRUE(authority.WriteCertificate(folder / "ca.pem"));
    ASSERT_TRUE(WebTransfer::SetCertificateAuthority(folder / "ca.pem"));
    BackEnd backEnd({ClientSettings::Get().signingKey, "", "", ""});
    backEnd.AddTo(server);
    // The address is set before the network is reported as present, since the login goes ahead
    // once it sees a network.
    config->m_CenterUrl = server.address();
    Device::facts.reachability = Reachability::LocalNetwork;
    WaitUntil([&] { return bridge->login.GetPhpUID().has_value(); });
    const std::map<std::string, std::string> fields = backEnd.queries().at(0).fields;
    // The library answers "value of" and the name it was asked for, so the field shows where its
    // content came from: server_id, for instance, must carry the skey.
    for (const auto& [sent, source] : {std::pair("uid", "uid"),
                                       {"pkey", "pkey"},
                                       {"server_id", "skey"},
                                       {"sdk_platform", "platform"},
                                       {"sdk_sign", "sign"}})
        EXPECT_EQ(fields.at(sent), std::string("value of ") + source);

    EXPECT_EQ(GameEngine360::IGetGameParam_f(GameSdkData::cj360NativeObject), "uid=36000&skey=s1");
    EXPECT_TRUE(Cj360::ShowMiniPayWnd("u", "s", "6", "r", "p", "x"));
    // The caller gives six values; the seventh is added on the way to the library.
    EXPECT_EQ(last(), "BShowMiniPayWnd_f(u, s, 6, r, p, x, demo-pay-key-of-thirty-two-chars)");
    EXPECT_TRUE(Cj360::SetPayWndSize(3, 4));
    EXPECT_EQ(last(), "BSetPayWndSize_f(3, 4)");
    EXPECT_TRUE(GameEngine360::GameEngine_Release_f(GameSdkData::cj360NativeObject));
}

TEST_F(PcPlatformTest, TheQqLauncherSpeaksOverALink)
{
    // The states are numbered as in a browser's WebSocket: 1 is open, 3 is closed. Closing a link
    // that was never opened must do no harm.
    EXPECT_EQ(bridge->link.GetSorketState(), 3);
    bridge->link.CloseSorket();
    WebSocketServer launcher;
    Lua("native.GameSdkProxy.instance:InitWebSorket(" + std::to_string(launcher.port()) + ", 'player')");
    // Sent before the link is open: the message is kept and goes out once the connection stands.
    Lua("native.GameSdkProxy.instance:ReqQQGame('early')");
    WaitUntil([&] { return bridge->link.GetSorketState() == 1 && !launcher.messages().empty(); });
    EXPECT_THAT(launcher.paths(), ElementsAre("/websocket/player"));
    bridge->link.ReqQQGame("好");
    // Text, text that is no JSON, and bytes: each of the three is counted and none breaks the
    // link.
    launcher.Send(R"({"cmd": "boss_key", "show": 1})");
    launcher.Send("no JSON");
    launcher.Send("bytes", true);
    // The two directions are independent of each other, so both must be complete before anything
    // is compared.
    WaitUntil([&] { return bridge->link.receiveCount == 3 && launcher.messages().size() == 2; });
    EXPECT_THAT(launcher.messages(),
                ElementsAre(WebSocketServer::Message{"early", true}, WebSocketServer::Message{"好", true}));
    EXPECT_THAT(Lua("return native.GameSdkProxy.instance.socket"), HasSubstr("/websocket/player"));
    // The number is of bytes, not of characters: the one character sent takes three in UTF-8.
    EXPECT_THAT(bridge->link.log,
                HasSubstr("Send Bytes (3): 好\nReceive: {\"cmd\": \"boss_key\", \"show\": 1}\n"));
    EXPECT_THAT(bridge->link.log, HasSubstr("Receive Bytes (5): bytes\n"));

    // Codes from 4000 on are left to applications by the protocol, so this one cannot be mistaken
    // for an ordinary end.
    launcher.Close(4000, "bye");
    WaitUntil([&] { return bridge->link.GetSorketState() == 3; });
    EXPECT_THAT(bridge->link.log, HasSubstr("Closed: StatusCode: 4000, Reason: bye\n"));

    bridge->link.log.clear();
    bridge->link.ReqQQGame(std::string(150, 'x'));
    // After the close a message is logged but not sent, and of its 150 characters the log keeps
    // 75.
    EXPECT_EQ(bridge->link.log, "Not connected, not sent: " + std::string(75, 'x') + "...\n");
    // Each round adds 25 + 75 + 3 + 1 = 104 characters, over 31000 in all. The log is held at
    // 22528 by dropping its oldest part, so it still ends with the newest line.
    for (int i = 0; i < 300; ++i)
        bridge->link.ReqQQGame(std::string(150, 'y'));
    EXPECT_EQ(bridge->link.log.size(), 22528u);
    EXPECT_TRUE(bridge->link.log.ends_with("y...\n"));
}
} // namespace
