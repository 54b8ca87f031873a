/*
 * Carries out small phone services by calling Android's Java classes through `Mobile`: one made
 * from a class name reaches that class's static members. Methods that need the activity fetch the
 * current one at the time of the call and do not keep it. Answers to permission requests come
 * later, to the callback stored in `PermissionsCallback` under the request's code. Two of the
 * restarts share a helper that leaves an alarm with the system before it kills the process, while
 * the third starts the game from a thread of its own.
 */
#include "client/platform/XMobileUtility.h"

#include "client/core/PlayerNotice.h"
#include "client/core/TimerManager.h"
#include "client/platform/AlertDialog.h"
#include "engine/device/Device.h"
#include "engine/io/Text.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

using namespace Assets::Scripts::Utility;

REGISTER(XMobileUtility)
{
// The method's name serves as the name for scripts too, so renaming a method here breaks the
// scripts that call it. Methods with defaults are registered by hand, because the macro passes
// none.
#define OPERATION(name) c.Operation<&XMobileUtility::name>(#name)
    c.Static<&XMobileUtility::PermissionsCallback>("PermissionsCallback");
    OPERATION(checkSelfPermission);
    OPERATION(shouldShowRequestPermissionRationale);
    // Scripts may leave out the callback. It is then empty, and the request drops any callback
    // stored under that code.
    c.Operation<&XMobileUtility::requestPermissions>("requestPermissions", {nullptr});
    OPERATION(RequestShowAlert);
    OPERATION(startAppSetting);
    OPERATION(CheckPermission);
    OPERATION(RestartApplication);
    OPERATION(RestartApplicationFull);
    OPERATION(reboot_app);
    c.Operation<&XMobileUtility::JavaMethodIsExist>("JavaMethodIsExist", {"", false});
    OPERATION(CopyClipboard);
    OPERATION(SetApplicationBrightness);
    OPERATION(GetApplicationBrightness);
    OPERATION(GetActivityBrightness);
    OPERATION(GetTargetSdkVersion);
    OPERATION(GetBuildSdkVersion);
#undef OPERATION
}

namespace
{
constexpr const char* c_support = "androidx.core.app.ActivityCompat";

// Changes to these attributes count for the window only once they are handed back with
// `setAttributes`.
Mobile WindowAttributes()
{
    return Mobile::currentActivity().Call<Mobile>("getWindow").Call<Mobile>("getAttributes");
}

/// What starts the game, for the system to run.
Mobile LaunchIntent(const Mobile& activity, const std::string& package)
{
    // Android gives null here for a package that has no activity to launch.
    return activity.Call<Mobile>("getPackageManager").Call<Mobile>("getLaunchIntentForPackage", package);
}

// Kills the process at once, with no cleaning up. Whatever has to outlive it must be in the
// system's hands before, so this call comes last.
void EndProcess()
{
    Mobile process("android.os.Process");
    process.Call("killProcess", process.Call<std::int32_t>("myPid"));
}

/// Lets the system start the game at that time, and ends it now.
void StartAgainAt(const Mobile& activity, const Mobile& intent, std::int32_t flags,
                  const std::string& alarmService, std::int32_t alarmKind, std::int64_t time)
{
    // The system holds the pending intent, not this process, which is why it can still start the
    // game when the process is gone.
    Mobile pending =
        Mobile("android.app.PendingIntent").Call<Mobile>("getActivity", activity, 0, intent, flags);
    // The alarm must be set before the activity finishes and the process dies; after that nothing
    // would be left to set it.
    activity.Call<Mobile>("getSystemService", alarmService).Call("set", alarmKind, time, pending);
    activity.Call("finish");
    EndProcess();
}

// Milliseconds of the wall clock, the unit and the clock that the alarms in this file are set by.
std::int64_t Now()
{
    return Mobile("java.lang.System").Call<std::int64_t>("currentTimeMillis");
}
} // namespace

std::int32_t XMobileUtility::checkSelfPermission(const std::string& permission)
{
    // `ActivityCompat` inherits this static method from `ContextCompat`, so one class name serves
    // all three permission calls.
    return Mobile(c_support).Call<std::int32_t>("checkSelfPermission", Mobile::currentActivity(), permission);
}

bool XMobileUtility::shouldShowRequestPermissionRationale(const std::string& permission)
{
    return Mobile(c_support).Call<bool>("shouldShowRequestPermissionRationale", Mobile::currentActivity(),
                                        permission);
}

