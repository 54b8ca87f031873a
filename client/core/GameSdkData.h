#pragma once

#include "engine/lua/LuaState.h"
#include "engine/objects/State.h"

/// Platform that this client runs on, with data from the platform and the web back end.
class GameSdkData
{
public:
    enum class PfGameState : std::int32_t
    {
        None = 0, ///< Android or iOS with the publishing SDK, or no SDK
        WxMini = 1,
        QQ = 2,
        QZWebGL = 3,
        CJ360 = 4,
        QZFlash = 5,
        Steam = 6,
        QZXunleiGame = 7,
        QZPC = 8,
        QZYY = 9
    };

    using Text = std::optional<std::string>;
    using Arguments = std::unordered_map<std::string, std::string>;

    REGISTERED_VALUE(GameSdkData)

    static inline State<Text> platform = "lomira1";
    static inline State<Text> loginApi = "lomira";
    static inline State<Text> htPlatform;
    static inline State<Text> hx;
    static inline State<bool> VerifyApp = false;
    static inline State<std::int32_t> SDKInitOk =
        -1; ///< -1 until the SDK has reported the end of its initialisation
    static inline State<Text> versionStr = "";
    static inline State<Text> phpLoginStr = "";
    static inline State<Text> sdkLoginStr = "";
    static inline State<Text> sdkDeviceStr = "";
    static inline State<Text> loginType = "";
    static inline State<std::vector<std::string>> restartParams; ///< the program's path, its other arguments
    static inline State<LuaTable> versionData;                   ///< null until the web back end has sent it
    static inline State<LuaTable> customerInfo;
    static inline State<LuaTable> zfinfo;
    static inline State<bool> CanCharge = false;
    static inline State<bool> sdCardPermission = false;
    static inline State<bool> isLuaLogin = false;
    static inline State<PfGameState> PfState = PfGameState::None;
    static inline State<bool> isMiniGame = false;
    static inline State<bool> isStoreReview = false; ///< set by no build of this client, only by tests
    static inline State<std::int64_t> cj360NativeObject = 0;
    static inline State<std::int64_t> qzXunleiIntPtr = 0;

    static void SetVersionData(LuaTable table);
    static LuaTable GetVersionData() { return versionData; }
    static LuaTable GetCustomerInfo();
    static LuaTable GetZfinfo();
    static Text GetLoginPlatform();
    static Text GetLoginApi() { return loginApi; }
    static Text GetPlatform();
    static bool IsIosVerify() { return isStoreReview; }
    static bool IsAndoridVerify() { return VerifyApp; }
    static bool IsAndoridHX() { return hx == "1"; }
    static bool IsAndoridLoginType() { return loginType == "1"; }
    static bool IsSdkInitEnd() { return SDKInitOk != -1; }
    static std::string GetIp();
    static bool IsIntPfState(std::int32_t pfType)
    {
        return static_cast<std::int32_t>(PfState.stored()) == pfType;
    }
    static bool IsPfState(PfGameState state) { return PfState == state; }

    /// Launch arguments of a PC platform. Scripts have a name for each; see PcPlatforms.h.
    static Arguments& arguments(PfGameState platform);
    /// Stores the launch arguments and sets the platform.
    static void SetGameInfo(PfGameState platform, Arguments started);
    static Text GetGameValue(PfGameState platform, const std::string& key);
};

ENUMERATION(GameSdkData::PfGameState)
