#include "client/core/GameSdkData.h"

#include "client/core/ScriptJson.h"
#include "client/core/XConfig.h"
#include "engine/objects/Register.h"

#include <nlohmann/json.hpp>

using State = GameSdkData::PfGameState;
using Text = GameSdkData::Text;

REGISTER_ENUM(GameSdkData::PfGameState)
{
    c.Value("None", State::None);
    c.Value("WxMini", State::WxMini);
    c.Value("QQ", State::QQ);
    c.Value("QZWebGL", State::QZWebGL);
    c.Value("CJ360", State::CJ360);
    c.Value("QZFlash", State::QZFlash);
    c.Value("Steam", State::Steam);
    c.Value("QZXunleiGame", State::QZXunleiGame);
    c.Value("QZPC", State::QZPC);
    c.Value("QZYY", State::QZYY);
}

REGISTER(GameSdkData)
{
#define STATIC(name) c.Static<&GameSdkData::name>(#name)
    STATIC(platform);
    STATIC(loginApi);
    STATIC(htPlatform);
    STATIC(hx);
    STATIC(VerifyApp);
    STATIC(SDKInitOk);
    STATIC(versionStr);
    STATIC(phpLoginStr);
    STATIC(sdkLoginStr);
    STATIC(sdkDeviceStr);
    STATIC(qqgameStr);
    STATIC(cj360GameStr);
    STATIC(loginType);
    STATIC(restartParams);
    STATIC(customerInfo);
    STATIC(zfinfo);
    STATIC(CanCharge);
    STATIC(sdCardPermission);
    STATIC(isLuaLogin);
    STATIC(PfState);
    STATIC(isMiniGame);
    STATIC(cj360NativeObject);
    STATIC(qzXunleiIntPtr);
    STATIC(qqgameArgs);
    STATIC(cj360GameArgs);
    STATIC(qzFlashArgs);
    STATIC(steamArgs);
    STATIC(qzXunleiArgs);
    STATIC(qzPCArgs);
    STATIC(qzYYArgs);
#undef STATIC
    c.Property<[] { return ForScript(versionData); },
               [](const LuaTable& table) { versionData = FromScript(table); }>("versionData");
    c.Operation<[](const LuaTable& table) { SetVersionData(FromScript(table)); }>("SetVersionData");
    c.Operation<[] { return ForScript(versionData); }>("GetVersionData");
#define OPERATION(name) c.Operation<&GameSdkData::name>(#name)
    OPERATION(GetCustomerInfo);
    OPERATION(GetZfinfo);
    OPERATION(GetLoginPlatform);
    OPERATION(GetLoginApi);
    OPERATION(GetPlatform);
    OPERATION(IsIosVerify);
    OPERATION(IsAndoridVerify);
    OPERATION(IsAndoridHX);
    OPERATION(IsAndoridLoginType);
    OPERATION(IsSdkInitEnd);
    OPERATION(GetIp);
    OPERATION(IsIntPfState);
    OPERATION(IsPfState);
    OPERATION(SetQQGameInfo);
    OPERATION(GetQQGameValue);
    OPERATION(SetCj360GameInfo);
    OPERATION(GetCj360GameValue);
    OPERATION(SetQzFlashGameInfo);
    OPERATION(GetQzFlashGameValue);
    OPERATION(SetSteamGameInfo);
    OPERATION(GetSteamGameValue);
    OPERATION(SetQZXunleiGameInfo);
    OPERATION(GetQZXunleiGameValue);
    OPERATION(SetQZPCGameInfo);
    OPERATION(GetQZPCGameValue);
    OPERATION(SetQZYYGameInfo);
    OPERATION(GetQZYYGameValue);
#undef OPERATION
}

namespace
{
Text Find(const GameSdkData::Arguments& arguments, const std::string& key)
{
    auto found = arguments.find(key);
    return found == arguments.end() ? Text() : Text(found->second);
}

std::string AsJson(const GameSdkData::Arguments& arguments)
{
    return nlohmann::json(arguments).dump(-1, ' ', false, nlohmann::json::error_handler_t::replace);
}

LuaTable Nested(const char* key)
{
    if (!GameSdkData::versionData)
        return {};
    auto found = GameSdkData::versionData->find(key);
    bool isTable = found != GameSdkData::versionData->end() && found->is_structured();
    return isTable ? ToLuaTable(*found) : LuaTable();
}
} // namespace

Text GameSdkData::platform = "lomira1";
Text GameSdkData::loginApi = "lomira";
Text GameSdkData::htPlatform;
Text GameSdkData::hx;
bool GameSdkData::VerifyApp = false;
std::int32_t GameSdkData::SDKInitOk = -1;
Text GameSdkData::versionStr = "";
Text GameSdkData::phpLoginStr = "";
Text GameSdkData::sdkLoginStr = "";
Text GameSdkData::sdkDeviceStr = "";
Text GameSdkData::qqgameStr = "";
Text GameSdkData::cj360GameStr = "";
Text GameSdkData::loginType = "";
std::vector<std::string> GameSdkData::restartParams;
GameSdkData::Table GameSdkData::versionData;
LuaTable GameSdkData::customerInfo;
LuaTable GameSdkData::zfinfo;
bool GameSdkData::CanCharge = false;
bool GameSdkData::sdCardPermission = false;
bool GameSdkData::isLuaLogin = false;
State GameSdkData::PfState = State::None;
bool GameSdkData::isMiniGame = false;
std::int64_t GameSdkData::cj360NativeObject = 0;
std::int64_t GameSdkData::qzXunleiIntPtr = 0;
GameSdkData::Arguments GameSdkData::qqgameArgs;
GameSdkData::Arguments GameSdkData::cj360GameArgs;
GameSdkData::Arguments GameSdkData::qzFlashArgs;
GameSdkData::Arguments GameSdkData::steamArgs;
GameSdkData::Arguments GameSdkData::qzXunleiArgs;
GameSdkData::Arguments GameSdkData::qzPCArgs;
GameSdkData::Arguments GameSdkData::qzYYArgs;

