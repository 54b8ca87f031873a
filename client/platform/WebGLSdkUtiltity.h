#pragma once

#include "engine/objects/Action.h"

/// Services of the mini-program runtime that the web build lives in.
class WebGLSdkUtiltity
{
public:
    REGISTERED_VALUE(WebGLSdkUtiltity)

    /// Makes room for the status bar, and tells whether the screen has a notch and how high the bar is. Hears nothing
    /// when the runtime does not know.
    static void GetWebGLScreenAdapt(Action<bool, std::int32_t> callBackSystem);
    /// Keeps the times that views took to load, for whoever looks into the player's folder.
    static void WebGLWriteFileSync(const std::string& json);
};
