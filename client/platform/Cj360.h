#pragma once

#include <cstdint>
#include <string>

/// The 360 platform, as far as the scripts ask it for something. Scripts know all of it as members of `GameSdkProxy`.
/// Without the platform's engine each call says so in the log and does nothing.
class Cj360
{
public:
    /// Starts the platform's engine if this build is for it. True when the player is to be logged in now.
    static bool Init();

    static bool ShowIapPayWnd(const std::string& userid, const std::string& skey, const std::string& amount);
    static bool ShowMiniPayWnd(const std::string& userid, const std::string& skey, const std::string& amount,
                               const std::string& rid, const std::string& pid, const std::string& extscp);
    static bool SetPayWndSize(std::int32_t w, std::int32_t h);
    /// What the platform started the game with; empty when it did not.
    static std::string GetCj360GameValue(const std::string& key);
};
