#pragma once

#include "engine/objects/Action.h"

/// Life cycle of the program: pause, focus, memory, quitting. Main thread only.
class Application
{
public:
    REGISTERED_VALUE(Application)

    /// State of the window or of a test. Components are notified at the start of the next frame.
    static void SetPaused(bool paused);
    static void SetFocused(bool focused);
    static bool paused();
    static bool focused();

    static void ReportLowMemory();
    static Action<> onLowMemory;

    /// Requests to quit. At the end of the frame all components get `OnQuit`; then each filter is called, and
    /// the first that returns false cancels the request.
    static void Quit(int exitCode = 0);
    /// Ends the program with this frame, without calling filters.
    static void End(int exitCode = 0);
    /// Adds a function that can refuse to quit. Equal filters are added once.
    static void AddQuitFilter(Callback<bool> filter);
    static void RemoveQuitFilter(const Callback<bool>& filter);

    static int quitRequests();
    static int quitRefusals();
    /// True when all objects have been destroyed and no further frame is due.
    static bool hasEnded();
    static int exitCode();

    /// Folder in which scripts may keep files of their own.
    static const std::string& persistentDataPath();

    /// Opens a web page, file or folder with the system's default program. Without a window it is
    /// only recorded.
    static void OpenAddress(const std::string& address);
    static const std::vector<std::string>& openedAddresses();

    static inline bool developerConsole = false; ///< opens over the game after errors; stored, but not used

    /// Called once a frame: carries out requests to quit.
    static void Finish();
    static void Reset();
};
