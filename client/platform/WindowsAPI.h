#pragma once

#include "engine/objects/Component.h"

/// What scripts written for PCs ask of the game's window. The window's system looks after it here.
struct WindowsAPI
{
    REGISTERED_VALUE(WindowsAPI)

    // Kept for scripts; nothing here uses them.
    struct COPYDATASTRUCT
    {
        REGISTERED_VALUE(COPYDATASTRUCT)

        std::int64_t dwData = 0;
        std::int32_t cbData = 0;
        std::string lpData;
    };
    static inline Ref<Object> wrapper;

    static std::int64_t GetProcessWnd() { return 0; }
    static std::int64_t GetMainWindowHandle() { return 0; }
    static bool IsMainWindow() { return false; }
    static std::int64_t _SetWindowLong() { return 0; }
    static void SetWindowNotBorder(bool) {}
    static void SetWindowTextEngine(const std::string&) {}
    static void SetShowWindow(std::int32_t) {}
    static void ForegroundWindow() {}
};

/// Tells scripts that this client does not run on Steam.
class SteamManager : public Component
{
    REGISTERED(SteamManager)

public:
    static bool Initialized() { return false; }
};
