#pragma once

#include <string>
#include <string_view>

/// Which line of a script is running, for messages about what the script has asked for.
struct ScriptLine
{
    /// "file:line: ", or nothing while no script runs.
    static std::string Running();

    /// Tells the running script of a name that nobody knows: an error with its line. Nothing while no script runs, since
    /// content may name what is not there.
    static void ReportMisspelt(std::string_view message);

    static inline std::string (*find)() = nullptr; ///< set by the script layer
};

/// What stands before the printed line of an exception, such as the time.
void SetExceptionHead(std::string (*head)());
