#pragma once

#include "engine/objects/Math.h"

#include <functional>

/// The runtime that the web build lives in. There is none here: it answers what is set.
class MiniProgram
{
public:
    struct SystemInfo
    {
        Rect safeArea; ///< from the upper left; the part that no notch covers
        float statusBarHeight = 0;
    };
    struct Handlers
    {
        std::function<void(const SystemInfo& info)> success;
        std::function<void(const std::string& error)> failure;
        std::function<void(const std::string& error)> completion; ///< after either of them
    };
    /// Answers at the next frame's start.
    static void GetSystemInfo(Handlers handlers);

    /// Where the game may keep files.
    static std::string userDataPath();

    struct State
    {
        SystemInfo info;
        std::string error; ///< when set, the request fails with it
    };
    static State state;
};
