// A player known to the SDK or to a PC platform becomes a player of the game: the web back end checks the login.

#include "client/core/PlayerNotice.h"
#include "client/core/ReplyText.h"
#include "client/core/ScriptJson.h"
#include "client/core/TimerManager.h"
#include "client/core/WebSCRequest.h"
#include "client/core/XConfig.h"
#include "client/core/XUtility.h"
#include "client/core/XWebUtility.h"
#include "client/platform/GameSdkProxy.h"
#include "engine/device/Application.h"
#include "engine/device/Device.h"
#include "engine/io/Json.h"
#include "engine/io/Text.h"
#include "engine/objects/Log.h"

#include <charconv>

#include <nlohmann/json.hpp>

using nlohmann::json;

namespace
{
constexpr std::int32_t c_timeLimit = 8000; ///< milliseconds for one request
// Repeats after the first request, so one login makes up to four requests.
constexpr int c_retries = 3;
constexpr const char* c_success = "1000";
constexpr std::int32_t c_sure = 11206;

// An empty secret stays empty, so the log still tells whether there was one.
std::string Blotted(const std::string& secret)
{
    return secret.empty() ? secret : "***";
}

/// Only what is a text; a number or nothing counts as none.
std::string PlainText(const json& table, const char* key)
{
    // find() on a value that is no object gives end(), so a null table yields an empty text here
    // instead of an exception.
    auto found = table.find(key);
    return found != table.end() && found->is_string() ? found->get<std::string>() : std::string();
}

/// Where each parameter comes from.
using Sources = std::initializer_list<std::pair<const char*, const char*>>;

// Each pair names the parameter to write, then the name under which the platform keeps the value:
// {"server_id", "sid"} reads sid and writes server_id. When get returns no value, the parameter
// stays as it was, absent or set earlier. An empty text is a value and is written.
template <class Get>
void Fill(json& parameters, Sources sources, Get get)
{
    for (const auto& [key, source] : sources)
        if (GameSdkData::Text value = get(source))
            parameters[key] = *std::move(value);
}

// Shared by QZFlash and QZPC, which differ only in the getter. Since channel is listed, a launcher
// that tells one overrides the package's.
constexpr Sources c_launcherSources = {
    {"channel", "channel"}, {"ext_info", "ext_info"}, {"uid", "uid"},          {"auth_key", "auth_key"},
    {"server_id", "sid"},   {"is_adult", "is_adult"}, {"sdk_sign", "sdk_sign"}};
} // namespace

// The name is only logged; which parameters are sent depends on GameSdkData::PfState.
void GameSdkProxy::GameLogin(const std::string& game)
{
    Log::Info("GameLogin： " + game);
    StartWebLogin();
}

void GameSdkProxy::StartWebLogin()
{
    // Paired with a Raise(false) when the reply is handled or the retries run out.
    onLoginFullEvent.Raise(true);
    // Ends a login that still waits for the network or for its next try, so that two don't run
    // side by side. It must come before StartRoutine, or it would stop the new one as well.
    StopAllRoutines();
    StartRoutine(WebLogin());
}

Ref<Routine> GameSdkProxy::WebLogin()
{
    co_await PlayerNotice::WaitForNetwork();
    // The parameters are gathered after the wait, so they reflect what the platform has told by
    // then.
    SendPhpLogin(LoginParameters());
}

