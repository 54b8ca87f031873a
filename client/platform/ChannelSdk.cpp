// What the SDK tells, and what the game does about it. Its calls into the SDK stand in ChannelSdkCalls.cpp.

#include "client/platform/ChannelSdk.h"

#include "client/core/PlugManager.h"
#include "client/core/ScriptJson.h"
#include "client/core/XConfig.h"
#include "client/core/XWebUtility.h"
#include "client/platform/GameSdkProxy.h"
#include "engine/device/Input.h"
#include "engine/device/Mobile.h"
#include "engine/io/Json.h"
#include "engine/io/Text.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

#include <charconv>

#include <nlohmann/json.hpp>

using Flag = ChannelSdk::ELoginSucceedFlag;
using Text = GameSdkData::Text;

REGISTER_ENUM(ChannelSdk::ELoginSucceedFlag)
{
    c.Alias("GameSdkProxy::ELoginSucceedFlag");
    c.Value("LoginNormalFlag", Flag::LoginNormalFlag);
    c.Value("LoginLogoutFlag", Flag::LoginLogoutFlag);
    c.Value("LoginSucceedFlag", Flag::LoginSucceedFlag);
    c.Value("LoginSwitchFlag", Flag::LoginSwitchFlag);
}

namespace
{
/// None when the text is no object.
LuaTable ReadTable(const std::string& text)
{
    const Result<nlohmann::json> json = ParseJson(text);
    return json && json->is_object() ? ToLuaTable(*json) : LuaTable();
}

/// Any message may hold what lets its reader log in.
void LogMessage(const char* operation, const std::string& message)
{
    Log::Info(Format("{0}:{1}", operation, XWebUtility::JsonForLog(message)));
}

/// 0 for a code that is no number.
std::int32_t ResourceCode()
{
    const std::string code = XConfig::Get().m_ResourceCode.value_or("");
    std::int32_t number = 0;
    auto [end, error] = std::from_chars(code.data(), code.data() + code.size(), number);
    // The entire text must be digits that fit: "400008x" gives 0, and so does a missing code. No
    // channel compared against below has that number.
    return error == std::errc() && end == code.data() + code.size() ? number : 0;
}
} // namespace

void ChannelSdk::Update()
{
    if (!Input::GetKey(Key::Escape) || !isThere())
        return;
    Log::Info("The exit key is down");
    const auto now = static_cast<float>(Clock::realTime());
    // GetKey stays true while the key is held, so this spaces the requests out. After one at 10.0
    // seconds, 10.5 and 11.0 are ignored, and the next goes out just after 11.0.
    if (now - lastTime <= 1)
        return;
    lastTime = now;
    Log::Info("The SDK is asked to exit");
    ReqExit();
}

void ChannelSdk::ReqLogin()
{
    m_bridge.StartRoutine(RequestLogin());
}

Ref<Routine> ChannelSdk::RequestLogin()
{
    Log::Info("sdk req login");
    // Clears a logout mark left from before. Otherwise OnLogin could take the answer to this
    // request for a logout.
    onLoginSucceedFlag = Flag::LoginNormalFlag;
    // The SDK may still be starting, so the request looks again each frame. There is no time
    // limit.
    while (!GameSdkData::IsSdkInitEnd())
        co_await NextFrame();
    Mobile(ClassName).Call("login");
    co_await NextFrame();
}

void ChannelSdk::OnInitSdk(const std::string& message)
{
    // Anything but the exact text "true" counts as a failed start. Listeners are told either way,
    // after SDKInitOk has been set.
    const bool isReady = message == "true";
    GameSdkData::SDKInitOk = isReady ? 1 : 0;
    Log::Info(Format("OnInitSdk:{0} {1}", message, GameSdkData::SDKInitOk.stored()));
    if (XConfig::Get().m_NewSDKVerify)
        PlugManager::Instance()->InitBugly();
    m_bridge.onInitSdkEvent.Raise(isReady);
}

void ChannelSdk::OnLogin(const std::string& message)
{
    if (ResourceCode() == RESOURCE_MUMU_CODE)
    {
        // On this channel the flag tells a real login from an announced logout. With a logout
        // handler set, OnLogout from the normal state marks LoginLogoutFlag, and the next OnLogin
        // uses the mark up and logs out. The OnLogin after that finds the normal state and counts
        // as a login.
        if (onLoginSucceedFlag == Flag::LoginLogoutFlag)
        {
            onLoginSucceedFlag = Flag::LoginNormalFlag;
            return LogOut(message);
        }
        onLoginSucceedFlag = Flag::LoginSucceedFlag;
    }
    LogMessage("OnLogin", message);
    GameSdkData::sdkLoginStr = message;
    sdkLoginInfo = ReadTable(message);
    // By now the text "failed" has replaced the stored login and left its table empty, as it is no
    // JSON object. The SDK is then asked again, with no limit on the attempts.
    if (message == "failed")
        return ReqLogin();
    m_bridge.login.Start();
}

