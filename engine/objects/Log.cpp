#include "engine/objects/Log.h"

#include "engine/io/Addresses.h"
#include "engine/io/Threads.h"
#include "engine/objects/AtStart.h"
#include "engine/objects/Register.h"
#include "engine/objects/ScriptLine.h"

#include <cstdio>

REGISTER_ENUM(Log::Level)
{
    c.Value("Info", Log::Level::Info);
    c.Value("Warning", Log::Level::Warning);
    c.Value("Error", Log::Level::Error);
    c.Value("Assertion", Log::Level::Assertion);
    c.Value("Exception", Log::Level::Exception);
}

Action<std::string, std::string, Log::Level> Log::onLine;

namespace
{
std::mutex s_mutex;
std::function<void(Log::Level, std::string_view)> s_sink;
bool s_isTelling = false; ///< main thread only
std::string (*s_head)() = nullptr;

/// Set before main runs, so it must exist at first use.
std::function<void(const std::exception&)>& CallbackErrors()
{
    static std::function<void(const std::exception&)> s_handler;
    return s_handler;
}

/// Errors of work that other threads posted, or that runs on them, belong into this log too.
const AtStart s_hearsThreads = []
{ Threads::SetErrorHandler([](std::string_view message) { Log::Write(Log::Level::Exception, message); }); };
} // namespace

void Log::SetSink(std::function<void(Level, std::string_view)> sink)
{
    std::lock_guard lock(s_mutex);
    s_sink = std::move(sink);
}

void Log::SetExceptionHead(std::string (*head)())
{
    s_head = head;
}

void Log::Write(Level level, std::string_view message, std::string_view stack)
{
    std::string clean;
    if (message.find("://") != std::string_view::npos && message.find('@') != std::string_view::npos)
        message = clean = WithoutCredentials(message);
    {
        std::lock_guard lock(s_mutex);
        if (s_sink)
            s_sink(level, message);
        else
        {
            std::string line = level == Level::Exception && s_head ? s_head() : std::string();
            line += message;
            if (!stack.empty())
                line.append("\n").append(stack);
            line += '\n';
            std::FILE* file = level == Level::Info ? stdout : stderr;
            std::fwrite(line.data(), 1, line.size(), file);
            std::fflush(file);
        }
    }
    // A handler that writes or fails would hear of itself without end.
    if (!MainThread::IsCurrent() || std::exchange(s_isTelling, true))
        return;
    onLine.Raise(std::string(message), std::string(stack), level);
    s_isTelling = false;
}

void Log::Assertion(std::string_view message)
{
    Write(Level::Assertion, message);
}

void Log::Exception(const std::exception& error)
{
    Write(Level::Exception, error.what());
}

void SetCallbackErrorHandler(std::function<void(const std::exception&)> handler)
{
    CallbackErrors() = std::move(handler);
}

void ReportCallbackError(const std::exception& error)
{
    if (CallbackErrors())
        CallbackErrors()(error);
    else
        Log::Exception(error);
}
