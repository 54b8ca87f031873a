#pragma once

#include "client/core/GameSdkData.h"
#include "engine/objects/Component.h"
#include "engine/objects/Math.h"

#include <memory>

class WebSocketClient;

/// The bridge to the publishing channel's SDK on the phone, and to the game platforms of PCs. It calls the channel's
/// activity, takes its messages, and checks each login with the web back end before the scripts hear of it. Scripts
/// assign the callbacks; an operation that the phone does not have ends with an error.
class GameSdkProxy : public Component
{
    REGISTERED(GameSdkProxy)

public:
    enum class ELoginSucceedFlag : std::int32_t
    {
        LoginNormalFlag = 1,
        LoginLogoutFlag = 2,
        LoginSucceedFlag = 3,
        LoginSwitchFlag = 4
    };

    using Text = GameSdkData::Text;
    using Table = GameSdkData::Table;

    ~GameSdkProxy() override;

    /// Made on first use, so that the SDK finds it; lives for the whole run.
    static GameSdkProxy* instance();
    /// PCs have no SDK. What the game does by itself passes it over there; what scripts ask for is an error.
    static bool hasSdk();

    static constexpr const char* ClassName = "com.sdk.ZekMainActivity";
    static constexpr const char* CLOSEKEY =
        "QQWindowsLauncherClose";                           ///< preference: 1 lets a quit request through
    static inline std::int32_t RESOURCE_MUMU_CODE = 400008; ///< its SDK announces a logout as a login
    static inline std::int32_t RESOURCE_DALAN_CODE = 100146;
    static inline std::int32_t RESOURCE_FEIQU_CODE = 100151;

    static Table sdkLoginInfo;  ///< what the SDK's last login gave
    static Table sdkDeviceInfo; ///< what the SDK knows of the device
    Table phpLoginInfo;         ///< what the web back end knows of the player
    float lastTime = 0;         ///< real time of the last exit request
    ELoginSucceedFlag onLoginSucceedFlag = ELoginSucceedFlag::LoginNormalFlag;

    Action<bool> onInitSdkEvent;
    Action<std::string, std::string> onLoginEvent; ///< user id, the SDK's authorisation code
    Action<std::string> onLogoutEvent;
    Action<std::string> onBuyEvent;
    Action<std::string> onPlayerInfoEvent;
    Action<bool> onLoginFullEvent; ///< a web login begins, or has ended either way
    Action<std::string> onCaptureEvent;
    Action<std::string> onAdapterEvent;   ///< the insets of a notch: left|right|width|height
    Action<std::string> onOpenTakePhotos; ///< the file of a picture chosen in the album
    Action<std::string> onGetSDKInfoEvent;
    Action<std::string> onFailureSDKInfoEvent;
    Action<> onAppEixtEvent; ///< the player asked to quit
    Action<std::uint32_t, std::uint64_t, std::uint8_t> onSteamPayEvent;

    // Calls into the channel's activity.

    void StartInitSDK();
    void ReqLogin();
    void ReqExit();
    void SwitchAccount();
    void InitUserInfo(const std::string& accessToken, const std::string& uid, const std::string& userName);
    void ReqUploadUserData(std::int32_t action, const std::string& serverId, const std::string& serverName,
                           const std::string& roleId, const std::string& roleName,
                           const std::string& roleLevel, const std::string& vipLevel, float balance,
                           const std::string& partyName, std::int64_t createTime, std::int64_t updateTime,
                           const std::string& serverCreateTime, std::int64_t power);
    void Pay(const std::string& gorder, const std::string& serverId, const std::string& serverName,
             const std::string& roleId, const std::string& accessToken, const std::string& roleLevel,
             const std::string& roleVipLevel, const std::string& roleName, std::int32_t money,
             std::int32_t rate, const std::string& productDesc, const std::string& productId,
             const std::string& productName, const std::string& productNumber, const std::string& notifyUrl);
    void ingotConsumption(std::int32_t type, const std::string& roleId, const std::string& roleName,
                          const std::string& serverId, const std::string& serverName, std::int32_t TradeCount,
                          std::int32_t RemainCount, const std::string& itemName, std::int32_t itemCount,
                          const std::string& tradeDesc, const std::string& tradeTime);
    /// Saves the finished frame as a PNG file among the downloaded content, then shows it to the SDK.
    void StartScreenCapturer(const std::string& name);
    void setScreenImage(const std::string& name);
    void UpdateCapturer(const std::string& name);
    bool IsScreenAdapt();
    void StartScreenAdaptation(); ///< the answer arrives in `onAdapterEvent`
    void OpenTakePhotos();        ///< the answer arrives in `onOpenTakePhotos`
    void OnSaveImagePhoto(const std::string& filePath);

