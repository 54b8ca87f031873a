#pragma once

#include "engine/objects/Type.h"

/// The library of the 360 game platform, under the names of its functions. An engine is the number of its interface.
/// Without the library they give false, 0 and nothing.
struct GameEngine360
{
    REGISTERED_VALUE(GameEngine360)

    static bool GameEngine_Init_f(const std::string& gameKey, std::int32_t gameType, std::int64_t window);
    static std::int64_t GameEngine_GetInterface_f();
    static bool GameEngine_Release_f(std::int64_t engine);

    /// What the platform started the game with: all of it, or one value.
    static std::string IGetGameParam_f(std::int64_t engine);
    static std::string IGetGameParamByKey_f(std::int64_t engine, const std::string& key);

    static bool BShowIapPayWnd_f(std::int64_t engine, const std::string& userId, const std::string& serverKey,
                                 const std::string& amount);
    static bool BShowMiniPayWnd_f(std::int64_t engine, const std::string& userId,
                                  const std::string& serverKey, const std::string& amount,
                                  const std::string& rid, const std::string& pid, const std::string& extscp,
                                  const std::string& payKey);
    static bool BSetPayWndSize_f(std::int64_t engine, std::int32_t width, std::int32_t height);
};
