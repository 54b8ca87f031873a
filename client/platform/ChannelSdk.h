#pragma once

#include "client/core/GameSdkData.h"
#include "engine/objects/Routine.h"
#include "engine/objects/State.h"

class GameSdkProxy;

/// The publishing channel's SDK on the phone: the game calls its activity, and it answers with messages. An operation
/// that the phone does not have ends with an error. Scripts know all of it, under these names, as members of
/// `GameSdkProxy`, whose callbacks tell them what the SDK says.
class ChannelSdk
{
public:
    enum class ELoginSucceedFlag : std::int32_t
    {
        LoginNormalFlag = 1,
        LoginLogoutFlag = 2,
        LoginSucceedFlag = 3,
        LoginSwitchFlag = 4
    };
    using Text = GameSdkData::Text;

    explicit ChannelSdk(GameSdkProxy& bridge) : m_bridge(bridge) {}

    static constexpr const char* ClassName = "com.sdk.ZekMainActivity";
    static inline State<std::int32_t> RESOURCE_MUMU_CODE = 400008; ///< its SDK announces a logout as a login
    static inline State<std::int32_t> RESOURCE_DALAN_CODE = 100146;
    static inline State<std::int32_t> RESOURCE_FEIQU_CODE = 100151;

    /// PCs have none. What the game does by itself passes it over there; what scripts ask for is an error.
    static bool isThere();

    static inline State<LuaTable> sdkLoginInfo;  ///< what its last login gave
    static inline State<LuaTable> sdkDeviceInfo; ///< what it knows of the device
    ELoginSucceedFlag onLoginSucceedFlag = ELoginSucceedFlag::LoginNormalFlag;
    float lastTime = 0; ///< real time of the last exit request

    // Calls.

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
    /// Saves the finished frame as a PNG file in the storage, then shows it to the SDK.
    void StartScreenCapturer(const std::string& name);
    void setScreenImage(const std::string& name);
    void UpdateCapturer(const std::string& name);
    bool IsScreenAdapt();
    void StartScreenAdaptation(); ///< the answer arrives in `onAdapterEvent`
    void OpenTakePhotos();        ///< the answer arrives in `onOpenTakePhotos`
    void OnSaveImagePhoto(const std::string& filePath);

    // Messages.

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

    // What the login told; none when it is not known.

    Text GetUID() const;
    Text GetChannelID() const;
    Text GetGameChannelID() const; ///< asks the SDK when the login did not tell
    Text GetGameSecret() const;
    std::string GetDeviceId() const;

    static bool isNumber(const std::string& text);

    /// Each frame: the exit key asks the SDK to exit, at most once a second.
    void Update();

private:
    Ref<Routine> RequestLogin();
    void LogOut(const std::string& message);
    Ref<Routine> CaptureScreen(std::string name);

    GameSdkProxy& m_bridge;
};

ENUMERATION(ChannelSdk::ELoginSucceedFlag)