void ChannelSdk::OnLoginFailure(const std::string& message)
{
    // A failed login is only logged, and only for these two channels. It changes no state and
    // starts no new attempt.
    if (int code = ResourceCode(); code == 400003 || code == 100124)
        LogMessage("OnLoginFailure", message);
}

void ChannelSdk::OnLogout(const std::string& message)
{
    Log::Info("OnLogout:" + XWebUtility::JsonForLog(message) +
              " Resouce Code: " + XConfig::Get().m_ResourceCode.value_or(""));
    // A logout that follows a successful login or a switch leaves the flag alone, so the next
    // OnLogin is taken as a real one.
    if (ResourceCode() == RESOURCE_MUMU_CODE && onLoginSucceedFlag != Flag::LoginSucceedFlag &&
        onLoginSucceedFlag != Flag::LoginSwitchFlag)
        onLoginSucceedFlag = Flag::LoginLogoutFlag;
    LogOut(message);
}

/// The scripts go back to their login screen, or the SDK shows its own again.
void ChannelSdk::LogOut(const std::string& message)
{
    // Exactly one side handles the logout. With a handler set, no login is requested here, and
    // starting one is up to that handler.
    if (m_bridge.onLogoutEvent)
        m_bridge.onLogoutEvent.Raise(message);
    else
        ReqLogin();
}

void ChannelSdk::OnBuy(const std::string& message)
{
    LogMessage("OnBuy", message);
    m_bridge.onBuyEvent.Raise(message);
}

void ChannelSdk::OnPlayerInfo(const std::string& message)
{
    LogMessage("OnPlayerInfo", message);
    m_bridge.onPlayerInfoEvent.Raise(message);
}

void ChannelSdk::OnPhotographyCache(const std::string& message)
{
    LogMessage("OnPhotographyCache", message);
}

void ChannelSdk::OnScreenAdaptation(const std::string& message)
{
    LogMessage("OnScreenAdaptation", message);
    m_bridge.onAdapterEvent.Raise(message);
}

void ChannelSdk::OnTakePhotosMessage(const std::string& message)
{
    LogMessage("OnTakePhotosMessage", message);
    m_bridge.onOpenTakePhotos.Raise(message);
}

void ChannelSdk::OnSDKInfoMessage(const std::string& message)
{
    GameSdkData::sdkDeviceStr = message;
    // Filled before the event is raised, so a handler can already read it. For "failed" the table
    // is empty.
    sdkDeviceInfo = ReadTable(message);
    (message == "failed" ? m_bridge.onFailureSDKInfoEvent : m_bridge.onGetSDKInfoEvent).Raise(message);
}

Text ChannelSdk::GetUID() const
{
    return TextAt(sdkLoginInfo, "user_id");
}

Text ChannelSdk::GetChannelID() const
{
    return TextAt(sdkLoginInfo, "channel");
}

Text ChannelSdk::GetGameChannelID() const
{
    // A login without this entry costs a call into Java each time, since the result is not kept.
    Text known = TextAt(sdkLoginInfo, "xx_game_id");
    return known ? known : Text(Mobile(ClassName).Call<std::string>("getGameChannelId"));
}

Text ChannelSdk::GetGameSecret() const
{
    return TextAt(sdkLoginInfo, "xx_game_secret");
}

std::string ChannelSdk::GetDeviceId() const
{
    constexpr std::size_t c_imeiLength = 15;
    std::string imei = TextAt(sdkLoginInfo, "imei").value_or("");
    // An IMEI counts only with exactly 15 digits. An empty one, or one with a letter in it, gives
    // way to "oaid", and without that the result is empty.
    return imei.size() == c_imeiLength && isNumber(imei) ? imei : TextAt(sdkLoginInfo, "oaid").value_or("");
}

bool ChannelSdk::isNumber(const std::string& text)
{
    // Only the digits 0 to 9 pass, so a sign, a space or a decimal point makes it false, as does
    // an empty text.
    return !text.empty() && text.find_first_not_of("0123456789") == std::string::npos;
}