    // Messages from the SDK.

    void OnInitSdk(const std::string& message);
    void OnLogin(const std::string& message);
    void OnLoginFailure(const std::string& message);
    void OnLogout(const std::string& message);
    void OnBuy(const std::string& message);
    void OnPlayerInfo(const std::string& message);
    void OnPhotographyCache(const std::string& message);
    void OnScreenAdaptation(const std::string& message);
    void OnTakePhotosMessage(const std::string& message);
    void OnSDKInfoMessage(const std::string& message);

    // What the logins told; none when it is not known.

    Text GetUID() const;
    Text GetChannelID() const;
    Text GetGameChannelID() const; ///< asks the SDK when the login did not tell
    Text GetGameSecret() const;
    std::string GetDeviceId() const;
    Text GetPhpUID() const;
    std::string GetUserName() const;

    static bool isNumber(const std::string& text);
    /// "a=1&b=2" by key. Of a key that occurs twice, the last value counts.
    static GameSdkData::Arguments ToHashTable(const std::string& text);

    // The web login, which the SDK's login starts by itself.

    /// Starts it for a player known from a PC platform.
    void GameLogin(const std::string& game);
    /// Sends a login's parameters; tries anew up to three times when no answer comes.
    void SendPhpLogin(nlohmann::json parameters);
    void PhpLoginSuccess(const nlohmann::json& data);
    Ref<Routine> QZLoginFailed();
    Ref<Routine> CJ360LoginFailed();

    // The 360 platform.

    /// Starts the platform's library if this build is for it, and then the login.
    static void IsInitCj360SDK();
    bool ShowIapPayWnd(const std::string& userid, const std::string& skey, const std::string& amount);
    bool ShowMiniPayWnd(const std::string& userid, const std::string& skey, const std::string& amount,
                        const std::string& rid, const std::string& pid, const std::string& extscp);
    bool SetPayWndSize(std::int32_t w, std::int32_t h);
    /// What the platform started the game with; empty when it did not.
    std::string GetCj360GameValue(const std::string& key) const;

    // The QQ launcher, which commands the game over a local web socket.

    /// A command of the launcher.
    struct QQ2CInfo
    {
        REGISTERED_VALUE(QQ2CInfo)

        std::string cmd;
        std::int32_t show = 0; ///< with "boss_key": 0 hides the window
    };

    std::string Address = "ws://127.0.0.1"; ///< without port and path
    std::string address = "ws://127.0.0.1:8080";
    bool logMessage = true; ///< keeps a log of the link
    std::string log;
    Vector2 scrollPos{0}; ///< of whoever shows the log
    std::int32_t receiveCount = 0;

    void InitWebSorket(std::int32_t post, const std::string& openid);
    void ConnectSorket();
    void CloseSorket();
    std::uint16_t GetSorketState() const; ///< connecting 0, open 1, closing 2, closed 3
    void ReqQQGame(const std::string& text);

protected:
    void Update() override;
    void OnDestroy() override;

private:
    Ref<Routine> RequestLogin();
    void LogOut(const std::string& message);
    Ref<Routine> CaptureScreen(std::string name);

    void StartWebLogin();
    Ref<Routine> WebLogin();
    Ref<Routine> NextTimeLogin(nlohmann::json parameters);
    nlohmann::json LoginParameters();
    void OnWebLogin(std::string reply);
    void OnWebLoginFailed(const nlohmann::json& parameters, const std::string& error);

    void AddLog(std::string_view text);
    void OnSocketMessage(const std::string& message, bool isBinary);

    static Ref<GameSdkProxy> m_instance;
    std::unique_ptr<WebSocketClient> socket;

    // Kept for scripts; nothing here uses them.
    static std::string engineActive;
    LuaTable phpLoginInfoEx;
    Text gameId;
    Text partnerId = "none";
    std::string webIp;
    Text uid;
    Text token;
};

ENUMERATION(GameSdkProxy::ELoginSucceedFlag)
