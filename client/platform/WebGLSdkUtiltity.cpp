/*
 * Asks the mini-program runtime for the screen's safe area and status bar, and writes load times
 * into the player's folder. The screen query is answered through callbacks: a success raises the
 * script's callback and then sets the offsets in UIAdpat, while messages of the runtime are
 * logged. Writing is done at once, and its outcome goes only to the log.
 */
#include "client/platform/WebGLSdkUtiltity.h"

#include "client/core/UIAdpat.h"
#include "engine/device/MiniProgram.h"
#include "engine/device/Screen.h"
#include "engine/io/Files.h"
#include "engine/io/Text.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

REGISTER(WebGLSdkUtiltity)
{
    // Scripts may leave the callback out; the offsets are set all the same.
    c.Operation<&WebGLSdkUtiltity::GetWebGLScreenAdapt>("GetWebGLScreenAdapt", {nullptr});
    c.Operation<&WebGLSdkUtiltity::WebGLWriteFileSync>("WebGLWriteFileSync");
}

/// A side of the safe area that is missing is the screen's own.
static bool IsShorter(float side, int whole)
{
    return side > 0 && side != static_cast<float>(whole);
}

void WebGLSdkUtiltity::GetWebGLScreenAdapt(Action<bool, std::int32_t> callBackSystem)
{
    auto succeed = [callBackSystem](const MiniProgram::SystemInfo& info)
    {
        Log::Info(Format("GeneralCallbackResult Screen Adapt Success +={0}", info.statusBarHeight));
        const Rect& safe = info.safeArea;
        // Needs an offset and both sides shorter. On a screen of 800 by 400, a safe area of 720 by
        // 380 at x = 40 means a notch; one of 720 by 400 does not.
        const bool notch = (safe.y > 0 || safe.x > 0) && IsShorter(safe.width, Screen::width()) &&
                           IsShorter(safe.height, Screen::height());
        callBackSystem.Raise(notch, static_cast<std::int32_t>(info.statusBarHeight));
        UIAdpat::offsetMin = UIAdpat::offsetMax = {info.statusBarHeight, 0};
    };
    // The runtime's message says what it has done, well or not.
    auto report = [](const std::string& message)
    {
        if (!message.empty())
            Log::Error(message);
    };
    MiniProgram::GetSystemInfo({.success = succeed, .failure = report, .completion = report});
}

void WebGLSdkUtiltity::WebGLWriteFileSync(const std::string& json)
{
    const std::string path = MiniProgram::userDataPath() + "/viewLoadTime.text";
    if (Files::Write(path, json))
        Log::Info("viewLoadTime.text +=写入成功");
    else
        Log::Error("viewLoadTime.text +=写入失败");
}
