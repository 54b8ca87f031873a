#pragma once

#include "engine/device/Mobile.h"
#include "engine/device/SimulatedObject.h"

/// Simulates the parts of Android that the game calls: for tests, and for phone services on the desktop.
/// While it exists, `Mobile` uses it. `Class` adds classes to those of the system,
/// such as a publisher's; they answer the game with `Messages::Send`. Main thread only.
class SimulatedPhone
{
public:
    SimulatedPhone();
    ~SimulatedPhone();
    SimulatedPhone(const SimulatedPhone&) = delete;

    SimulatedClass& Class(const std::string& name);
    std::shared_ptr<SimulatedObject> Make(const std::string& className);

    /// All calls in order, as in `com.sdk.MainActivity.pay("gold", 6, 7L, 0.5f, none)`.
    std::vector<std::string> calls;

    struct Permission
    {
        bool granted = false;
        bool playerGrants = true; ///< the player's answer to requests
        bool askAgain = true;     ///< whether to ask again after a refusal
        bool refused = false;
    };
    std::map<std::string, Permission> permissions;
    /// Scene object that is notified of permissions and of visits to the settings.
    std::string receiver = "SDKGameObject";

    int systemBrightness = 255;     ///< from 0 to 255
    float windowBrightness() const; ///< from 0 to 1; negative follows the system's

    std::vector<std::string> toasts;
    std::vector<std::int64_t> alarms; ///< times of launches, in milliseconds since 1970
    bool startsAgain = false;         ///< the game wants to be started again when it has ended

    struct Alert
    {
        std::string title, message, positive, negative;
        std::shared_ptr<MobileObject> onPositive, onNegative;
    };
    std::vector<Alert> alerts; ///< visible ones
    /// Presses a button of the latest alert, or of the one at that place, by its caption.
    void Press(std::string_view caption, std::optional<std::size_t> place = {});

private:
    void AddActivity();
    void AddSystem();
    void AddPermissions();
    void AddDialogs();
    MobileValue RequestPermissions(const std::vector<std::string>& names, int code);

    std::map<std::string, SimulatedClass> m_classes;
    std::shared_ptr<SimulatedObject> m_windowAttributes;
};
