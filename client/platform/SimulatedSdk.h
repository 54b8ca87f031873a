#pragma once

#include <memory>
#include <string>

class SimulatedPhone;

/// A publishing channel's SDK on a simulated phone, for tests and the demo: the activity that the game calls, and the
/// messages that come back. It must end before the phone does.
class SimulatedSdk
{
public:
    explicit SimulatedSdk(SimulatedPhone& phone);
    SimulatedSdk(const SimulatedSdk&) = delete;

    std::string initResult = "true";
    std::string login;                   ///< what a login gives: a JSON object, or "failed"
    std::string insets = "0|0|1280|720"; ///< of the screen: left|right|width|height
    bool hasNotch = false;
    std::string photo; ///< what the player chooses in the album; none closes it again

private:
    void AddActivity(SimulatedPhone& phone);
    void AddPermissions(SimulatedPhone& phone);
    void StartWithTheGame();

    std::shared_ptr<SimulatedSdk*> m_self = std::make_shared<SimulatedSdk*>(this); ///< for posted work
};
