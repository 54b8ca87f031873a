#pragma once

#include "engine/lua/LuaState.h"

#include <nlohmann/json_fwd.hpp>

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
    /// Texts, numbers and nested tables by key. Scripts see it as a table of their own.
    using Table = std::shared_ptr<const nlohmann::json>;
    static LuaTable ForScript(const Table& table);
    static Table FromScript(const LuaTable& table);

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
    static Text qqgameStr;
    static Text cj360GameStr;
    static Text loginType;
    static std::vector<std::string> restartParams; ///< the program's path, its other arguments
    static Table versionData;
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
    // What a PC platform started the client with.
    static Arguments qqgameArgs;
    static Arguments cj360GameArgs;
    static Arguments qzFlashArgs;
    static Arguments steamArgs;
    static Arguments qzXunleiArgs;
    static Arguments qzPCArgs;
    static Arguments qzYYArgs;

    static void SetVersionData(Table table);
    static Table GetVersionData() { return versionData; }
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

    // Each keeps the arguments and sets the state. A missing value is none for the first two, empty for the others.
    static void SetQQGameInfo(Arguments arguments);
    static Text GetQQGameValue(const std::string& key);
    static void SetCj360GameInfo(Arguments arguments);
    static Text GetCj360GameValue(const std::string& key);
    static void SetQzFlashGameInfo(Arguments arguments);
    static std::string GetQzFlashGameValue(const std::string& key);
    static void SetSteamGameInfo(Arguments arguments);
    static std::string GetSteamGameValue(const std::string& key);
    static void SetQZXunleiGameInfo(Arguments arguments);
    static std::string GetQZXunleiGameValue(const std::string& key);
    static void SetQZPCGameInfo(Arguments arguments);
    static std::string GetQZPCGameValue(const std::string& key);
    static void SetQZYYGameInfo(Arguments arguments);
    static std::string GetQZYYGameValue(const std::string& key);

    /// As at program start, for tests.
    static void Reset();
};

ENUMERATION(GameSdkData::PfGameState)
