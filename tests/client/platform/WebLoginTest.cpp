/*
 * Logs players in through the simulated phone and a local web back end, and checks what is sent,
 * repeated, logged and reported to scripts. A login starts at the phone's plugin or straight from
 * a script, sends a signed request, and ends with one event for the outcome. Failed requests are
 * repeated after a wait, refusals are not, and a newer login replaces one that is still running.
 * Replies come in real time while timeouts and waits follow game time, so the helpers advance both
 * together.
 */
#include "client/core/ClientSettings.h"
#include "client/launch/DefaultAlertGUI.h"
#include "engine/device/Application.h"
#include "engine/device/Device.h"
#include "engine/io/WebTransfer.h"
#include "tests/client/platform/PhoneFixture.h"
#include "tools/server/Authority.h"
#include "tools/server/BackEnd.h"

#include <nlohmann/json.hpp>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using Pf = GameSdkData::PfGameState;

namespace
{
/// The phone, and a web back end that it reaches over https.
class WebLoginTest : public PhoneTest
{
protected:
    // The certificate is written and made known before any request, because the client reaches
    // this server over https. The back end shares the client's signing key and reply suffix, so
    // that each side can read the other.
    void SetUp() override
    {
        PhoneTest::SetUp();
        ASSERT_TRUE(authority.WriteCertificate(folder / "ca.pem"));
        ASSERT_TRUE(WebTransfer::SetCertificateAuthority(folder / "ca.pem"));
        const ClientSettings& settings = ClientSettings::Get();
        backEnd.emplace(BackEnd::Secrets{settings.signingKey, settings.replySuffix, "code", "channel name"});
        backEnd->AddTo(server);
        config->m_CenterUrl = server.address();
        // The text shows the course of a login: '(' when it begins, the player and the permit on
        // success, ')' when it ends. "(10001 permit)" is a success and "()" a failure.
        Lua(R"(
            heard = ''
            bridge = native.GameSdkProxy.instance
            bridge.onLoginFullEvent = function(runs) heard = heard .. (runs and '(' or ')') end
            bridge.onLoginEvent = function(player, permit) heard = heard .. player .. ' ' .. permit end)");
    }
    // Leaves the text as it is, since Outcome() looks for the ')' at its end. A test with several
    // logins empties heard itself.
    std::string Heard() { return Lua("return heard"); }
    /// Lets the login that has begun come to its end, however that is.
    std::string Outcome()
    {
        // Each round gives the server 2 ms of real time and the game 0.02 s, so the waits between
        // repeats pass quickly. The bound of 3000 rounds is 60 s of game time. A login that never
        // ends then fails the comparison instead of hanging.
        for (int i = 0; i < 3000 && !Heard().ends_with(")"); ++i)
        {
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
            Step(0.02);
        }
        return Heard();
    }
    /// The numbers that repeated requests carry.
    std::string Repeats()
    {
        // Takes the one digit behind the mark from each request that has it. The first request of
        // a login that starts at the phone carries none, so "12" means three requests.
        constexpr std::string_view c_mark = "reconnect=";
        std::string found;
        for (const WebServer::Entry& request : server.requests())
            if (std::size_t at = request.target.find(c_mark); at != std::string::npos)
                found += request.target[at + c_mark.size()];
        return found;
    }
    void TakeFailures(int count)
    {
        // The client logs this line for a failed request, so the count is the number of failures
        // that a test expects.
        while (count-- > 0)
            TakeLog("登录请求PHP失败！,1秒后重试");
    }

