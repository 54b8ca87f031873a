#pragma once

#include "engine/objects/Action.h"

#include <string>

/// Engine log: plain lines on standard output and error, from any thread.
namespace Log
{
enum class Level : std::uint8_t
{
    Info,
    Warning,
    Error,
    Assertion,
    Exception
};

void Write(Level level, std::string_view message, std::string_view stack = {});
inline void Info(std::string_view message)
{
    Write(Level::Info, message);
}
inline void Warning(std::string_view message)
{
    Write(Level::Warning, message);
}
inline void Error(std::string_view message)
{
    Write(Level::Error, message);
}
void Assertion(std::string_view message);
void Exception(const std::exception& error);

/// Runs a function and logs its exceptions.
template <class F>
bool Guard(F&& call)
{
    try
    {
        call();
        return true;
    }
    catch (const std::exception& error)
    {
        Exception(error);
        return false;
    }
}

/// Message, stack and level of lines written on the main thread. A handler added twice is called twice.
extern Action<std::string, std::string, Level> onLine;

/// For tests and the program: gets every line of any thread, at once. Null restores the standard output.
void SetSink(std::function<void(Level, std::string_view)> sink);

/// Sets what stands before the printed line of an exception, such as the time.
void SetExceptionHead(std::string (*head)());
} // namespace Log

ENUMERATION(Log::Level)