// Starts with three parameters common to all platforms, then adds those of the current state. It
// runs once per login: retries send a copy of the same table and don't ask the platform again.
json GameSdkProxy::LoginParameters()
{
    using State = GameSdkData::PfGameState;
    const XConfig& config = XConfig::Get();
    json parameters = {{"platform", GameSdkData::GetPlatform().value_or("")},
                       {"phone_type", Device::facts.deviceModel},
                       {"app_package", Device::facts.applicationIdentifier}};
    // The package's own identity; some platforms replace the channel by the one that they tell.
    auto addPackage = [&]
    {
        parameters["channel"] = config.m_ChannelId;
        parameters["xx_game_id"] = config.m_XXGameId;
    };
    switch (GameSdkData::PfState)
    {
    // The package's channel and game id are not added in this case.
    case State::QQ:
        Fill(parameters, {{"openid", "openid"}, {"openkey", "openkey"}, {"pf", "pf"}},
             GameSdkData::GetQQGameValue);
        break;
    case State::QZWebGL:
    {
        // Without login info this is a null value, in which the search below finds nothing.
        const json login = sdkLoginInfo ? *sdkLoginInfo : json();
        auto told = login.find("params");
        if (told == login.end() || !told->is_object())
        {
            StartRoutine(QZLoginFailed());
            break;
        }
        addPackage();
        parameters["authorize_code"] = TextAt(login, "session_id").value_or("");
        // The getter turns a missing key into an empty text, so all eight parameters are sent,
        // some perhaps blank. sdk_sign is read from sign.
        Fill(parameters,
             {{"gkey", "gkey"},
              {"uid", "uid"},
              {"server_id", "server_id"},
              {"is_adult", "is_adult"},
              {"time", "time"},
              {"client", "client"},
              {"expand", "expand"},
              {"sdk_sign", "sign"}},
             [&](const char* key) { return TextAt(*told, key).value_or(""); });
        break;
    }
    case State::CJ360:
        addPackage();
        // GetCj360GameValue returns a plain string, so a value that the engine lacks is sent
        // blank, not left out.
        Fill(parameters,
             {{"gkey", "gkey"},
              {"pkey", "pkey"},
              {"uid", "uid"},
              {"server_id", "skey"},
              {"sdk_platform", "platform"},
              {"is_adult", "is_adult"},
              {"time", "time"},
              {"client", "client"},
              {"expand", "expand"},
              {"sdk_sign", "sign"}},
             [this](const char* key) { return GetCj360GameValue(key); });
        break;
    case State::QZFlash:
    case State::QZPC:
        addPackage();
        parameters["device_id"] = GetDeviceId();
        Fill(parameters, c_launcherSources,
             GameSdkData::PfState == State::QZPC ? GameSdkData::GetQZPCGameValue
                                                 : GameSdkData::GetQzFlashGameValue);
        break;
    case State::Steam:
        addPackage();
        // Taken when the table is built; a retry repeats this value.
        parameters["timestamp"] = XUtility::GetTimeTicks();
        Fill(parameters, {{"ticket", "ticket"}, {"identity", "identity"}}, GameSdkData::GetSteamGameValue);
        break;
    case State::QZXunleiGame:
        addPackage();
        parameters["device_id"] = GetDeviceId();
        Fill(parameters,
             {{"ext_info", "ext"}, {"uid", "userId"}, {"auth_key", "authKey"}, {"xlData", "xlData"}},
             GameSdkData::GetQZXunleiGameValue);
        break;
    case State::QZYY:
        addPackage();
        parameters["device_id"] = GetDeviceId();
        Fill(parameters, {{"channel", "channel"}, {"loginext", "loginext"}}, GameSdkData::GetQZYYGameValue);
        break;
    case State::None:
    case State::WxMini:
        parameters["device_id"] = GetDeviceId();
        // The channel and game id come from the SDK's login info here, not from the package.
        // Without that info, these five parameters are left out.
        Fill(parameters,
             {{"ext_info", "ext_info"},
              {"channel", "channel"},
              {"xx_game_id", "xx_game_id"},
              {"user_id", "user_id"},
              {"authorize_code", "authorize_code"}},
             [](const char* key) { return sdkLoginInfo ? TextAt(*sdkLoginInfo, key) : Text(); });
        break;
    }
    return parameters;
}

// Sends one request, whether for GameLogin, for a retry or for a script with its own table. A
// reply goes to OnWebLogin, a failed request to OnWebLoginFailed.
void GameSdkProxy::SendPhpLogin(json parameters)
{
    Log::Info("请求Php登录！！！！" + XConfig::Get().m_ChannelName);
    // The handler keeps its own copy of the parameters for the retry. It holds a Ref and tests it
    // because the bridge may be gone when the request fails.
    auto failed = [self = Ref<GameSdkProxy>(this), parameters](ErrorType, WebRequest* request)
    {
        if (self)
            self->OnWebLoginFailed(parameters, request->error());
    };
    WebSCRequest::NGet(parameters, "login", GameSdkData::loginApi.value_or(""),
                       {this, &GameSdkProxy::OnWebLogin}, failed, c_timeLimit);
}