    Authority authority;
    // The server is given the address of the authority when it is built, so the authority has to
    // be declared before it.
    WebServer server{0, &authority};
    std::optional<BackEnd> backEnd;
};

TEST_F(WebLoginTest, AScriptLogsInThroughThePhoneInSpiteOfFailures)
{
    // The first two requests fail and the third succeeds. Faults are answered before the back end
    // is reached, which is why it counts a single query.
    server.SetFault("/login/", {.status = 500, .times = 2});
    Lua("bridge:ReqLogin()");
    EXPECT_EQ(Outcome(), "(10001 permit)");
    TakeFailures(2);
    EXPECT_EQ(Repeats(), "12");
    ASSERT_EQ(backEnd->queries().size(), 1u);
    const std::map<std::string, std::string> fields = backEnd->queries()[0].fields;
    EXPECT_EQ(fields.at("user_id") + fields.at("channel") + fields.at("device_id"), "player1123456789012345");
    EXPECT_EQ(fields.at("platform"), "channel name");

    EXPECT_EQ(Lua("return bridge:GetPhpUID() .. bridge:GetUserName()"), "10001player");
    const std::string token = Lua("return bridge.phpLoginInfo.access_token");
    EXPECT_THAT(TakeSdkCalls(), ElementsAre("login()", "showFloatView()",
                                            "initUserInfo(\"" + token + "\", \"10001\", \"player\")"));
    // No reference to an object of the phone's side may remain open after a login.
    EXPECT_EQ(Mobile::openReferences(), 0);
    // Neither the token, the permit nor the signing key may appear in the log.
    for (const std::string& line : log())
        for (const std::string& secret : {token, std::string("permit"), ClientSettings::Get().signingKey})
            EXPECT_THAT(line, Not(HasSubstr(secret)));

    // Another account takes its place.
    sdk->login = R"({"user_id": "other", "channel": "73"})";
    // The handler for the logout starts the new login, so switching accounts runs through the
    // whole login again.
    Lua("heard = '' bridge.onLogoutEvent = function() bridge:ReqLogin() end bridge:SwitchAccount()");
    EXPECT_EQ(Outcome(), "(10002 )");
    // This channel knows its players by what the back end tells beside.
    EXPECT_THAT(TakeSdkCalls(),
                ElementsAre("switchAccount()", "login()", "showFloatView()",
                            "initUserInfo(\"" + Lua("return bridge.phpLoginInfo.ext_info.access_token") +
                                "\", \"10002\", \"unique-10002\")"));
}

// With a plain http address configured, the login goes there, and the https server of the fixture
// must see no request.
TEST_F(WebLoginTest, GoesToTheAddressThatIsConfigured)
{
    WebServer plain(0);
    backEnd->AddTo(plain);
    config->m_CenterUrl = plain.address();
    Lua("bridge:ReqLogin()");
    EXPECT_EQ(Outcome(), "(10001 permit)");
    EXPECT_EQ(plain.requests().size(), 1u);
    EXPECT_TRUE(server.requests().empty());
}

TEST_F(WebLoginTest, TheLoginWaitsUntilStorageIsGranted)
{
    SimulatedPhone::Permission& storage = phone->permissions["android.permission.WRITE_EXTERNAL_STORAGE"];
    // The player refuses storage, so an alert asks again and the login is held back.
    storage.playerGrants = false;
    Lua(R"(native.GameSdkData.isLuaLogin = true
           native.XMobileUtility.requestPermissions(1, {'android.permission.WRITE_EXTERNAL_STORAGE'}))");
    Steps(10);
    EXPECT_EQ(phone->alerts.size(), 1u);
    EXPECT_EQ(Heard(), "");

    storage.playerGrants = true;
    // "允 许" means allow. Pressing it asks for the permission again, and the login goes on by
    // itself: no script calls ReqLogin here.
    phone->Press("允 许");
    EXPECT_EQ(Outcome(), "(10001 permit)");
    EXPECT_THAT(phone->alerts, IsEmpty());
    EXPECT_EQ(Mobile::openReferences(), 0);
}

TEST_F(WebLoginTest, AScriptsOwnTableIsSentAgainToo)
{
    server.SetFault("/login/", {.status = 500});
    // The table already carries reconnect = '1', and counting goes on from there: 1, 2, 3, so
    // three requests in all. This call skips the phone and the event for the beginning, hence ")"
    // without "(".
    Lua("bridge:SendPhpLogin({user_id = 'p', reconnect = '1'})");
    EXPECT_EQ(Outcome(), ")");
    TakeFailures(3);
    EXPECT_EQ(Repeats(), "123");
}

TEST_F(WebLoginTest, GivesUpAfterThreeMoreRequests)
{
    // The handler runs on a thread of the server and the test on its own, so the flags are atomic.
    // The handler holds its reply back until isOver is set.
    std::atomic<bool> hasArrived = false, isOver = false;
    server.Add("/login/lomira",
               [&](const HttpRequest&)
               {
                   hasArrived = true;
                   while (!isOver)
                       std::this_thread::sleep_for(std::chrono::milliseconds(1));
                   return HttpReply();
               });
    Lua("bridge:ReqLogin()");
    WaitUntil([&] { return hasArrived.load(); });
    // Set once the first request is inside its handler, so this fault meets only the repeats.
    server.SetFault("/login/", {.status = 503});
    // Nothing has failed after 7.5 s of game time, but after 8 s the request counts as failed.
    // isOver is set afterwards to let the handler return.
    Step(7.5);
    EXPECT_THAT(log(), Not(testing::Contains(HasSubstr("登录请求PHP失败"))));
    Step(0.5);
    isOver = true;
    TakeFailures(1);
    EXPECT_EQ(Outcome(), "()");
    // One timeout and three repeats with status 503 make four requests. The five seconds that
    // follow show that neither a further request nor a second end comes.
    TakeFailures(3);
    EXPECT_EQ(Repeats(), "123");
    Steps(5, 1);
    EXPECT_EQ(Heard(), "()");
}

TEST_F(WebLoginTest, ARefusalIsFinal)
{
    // The server answers properly here but says no, with code 1005. That ends the login at once
    // without a repeat, and on this platform no alert opens.
    backEnd->Refuse("/login/", 1005, 1);
    Lua("bridge:ReqLogin()");
    EXPECT_EQ(Outcome(), "()");
    EXPECT_FALSE(DefaultAlertGUI::IsOpen());
    TakeLog("登录请求PHP返回: 结果失败！1005");

    // A success that names nobody is one too, and so is a reply that cannot be read.
    int number = 0;
    for (const char* reply :
         {R"({"code": 1000})", R"({"code": 1000, "data": "text"})",
          R"({"code": 1000, "data": {"user_id": ""}})", R"([1000])", R"({"token": "s3cret")"})
    {
        // Each reply gets an address of its own, and loginApi is set to match it. The bodies are
        // compressed as the back end does it, so that the client gets as far as reading the
        // content.
        server.Add("/login/" + std::to_string(++number),
                   [reply](const HttpRequest&) { return HttpReply{.body = BackEnd::Compress(reply)}; });
        GameSdkData::loginApi = std::to_string(number);
        Lua("heard = '' bridge:GameLogin('again')");
        EXPECT_EQ(Outcome(), "()") << reply;
    }
    // A refused login leaves no stored reply behind. The back end still counts one query, since
    // the handlers added here answer by themselves.
    EXPECT_EQ(GameSdkData::phpLoginStr, "");
    EXPECT_EQ(backEnd->queries().size(), 1u);
    for (const std::string& line : log())
        EXPECT_THAT(line, Not(HasSubstr("s3cret")));
}

TEST_F(WebLoginTest, ANameMayHoldQuotes)
{
    // The code is a text here and a number elsewhere, and both are accepted. The name loses its
    // escapes when it is read, while the stored reply stays as it was received.
    const std::string reply = R"({"code": "1000", "data": {"user_id": "7", "user_name": "the \"one\""}})";
    server.Add("/login/lomira",
               [reply](const HttpRequest&) { return HttpReply{.body = BackEnd::Compress(reply)}; });
    Lua("bridge:ReqLogin()");
    EXPECT_EQ(Outcome(), "(7 permit)");
    EXPECT_EQ(bridge->login.GetUserName(), "the \"one\"");
    EXPECT_EQ(GameSdkData::phpLoginStr, reply);
}

