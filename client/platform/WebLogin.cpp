/*
 * Logs the player in at the PHP server with what the channel's SDK or the platform has told. Start
 * leads to Run, which waits for the network, gathers the parameters and sends them. A reply goes
 * to OnReply and, if good, through OnAccepted to the scripts and then the SDK; a failed request
 * goes to NextTimeLogin, which sends it again. Start raises m_number, and answers that carry an
 * older number are dropped. The event onLoginFullEvent is raised with true at the start and with
 * false once the login is settled or given up.
 */
#include "client/platform/WebLogin.h"

#include "client/core/PcPlatforms.h"
#include "client/core/PlayerNotice.h"
#include "client/core/ReplyText.h"
#include "client/core/ScriptJson.h"
#include "client/core/TimerManager.h"
#include "client/core/WebSCRequest.h"
#include "client/core/XConfig.h"
#include "client/core/XUtility.h"
#include "client/core/XWebUtility.h"
#include "client/platform/Cj360.h"
#include "client/platform/GameSdkProxy.h"
#include "engine/device/Application.h"
#include "engine/device/Device.h"
#include "engine/io/Json.h"
#include "engine/io/Text.h"
#include "engine/objects/Log.h"

#include <charconv>

#include <nlohmann/json.hpp>

using nlohmann::json;
using Pf = GameSdkData::PfGameState;

namespace
{
constexpr std::int32_t c_timeLimit = 8000; ///< milliseconds for one request
constexpr int c_retries = 3;
constexpr const char* c_success = "1000";
constexpr std::int32_t c_sure = 11206;

std::string Blotted(const std::string& secret)
{
    // An empty secret stays empty, so the log still shows whether there was one.
    return secret.empty() ? secret : "***";
}

/// Only what is a text; a number or nothing counts as none.
std::string PlainText(const LuaTable& table, const char* key)
{
    const auto value = table.Get<LuaValue>(key);
    return value.isNumber() ? std::string() : value.As<std::string>();
}

void AddPackage(json& parameters)
{
    parameters["channel"] = XConfig::Get().m_ChannelId;
    parameters["xx_game_id"] = XConfig::Get().m_XXGameId;
}

void AddPlatform(json& parameters, const PcPlatform& platform, const std::string& deviceId)
{
    if (platform.tellsPackage)
        AddPackage(parameters);
    if (platform.tellsDevice)
        parameters["device_id"] = deviceId;
    if (platform.state == Pf::Steam)
        parameters["timestamp"] = XUtility::GetTimeTicks();
    for (const PcPlatform::Parameter& parameter : platform.login)
        if (parameter.name)
            if (GameSdkData::Text value = platform.state == Pf::CJ360
                                              ? Cj360::GetCj360GameValue(parameter.argument)
                                              : GameSdkData::GetGameValue(platform.state, parameter.argument))
                parameters[parameter.name] = *std::move(value);
}

/// What the portal has given the page that the game runs in.
void AddPortal(json& parameters, const LuaTable& told)
{
    AddPackage(parameters);
    parameters["authorize_code"] = TextAt(ChannelSdk::sdkLoginInfo, "session_id").value_or("");
    // Here missing values are sent as empty texts, so the request has the same keys each time.
    for (const char* key : {"gkey", "uid", "server_id", "is_adult", "time", "client", "expand"})
        parameters[key] = TextAt(told, key).value_or("");
    parameters["sdk_sign"] = TextAt(told, "sign").value_or("");
}
} // namespace

void WebLogin::GameLogin(const std::string& game)
{
    Log::Info("GameLogin： " + game);
    Start();
}

void WebLogin::Start()
{
    // Stopping the routines ends a waiting retry, but a request already on its way still answers.
    // The new number is what makes that answer stale.
    ++m_number;
    m_bridge.onLoginFullEvent.Raise(true);
    // Has to come before StartRoutine, or it would stop the new login too.
    m_bridge.StopAllRoutines();
    m_bridge.StartRoutine(Run());
}

Ref<Routine> WebLogin::Run()
{
    co_await PlayerNotice::WaitForNetwork();
    // The parameters are read only after the wait, so they hold what the SDK knows by then.
    SendPhpLogin(GetParameters());
}

json WebLogin::GetParameters()
{
    json parameters = {{"platform", GameSdkData::GetPlatform().value_or("")},
                       {"phone_type", Device::facts.deviceModel},
                       {"app_package", Device::facts.applicationIdentifier}};
    const Pf state = GameSdkData::PfState;
    const PcPlatform* platform = std::ranges::find(c_pcPlatforms, state, &PcPlatform::state);
    const LuaTable& login = ChannelSdk::sdkLoginInfo;
    // The source depends on the platform. Those in the PC table name their own values; others
    // except QZWebGL send the device and whichever login fields the SDK has given; QZWebGL sends
    // what its page was given.
    if (platform != std::end(c_pcPlatforms))
        AddPlatform(parameters, *platform, m_bridge.sdk.GetDeviceId());
    else if (state != Pf::QZWebGL)
    {
        parameters["device_id"] = m_bridge.sdk.GetDeviceId();
        for (const char* key : {"ext_info", "channel", "xx_game_id", "user_id", "authorize_code"})
            if (GameSdkData::Text value = TextAt(login, key))
                parameters[key] = *std::move(value);
    }
    else if (const auto told = login.Get<LuaTable>("params"))
        AddPortal(parameters, told);
    else
        m_bridge.StartRoutine(QZLoginFailed());
    return parameters;
}

