#pragma once

#include <string>
#include <string_view>

/// Which line of a script is running, for messages about what the script has asked for.
struct ScriptLine
{
    /// Tells the running script of a name that nobody knows: an error with its line, and with those that called it. False
    /// while no script runs, since content may name what is not there.
    static bool ReportMisspelt(std::string_view message);
    /// The same for what may be meant: a warning. A line that runs again does not repeat it.
    static bool Warn(std::string_view message);
    /// An error in any case, with the script's line and those that called it if one runs.
    static void Report(const std::string& message);

    /// Set by a log with levels of its own; null writes a plain warning.
    static inline void (*warn)(const std::string& message) = nullptr;

    // Set by the script layer.
    static inline std::string (*find)() = nullptr;
    static inline std::string (*trace)(const std::string& message) =
        nullptr; ///< the message with the stack below
};