TEST_F(WebLoginTest, The360PlatformEndsTheGameAfterARefusal)
{
    auto refuse = [this]
    {
        GameSdkData::PfState = Pf::CJ360;
        backEnd->Refuse("/login/", 1005, 1);
        Lua("heard = '' bridge:GameLogin('')");
        EXPECT_EQ(Outcome(), "()");
        EXPECT_TRUE(DefaultAlertGUI::IsOpen());
        return Scenes::FindComponent<DefaultAlertGUI>();
    };
    constexpr auto c_sure = std::int32_t(DefaultAlertGUI::ButtonOpt::Sure);
    // An alert that closes without an answer leaves nothing to the next one.
    DefaultAlertGUI* alert = refuse();
    // The step after closing ends the wait for an answer, so a click that comes later does not
    // quit the game.
    DefaultAlertGUI::Close();
    Step();
    alert->onClick(c_sure);
    Step();
    EXPECT_EQ(Application::quitRequests(), 0);

    alert = refuse();
    // Here the click comes after closing but before the next step, so the login still sees it and
    // the game quits.
    DefaultAlertGUI::Close();
    alert->onClick(c_sure);
    Step();
    EXPECT_EQ(Application::quitRequests(), 1);
}

TEST_F(WebLoginTest, TheScriptsQuestionEndsTheGameHoweverItIsClosed)
{
    // Asked from a script, the question quits the game even if its alert is closed without a
    // button. After a refusal, as in the test above, closing alone does not.
    Lua("native.TimerManager.AddCoroutine(bridge:CJ360LoginFailed())");
    Steps(2);
    EXPECT_TRUE(DefaultAlertGUI::IsOpen());
    Lua("native.DefaultAlertGUI.Close()");
    Steps(2);
    EXPECT_EQ(Application::quitRequests(), 1);
}