// Judges a reply that did arrive. A refusal ends the login at once; only failed requests are tried
// again.
void GameSdkProxy::OnWebLogin(std::string reply)
{
    const std::string text = WholeReply(std::move(reply));
    Log::Info("Php请求登录响应： " + XWebUtility::JsonForLog(text));
    const json table = ParseJson(text).ValueOr(json());
    // A reply that isn't JSON, or has no code, gets "0" and so takes the failure path.
    const std::string code = TextAt(table, "code").value_or("0");
    // value() throws on anything but an object, hence the test first.
    const json data = table.is_object() ? table.value("data", json()) : json();
    const std::string player = TextAt(data, "user_id").value_or("");
    // A success that names nobody is none.
    if (code != c_success || player.empty())
    {
        Log::Info("登录请求PHP返回: 结果失败！" + code);
        if (GameSdkData::IsPfState(GameSdkData::PfGameState::CJ360))
            TimerManager::AddCoroutine(PlayerNotice::QuitAfter("二验失败，即将退出游戏！", "退出游戏"));
        onLoginFullEvent.Raise(false);
        return;
    }
    Log::Info("req php login success!");
    // Stored before onLoginEvent is raised, so that its handlers can already read the player's
    // data.
    phpLoginInfo = std::make_shared<const json>(data);
    GameSdkData::phpLoginStr = text;
    Log::Info("user_id: " + player);
    if (onLoginEvent)
    {
        // The code is the one that the SDK gave at its own login, not part of this reply; without
        // login info it is empty.
        std::string permit =
            sdkLoginInfo ? TextAt(*sdkLoginInfo, "authorize_code").value_or("") : std::string();
        Log::Info("call lua login " + player + "___" + Blotted(permit));
        onLoginEvent.Raise(player, permit);
    }
    // The player is in, whatever the SDK makes of it.
    if (hasSdk())
        Log::Guard([&] { PhpLoginSuccess(data); });
    // Comes last, so listeners learn of the end after the SDK has been told of the player.
    onLoginFullEvent.Raise(false);
}

// Passes the player on to the SDK through InitUserInfo. data must be a JSON object, since value()
// throws otherwise.
void GameSdkProxy::PhpLoginSuccess(const json& data)
{
    std::string accessToken = PlainText(data, "access_token"), userName = PlainText(data, "user_name");
    const std::string player = PlainText(data, "user_id");
    // A missing ext_info gives a null value, from which PlainText reads empty texts.
    const json more = data.value("ext_info", json());
    const std::string extToken = PlainText(more, "access_token"), extId = PlainText(more, "unique_id");
    const std::string channel = GetChannelID().value_or("");
    Log::Info(Format("InitUserInfo    access_token: {0}uid: {1}userName: {2}", Blotted(accessToken), player,
                     userName));
    Log::Info(Format("ext_info    access_token: {0}ext_uniqueId: {1}channelId: {2}", Blotted(extToken), extId,
                     channel));
    constexpr const char* c_channelWithOwnPlayers = "73";
    // On this channel the token and the name come from ext_info, while the player's id stays the
    // game's. With access_token "t", user_name "n", and "x" and "u" in ext_info, InitUserInfo gets
    // "x" and "u" here, but "t" and "n" on other channels.
    if (channel == c_channelWithOwnPlayers)
    {
        accessToken = extToken;
        userName = extId;
    }
    InitUserInfo(accessToken, player, userName);
}

void GameSdkProxy::OnWebLoginFailed(const json& parameters, const std::string& error)
{
    Log::Error("登录请求PHP失败！,1秒后重试   " + error);
    StartRoutine(NextTimeLogin(parameters));
}

// Takes the table by value because the routine goes on after its caller has returned. The count
// travels in the table as "reconnect", so no field of the bridge needs a reset between logins. The
// first request has none; the retries carry 1, 2 and 3, and when the one with 3 fails, the login
// is given up.
Ref<Routine> GameSdkProxy::NextTimeLogin(json parameters)
{
    co_await Seconds(1);
    co_await PlayerNotice::WaitForNetwork();
    // The table of a script may have the number as a text.
    const std::string told = TextAt(parameters, "reconnect").value_or("");
    int retries = 0;
    // from_chars leaves retries at 0 when the text is empty or no number, so such a table counts
    // as a first try.
    std::from_chars(told.data(), told.data() + told.size(), retries);
    if (retries >= c_retries)
    {
        // Tells listeners that the login is over; no further request follows.
        onLoginFullEvent.Raise(false);
        co_return;
    }
    parameters["reconnect"] = retries + 1;
    SendPhpLogin(std::move(parameters));
}

Ref<Routine> GameSdkProxy::QZLoginFailed()
{
    co_return;
}

Ref<Routine> GameSdkProxy::CJ360LoginFailed()
{
    // The answer isn't looked at: once the notice is done, the game quits.
    co_await PlayerNotice::Ask("二验失败", c_sure);
    Application::Quit();
}