void XMobileUtility::requestPermissions(std::int32_t code, const Texts& permissions,
                                        PermissionCallback callback)
{
    Mobile(c_support).Call("requestPermissions", Mobile::currentActivity(), permissions, code);
    // One callback is kept for a code, so a second request with the same code replaces the first
    // one's. A request without a callback erases the old entry; otherwise the earlier caller would
    // get an answer that is not its own.
    if (callback)
        PermissionsCallback.insert_or_assign(code, std::move(callback));
    else
        PermissionsCallback.erase(code);
}

void XMobileUtility::RequestShowAlert(const std::string& title, const std::string& message,
                                      const std::string& ok, const std::string& cancel, Action<> okFunc,
                                      Action<> cancelFunc)
{
    const Ref<AlertDialog> alert = New<AlertDialog>();
    alert->setTitle(title);
    alert->setMessage(message);
    // The listeners hold copies of the actions, because the player presses a button long after
    // this method has returned. The dialog and the button's number are dropped, as each action
    // belongs to one button.
    alert->setPositiveButton(ok,
                             New<DialogOnClickListener>([okFunc](AlertDialog*, std::int32_t) { okFunc(); }));
    alert->setNegativeButton(
        cancel, New<DialogOnClickListener>([cancelFunc](AlertDialog*, std::int32_t) { cancelFunc(); }));
    alert->create();
    alert->show();
}

void XMobileUtility::startAppSetting(std::int32_t code)
{
    Mobile activity = Mobile::currentActivity();
    const auto action =
        Mobile("android.provider.Settings").Get<std::string>("ACTION_APPLICATION_DETAILS_SETTINGS");
    // Builds an address such as "package:com.example.game", which tells the settings whose page to
    // open. The null stands for the fragment, which this address does not have.
    Mobile address =
        Mobile("android.net.Uri")
            .Call<Mobile>("fromParts", "package", activity.Call<std::string>("getPackageName"), nullptr);
    Mobile intent = Mobile("android.content.Intent").New(action);
    intent.Call<Mobile>("setData", address);
    activity.Call("startActivityForResult", intent, code);
}

bool XMobileUtility::CheckPermission(const std::string& name)
{
    // An empty name counts as not granted, and Java is not asked at all.
    if (name.empty())
        return false;
    Mobile activity = Mobile::currentActivity();
    const auto package = activity.Call<std::string>("getPackageName");
    // Read from Java rather than written as a number, so that the comparison below uses the
    // system's own value.
    const auto granted = Mobile("android.content.pm.PackageManager").Get<std::int32_t>("PERMISSION_GRANTED");
    const auto found =
        activity.Call<Mobile>("getPackageManager").Call<std::int32_t>("checkPermission", name, package);
    Log::Info(Format("permission_granted:{0} name:{1}  checkPermission:{2}  getPackageName:{3}", granted,
                     name, found, package));
    return found == granted;
}

/// These models do not start an application that has just ended.
static bool MustPlayerRestart()
{
    return Device::facts.deviceModel == "Xiaomi M2012K11AC" ||
           Device::facts.deviceModel == "Xiaomi M2102K1AC";
}

void XMobileUtility::RestartApplication()
{
    // On these models the notice runs as a routine after this method has returned, and none of the
    // restart below takes place. Callers must therefore expect the game to go on for a while.
    if (MustPlayerRestart())
    {
        TimerManager::AddCoroutine(PlayerNotice::CloseApplication());
        return;
    }
    Mobile activity = Mobile::currentActivity();
    // Read now and copied into the listener, which runs on another thread and may do so after this
    // method has returned.
    const auto package = activity.Call<std::string>("getPackageName");
    Mobile startAgain = Mobile::Listener(
        "java.lang.Runnable",
        [package](const std::string&, const std::vector<MobileValue>&)
        {
            Mobile current = Mobile::currentActivity(), intent = LaunchIntent(current, package);
            // `addFlags` keeps the flags that the launch intent already carries, while `setFlags`
            // in `reboot_app` replaces them.
            intent.Call<Mobile>(
                "addFlags", Mobile("android.content.Intent").Get<std::int32_t>("FLAG_ACTIVITY_CLEAR_TOP"));
            current.Call("startActivity", intent);
            // Must follow `startActivity`: the request has to reach the system before the process
            // that makes it is gone.
            EndProcess();
        });
    Mobile("java.lang.Thread").New(startAgain).Call("start");
    activity.Call("finish");
}

