#pragma once

#include "client/platform/ChannelSdk.h"
#include "client/platform/LauncherLink.h"
#include "client/platform/WebLogin.h"
#include "engine/objects/Component.h"
#include "engine/objects/State.h"

/// What scripts know of the platform that the game runs on. Each part does one task, and scripts find all of them here,
/// together with the callbacks that tell how things end.
class GameSdkProxy : public Component
{
    REGISTERED(GameSdkProxy)

public:
    /// Made on first use, so that the SDK finds it; lives for the whole run.
    static GameSdkProxy* instance();

    static constexpr const char* CLOSEKEY =
        "QQWindowsLauncherClose"; ///< preference: 1 lets a quit request through

    ChannelSdk sdk{*this};
    WebLogin login{*this};
    LauncherLink link;

    Action<bool /*isReady*/> onInitSdkEvent;
    Action<std::string /*userId*/, std::string /*code*/> onLoginEvent;
    Action<std::string /*message*/> onLogoutEvent;
    Action<std::string /*message*/> onBuyEvent;
    Action<std::string /*message*/> onPlayerInfoEvent;
    Action<bool /*isLoggingIn*/> onLoginFullEvent; ///< a web login begins, or has ended either way
    Action<std::string /*name*/> onCaptureEvent;
    Action<std::string /*insets*/> onAdapterEvent; ///< of a notch: left|right|width|height
    Action<std::string /*file*/> onOpenTakePhotos; ///< a picture was chosen in the album
    Action<std::string /*message*/> onGetSDKInfoEvent;
    Action<std::string /*message*/> onFailureSDKInfoEvent;
    Action<> onAppEixtEvent; ///< the player asked to quit
    Action<std::uint32_t, std::uint64_t, std::uint8_t> onSteamPayEvent;

    /// Logs the player in who has come from the 360 platform, if this build is for it.
    static void IsInitCj360SDK();
    /// "a=1&b=2" by key. Of a key that occurs twice, the last value counts.
    static GameSdkData::Arguments ToHashTable(const std::string& text);

protected:
    void Update() override { sdk.Update(); }
    void OnDestroy() override;

private:
    static inline State<Ref<GameSdkProxy>> m_instance;

    // Kept for scripts; nothing here uses them.
    static State<std::string> engineActive;
    LuaTable phpLoginInfoEx;
    GameSdkData::Text gameId;
    GameSdkData::Text partnerId = "none";
    std::string webIp;
    GameSdkData::Text uid;
    GameSdkData::Text token;
};
