/*
 * Asks Android for permissions and acts on the answers. Ask sends a request under a code, and the
 * answer arrives later in onRequestPermissionsResult, which picks the reaction by that code.
 * Granted storage leads to RequestPermissions and perhaps a login, while a refusal leads to
 * ExplainStorage, which asks again, opens the settings or quits. Camera and microphone answers
 * leave a flag in LocalPrefs, which AskForDevice reads the next time to choose between a request
 * and an alert. The operations that take a list of permissions go through a separate Java library.
 */
#include "client/platform/AndroidPermission.h"

#include "client/core/LocalPrefs.h"
#include "client/core/Split.h"
#include "client/core/UpdateConst.h"
#include "client/platform/GameSdkProxy.h"
#include "client/platform/XMobileUtility.h"
#include "engine/device/Application.h"
#include "engine/device/Mobile.h"
#include "engine/io/Text.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

#include <charconv>

REGISTER(AndroidPermission, Component)
{
    c.Static<&AndroidPermission::SDWriteCallLua>("SDWriteCallLua");
// The registered name is made from the method's own name, so renaming a method also renames it for
// those who look it up by text.
#define OPERATION(name) c.Operation<&AndroidPermission::name>(#name)
    OPERATION(onRequestPermissionsResult);
    OPERATION(onActivityResult);
    OPERATION(RequestPermissions);
    OPERATION(RequestPhonePermission);
    OPERATION(getAndroidVersionCode);
    OPERATION(GetAndroidPermissionsStatus);
    OPERATION(GetAndroidIsPermanentDenied);
    OPERATION(RequestAndroidPermissions);
#undef OPERATION
}

namespace
{
constexpr const char* c_storage = "android.permission.WRITE_EXTERNAL_STORAGE";
constexpr const char* c_camera = "android.permission.CAMERA";
constexpr const char* c_microphone = "android.permission.RECORD_AUDIO";
constexpr const char* c_phoneState = "android.permission.READ_PHONE_STATE";

constexpr const char* c_storageAsks = "sdcard_shouldShowRequestPermissionRationale";
constexpr const char* c_cameraAsks = "camera_shouldShowRequestPermissionRationale";
constexpr const char* c_microphoneAsks = "audio_shouldShowRequestPermissionRationale";

/// What a request was for.
enum Code : std::int32_t
{
    Storage = 1,
    Camera = 2,
    Microphone = 3,
    // The three settings codes go to startAppSetting, not to requestPermissions. Only
    // StorageSettings gets a reaction when the player comes back.
    StorageSettings = 100,
    CameraSettings = 200,
    MicrophoneSettings = 300,
    Album = 1201,
    PhoneState = 1301
};

constexpr std::string_view c_granted = "0";

/// Remembers for the next start whether the system would still ask the player.
void KeepWhetherAsked(const char* key, bool asks)
{
    LocalPrefs::SetInt(key, asks);
    LocalPrefs::Save();
}

/// Two permissions at once never count as granted here.
void OnDeviceAnswer(const char* key, const char* permission, std::string_view results)
{
    const bool isGranted = results == c_granted;
    // Android answers false to the rationale question once a permission is granted. Without the
    // test for the grant, a 0 would be stored and AskForDevice would later take the permission for
    // one that can't be asked for.
    KeepWhetherAsked(key, isGranted || XMobileUtility::shouldShowRequestPermissionRationale(permission));
    Log::Info(std::string(permission) + (isGranted ? " is granted" : " is refused"));
}

/// 0 when it is granted. Otherwise the system asks the player, and the answer comes later.
std::int32_t Ask(Code code, const char* permission)
{
    if (XMobileUtility::checkSelfPermission(permission) == 0)
        return 0;
    XMobileUtility::requestPermissions(code, {permission}, {});
    // This is the state right after the request, normally still a refusal, since the player has
    // yet to answer. A caller must not take it for his decision.
    return XMobileUtility::checkSelfPermission(permission);
}

/// The same for a part of the device, unless the system would not ask any more: then an alert leads to the settings.
std::int32_t AskForDevice(Code code, const char* permission, const char* key, std::int32_t explanation,
                          Code settings)
{
    // A key that was never stored reads as 1, so the first use goes to the system's own question.
    if (LocalPrefs::GetInt(key, 1) != 0)
        return Ask(code, permission);
    // The stored flag may be out of date: if the player has meanwhile allowed it in the settings,
    // the state is 0 and no alert appears.
    const std::int32_t state = XMobileUtility::checkSelfPermission(permission);
    if (state != 0)
        XMobileUtility::RequestShowAlert(
            UpdateConst::GetLanguage(13000), UpdateConst::GetLanguage(explanation),
            UpdateConst::GetLanguage(13008), UpdateConst::GetLanguage(13006),
            [settings]
            {
                Log::Info("允许");
                XMobileUtility::startAppSetting(settings);
            },
            [] { Log::Info("拒绝"); });
    return state;
}

void ExplainStorage()
{
    const bool asks = XMobileUtility::shouldShowRequestPermissionRationale(c_storage);
    KeepWhetherAsked(c_storageAsks, asks);
    auto text = [](std::int32_t id) { return UpdateConst::GetLanguage(id); };
    // The same flag picks the text, the buttons and the action. While the system still asks, the
    // message is 13001, 13002, 13003, 13004 and the first button repeats the request. Otherwise
    // 13005 replaces 13002 and that button opens the settings. The other button quits the game in
    // both cases.
    const std::string message = text(13001) + text(asks ? 13002 : 13005) + text(13003) + text(13004);
    const std::string sure = text(asks ? 13007 : 13008), leave = text(asks ? 13006 : 13009);
    XMobileUtility::RequestShowAlert(
        text(13000), message, sure, leave,
        [asks, sure]
        {
            Log::Info("点击了：" + sure);
            if (asks)
                XMobileUtility::requestPermissions(Storage, {c_storage}, {});
            else
                XMobileUtility::startAppSetting(StorageSettings);
        },
        [leave]
        {
            Log::Info("点击了：" + leave);
            Application::Quit();
        });
}

AndroidPermission::Texts ListOf(std::string_view text)
{
    // Split gives views into the text, so the pieces are copied into strings that can outlive it.
    const std::vector<std::string_view> pieces = Split(text, ',');
    return {pieces.begin(), pieces.end()};
}
} // namespace

