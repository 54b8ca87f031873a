/*
 * Gives scripts a single component through which they reach the platform that the game runs on.
 * The registration block binds names to members, so that those of the parts sdk, login and link
 * look like the bridge's own, and calls without a task on this platform get stubs. Scripts fetch
 * the component through instance(), which makes it on first use, subscribe to its callbacks and
 * then start operations. OnDestroy lets go of shared login data, the link and callbacks, so that a
 * later bridge starts without them.
 */
#include "client/platform/GameSdkProxy.h"

#include "client/core/PersistentObject.h"
#include "client/core/ScriptJson.h"
#include "client/core/Split.h"
#include "client/platform/AndroidPermission.h"
#include "client/platform/Cj360.h"
#include "engine/device/Mobile.h"
#include "engine/objects/Log.h"
#include "engine/objects/RegisterPart.h"

#include <nlohmann/json.hpp>

namespace
{
/// A function that needs no object, as an operation of the bridge.
template <auto Function>
struct Plain;
template <class R, class... A, R (*Function)(A...)>
struct Plain<Function>
{
    // The bridge comes first because operations are called with their object, and it is dropped
    // here. A lists the parameter types of Function itself, so forward moves what is taken by
    // value and hands references on uncopied.
    static R Call(GameSdkProxy&, A... arguments) { return Function(std::forward<A>(arguments)...); }
};
} // namespace

// Scripts find a member by the string given here. The macros make that string from the C++ name,
// so renaming a member renames it for scripts too, odd spellings included. FIELD and OPERATION are
// undefined and defined anew between groups because their targets differ.
REGISTER(GameSdkProxy, Component)
{
    c.Property<&GameSdkProxy::instance>("instance");
    c.Static<&GameSdkProxy::m_instance>("m_instance", Marks::Read);
    c.Static<&GameSdkProxy::engineActive>("engineActive");
    c.Constant("ClassName", std::string(ChannelSdk::ClassName));
    c.Constant("CLOSEKEY", std::string(GameSdkProxy::CLOSEKEY));
    c.Static<&ChannelSdk::RESOURCE_MUMU_CODE>("RESOURCE_MUMU_CODE");
    c.Static<&ChannelSdk::RESOURCE_DALAN_CODE>("RESOURCE_DALAN_CODE");
    c.Static<&ChannelSdk::RESOURCE_FEIQU_CODE>("RESOURCE_FEIQU_CODE");
    c.Static<&ChannelSdk::sdkLoginInfo>("sdkLoginInfo");
    c.Static<&ChannelSdk::sdkDeviceInfo>("sdkDeviceInfo");

#define FIELD(name) c.Field<&GameSdkProxy::name>(#name, Marks::ReadWrite)
    FIELD(phpLoginInfoEx);
    FIELD(gameId);
    FIELD(partnerId);
    FIELD(webIp);
    FIELD(uid);
    FIELD(token);
#undef FIELD

    // Each of these registers on c but reaches the member by way of its part: lastTime becomes a
    // field of the bridge although ChannelSdk owns it. Names of the parts therefore share one
    // space, in which Address and address differ only by case.
    Through<&GameSdkProxy::sdk> sdk(c);
    Through<&GameSdkProxy::login> login(c);
    Through<&GameSdkProxy::link> link(c);
#define FIELD(Type, part, name) part.Field<&Type::name>(#name, Marks::ReadWrite)
    FIELD(ChannelSdk, sdk, lastTime);
    FIELD(ChannelSdk, sdk, onLoginSucceedFlag);
    FIELD(WebLogin, login, phpLoginInfo);
    FIELD(LauncherLink, link, Address);
    FIELD(LauncherLink, link, address);
    FIELD(LauncherLink, link, logMessage);
    FIELD(LauncherLink, link, log);
    FIELD(LauncherLink, link, scrollPos);
    FIELD(LauncherLink, link, receiveCount);
#undef FIELD
    link.Property<&LauncherLink::socketAddress>("socket"); // to scripts it is its address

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

#define OPERATION(name) sdk.Operation<&ChannelSdk::name>(#name)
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
#undef OPERATION
    c.Operation<&ChannelSdk::isNumber>("isNumber");
    c.Operation<&GameSdkProxy::ToHashTable>("ToHashTable");

#define OPERATION(name) login.Operation<&WebLogin::name>(#name)
    OPERATION(GameLogin);
    OPERATION(PhpLoginSuccess);
    OPERATION(QZLoginFailed);
    OPERATION(CJ360LoginFailed);
    OPERATION(GetPhpUID);
    OPERATION(GetUserName);
#undef OPERATION
    // Bound by hand because the script's table must first become JSON. A script that calls this
    // enters at the request itself: it supplies the parameters, and the onLoginFullEvent(true)
    // that GameLogin causes is not raised.
    c.Operation<[](GameSdkProxy& self, const LuaTable& parameters)
                { self.login.SendPhpLogin(FromLuaTable(parameters)); }>("SendPhpLogin");

    c.Operation<&GameSdkProxy::IsInitCj360SDK>("IsInitCj360SDK");
// These functions take no bridge, so Plain adds the leading parameter.
#define OPERATION(name) c.Operation<&Plain<&Cj360::name>::Call>(#name)
    OPERATION(ShowIapPayWnd);
    OPERATION(ShowMiniPayWnd);
    OPERATION(SetPayWndSize);
    OPERATION(GetCj360GameValue);
#undef OPERATION

#define OPERATION(name) link.Operation<&LauncherLink::name>(#name)
    OPERATION(InitWebSorket);
    OPERATION(ConnectSorket);
    OPERATION(CloseSorket);
    OPERATION(GetSorketState);
    OPERATION(ReqQQGame);
#undef OPERATION

    // Scripts call these on every platform; here they have nothing to do, whatever they are given.
    constexpr auto nothing = [](GameSdkProxy&, LuaValue, LuaValue, LuaValue, LuaValue) {};
    // One value for each of the four parameters of nothing; the two counts belong together.
    const std::vector<Value> any(4);
    for (const char* name :
         {"ReqLogout", "iOSSaveImagePhoto", "IOSNotificationsRegister", "IOSCancelAllNotifications",
          "CurrentPageOpenUrl", "OpenUrl", "OpenPayUrl", "OpenMiniPayUrl", "RegisterPayCallBack",
          "SteamSDKLogin", "WebReqUploadUserData"})
        c.Operation<nothing>(name, any);
    // An empty text instead of nil, so that a script can join or measure the result unchecked.
    constexpr auto empty = [](GameSdkProxy&) { return std::string(); };
    for (const char* name : {"GetIdfa", "GetUrlInfo", "SteamGetCurrentGameLanguage", "SteamGetID"})
        c.Operation<empty>(name);
    c.Operation<[](GameSdkProxy&) { return false; }>("WXGameIstTest");
}

