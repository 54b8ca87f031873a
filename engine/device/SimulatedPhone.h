#pragma once

#include "engine/device/Mobile.h"

#include <functional>
#include <map>
#include <optional>

class SimulatedObject;

/// A class of the simulated phone, with what its operations do.
struct SimulatedClass
{
    using Operation = std::function<MobileValue(SimulatedObject& self, MobileArguments arguments)>;
    struct Entry
    {
        Operation run;
        std::string signature;        ///< any when left out
        std::optional<bool> isStatic; ///< both when left out
    };

    std::string name;
    std::map<std::string, Entry, std::less<>>
        operations; ///< "new" is the constructor; any class can do without
    std::map<std::string, MobileValue, std::less<>> fields; ///< static ones

    SimulatedClass& On(std::string operation, Operation run, std::string signature = {},
                       std::optional<bool> isStatic = {});
    SimulatedClass& Returns(std::string operation, MobileValue value);
    SimulatedClass& Field(std::string field, MobileValue value);
};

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

    struct Alert
    {
        std::string title, message, positive, negative;
        std::shared_ptr<MobileObject> onPositive, onNegative;
    };
    std::vector<Alert> alerts; ///< those on the screen
    /// Presses a button of the alert shown last, by its caption.
    void Press(std::string_view caption);

private:
    friend class SimulatedObject;

    void AddActivity();
    void AddSystem();
    void AddPermissions();
    void AddDialogs();
    MobileValue RequestPermissions(const std::vector<std::string>& names, int code);

    std::map<std::string, SimulatedClass> m_classes;
    std::shared_ptr<SimulatedObject> m_windowAttributes;
};

/// An object of a simulated class, or that class itself.
class SimulatedObject final : public MobileObject, public std::enable_shared_from_this<SimulatedObject>
{
public:
    SimulatedObject(SimulatedPhone& phone, SimulatedClass& of, bool isClass);

    std::map<std::string, MobileValue, std::less<>> fields;

    /// Of the kind that it is known to have.
    template <class T>
    const T& Field(std::string_view name) const
    {
        return std::get<T>(fields.find(name)->second);
    }

    std::string className() const override { return m_class.name; }
    std::shared_ptr<MobileObject> New(MobileArguments arguments) override;
    MobileValue Call(std::string_view operation, MobileArguments arguments) override;
    MobileValue Get(std::string_view field) override;
    void Set(std::string_view field, MobileValue value) override;
    bool Has(std::string_view operation, std::string_view signature, bool isStatic) const override;

private:
    void Record(std::string_view operation, MobileArguments arguments) const;

    SimulatedPhone& m_phone;
    SimulatedClass& m_class;
    bool m_isClass;
};