void AndroidPermission::onRequestPermissionsResult(const std::string& message)
{
    Log::Info("The player has answered a request for permissions");
    // The parts are views into the message and hold only as long as it does. A message without
    // exactly three parts is dropped, and no callback hears of it.
    const std::vector<std::string_view> parts = Split(message, '|');
    if (parts.size() != 3)
        return;
    std::int32_t code = 0;
    auto [end, error] = std::from_chars(parts[0].data(), parts[0].data() + parts[0].size(), code);
    // The whole part must be a number: "12a" stops before the end and is refused, as is an empty
    // part.
    if (error != std::errc() || end != parts[0].data() + parts[0].size())
    {
        Log::Error("The code of a permission request is no number: " + message);
        return;
    }
    // Album and storage go by the first result alone, so "0,-1" counts as granted for them. Camera
    // and microphone compare the entire list.
    const bool isFirstGranted = Split(parts[2], ',').front() == c_granted;
    switch (code)
    {
    case Album:
        Log::Info("The player has answered whether pictures may go to the album");
        // The stored action is emptied before it runs. It is therefore heard once, and a callback
        // may set a new one without losing it.
        std::exchange(SDWriteCallLua.stored(), {}).Raise(isFirstGranted);
        break;
    case Storage:
        Log::Info(Format("Storage: {0}", Split(parts[2], ',').front()));
        if (isFirstGranted)
        {
            // Storing 1 clears what an earlier refusal may have left behind.
            KeepWhetherAsked(c_storageAsks, true);
            RequestPermissions();
        }
        else
            ExplainStorage();
        break;
    case Camera:
        OnDeviceAnswer(c_cameraAsks, c_camera, parts[2]);
        break;
    case Microphone:
        OnDeviceAnswer(c_microphoneAsks, c_microphone, parts[2]);
        break;
    // A phone state answer lands here too, so only a callback waiting under its code learns of it.
    default:
        break;
    }
    // Taken out first, since the callback may ask again.
    if (auto waiting = XMobileUtility::PermissionsCallback.extract(code))
        waiting.mapped().Raise(code, ListOf(parts[0]), ListOf(parts[1]));
}

