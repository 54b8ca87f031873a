#pragma once

#include <memory>
#include <string>

class SimulatedPhone;

/// A publishing channel's SDK on a simulated phone, with the app's own plugins, for tests and the demo: what the game
/// calls there, and the messages that come back. It must end before the phone does.
class SimulatedSdk
{
public:
    explicit SimulatedSdk(SimulatedPhone& phone);
    SimulatedSdk(const SimulatedSdk&) = delete;

    /// Account that the next logins report.
    void SetAccount(const std::string& account);

    std::string initResult = "true";
    std::string login;                   ///< what a login gives: a JSON object, or "failed"
    std::string insets = "0|0|1280|720"; ///< of the screen: left|right|width|height
    bool hasNotch = false;
    std::string photo; ///< what the player takes or chooses; none closes the camera or album again
    std::string photoReceiver = "UploadPhoto"; ///< the scene object that hears of it from the plugin
    bool hums = false;                         ///< where there is no microphone, the game hears a tone
    int temperature = 300;                     ///< of the battery, in tenths of a degree

private:
    void AddActivity(SimulatedPhone& phone);
    void AddPermissions(SimulatedPhone& phone);
    void AddPlugins(SimulatedPhone& phone);
    void StartWithTheGame();
    void AskWhetherToExit();

    SimulatedPhone& m_phone;
    std::shared_ptr<SimulatedSdk*> m_self = std::make_shared<SimulatedSdk*>(this); ///< for posted work
};
