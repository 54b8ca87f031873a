#pragma once

#include "client/core/GameSdkData.h"

/// PC platform that starts the client, with everything in which it differs from the others.
struct PcPlatform
{
    GameSdkData::PfGameState state;

    // Names for scripts: the launch arguments, the operations that set and read them, and their JSON.
    const char* arguments;
    const char* set;
    const char* get;
    const char* json = nullptr;
    bool isNoneWhenMissing = false; ///< false: a missing argument is an empty string

    // Parameters of the web login: channel and game of the package, the device, and these arguments.
    bool tellsPackage = true;
    bool tellsDevice = true;
    struct Parameter
    {
        const char* name;
        const char* argument; ///< launch argument with its value
    };
    std::array<Parameter, 10> login; ///< entries without a name are ignored
};

inline constexpr PcPlatform c_pcPlatforms[] = {
    {.state = GameSdkData::PfGameState::QQ,
     .arguments = "qqgameArgs",
     .set = "SetQQGameInfo",
     .get = "GetQQGameValue",
     .json = "qqgameStr",
     .isNoneWhenMissing = true,
     .tellsPackage = false,
     .tellsDevice = false,
     .login = {{{"openid", "openid"}, {"openkey", "openkey"}, {"pf", "pf"}}}},
    // Its own engine reads the arguments, too.
    {.state = GameSdkData::PfGameState::CJ360,
     .arguments = "cj360GameArgs",
     .set = "SetCj360GameInfo",
     .get = "GetCj360GameValue",
     .json = "cj360GameStr",
     .isNoneWhenMissing = true,
     .tellsDevice = false,
     .login = {{{"gkey", "gkey"},
                {"pkey", "pkey"},
                {"uid", "uid"},
                {"server_id", "skey"},
                {"sdk_platform", "platform"},
                {"is_adult", "is_adult"},
                {"time", "time"},
                {"client", "client"},
                {"expand", "expand"},
                {"sdk_sign", "sign"}}}},
    {.state = GameSdkData::PfGameState::QZFlash,
     .arguments = "qzFlashArgs",
     .set = "SetQzFlashGameInfo",
     .get = "GetQzFlashGameValue",
     .login = {{{"channel", "channel"},
                {"ext_info", "ext_info"},
                {"uid", "uid"},
                {"auth_key", "auth_key"},
                {"server_id", "sid"},
                {"is_adult", "is_adult"},
                {"sdk_sign", "sdk_sign"}}}},
    {.state = GameSdkData::PfGameState::QZPC,
     .arguments = "qzPCArgs",
     .set = "SetQZPCGameInfo",
     .get = "GetQZPCGameValue",
     .login = {{{"channel", "channel"},
                {"ext_info", "ext_info"},
                {"uid", "uid"},
                {"auth_key", "auth_key"},
                {"server_id", "sid"},
                {"is_adult", "is_adult"},
                {"sdk_sign", "sdk_sign"}}}},
    {.state = GameSdkData::PfGameState::Steam,
     .arguments = "steamArgs",
     .set = "SetSteamGameInfo",
     .get = "GetSteamGameValue",
     .tellsDevice = false,
     .login = {{{"ticket", "ticket"}, {"identity", "identity"}}}},
    {.state = GameSdkData::PfGameState::QZXunleiGame,
     .arguments = "qzXunleiArgs",
     .set = "SetQZXunleiGameInfo",
     .get = "GetQZXunleiGameValue",
     .login = {{{"ext_info", "ext"}, {"uid", "userId"}, {"auth_key", "authKey"}, {"xlData", "xlData"}}}},
    {.state = GameSdkData::PfGameState::QZYY,
     .arguments = "qzYYArgs",
     .set = "SetQZYYGameInfo",
     .get = "GetQZYYGameValue",
     .login = {{{"channel", "channel"}, {"loginext", "loginext"}}}}};