void AndroidPermission::onActivityResult(const std::string& message)
{
    Log::Info("The player is back from the settings: " + message);
    // The camera and microphone codes need no reaction here, because AskForDevice checks the
    // permission anew at its next call.
    if (message == ToText(std::int32_t(StorageSettings)))
        RequestPermissions();
}

void AndroidPermission::RequestPermissions()
{
    Log::Info(Format("Storage is settled; the scripts want a login: {0}", GameSdkData::isLuaLogin.stored()));
    // Set even when no login is wanted yet, so that the settled storage is on record for later.
    GameSdkData::sdCardPermission = true;
    if (GameSdkData::isLuaLogin)
        GameSdkProxy::instance()->sdk.ReqLogin();
}

std::int32_t AndroidPermission::RequestPhonePermission()
{
    return Ask(PhoneState, c_phoneState);
}

std::int32_t AndroidPermission::RequestAlbum()
{
    // Asks for the same permission as the start does, but under its own code, so the answer goes
    // to SDWriteCallLua and doesn't set off the login again.
    return Ask(Album, c_storage);
}

std::int32_t AndroidPermission::RequestCamera()
{
    return AskForDevice(Camera, c_camera, c_cameraAsks, 13010, CameraSettings);
}

std::int32_t AndroidPermission::RequestMicrophone()
{
    return AskForDevice(Microphone, c_microphone, c_microphoneAsks, 13011, MicrophoneSettings);
}

std::int32_t AndroidPermission::getAndroidVersionCode()
{
    return XMobileUtility::GetBuildSdkVersion();
}

bool AndroidPermission::GetAndroidPermissionsStatus(const Texts& permissions)
{
    Mobile activity = Mobile::currentActivity();
    // Without a current activity the answer is false, and the library is not called.
    return activity && Mobile(c_library).Call<bool>(
                           "isGranted", activity.Call<Mobile>("getApplicationContext"), permissions);
}

bool AndroidPermission::GetAndroidIsPermanentDenied(const Texts& permissions)
{
    Mobile activity = Mobile::currentActivity();
    return activity && Mobile(c_library).Call<bool>("isPermanentDenied", activity, permissions);
}

void AndroidPermission::RequestAndroidPermissions(const Texts& permissions)
{
    // The answer is only logged; nothing in the game waits for it. Any operation other than
    // onGranted is logged as "never".
    auto answer = [](const std::string& operation, const std::vector<MobileValue>& arguments)
    {
        const char* flag = operation == "onGranted" ? "all" : "never";
        Log::Info(Format("ZEKLOG：{0} = {1}", flag, std::get<bool>(arguments.at(1))));
    };
    try
    {
        Mobile activity = Mobile::currentActivity(), library(c_library);
        // The library's methods are looked up first, and a phone that lacks one of the three
        // leaves quietly, with no request and no log.
        const bool hasWith = library.Has("with", {}, true), hasPermission = library.Has("permission");
        if (!hasWith || !hasPermission || !library.Has("request"))
            return;
        // The library is used as a chain: with(activity), permission(list), request(listener).
        // Each step needs the object from the one before, and the error is collected once, after
        // the last.
        Mobile with = library.Attempt("with", activity);
        Mobile permission = with.Attempt("permission", permissions);
        permission.Attempt("request", Mobile::Listener(c_libraryListener, answer));
        const std::string error = Mobile::TakeError();
        if (error.empty())
            return;
        Log::Error("ZEKLOG:权限申请错误");
        Log::Info(Format("ZEKLOG: errStatus = {0}\r\nwith = {1}\r\npermission = {2}\r\nwithMethod = "
                         "{3}\r\npermissionMethod = {4}",
                         error, bool(with), bool(permission), hasWith, hasPermission));
    }
    catch (const std::exception& error)
    {
        Log::Error(std::string("ZEKLOG: Android权限申请错误！") + error.what());
    }
}
