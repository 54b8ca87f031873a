#include "client/platform/GameSdkProxy.h"

#include "client/core/PersistentObject.h"
#include "client/core/PlugManager.h"
#include "client/core/ScriptJson.h"
#include "client/core/Split.h"
#include "client/core/XConfig.h"
#include "client/core/XWebUtility.h"
#include "client/platform/AndroidPermission.h"
#include "engine/device/Input.h"
#include "engine/device/Mobile.h"
#include "engine/io/Json.h"
#include "engine/io/Text.h"
#include "engine/io/WebSocketClient.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

#include <charconv>

#include <nlohmann/json.hpp>

using Flag = GameSdkProxy::ELoginSucceedFlag;
using Text = GameSdkData::Text;
using Table = GameSdkData::Table;

REGISTER_ENUM(GameSdkProxy::ELoginSucceedFlag)
{
    c.Value("LoginNormalFlag", Flag::LoginNormalFlag);
    c.Value("LoginLogoutFlag", Flag::LoginLogoutFlag);
    c.Value("LoginSucceedFlag", Flag::LoginSucceedFlag);
    c.Value("LoginSwitchFlag", Flag::LoginSwitchFlag);
}

namespace
{
Text Find(const Table& table, const char* key)
{
    return table ? TextAt(*table, key) : Text();
}

/// None when the text is no object.
Table ReadTable(const std::string& text)
{
    Result<nlohmann::json> json = ParseJson(text);
    return json && json->is_object() ? std::make_shared<const nlohmann::json>(*std::move(json)) : nullptr;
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
    return error == std::errc() && end == code.data() + code.size() ? number : 0;
}
} // namespace

REGISTER(GameSdkProxy, Component)
{
    c.Property<&GameSdkProxy::instance>("instance");
    c.Static<&GameSdkProxy::m_instance>("m_instance", Marks::Read);
    c.Static<&GameSdkProxy::engineActive>("engineActive");
    c.Constant("ClassName", std::string(GameSdkProxy::ClassName));
    c.Constant("CLOSEKEY", std::string(GameSdkProxy::CLOSEKEY));
    c.Static<&GameSdkProxy::RESOURCE_MUMU_CODE>("RESOURCE_MUMU_CODE");
    c.Static<&GameSdkProxy::RESOURCE_DALAN_CODE>("RESOURCE_DALAN_CODE");
    c.Static<&GameSdkProxy::RESOURCE_FEIQU_CODE>("RESOURCE_FEIQU_CODE");
    c.Property<[] { return GameSdkData::ForScript(sdkLoginInfo); },
               [](const LuaTable& table) { sdkLoginInfo = GameSdkData::FromScript(table); }>("sdkLoginInfo");
    c.Property<[] { return GameSdkData::ForScript(sdkDeviceInfo); }, [](const LuaTable& table)
               { sdkDeviceInfo = GameSdkData::FromScript(table); }>("sdkDeviceInfo");
    c.Property<[](const GameSdkProxy& self) { return GameSdkData::ForScript(self.phpLoginInfo); },
               [](GameSdkProxy& self, const LuaTable& table)
               { self.phpLoginInfo = GameSdkData::FromScript(table); }>("phpLoginInfo");

#define FIELD(name) c.Field<&GameSdkProxy::name>(#name, Marks::ReadWrite)
    FIELD(phpLoginInfoEx);
    FIELD(lastTime);
    FIELD(gameId);
    FIELD(partnerId);
    FIELD(webIp);
    FIELD(uid);
    FIELD(token);
    FIELD(onLoginSucceedFlag);
    FIELD(Address);
    FIELD(address);
    FIELD(logMessage);
    FIELD(log);
    FIELD(scrollPos);
    FIELD(receiveCount);
#undef FIELD

#define CALLBACK(name) c.Callback<&GameSdkProxy::name>(#name)
    CALLBACK(onInitSdkEvent);
    CALLBACK(onLoginEvent);
    CALLBACK(onLogoutEvent);
    CALLBACK(onBuyEvent);
    CALLBACK(onPlayerInfoEvent);
    CALLBACK(onLoginFullEvent);
    CALLBACK(onCaptureEvent);
    CALLBACK(onAdapterEvent);
    CALLBACK(onOpenTakePhotos);
    CALLBACK(onGetSDKInfoEvent);
    CALLBACK(onFailureSDKInfoEvent);
    CALLBACK(onAppEixtEvent);
    CALLBACK(onSteamPayEvent);
#undef CALLBACK

#define OPERATION(name) c.Operation<&GameSdkProxy::name>(#name)
    OPERATION(StartInitSDK);
    OPERATION(ReqLogin);
    OPERATION(ReqExit);
    OPERATION(SwitchAccount);
    OPERATION(InitUserInfo);
    OPERATION(ReqUploadUserData);
    OPERATION(Pay);
    OPERATION(ingotConsumption);
    OPERATION(StartScreenCapturer);
    OPERATION(setScreenImage);
    OPERATION(UpdateCapturer);
    OPERATION(IsScreenAdapt);
    OPERATION(StartScreenAdaptation);
    OPERATION(OpenTakePhotos);
    OPERATION(OnSaveImagePhoto);

    OPERATION(OnInitSdk);
    OPERATION(OnLogin);
    OPERATION(OnLoginFailure);
    OPERATION(OnLogout);
    OPERATION(OnBuy);
    OPERATION(OnPlayerInfo);
    OPERATION(OnPhotographyCache);
    OPERATION(OnScreenAdaptation);
    OPERATION(OnTakePhotosMessage);
    OPERATION(OnSDKInfoMessage);

    OPERATION(GetUID);
    OPERATION(GetChannelID);
    OPERATION(GetGameChannelID);
    OPERATION(GetGameSecret);
    OPERATION(GetDeviceId);
    OPERATION(GetPhpUID);
    OPERATION(GetUserName);
    OPERATION(isNumber);
    OPERATION(ToHashTable);

    OPERATION(GameLogin);
    c.Operation<[](GameSdkProxy& self, const LuaTable& parameters)
                { self.SendPhpLogin(FromLuaTable(parameters)); }>("SendPhpLogin");
    c.Operation<[](GameSdkProxy& self, const LuaTable& data) { self.PhpLoginSuccess(FromLuaTable(data)); }>(
        "PhpLoginSuccess");
    OPERATION(QZLoginFailed);
    OPERATION(CJ360LoginFailed);

    OPERATION(IsInitCj360SDK);
    OPERATION(ShowIapPayWnd);
    OPERATION(ShowMiniPayWnd);
    OPERATION(SetPayWndSize);
    OPERATION(GetCj360GameValue);

    OPERATION(InitWebSorket);
    OPERATION(ConnectSorket);
    OPERATION(CloseSorket);
    OPERATION(GetSorketState);
    OPERATION(ReqQQGame);
#undef OPERATION

    // Scripts call these on every platform; here they have nothing to do, whatever they are given.
    constexpr auto nothing = [](GameSdkProxy&, LuaValue, LuaValue, LuaValue, LuaValue) {};
    const std::vector<Value> any(4);
    for (const char* name :
         {"ReqLogout", "iOSSaveImagePhoto", "IOSNotificationsRegister", "IOSCancelAllNotifications",
          "CurrentPageOpenUrl", "OpenUrl", "OpenPayUrl", "OpenMiniPayUrl", "RegisterPayCallBack",
          "SteamSDKLogin", "WebReqUploadUserData"})
        c.Operation<nothing>(name, any);
    constexpr auto empty = [](GameSdkProxy&) { return std::string(); };
    for (const char* name : {"GetIdfa", "GetUrlInfo", "SteamGetCurrentGameLanguage", "SteamGetID"})
        c.Operation<empty>(name);
    c.Operation<[](GameSdkProxy&) { return false; }>("WXGameIstTest");
}