void WebLogin::SendPhpLogin(json parameters)
{
    Log::Info("请求Php登录！！！！" + XConfig::Get().m_ChannelName);
    // Another account may have taken this one's place when the answer comes.
    auto isLatest = [bridge = Ref<GameSdkProxy>(&m_bridge), number = m_number]
    { return bridge && bridge->login.m_number == number; };
    // Keeps its own copy of the parameters, because the retry sends the same ones with a raised
    // count.
    auto failed = [this, isLatest, parameters](ErrorType type, WebRequest* request)
    {
        const std::string reason = type == ErrorType::TimeOut ? "timed out" : request->error();
        Log::Error("登录请求PHP失败！,1秒后重试   " + reason);
        if (isLatest())
            m_bridge.StartRoutine(NextTimeLogin(parameters));
    };
    auto answered = [this, isLatest](std::string reply)
    {
        if (isLatest())
            OnReply(std::move(reply));
    };
    WebSCRequest::NGet(parameters, "login", GameSdkData::loginApi.value_or(""), answered, failed,
                       c_timeLimit);
}

void WebLogin::OnReply(std::string reply)
{
    const std::string text = WholeReply(std::move(reply));
    Log::Info("Php请求登录响应： " + XWebUtility::JsonForLog(text));
    // A reply that is no JSON becomes a null value and so ends as a refusal, not as an exception.
    const json table = ParseJson(text).ValueOr(json());
    const std::string code = TextAt(table, "code").value_or("0");
    // The check is needed because value() throws on anything that is not an object.
    const json data = table.is_object() ? table.value("data", json()) : json();
    const std::string player = TextAt(data, "user_id").value_or("");
    // A success that names nobody is none.
    if (code == c_success && !player.empty())
    {
        // Stored before OnAccepted, which passes this table on to the SDK and whose listeners may
        // ask for the player's id.
        phpLoginInfo = ToLuaTable(data);
        GameSdkData::phpLoginStr = text;
        OnAccepted(player);
    }
    else
    {
        // The server has answered, so there is no retry; only requests that failed are repeated.
        Log::Info("登录请求PHP返回: 结果失败！" + code);
        // Runs in TimerManager and not in the bridge, whose routines are stopped by the next
        // Start.
        if (GameSdkData::IsPfState(Pf::CJ360))
            TimerManager::AddCoroutine(PlayerNotice::QuitAfter("二验失败，即将退出游戏！", "退出游戏"));
    }
    // Raised after success and refusal alike, and after onLoginEvent, so listeners hear of the
    // player first.
    m_bridge.onLoginFullEvent.Raise(false);
}

void WebLogin::OnAccepted(const std::string& player)
{
    Log::Info("req php login success!");
    Log::Info("user_id: " + player);
    if (m_bridge.onLoginEvent)
    {
        // The event receives the code in full; only the log gets it blotted.
        const std::string permit = TextAt(ChannelSdk::sdkLoginInfo, "authorize_code").value_or("");
        Log::Info("call lua login " + player + "___" + Blotted(permit));
        m_bridge.onLoginEvent.Raise(player, permit);
    }
    // The player is in, whatever the SDK makes of it.
    if (ChannelSdk::isThere())
        Log::Guard([this] { PhpLoginSuccess(phpLoginInfo); });
}

void WebLogin::PhpLoginSuccess(const LuaTable& data)
{
    std::string accessToken = PlainText(data, "access_token"), userName = PlainText(data, "user_name");
    const std::string player = PlainText(data, "user_id");
    const auto more = data.Get<LuaTable>("ext_info");
    const std::string extToken = PlainText(more, "access_token"), extId = PlainText(more, "unique_id");
    const std::string channel = m_bridge.sdk.GetChannelID().value_or("");
    Log::Info(Format("InitUserInfo    access_token: {0}uid: {1}userName: {2}", Blotted(accessToken), player,
                     userName));
    Log::Info(Format("ext_info    access_token: {0}ext_uniqueId: {1}channelId: {2}", Blotted(extToken), extId,
                     channel));
    constexpr const char* c_channelWithOwnPlayers = "73";
    // This channel's players are known by the channel's own token and id, which replace the token
    // and the name. The player's id stays that of our server.
    if (channel == c_channelWithOwnPlayers)
    {
        accessToken = extToken;
        userName = extId;
    }
    m_bridge.sdk.InitUserInfo(accessToken, player, userName);
}

Ref<Routine> WebLogin::NextTimeLogin(json parameters)
{
    // The pause keeps a server that fails at once from being asked in a tight loop.
    co_await Seconds(1);
    co_await PlayerNotice::WaitForNetwork();
    // The table of a script may have the number as a text.
    const std::string told = TextAt(parameters, "reconnect").value_or("");
    int retries = 0;
    // Leaves the count at 0 when the text is empty or no number, which is the case after the first
    // failure.
    std::from_chars(told.data(), told.data() + told.size(), retries);
    // The count goes 1, 2, 3 and then stops, so a login makes at most four requests before it is
    // given up.
    if (retries >= c_retries)
    {
        m_bridge.onLoginFullEvent.Raise(false);
        co_return;
    }
    parameters["reconnect"] = retries + 1;
    SendPhpLogin(std::move(parameters));
}

Ref<Routine> WebLogin::QZLoginFailed()
{
    co_return;
}

Ref<Routine> WebLogin::CJ360LoginFailed()
{
    // Quit waits until the notice has ended, so the player can read why the game closes.
    co_await PlayerNotice::Tell("二验失败", c_sure);
    Application::Quit();
}

GameSdkData::Text WebLogin::GetPhpUID() const
{
    // Filled by OnReply on success; a later refusal leaves the earlier player's data in place.
    return TextAt(phpLoginInfo, "user_id");
}

std::string WebLogin::GetUserName() const
{
    return TextAt(phpLoginInfo, "user_name").value_or("");
}
