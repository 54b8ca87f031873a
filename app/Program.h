#pragma once

#include "app/Options.h"
#include "app/Snapshots.h"
#include "engine/assets/Bundle.h"
#include "engine/lua/LoopGuard.h"

#include <chrono>
#include <cstdio>
#include <memory>

class SimulatedPhone;
class SimulatedSdk;

/// The game from its start to its end. One a process.
class Program
{
public:
    Program(Options options, std::string name);
    ~Program();

    /// Until the game, the player or a signal ends it. Gives the exit code.
    int Run();
    /// Afterwards: the game has asked the phone to start it again.
    bool startsAgain() const;

private:
    std::string ContentFile(const char* name) const;
    void LockStorage();
    void PrepareFolders();
    void PrepareDevice();
    void StartFirstScene();
    void EndAtErrors();
    void ShowPhoneAlert();
    void SavePreferences();

    void SetClocks(double seconds);
    double NextDelta();
    void WaitForNextFrame();

    std::unique_ptr<std::FILE, int (*)(std::FILE*)> m_lock{nullptr, &std::fclose}; ///< of the storage folder
    Options m_options;
    std::string m_name;
    Snapshots m_snapshots;
    LoopGuard m_loopGuard;
    Action<std::string, std::string, Log::Level> m_errorListener;
    std::unique_ptr<SimulatedPhone> m_phone;
    std::unique_ptr<SimulatedSdk> m_sdk;
    Ref<Bundle> m_scenes;
    bool m_isDrawing = false;

    double m_nextSave = 0;   ///< real time
    double m_lastStart = -1; ///< of a frame, on the real clock
    std::int64_t m_startTicks = 0;
    std::chrono::steady_clock::time_point m_nextFrame;
};