State<std::string> GameSdkProxy::engineActive = Mobile::c_playerClass;

GameSdkProxy* GameSdkProxy::instance()
{
    // Once an instance is recorded, neither the object nor its components are looked up again.
    if (m_instance)
        return m_instance;
    SceneObject* object = FindPersistentObject("SDKGameObject");
    // The object may already carry a bridge, so it is asked before one is added. A second bridge
    // would have its own callbacks, and handlers subscribed to one would miss what the other
    // raises.
    m_instance = object->GetComponent<GameSdkProxy>();
    if (!m_instance)
        m_instance = object->AddComponent<GameSdkProxy>();
    // Checked apart from the bridge, since either component can be present without the other.
    if (!object->GetComponent<AndroidPermission>())
        object->AddComponent<AndroidPermission>();
    return m_instance;
}

void GameSdkProxy::OnDestroy()
{
    // A static of ChannelSdk, which outlives this component. Without the reset, the next login
    // could be built from the former player's data.
    ChannelSdk::sdkLoginInfo = {};
    link.End();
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

void GameSdkProxy::IsInitCj360SDK()
{
    // False means that there is no 360 login to start, and the call ends without touching the
    // bridge.
    if (!Cj360::Init())
        return;
    Log::Info("launcer cj360 start login");
    // This method is static, so it needs instance(), which also makes the bridge if none exists
    // yet.
    instance()->login.GameLogin("Cj360Game");
}

// Nothing is unescaped. "a=1&b&c=x=y" gives a = "1" and c = "x=y": b has no equals sign and is
// skipped, and only the first sign of a piece divides it. "a=" keeps a with an empty value.
GameSdkData::Arguments GameSdkProxy::ToHashTable(const std::string& text)
{
    GameSdkData::Arguments table;
    for (std::string_view piece : Split(text, '&'))
        if (std::size_t equals = piece.find('='); equals != std::string_view::npos)
            table[std::string(piece.substr(0, equals))] = piece.substr(equals + 1);
    return table;
}
