/*
 * Drives GameSdkProxy from both sides, with scripts and keys above it and a simulated phone with
 * the channel's SDK below, and compares what arrives at the other end. Calls going down are
 * recorded by the phone and read with TakeSdkCalls, which also forgets them, so each check covers
 * only what came since the last one. Answers come up as messages to a named object or as direct
 * calls on bridge->sdk, and scripts note them through Listen and Heard. Much of it takes effect in
 * a later frame, so the tests step before they look. Where a login must not go on to a server, the
 * network is reported as absent.
 */
#include "client/platform/GameSdkProxy.h"

#include "engine/device/Application.h"
#include "engine/device/Device.h"
#include "engine/device/Input.h"
#include "engine/device/Screen.h"
#include "engine/objects/Messages.h"
#include "engine/rendering/gui/Gui.h"
#include "engine/rendering/textures/Picture.h"
#include "tests/client/platform/PhoneFixture.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace
{
class GameSdkProxyTest : public PhoneTest
{
protected:
    // Object and operation are found by name at run time, so the compiler does not notice if
    // either is renamed. The frame that follows lets callers check the effect at once.
    void Send(const char* operation, const std::string& text)
    {
        Messages::Send("SDKGameObject", operation, text);
        Step();
    }
    /// Lets a script note what its callbacks get, as in "onBuyEvent order".
    void Listen(const char* callbacks)
    {
        // Lua makes a new name for each round of the loop, so each callback keeps its own. Events
        // are noted in the order they arrive, as "name text;", and tostring also copes with a
        // missing argument.
        Lua(std::string("heard = '' for name in ('") + callbacks + R"('):gmatch('%S+') do
                native.GameSdkProxy.instance[name] = function(text)
                    heard = heard .. name .. ' ' .. tostring(text) .. ';'
                end
            end)");
    }
    // Reading empties the note, so the next check starts afresh.
    std::string Heard() { return Lua("local all = heard heard = '' return all"); }
};

TEST_F(GameSdkProxyTest, PassesTheScriptsArgumentsOnInTheSdksOrder)
{
    // The values within a call differ, so that two swapped arguments show. In the first row the
    // script gives the server before the role, and the SDK wants the role first; 7 and 8 must
    // arrive as Java longs and 0.5 as a float, since a Java method is found by its argument types
    // too. The SDK's names are looked up as text, so their spelling has to stay as it is.
    const std::pair<const char*, std::string> cases[] = {
        {"ReqUploadUserData(1, 'server', 'server name', 'role', 'role name', 'level', 'vip', 0.5, 'party', "
         "7, "
         "8, 'server time', 9)",
         R"(updateRoleInfo(1, "role", "role name", "level", "party", "server", "server name", "server time", )"
         R"(7L, "vip", 8L, 0.5f))"},
        {"Pay('order', 'server', 'server name', 'role', 'token', 'level', 'vip', 'role name', 600, 10, "
         "'text', "
         "'product', 'product name', 'number', 'url')",
         R"(pay("order", "server", "server name", "role", "token", "level", "vip", "role name", 600, 10, )"
         R"("text", "product", "product name", "number", "url"))"},
        {"ingotConsumption(1, 'role', 'role name', 'server', 'server name', 2, 3, 'item', 4, 'text', 'time')",
         R"(ingotConsumption(1, "role", "role name", "server", "server name", 2, 3, "item", 4, "text", "time"))"},
        {"setScreenImage('a.png')", R"(setScreenImage("a.png", )" + std::string(Mobile::c_playerClass) + ")"},
        {"UpdateCapturer('a.png')", R"(updateScreenImage("a.png"))"},
        {"OnSaveImagePhoto('/a.png')", R"(OnSeaveImagePhoto("/a.png"))"},
        {"SwitchAccount()", "switchAccount()"},
        {"StartScreenAdaptation()", "ScreenAdaptation()"},
        {"IsScreenAdapt()", "AndroidIsScreenAdapt()"},
        {"OpenTakePhotos()", "OpenTakePhotosGallery()"}};
    for (const auto& [call, arrived] : cases)
    {
        Lua(std::string("native.GameSdkProxy.instance:") + call);
        EXPECT_THAT(TakeSdkCalls(), ElementsAre(arrived)) << call;
        // Objects handed over for a call must be released by its end, not just when the test is
        // over.
        EXPECT_EQ(Mobile::openReferences(), 0) << call;
    }

    // Without m_NewSDKVerify a script's wish to start the SDK has no effect; with it, this call is
    // what starts it.
    Lua("native.GameSdkProxy.instance:StartInitSDK()");
    EXPECT_THAT(TakeSdkCalls(), IsEmpty());
    config->m_NewSDKVerify = true;
    Lua("native.GameSdkProxy.instance:StartInitSDK()");
    EXPECT_THAT(TakeSdkCalls(), ElementsAre("init()"));

    // Stands for an SDK that lacks the operation. The error has to reach the script, and the
    // references taken for the failed call must be released as well.
    phone->Class(ChannelSdk::ClassName).operations.erase("updateScreenImage");
    EXPECT_THAT(LuaFails("native.GameSdkProxy.instance:UpdateCapturer('a.png')"),
                HasSubstr("no such method"));
    EXPECT_EQ(Mobile::openReferences(), 0);
}

TEST_F(GameSdkProxyTest, HandsTheSdksMessagesToTheScripts)
{
    Steps(3); // the SDK has started by itself
    EXPECT_TRUE(GameSdkData::IsSdkInitEnd());
    // Set up after the start, so that the start's own events are not among those heard.
    Listen("onBuyEvent onPlayerInfoEvent onAdapterEvent onOpenTakePhotos onGetSDKInfoEvent "
           "onFailureSDKInfoEvent onInitSdkEvent");
    Send("OnBuy", "order");
    Send("OnPlayerInfo", "info");
    Send("OnSDKInfoMessage", R"({"model": {"name": "m"}})");
    EXPECT_EQ(Heard(),
              R"(onBuyEvent order;onPlayerInfoEvent info;onGetSDKInfoEvent {"model": {"name": "m"}};)");
    EXPECT_EQ(Lua("return native.GameSdkProxy.sdkDeviceInfo.model.name"), "m");
    // Scripts can write these fields as well as read them, and nil empties one.
    Lua("native.GameSdkProxy.sdkDeviceInfo = nil native.GameSdkProxy.sdkLoginInfo = {user_id = 'kept'}");
    EXPECT_EQ(Lua("return native.GameSdkProxy.sdkDeviceInfo"), "nil");
    EXPECT_EQ(bridge->sdk.GetUID(), "kept");
    // Script and client share one table: changing a field inside it, without setting the whole
    // again, changes what GetUID says.
    Lua("native.GameSdkProxy.sdkLoginInfo.user_id = 'changed'");
    EXPECT_EQ(bridge->sdk.GetUID(), "changed");
    // A text that is not JSON is passed on as a failure, with the text itself as the reason.
    Send("OnSDKInfoMessage", "failed");
    EXPECT_EQ(Heard(), "onFailureSDKInfoEvent failed;");

    sdk->photo = "/album/1.png";
    // Both requests are answered through messages of the SDK, which the step delivers in the order
    // of the requests.
    bridge->sdk.OpenTakePhotos();
    bridge->sdk.StartScreenAdaptation();
    Step();
    EXPECT_EQ(Heard(), "onOpenTakePhotos /album/1.png;onAdapterEvent 0|0|1280|720;");

    Send("OnInitSdk", "false");
    EXPECT_EQ(GameSdkData::SDKInitOk, 0);
    Send("OnInitSdk", "true");
    EXPECT_EQ(GameSdkData::SDKInitOk, 1);
    EXPECT_THAT(Heard(), HasSubstr("onInitSdkEvent false;onInitSdkEvent true;"));
}

TEST_F(GameSdkProxyTest, NoMessagePutsASecretIntoTheLog)
{
    Device::facts.reachability = Reachability::None;
    config->m_ResourceCode = "400003";
    for (const char* operation : {"OnLogin", "OnLoginFailure", "OnLogout", "OnBuy", "OnPlayerInfo",
                                  "OnPhotographyCache", "OnScreenAdaptation", "OnTakePhotosMessage"})
    {
        // The token sits in JSON that is itself a string inside the JSON, so a look at the outer
        // fields alone would miss it. The user_id must still be readable in the log.
        Send(operation, R"({"user_id": "shown", "ext_info": "{\"token\": \"hunter2\"}"})");
        EXPECT_THAT(TakeLog(std::string(operation) + ":"), HasSubstr("shown"));
    }
    // Goes over the log as a whole, as other lines than the ones taken above could repeat the
    // text.
    for (const std::string& line : log())
        EXPECT_THAT(line, testing::Not(HasSubstr("hunter2")));
}

TEST_F(GameSdkProxyTest, ALoginWaitsUntilTheSdkIsReady)
{
    config->m_NewSDKVerify = true; // it starts when told to
    sdk->login = "failed";
    Lua("native.GameSdkProxy.instance:ReqLogin()");
    Steps(5);
    EXPECT_THAT(TakeSdkCalls(), IsEmpty());
    // Ready means that the SDK has answered, not that it succeeded: the login that has waited goes
    // out even after "false".
    sdk->initResult = "false";
    Lua("native.GameSdkProxy.instance:StartInitSDK()");
    // The number of logins below hangs on these frames, because the failing logins go on for as
    // long as frames are run.
    Steps(3);
    // Each login that fails asks for the next one.
    EXPECT_THAT(TakeSdkCalls(), ElementsAre("init()", "login()", "login()", "login()"));
    EXPECT_EQ(Lua("return native.GameSdkProxy.sdkLoginInfo"), "nil");
}

TEST_F(GameSdkProxyTest, TheExitKeyAsksOnceASecond)
{
    // An exit that answers nothing opens no alert, so the questions can be counted.
    phone->Class(ChannelSdk::ClassName).Returns("exit", {});
    Steps(2, 1);
    Input::PostKey(Key::Escape, true);
    // The key is held for 35 x 0.1 = 3.5 seconds. One question a second makes four if the first
    // comes at once and three if it comes later, and sums of 0.1 are not exact, so both are
    // accepted.
    Steps(35, 0.1);
    EXPECT_THAT(TakeSdkCalls(), testing::AnyOf(testing::SizeIs(3), testing::SizeIs(4)));
    Input::PostKey(Key::Escape, false);
    Steps(30, 0.1);
    EXPECT_THAT(TakeSdkCalls(), IsEmpty());
}

TEST_F(GameSdkProxyTest, ThePlayedPhoneAsksBeforeItExits)
{
    Input::PostKey(Key::Escape, true);
    // Three seconds of holding the key leave one alert, so an open one is not asked for again.
    Steps(3, 1);
    ASSERT_EQ(phone->alerts.size(), 1u);
    EXPECT_EQ(Application::quitRequests(), 0);
    phone->Press("继续游戏");
    Input::PostKey(Key::Escape, false);
    Steps(3, 1);
    EXPECT_EQ(Application::quitRequests(), 0);
    // Asked for directly, without the key, the same alert appears. Its other button asks the
    // application to quit, which is seen after the next frames.
    bridge->sdk.ReqExit();
    phone->Press("退出");
    Steps(2);
    EXPECT_EQ(Application::quitRequests(), 1);
}

TEST_F(GameSdkProxyTest, APcHasNoSdkToAsk)
{
    // The SDK was made on top of the phone, so it has to go first. From here on a query gets a
    // plain answer and the held key stays quiet, while a script's direct call ends in an error.
    sdk.reset();
    phone.reset();
    EXPECT_FALSE(bridge->sdk.IsScreenAdapt());
    Input::PostKey(Key::Escape, true);
    Steps(5, 1);
    EXPECT_THAT(LuaFails("native.GameSdkProxy.instance:SwitchAccount()"), HasSubstr("class not found"));
}

TEST_F(GameSdkProxyTest, OneChannelAnnouncesALogoutAsALogin)
{
    using Flag = ChannelSdk::ELoginSucceedFlag;
    // Neither call answers by itself, so the only events are those the table lists.
    phone->Class(ChannelSdk::ClassName).Returns("login", {}).Returns("switchAccount", {});
    const std::string player = R"({"user_id": "p"})";
    // A row gives the events in order, then the flag they leave and whether login data is held at
    // the end. With 400008 and a listener, OnLogout makes the next OnLogin count as its notice:
    // the flag returns to LoginNormalFlag and no data is kept. A further OnLogin counts. After
    // SwitchAccount the logout leaves LoginSwitchFlag instead, and the very next login counts.
    const struct
    {
        const char* name;
        const char* resourceCode;
        bool listens;
        std::vector<const char*> events; ///< a login unless it is another
        Flag flag;
        bool isLogin;
    } cases[] = {
        {"the first login after a logout is the notice of it",
         "400008",
         true,
         {"OnLogout", "OnLogin"},
         Flag::LoginNormalFlag,
         false},
        {"the next one counts",
         "400008",
         true,
         {"OnLogout", "OnLogin", "OnLogin"},
         Flag::LoginSucceedFlag,
         true},
        {"without a listener the SDK is asked at once",
         "400008",
         false,
         {"OnLogout", "OnLogin"},
         Flag::LoginSucceedFlag,
         true},
        {"a switch is no logout",
         "400008",
         true,
         {"SwitchAccount", "OnLogout"},
         Flag::LoginSwitchFlag,
         false},
        {"so its login counts",
         "400008",
         true,
         {"SwitchAccount", "OnLogout", "OnLogin"},
         Flag::LoginSucceedFlag,
         true},
        {"others have no such notice", "100100", true, {"OnLogout", "OnLogin"}, Flag::LoginNormalFlag, true},
        {"nor has one without a number", "", true, {"OnLogout", "OnLogin"}, Flag::LoginNormalFlag, true}};
    for (const auto& test : cases)
    {
        config->m_ResourceCode = test.resourceCode;
        // Flag, listener and login data outlive a round, so they are reset before the next row
        // begins.
        bridge->sdk.onLoginSucceedFlag = Flag::LoginNormalFlag;
        bridge->onLogoutEvent.Clear();
        int logouts = 0;
        if (test.listens)
            bridge->onLogoutEvent = [&logouts](const std::string&) { ++logouts; };
        ChannelSdk::sdkLoginInfo = {};
        Device::facts.reachability = Reachability::None; // the login goes no further
        // Copied into a std::string so that == compares the text; between two const char* it would
        // compare addresses.
        for (const std::string event : test.events)
            if (event == "OnLogin")
                bridge->sdk.OnLogin(player);
            else if (event == "OnLogout")
                bridge->sdk.OnLogout("");
            else
                bridge->sdk.SwitchAccount();
        EXPECT_EQ(bridge->sdk.onLoginSucceedFlag, test.flag) << test.name;
        EXPECT_EQ(bool(ChannelSdk::sdkLoginInfo), test.isLogin) << test.name;
        // A listener hears of the logout in the switching rows too, though the login after it is
        // treated differently there.
        EXPECT_EQ(logouts > 0, test.listens) << test.name;
        // Stops what a login of this row has left waiting, which could otherwise change the state
        // during the next one.
        bridge->StopAllRoutines();
    }
}

TEST_F(GameSdkProxyTest, AnswersFromTheLogin)
{
    // Before a login the uid is absent rather than empty, while the device id is an empty text.
    EXPECT_EQ(bridge->sdk.GetUID(), std::nullopt);
    EXPECT_EQ(bridge->sdk.GetDeviceId(), "");
    EXPECT_EQ(bridge->sdk.GetGameChannelID(), "1"); // the SDK's own answer
    // An imei counts when it is 15 digits. With 14 digits, or with 14 and a letter, the oaid is
    // taken instead, and without one the answer is empty.
    const std::pair<const char*, const char*> devices[] = {
        {R"({"imei": "12345678901234", "oaid": "o"})", "o"},
        {R"({"imei": "123456789012345", "oaid": "o"})", "123456789012345"},
        {R"({"imei": "12345678901234x", "oaid": "o"})", "o"},
        {R"({"imei": "12345678901234x"})", ""},
        {"{}", ""}};
    Device::facts.reachability = Reachability::None;
    for (const auto& [login, id] : devices)
    {
        // Each login replaces the one before: the last row knows nothing and must not show an id
        // from an earlier row.
        bridge->sdk.OnLogin(login);
        EXPECT_EQ(bridge->sdk.GetDeviceId(), id) << login;
    }
    // The user_id arrives as a number and is given out as text. The game channel, "1" from the SDK
    // before, now comes from the login.
    bridge->sdk.OnLogin(R"({"user_id": 7, "channel": "c", "xx_game_id": "g", "xx_game_secret": "s"})");
    EXPECT_EQ(
        Lua("local b = native.GameSdkProxy.instance return "
            "table.concat({b:GetUID(), b:GetChannelID(), b:GetGameChannelID(), b:GetGameSecret()}, ' ')"),
        "7 c g s");

    // Pieces are split at '&' and then at their first '=', so "c=x=y" keeps "x=y" as its value.
    // The empty piece and "b", which has no '=', are dropped, an empty key is kept, and the later
    // of two equal keys wins.
    EXPECT_THAT(GameSdkProxy::ToHashTable("a=1&&b&c=x=y&=z&a=2"),
                testing::UnorderedElementsAre(testing::Pair("a", "2"), testing::Pair("c", "x=y"),
                                              testing::Pair("", "z")));
    // Digits only, and at least one of them: a sign already makes it no number.
    for (const auto& [text, isNumber] : {std::pair("12", true), {"", false}, {"1a", false}, {"-1", false}})
        EXPECT_EQ(ChannelSdk::isNumber(text), isNumber) << text;
}

TEST_F(GameSdkProxyTest, SavesTheScreenForTheSdk)
{
    Screen::SetResolution(40, 20, false);
    Step();
    // The picture is taken and written in the frame that follows; the name is relative to the data
    // folder.
    bridge->sdk.StartScreenCapturer("shots/a.png");
    Step();
    const std::string file = folder / "data/shots/a.png";
    Result<Picture> picture = Pictures::Decode(Files::ReadBytes(file).ValueOr(""));
    ASSERT_TRUE(picture) << picture.error();
    EXPECT_EQ(picture->width, 40);
    // The picture is stored without an alpha channel.
    EXPECT_EQ(picture->format, TextureFormat::Rgb24);
    EXPECT_THAT(TakeSdkCalls(), ElementsAre(HasSubstr(R"(setScreenImage("shots/a.png")")));

    // This name climbs out of the data folder: it is refused with a line in the log, and the SDK
    // is not told of any picture.
    bridge->sdk.StartScreenCapturer("../../a.png");
    Step();
    TakeLog("Not a name inside the folder");
    EXPECT_THAT(TakeSdkCalls(), IsEmpty());
}
} // namespace
