#pragma once

#include "engine/objects/Math.h"

#include <functional>

/// Host runtime of the web build. The desktop has none: here it returns the values that are set.
class MiniProgram
{
public:
    struct SystemInfo
    {
        Rect safeArea; ///< from the upper left; the part without notches
        float statusBarHeight = 0;
    };
    struct Handlers
    {
        std::function<void(const SystemInfo& info)> success;
        std::function<void(const std::string& error)> failure;
        std::function<void(const std::string& error)> completion; ///< after success or failure
    };
    /// Calls the handlers at the start of the next frame.
    static void GetSystemInfo(Handlers handlers);

    /// Folder for the game's files.
    static std::string userDataPath();

    struct State
    {
        SystemInfo info;
        std::string error; ///< when set, requests fail with it
    };
    static State state;
};