Table GameSdkProxy::sdkLoginInfo;
Table GameSdkProxy::sdkDeviceInfo;
Ref<GameSdkProxy> GameSdkProxy::m_instance;
std::string GameSdkProxy::engineActive = Mobile::c_playerClass;

GameSdkProxy::~GameSdkProxy() = default;

GameSdkProxy* GameSdkProxy::instance()
{
    if (m_instance)
        return m_instance;
    SceneObject* object = FindPersistentObject("SDKGameObject");
    m_instance = object->GetComponent<GameSdkProxy>();
    if (!m_instance)
        m_instance = object->AddComponent<GameSdkProxy>();
    if (!object->GetComponent<AndroidPermission>())
        object->AddComponent<AndroidPermission>();
    return m_instance;
}

void GameSdkProxy::Update()
{
    if (!Input::GetKey(Key::Escape) || !hasSdk())
        return;
    Log::Info("The exit key is down");
    const auto now = static_cast<float>(Clock::realTime());
    if (now - lastTime <= 1)
        return;
    lastTime = now;
    Log::Info("The SDK is asked to exit");
    ReqExit();
}

void GameSdkProxy::OnDestroy()
{
    sdkLoginInfo = nullptr;
    socket = nullptr;
    onInitSdkEvent.Clear();
    onLoginEvent.Clear();
    onLogoutEvent.Clear();
    onBuyEvent.Clear();
    onPlayerInfoEvent.Clear();
    onLoginFullEvent.Clear();
    onCaptureEvent.Clear();
    onAdapterEvent.Clear();
    onOpenTakePhotos.Clear();
    onGetSDKInfoEvent.Clear();
    onFailureSDKInfoEvent.Clear();
    onAppEixtEvent.Clear();
}