TEST_F(WebLoginTest, WaitsForTheNetwork)
{
    Steps(3);
    // Without a network the login opens an alert and waits, and sends no request.
    Device::facts.reachability = Reachability::None;
    Lua("bridge:ReqLogin()");
    Steps(5);
    EXPECT_TRUE(DefaultAlertGUI::IsOpen());
    // A new login ends the wait of the old one, and its alert with it.
    Device::facts.reachability = Reachability::LocalNetwork;
    // Begins the new login directly, so the alert must be gone before any step is made.
    bridge->sdk.OnLogin(R"({"user_id": "second"})");
    EXPECT_FALSE(DefaultAlertGUI::IsOpen());
    // Both logins began, which gives "((", but only the second comes to an end. It is also the
    // only one that sends a request.
    EXPECT_EQ(Outcome(), "((10001 )");
    EXPECT_EQ(server.requests().size(), 1u);
    EXPECT_EQ(bridge->login.GetUserName(), "second");
}

TEST_F(WebLoginTest, ALateAnswerDoesNotBringTheFormerAccountBack)
{
    // About 100 ms of real time and one second of game time. That is enough for a request to be
    // sent, but less than the 400 ms by which its reply is delayed.
    const auto wait = [this]
    {
        for (int i = 0; i < 50; ++i)
        {
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
            Step(0.02);
        }
    };
    // The late reply is once an ordinary one and once a failure. Neither may replace the second
    // account, and the failure must not start a repeat for the first.
    for (const int status : {0, 500})
    {
        Lua("heard = ''");
        const std::size_t before = server.requests().size();
        server.SetFault("/login/", {.status = status, .delay = 400, .times = 1});
        bridge->sdk.OnLogin(R"({"user_id": "first"})");
        wait(); // the request is under way
        bridge->sdk.OnLogin(R"({"user_id": "second"})");
        Outcome();
        // Waits until the server has dealt with both requests and then a little longer, so that
        // the late reply has reached the client before the checks.
        while (server.requests().size() < before + 2)
            wait();
        wait();
        // Exactly one ')' means that the login which was replaced did not report an end of its
        // own.
        EXPECT_EQ(std::ranges::count(Heard(), ')'), 1);
        EXPECT_EQ(bridge->login.GetUserName(), "second");
    }
    TakeFailures(1);
}

