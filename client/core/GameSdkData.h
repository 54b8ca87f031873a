#pragma once

#include "engine/lua/LuaState.h"

/// Which platform this client runs for, and what the platform and the web back end told it.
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

    static Text platform;
    static Text loginApi;
    static Text htPlatform;
    static Text hx;
    static bool VerifyApp;
    static std::int32_t SDKInitOk; ///< -1 until the SDK has reported the end of its initialisation
    static Text versionStr;
    static Text phpLoginStr;
    static Text sdkLoginStr;
    static Text sdkDeviceStr;
    static Text loginType;
    static std::vector<std::string> restartParams; ///< the program's path, its other arguments
    static LuaTable versionData;                   ///< none until the web back end has told it
    static LuaTable customerInfo;
    static LuaTable zfinfo;
    static bool CanCharge;
    static bool sdCardPermission;
    static bool isLuaLogin;
    static PfGameState PfState;
    static bool isMiniGame;
    static inline bool isStoreReview = false; ///< no build of this client sets it; tests do
    static std::int64_t cj360NativeObject;
    static std::int64_t qzXunleiIntPtr;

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
    static bool IsIntPfState(std::int32_t pfType) { return static_cast<std::int32_t>(PfState) == pfType; }
    static bool IsPfState(PfGameState state) { return PfState == state; }

    /// What that PC platform started the client with. Scripts have a name for each; see PcPlatforms.h.
    static Arguments& arguments(PfGameState platform);
    /// Keeps them, and sets the state.
    static void SetGameInfo(PfGameState platform, Arguments started);
    static Text GetGameValue(PfGameState platform, const std::string& key);

    /// As at program start, for tests.
    static void Reset();
};

ENUMERATION(GameSdkData::PfGameState)