void GameSdkProxy::ReqLogin()
{
    StartRoutine(RequestLogin());
}

Ref<Routine> GameSdkProxy::RequestLogin()
{
    Log::Info("sdk req login");
    onLoginSucceedFlag = Flag::LoginNormalFlag;
    while (!GameSdkData::IsSdkInitEnd())
        co_await NextFrame();
    Mobile(ClassName).Call("login");
    co_await NextFrame();
}

void GameSdkProxy::OnInitSdk(const std::string& message)
{
    const bool isReady = message == "true";
    GameSdkData::SDKInitOk = isReady ? 1 : 0;
    Log::Info(Format("OnInitSdk:{0} {1}", message, GameSdkData::SDKInitOk));
    if (XConfig::Get().m_NewSDKVerify)
        PlugManager::Instance()->InitBugly();
    onInitSdkEvent.Raise(isReady);
}

void GameSdkProxy::OnLogin(const std::string& message)
{
    if (ResourceCode() == RESOURCE_MUMU_CODE)
    {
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
    if (message == "failed")
        return ReqLogin();
    StartWebLogin();
}

void GameSdkProxy::OnLoginFailure(const std::string& message)
{
    if (int code = ResourceCode(); code == 400003 || code == 100124)
        LogMessage("OnLoginFailure", message);
}

void GameSdkProxy::OnLogout(const std::string& message)
{
    Log::Info("OnLogout:" + XWebUtility::JsonForLog(message) +
              " Resouce Code: " + XConfig::Get().m_ResourceCode.value_or(""));
    if (ResourceCode() == RESOURCE_MUMU_CODE && onLoginSucceedFlag != Flag::LoginSucceedFlag &&
        onLoginSucceedFlag != Flag::LoginSwitchFlag)
        onLoginSucceedFlag = Flag::LoginLogoutFlag;
    LogOut(message);
}

/// The scripts go back to their login screen, or the SDK shows its own again.
void GameSdkProxy::LogOut(const std::string& message)
{
    if (onLogoutEvent)
        onLogoutEvent.Raise(message);
    else
        ReqLogin();
}

void GameSdkProxy::OnBuy(const std::string& message)
{
    LogMessage("OnBuy", message);
    onBuyEvent.Raise(message);
}

void GameSdkProxy::OnPlayerInfo(const std::string& message)
{
    LogMessage("OnPlayerInfo", message);
    onPlayerInfoEvent.Raise(message);
}

void GameSdkProxy::OnPhotographyCache(const std::string& message)
{
    LogMessage("OnPhotographyCache", message);
}

void GameSdkProxy::OnScreenAdaptation(const std::string& message)
{
    LogMessage("OnScreenAdaptation", message);
    onAdapterEvent.Raise(message);
}

void GameSdkProxy::OnTakePhotosMessage(const std::string& message)
{
    LogMessage("OnTakePhotosMessage", message);
    onOpenTakePhotos.Raise(message);
}

void GameSdkProxy::OnSDKInfoMessage(const std::string& message)
{
    GameSdkData::sdkDeviceStr = message;
    sdkDeviceInfo = ReadTable(message);
    (message == "failed" ? onFailureSDKInfoEvent : onGetSDKInfoEvent).Raise(message);
}

Text GameSdkProxy::GetUID() const
{
    return Find(sdkLoginInfo, "user_id");
}

Text GameSdkProxy::GetChannelID() const
{
    return Find(sdkLoginInfo, "channel");
}

Text GameSdkProxy::GetGameChannelID() const
{
    Text known = Find(sdkLoginInfo, "xx_game_id");
    return known ? known : Text(Mobile(ClassName).Call<std::string>("getGameChannelId"));
}

Text GameSdkProxy::GetGameSecret() const
{
    return Find(sdkLoginInfo, "xx_game_secret");
}

std::string GameSdkProxy::GetDeviceId() const
{
    constexpr std::size_t c_imeiLength = 15;
    std::string imei = Find(sdkLoginInfo, "imei").value_or("");
    return imei.size() == c_imeiLength && isNumber(imei) ? imei : Find(sdkLoginInfo, "oaid").value_or("");
}

Text GameSdkProxy::GetPhpUID() const
{
    return Find(phpLoginInfo, "user_id");
}

std::string GameSdkProxy::GetUserName() const
{
    return Find(phpLoginInfo, "user_name").value_or("");
}

bool GameSdkProxy::isNumber(const std::string& text)
{
    return !text.empty() && text.find_first_not_of("0123456789") == std::string::npos;
}

GameSdkData::Arguments GameSdkProxy::ToHashTable(const std::string& text)
{
    GameSdkData::Arguments table;
    for (std::string_view piece : Split(text, '&'))
        if (std::size_t equals = piece.find('='); equals != std::string_view::npos)
            table[std::string(piece.substr(0, equals))] = piece.substr(equals + 1);
    return table;
}
