#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/State.h"

/// Small services of the phone, for scripts. On the desktop, which has none of them, they end with an error.
class XMobileUtility
{
public:
    REGISTERED_VALUE(XMobileUtility)

    using Texts = std::vector<std::string>;
    using PermissionCallback = Action<std::int32_t, Texts, Texts>;

    // Permissions.

    /// Who waits for the answer to a request, by its code. Each gets one: the code's text, then the permissions.
    static inline State<std::unordered_map<std::int32_t, PermissionCallback>> PermissionsCallback;

    /// 0 when it is granted, else -1.
    static std::int32_t checkSelfPermission(const std::string& permission);
    /// Whether the system would still ask the player, who has refused it before.
    static bool shouldShowRequestPermissionRationale(const std::string& permission);
    /// The answer goes to `AndroidPermission` first.
    static void requestPermissions(std::int32_t code, const Texts& permissions, PermissionCallback callback);
    /// Shows the phone's own message box.
    static void RequestShowAlert(const std::string& title, const std::string& message, const std::string& ok,
                                 const std::string& cancel, Action<> okFunc, Action<> cancelFunc);
    /// Opens the system's settings of this application; `AndroidPermission` gets the code when the player returns.
    static void startAppSetting(std::int32_t code);
    /// Asks the package's manager.
    static bool CheckPermission(const std::string& name);

    // Starting anew. The process ends soon after.

    static void RestartApplication();
    static void RestartApplicationFull();
    static void reboot_app();

    // The device.

    static bool JavaMethodIsExist(const std::string& androidJavaClass, const std::string& methodName,
                                  const std::string& signature = {}, bool isStatic = false);
    static void CopyClipboard(const std::string& value);
    /// Of the game's window, from 0 to 1; negative follows the system's. It changes with the next frame.
    static void SetApplicationBrightness(float Brightness);
    static float GetApplicationBrightness(); ///< the system's
    static float GetActivityBrightness();    ///< the window's
    static std::int32_t GetTargetSdkVersion();
    static std::int32_t GetBuildSdkVersion();
};
