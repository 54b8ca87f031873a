#pragma once

#include "engine/device/Mobile.h"
#include "engine/device/SimulatedObject.h"

/// Android, as far as the game calls into it: for tests, and to play the phone's side of the game on the desktop.
/// While it exists, `Mobile` reaches it. Beside the system's own classes there are those that `Class` adds, such
/// as a publisher's; they answer the game with `Messages::Send`. Main thread only.
class SimulatedPhone
{
public:
    SimulatedPhone();
    ~SimulatedPhone();
    SimulatedPhone(const SimulatedPhone&) = delete;

    SimulatedClass& Class(const std::string& name);
    std::shared_ptr<SimulatedObject> Make(const std::string& className);

    /// Every call in order, as in `com.sdk.MainActivity.pay("gold", 6, 7L, 0.5f, none)`.
    std::vector<std::string> calls;

    struct Permission
    {
        bool granted = false;
        bool playerGrants = true; ///< when asked
        bool askAgain = true;     ///< after a refusal
        bool refused = false;
    };
    std::map<std::string, Permission> permissions;
    /// The scene object that hears of permissions and of visits to the settings.
    std::string receiver = "SDKGameObject";

    int systemBrightness = 255;     ///< to 255
    float windowBrightness() const; ///< to 1; negative follows the system's

    std::vector<std::string> toasts;
    std::vector<std::int64_t> alarms; ///< times of launches, in milliseconds since 1970
    bool startsAgain = false;         ///< the game wants to be started again when it has ended

    struct Alert
    {
        std::string title, message, positive, negative;
        std::shared_ptr<MobileObject> onPositive, onNegative;
    };
    std::vector<Alert> alerts; ///< those on the screen
    /// Presses a button of the alert shown last, by its caption.
    void Press(std::string_view caption);

private:
    void AddActivity();
    void AddSystem();
    void AddPermissions();
    void AddDialogs();
    MobileValue RequestPermissions(const std::vector<std::string>& names, int code);

    std::map<std::string, SimulatedClass> m_classes;
    std::shared_ptr<SimulatedObject> m_windowAttributes;
};