LuaTable GameSdkData::ForScript(const Table& table)
{
    return table ? ToLuaTable(*table) : LuaTable();
}

GameSdkData::Table GameSdkData::FromScript(const LuaTable& table)
{
    return table ? std::make_shared<const nlohmann::json>(FromLuaTable(table)) : nullptr;
}

void GameSdkData::SetVersionData(Table table)
{
    versionData = std::move(table);
    static const nlohmann::json c_empty = nlohmann::json::object();
    const nlohmann::json& data = versionData && versionData->is_object() ? *versionData : c_empty;
    platform = TextAt(data, "platform").value_or("");
    htPlatform = TextAt(data, "ht_platform").value_or("");
    std::string verify = TextAt(data, "verify_app").value_or("");
    VerifyApp = !verify.empty() && verify != "0";
    CanCharge = TextAt(data, "close_trade") == "0";
    loginApi = TextAt(data, "login_api").value_or("");
    hx = TextAt(data, "hx").value_or("");
    loginType = TextAt(data, "login_type").value_or("");
}

LuaTable GameSdkData::GetCustomerInfo()
{
    if (versionData && !customerInfo)
        customerInfo = Nested("customerInfo");
    return versionData ? customerInfo : LuaTable();
}

LuaTable GameSdkData::GetZfinfo()
{
    if (versionData && !zfinfo)
        zfinfo = Nested("zfinfo");
    return versionData ? zfinfo : LuaTable();
}

Text GameSdkData::GetLoginPlatform()
{
    return htPlatform.value_or("").empty() ? platform : htPlatform;
}

Text GameSdkData::GetPlatform()
{
    if (versionData)
        return platform;
    return XConfig::s_DefaultConfig ? Text(XConfig::s_DefaultConfig->m_ChannelName) : Text();
}

std::string GameSdkData::GetIp()
{
    return (versionData ? TextAt(*versionData, "ip") : Text()).value_or("127.1.1.0");
}

void GameSdkData::SetQQGameInfo(Arguments arguments)
{
    qqgameStr = AsJson(arguments);
    qqgameArgs = std::move(arguments);
    PfState = State::QQ;
}

void GameSdkData::SetCj360GameInfo(Arguments arguments)
{
    cj360GameStr = AsJson(arguments);
    cj360GameArgs = std::move(arguments);
    PfState = State::CJ360;
}

void GameSdkData::SetQzFlashGameInfo(Arguments arguments)
{
    qzFlashArgs = std::move(arguments);
    PfState = State::QZFlash;
}

void GameSdkData::SetSteamGameInfo(Arguments arguments)
{
    steamArgs = std::move(arguments);
    PfState = State::Steam;
}

void GameSdkData::SetQZXunleiGameInfo(Arguments arguments)
{
    qzXunleiArgs = std::move(arguments);
    PfState = State::QZXunleiGame;
}

void GameSdkData::SetQZPCGameInfo(Arguments arguments)
{
    qzPCArgs = std::move(arguments);
    PfState = State::QZPC;
}

void GameSdkData::SetQZYYGameInfo(Arguments arguments)
{
    qzYYArgs = std::move(arguments);
    PfState = State::QZYY;
}

Text GameSdkData::GetQQGameValue(const std::string& key)
{
    return Find(qqgameArgs, key);
}
Text GameSdkData::GetCj360GameValue(const std::string& key)
{
    return Find(cj360GameArgs, key);
}
std::string GameSdkData::GetQzFlashGameValue(const std::string& key)
{
    return Find(qzFlashArgs, key).value_or("");
}
std::string GameSdkData::GetSteamGameValue(const std::string& key)
{
    return Find(steamArgs, key).value_or("");
}
std::string GameSdkData::GetQZXunleiGameValue(const std::string& key)
{
    return Find(qzXunleiArgs, key).value_or("");
}
std::string GameSdkData::GetQZPCGameValue(const std::string& key)
{
    return Find(qzPCArgs, key).value_or("");
}
std::string GameSdkData::GetQZYYGameValue(const std::string& key)
{
    return Find(qzYYArgs, key).value_or("");
}

void GameSdkData::Reset()
{
    isStoreReview = false;
    platform = "lomira1";
    loginApi = "lomira";
    htPlatform = hx = std::nullopt;
    versionStr = phpLoginStr = sdkLoginStr = sdkDeviceStr = qqgameStr = cj360GameStr = loginType = "";
    VerifyApp = CanCharge = sdCardPermission = isLuaLogin = isMiniGame = false;
    SDKInitOk = -1;
    restartParams.clear();
    versionData = nullptr;
    customerInfo = zfinfo = {};
    PfState = State::None;
    cj360NativeObject = qzXunleiIntPtr = 0;
    for (Arguments* arguments :
         {&qqgameArgs, &cj360GameArgs, &qzFlashArgs, &steamArgs, &qzXunleiArgs, &qzPCArgs, &qzYYArgs})
        arguments->clear();
}
