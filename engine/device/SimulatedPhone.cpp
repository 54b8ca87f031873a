/*
 * Fills a table of simulated classes and has Mobile look classes up in it until the destructor
 * takes that back. Objects hold plain references to the phone and to entries of the table, so they
 * must not be used after the phone is gone.
 */
#include "engine/device/SimulatedPhone.h"

SimulatedPhone::SimulatedPhone()
{
    AddActivity();
    AddSystem();
    AddPermissions();
    AddDialogs();
    Mobile::SetRuntime(
        [this](const std::string& name) -> std::shared_ptr<MobileObject>
        {
            // Only looks up, since Class would create an unknown name instead of reporting it as
            // null.
            auto found = m_classes.find(name);
            if (found == m_classes.end())
                return nullptr;
            return std::make_shared<SimulatedObject>(*this, found->second, true);
        });
}

SimulatedPhone::~SimulatedPhone()
{
    Mobile::SetRuntime(nullptr);
}

SimulatedClass& SimulatedPhone::Class(const std::string& name)
{
    // Creates the class at its first use. Entries of a map stay in place when others are added, so
    // references held by objects remain valid.
    SimulatedClass& found = m_classes[name];
    found.name = name;
    return found;
}

std::shared_ptr<SimulatedObject> SimulatedPhone::Make(const std::string& className)
{
    return std::make_shared<SimulatedObject>(*this, Class(className), false);
}

float SimulatedPhone::windowBrightness() const
{
    return m_windowAttributes->Field<float>("screenBrightness");
}

void SimulatedPhone::Press(std::string_view caption, std::optional<std::size_t> place)
{
    // Without a place this fails just for an empty list, which also keeps the size() - 1 below
    // from wrapping around.
    if (place.value_or(0) >= alerts.size())
        throw std::logic_error("There is no alert");
    const auto pressed = alerts.begin() + std::ptrdiff_t(place.value_or(alerts.size() - 1));
    // Copied and erased before the listener runs, because the listener may show another alert and
    // so move the list's contents.
    const Alert alert = *pressed;
    bool positive = alert.positive == caption;
    if (!positive && alert.negative != caption)
        throw std::logic_error("The alert has no button \"" + std::string(caption) + "\"");
    alerts.erase(pressed);
    const MobileValue arguments[] = {Make("android.app.AlertDialog"), positive ? -1 : -2};
    if (const auto& listener = positive ? alert.onPositive : alert.onNegative)
        listener->Call("onClick", arguments);
}