void XMobileUtility::RestartApplicationFull()
{
    Mobile activity = Mobile::currentActivity();
    // The alarm is set for the present moment, so it is due as soon as the system has it. The kind
    // of alarm and the service's name are read from Java, where `reboot_app` has them as
    // constants.
    StartAgainAt(activity, LaunchIntent(activity, activity.Call<std::string>("getPackageName")), 0,
                 Mobile("android.content.Context").Get<std::string>("ALARM_SERVICE"),
                 Mobile("android.app.AlarmManager").Get<std::int32_t>("RTC"), Now());
}

void XMobileUtility::reboot_app()
{
    constexpr std::int32_t c_newTaskOnly = 0x14008000, c_updateCurrent = 0x08000000, c_wallClock = 1;
    constexpr std::int32_t c_delay = 1000;
    Mobile activity = Mobile::currentActivity();
    Mobile intent = LaunchIntent(activity, Device::facts.applicationIdentifier);
    intent.Call<Mobile>("setFlags", c_newTaskOnly);
    const std::int64_t now = Now();
    Log::Error(Format("alarm_manager set time {0}{1}", now, c_delay));
    // The alarm lies one second ahead, which gives the old process time to end: with a clock at
    // 5000 it is set for 6000.
    StartAgainAt(activity, intent, c_updateCurrent, "alarm", c_wallClock, now + c_delay);
}

bool XMobileUtility::JavaMethodIsExist(const std::string& androidJavaClass, const std::string& methodName,
                                       const std::string& signature, bool isStatic)
{
    // Without a class or a method there is nothing to look up. An empty signature is allowed and
    // goes on to `Has` as it is.
    if (androidJavaClass.empty() || methodName.empty())
    {
        Log::Info("Java Method Is Exist: Missing parameter !");
        return false;
    }
    try
    {
        const bool exists = Mobile(androidJavaClass).Has(methodName, signature, isStatic);
        if (!exists)
            Log::Info("Java Method Is Exist:: Android Java Static Method Not Exist");
        return exists;
    }
    catch (const MobileError& error)
    {
        // A look-up that fails with a `MobileError` counts as "does not exist", so callers get
        // false and no exception. Only the log tells the two cases apart.
        Log::Info(std::string("Java Method Is Exist Fail: ") + error.what());
        return false;
    }
}

void XMobileUtility::CopyClipboard(const std::string& value)
{
    // The service's name comes from Android's own constant, and the service is asked of the
    // activity.
    const auto service = Mobile("android.content.Context").Get<std::string>("CLIPBOARD_SERVICE");
    Mobile::currentActivity().Call<Mobile>("getSystemService", service).Call("setText", value);
}

void XMobileUtility::SetApplicationBrightness(float Brightness)
{
    // Android lets only the thread that made the views change a window's attributes, so the work
    // is handed to the UI thread. The value is captured by copy because this method may return
    // first; `GetActivityBrightness` may then still give the old value for a moment.
    Mobile::currentActivity().Call(
        "runOnUiThread",
        Mobile::Listener(
            "java.lang.Runnable",
            [Brightness](const std::string&, const std::vector<MobileValue>&)
            {
                Mobile attributes = WindowAttributes();
                attributes.Set("screenBrightness", Brightness);
                // Without this the changed attributes would have no effect on the screen.
                Mobile::currentActivity().Call<Mobile>("getWindow").Call("setAttributes", attributes);
            }));
}

float XMobileUtility::GetApplicationBrightness()
{
    // Scales the system's whole number to a fraction: 128 gives 0.5 and 255 gives about 0.996, so
    // a setting of 255 stays just below 1.
    constexpr float c_unit = 1.0f / 256;
    Mobile resolver = Mobile::currentActivity().Call<Mobile>("getContentResolver");
    // This form of `getInt` takes no default, so Java throws when the setting is missing. The
    // dollar sign is how Java names a nested class.
    const auto setting = Mobile("android.provider.Settings$System")
                             .Call<std::int32_t>("getInt", resolver, "screen_brightness");
    return static_cast<float>(setting) * c_unit;
}

float XMobileUtility::GetActivityBrightness()
{
    return WindowAttributes().Get<float>("screenBrightness");
}

std::int32_t XMobileUtility::GetTargetSdkVersion()
{
    // The version that the application declares as its target, whatever the phone runs.
    return Mobile::currentActivity().Call<Mobile>("getApplicationInfo").Get<std::int32_t>("targetSdkVersion");
}

std::int32_t XMobileUtility::GetBuildSdkVersion()
{
    // The API level of the phone's system, not the one that the application was built with.
    return Mobile("android.os.Build$VERSION").Get<std::int32_t>("SDK_INT");
}