TEST_F(WebLoginTest, EachPlatformTellsWhatItKnows)
{
    // Related names carry different values, such as uid = u and userId = u2. The expected fields
    // thus show which of them a platform reads.
    const GameSdkData::Arguments arguments = {
        {"openid", "o"}, {"openkey", "k"},  {"pf", "p"},   {"channel", "c"},  {"ext_info", "e"},
        {"uid", "u"},    {"auth_key", "a"}, {"sid", "s"},  {"is_adult", "1"}, {"sdk_sign", "x"},
        {"ticket", "t"}, {"identity", "i"}, {"ext", "e2"}, {"userId", "u2"},  {"authKey", "a2"},
        {"xlData", "d"}, {"loginext", "l"}};
    // Values come from the arguments above or from the text of the login, depending on the
    // platform. With "{}" QZWebGL adds no fields, while with params it takes them from there and
    // sends the number 3 as text.
    const struct
    {
        Pf state;
        const char* login;
        std::map<std::string, std::string> fields; ///< beside the three that all send
    } cases[] = {
        {Pf::QQ, "{}", {{"openid", "o"}, {"openkey", "k"}, {"pf", "p"}}},
        {Pf::QZFlash,
         R"({"oaid": "id"})",
         {{"channel", "c"},
          {"xx_game_id", "own game"},
          {"device_id", "id"},
          {"ext_info", "e"},
          {"uid", "u"},
          {"auth_key", "a"},
          {"server_id", "s"},
          {"is_adult", "1"},
          {"sdk_sign", "x"}}},
        {Pf::QZPC,
         "{}",
         {{"channel", "c"},
          {"xx_game_id", "own game"},
          {"ext_info", "e"},
          {"uid", "u"},
          {"auth_key", "a"},
          {"server_id", "s"},
          {"is_adult", "1"},
          {"sdk_sign", "x"}}},
        {Pf::QZXunleiGame,
         "{}",
         {{"channel", "own channel"},
          {"xx_game_id", "own game"},
          {"ext_info", "e2"},
          {"uid", "u2"},
          {"auth_key", "a2"},
          {"xlData", "d"}}},
        {Pf::QZYY, "{}", {{"channel", "c"}, {"xx_game_id", "own game"}, {"loginext", "l"}}},
        {Pf::Steam,
         "{}",
         {{"channel", "own channel"}, {"xx_game_id", "own game"}, {"ticket", "t"}, {"identity", "i"}}},
        {Pf::QZWebGL, "{}", {}},
        {Pf::QZWebGL,
         R"({"session_id": "s", "params": {"gkey": "g", "uid": "u", "server_id": 3, "sign": "x"}})",
         {{"channel", "own channel"},
          {"xx_game_id", "own game"},
          {"authorize_code", "s"},
          {"gkey", "g"},
          {"uid", "u"},
          {"server_id", "3"},
          {"sdk_sign", "x"}}},
        {Pf::WxMini,
         R"({"user_id": "u", "authorize_code": "a"})",
         {{"user_id", "u"}, {"authorize_code", "a"}}}};
    for (const auto& test : cases)
    {
        GameSdkData::SetGameInfo(test.state, arguments);
        // The count before the login tells its query from those of earlier cases, as the back end
        // keeps them all.
        const std::size_t before = backEnd->queries().size();
        bridge->sdk.OnLogin(test.login);
        WaitUntil([&] { return backEnd->queries().size() > before; });
        std::map<std::string, std::string> fields = backEnd->queries().back().fields;
        // erase returns 1 only if the field was there, so this checks the common fields and
        // removes them in one go. Only Steam sends a timestamp. What is left must match exactly,
        // so a field too many fails as well as a missing one.
        for (const char* common : {"platform", "phone_type", "app_package", "sign"})
            EXPECT_EQ(fields.erase(common), 1u) << common;
        EXPECT_EQ(fields.erase("timestamp") == 1, test.state == Pf::Steam);
        EXPECT_EQ(fields, test.fields) << std::int32_t(test.state);
    }
    Outcome();
}
} // namespace
