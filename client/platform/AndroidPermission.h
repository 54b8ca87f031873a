#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/Component.h"
#include "engine/objects/State.h"

/// Hears from the phone what the player allows the game. Without storage the game cannot go on, so it explains a
/// refusal and asks again.
class AndroidPermission : public Component
{
    REGISTERED(AndroidPermission)

public:
    using Texts = std::vector<std::string>;

    // From the phone's library for permissions.
    static constexpr const char* c_library = "com.sdk.permission.PermissionRequest";
    static constexpr const char* c_libraryListener = "com.sdk.permission.OnPermission";

    /// Hears once whether pictures may be saved to the album.
    static inline State<Action<bool /*isAllowed*/>> SDWriteCallLua;

    /// "code|permissions|results", the lists with commas; "0" is granted.
    void onRequestPermissionsResult(const std::string& message);
    /// The player is back from the settings; the text is the code that they were opened with.
    void onActivityResult(const std::string& message);

    /// Storage is settled: the start goes on.
    static void RequestPermissions();
    /// 0 when it is granted; asks for it otherwise.
    static std::int32_t RequestPhonePermission();
    static std::int32_t getAndroidVersionCode();

    static bool GetAndroidPermissionsStatus(const Texts& permissions); ///< all granted
    static bool
    GetAndroidIsPermanentDenied(const Texts& permissions); ///< one refused, not to be asked for again
    static void RequestAndroidPermissions(const Texts& permissions);

    // For the client's own services. They give 0 when it is allowed; otherwise the player is asked, or told where to
    // allow it after he has refused for good.
    static std::int32_t RequestCamera();
    static std::int32_t RequestMicrophone();
    static std::int32_t RequestAlbum();
};
