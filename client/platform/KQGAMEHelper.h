#pragma once

#include "engine/objects/Type.h"

namespace KQGAME
{

/// Speaks with the game's PC launcher through its library. Each call gives the library's answer, or -1 when the
/// library or the function is missing.
class KQGAMEHelper : public Counted
{
    REGISTERED(KQGAMEHelper)

public:
    static KQGAMEHelper* Instance();

    std::int32_t KqcallbackGame();
    /// The player's real-name status.
    std::int32_t KqUserAuthentic(std::int64_t window, const std::string& uid);
    std::int32_t KqPay(const std::string& payment);
    /// Whether the launcher gave the game all it needs: 1 or 0.
    std::int32_t KQIsparameter(std::int32_t num);
    /// `money` counts hundredths; the launcher gets whole units.
    void QzPay(const std::string& serverid, const std::string& uid, const std::string& productId,
               std::int32_t money, const std::string& ext);
};

struct Win32API
{
    REGISTERED_VALUE(Win32API)

    /// The main window's number; 0 without a window.
    static std::int64_t GetProcessWnd();
};

} // namespace KQGAME
