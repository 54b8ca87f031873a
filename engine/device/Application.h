#pragma once

#include "engine/objects/Action.h"

/// The program's life: pause, focus, memory, quitting. Main thread only.
class Application
{
public:
    REGISTERED_VALUE(Application)

    /// What the window's system or a test says. Components hear of changes at the next frame's start.
    static void SetPaused(bool paused);
    static void SetFocused(bool focused);
    static bool paused();
    static bool focused();

    static void ReportLowMemory();
    static Action<> onLowMemory;

    /// Asks to quit. At the frame's end `OnQuit` goes to all components; then each filter is asked, and the first
    /// that answers false lets the game go on as before.
    static void Quit(int exitCode = 0);
    /// Ends the program with this frame and asks nobody.
    static void End(int exitCode = 0);
    /// An equal filter stays the only one of its kind.
    static void AddQuitFilter(Callback<bool> filter);
    static void RemoveQuitFilter(const Callback<bool>& filter);

    static int quitRequests();
    static int quitRefusals();
    /// Every object has been destroyed; no further frame is due.
    static bool hasEnded();
    static int exitCode();

    /// Shows a web page, a file or a folder in the program that the system has for it. Without a window this is
    /// only noted.
    static void OpenAddress(const std::string& address);
    static const std::vector<std::string>& openedAddresses();

    static inline bool developerConsole = false; ///< shown over the game when something fails; stored only

    /// For the frame: carries out what was asked for.
    static void Finish();
    static void Reset();
};
