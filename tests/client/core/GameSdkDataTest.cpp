/*
 * Checks what the game is told about its platform and its player. Answers come from the local
 * configuration at first, and from the version table once one is set. `SetVersion` turns JSON into
 * a Lua table and passes it on, so each test can write down what the back end would send. The
 * state is static: a later table replaces what an earlier one said, except where a test shows that
 * something is kept. The last test covers the arguments that each platform starts the game with.
 */
#include "client/core/GameSdkData.h"

#include "client/core/ScriptJson.h"
#include "client/core/XConfig.h"
#include "tests/support/Fixture.h"

#include <nlohmann/json.hpp>

namespace
{
class GameSdkDataTest : public FrameTest
{
protected:
    static void SetVersion(const char* json)
    {
        GameSdkData::SetVersionData(ToLuaTable(nlohmann::json::parse(json)));
    }
};

TEST_F(GameSdkDataTest, AnswersFromTheConfigurationUntilTheBackEndHasSpoken)
{
    // Without a configuration there is no answer at all, which is different from the empty name
    // further down.
    EXPECT_EQ(GameSdkData::GetPlatform(), std::nullopt);
    XConfig::s_DefaultConfig = New<XConfig>();
    XConfig::s_DefaultConfig->m_ChannelName = "channel";
    EXPECT_EQ(GameSdkData::GetPlatform(), "channel");
    EXPECT_EQ(GameSdkData::GetIp(), "127.1.1.0");
    EXPECT_EQ(GameSdkData::GetLoginPlatform(), "lomira1");
    EXPECT_FALSE(GameSdkData::IsAndoridHX() || GameSdkData::IsAndoridVerify() || GameSdkData::IsSdkInitEnd());
    EXPECT_EQ(Lua("return native.GameSdkData.GetCustomerInfo()"), "nil");

    // Even an empty table counts as an answer. The platform becomes empty and no longer falls back
    // on the channel, while the address keeps its default until a table has one.
    SetVersion("{}");
    EXPECT_EQ(GameSdkData::GetPlatform(), "");
    EXPECT_EQ(GameSdkData::GetIp(), "127.1.1.0");
}

TEST_F(GameSdkDataTest, DerivesFlagsFromTheVersionTable)
{
    // Each flag reads its field in its own way. `verify_app` is on for anything but "0", an empty
    // text or nothing, so even "false" turns it on. Charging needs an explicit 0 in `close_trade`,
    // as text or number; a missing field forbids it. `hx` and `login_type` need exactly 1, so "01"
    // and "true" don't count.
    const struct
    {
        const char* json;
        bool isVerify, canCharge, isHx, isLoginType;
    } cases[] = {
        {"{}", false, false, false, false},
        {R"({"verify_app":"0","close_trade":"0","hx":"1","login_type":"1"})", false, true, true, true},
        {R"({"verify_app":1,"close_trade":0,"hx":1,"login_type":1})", true, true, true, true},
        {R"({"verify_app":"false","close_trade":"1","hx":"01","login_type":"true"})", true, false, false,
         false},
        {R"({"verify_app":"","close_trade":null,"hx":"","login_type":null})", false, false, false, false}};
    for (const auto& [json, isVerify, canCharge, isHx, isLoginType] : cases)
    {
        // The rows follow each other without a reset, so each also shows that nothing is left of
        // the flags before it.
        SetVersion(json);
        EXPECT_EQ(GameSdkData::IsAndoridVerify(), isVerify) << json;
        EXPECT_EQ(GameSdkData::CanCharge, canCharge) << json;
        EXPECT_EQ(GameSdkData::IsAndoridHX(), isHx) << json;
        EXPECT_EQ(GameSdkData::IsAndoridLoginType(), isLoginType) << json;
    }
}

TEST_F(GameSdkDataTest, GivesScriptsTheNestedTables)
{
    // `ht_platform` names the login platform, and the number 7 is given out as text. The first
    // item of a JSON list is item 1 in Lua, so "1" and 5 make "15". A null is nil for scripts.
    SetVersion(
        R"({"platform":"p","ht_platform":"h","ip":7,"customerInfo":{"qq":"1","list":[5]},"zfinfo":null})");
    EXPECT_EQ(Lua("info = native.GameSdkData.GetCustomerInfo() return info.qq .. info.list[1]"), "15");
    EXPECT_EQ(Lua("return native.GameSdkData.GetZfinfo()"), "nil");
    EXPECT_EQ(Lua("return native.GameSdkData.GetLoginPlatform() .. native.GameSdkData.GetIp()"), "h7");
    EXPECT_EQ(Lua("return native.GameSdkData.GetVersionData().platform"), "p");
    // Scripts hold the table that the answers are read from, so a change to it shows at once.
    EXPECT_EQ(Lua("native.GameSdkData.versionData.ip = '9' return native.GameSdkData.GetIp()"), "9");
    // The customer info is still the same table as before, so scripts that kept it in `info` hold
    // what the class gives out. The other info was nil at first and is taken from this table.
    SetVersion(R"({"customerInfo":{"qq":"2"},"zfinfo":{"a":true}})");
    EXPECT_EQ(Lua("return native.GameSdkData.GetCustomerInfo() == info"), "true");
    EXPECT_EQ(Lua("return native.GameSdkData.GetZfinfo().a"), "true");
}

TEST_F(GameSdkDataTest, KeepsWhatThePlatformsStartedItWith)
{
    // Before anything is set, one platform answers nil and another an empty text, and scripts may
    // tell these apart. Each row then joins the name used in the methods with the name of the
    // state, which often differ. Setting the info also sets the state, which can be asked for by
    // value or by number. `Sdk` and `State` are globals, as the scripts below need `Sdk`.
    Lua(R"(
        Sdk, State = native.GameSdkData, native.GameSdkData.PfGameState
        assert(Sdk.GetQQGameValue("openid") == nil and Sdk.GetQZPCGameValue("openid") == "")
        for _, case in ipairs({{"QQGame", "QQ"}, {"Cj360Game", "CJ360"}, {"QzFlashGame", "QZFlash"},
                               {"SteamGame", "Steam"}, {"QZXunleiGame", "QZXunleiGame"}, {"QZPCGame", "QZPC"},
                               {"QZYYGame", "QZYY"}}) do
            local name, state = case[1], case[2]
            Sdk["Set" .. name .. "Info"]({openid = name})
            assert(Sdk.IsPfState(State[state]) and Sdk.IsIntPfState(State[state].value), state)
            assert(Sdk["Get" .. name .. "Value"]("openid") == name, name)
        end)");
    EXPECT_EQ(Lua("return Sdk.qqgameStr .. Sdk.cj360GameStr"),
              R"({"openid":"QQGame"}{"openid":"Cj360Game"})");
    // The value is looked up in the table at each call, so changing the arguments changes the
    // answer.
    EXPECT_EQ(Lua("Sdk.steamArgs.openid = 'changed' return Sdk.GetSteamGameValue('openid')"), "changed");
}
} // namespace
