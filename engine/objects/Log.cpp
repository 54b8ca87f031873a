#include "engine/objects/Log.h"

#include "engine/io/Addresses.h"
#include "engine/io/Threads.h"
#include "engine/objects/AtStart.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/objects/State.h"

#include <cstdio>
#include <map>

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

/// Whether an error of the main thread goes on and on, as one in each frame does: it would bury all others, so it is only
/// told once a second from then on.
bool IsOneOfMany(const std::string& message)
{
    constexpr int c_few = 50;
    constexpr std::size_t c_maxKnown = 100;
    struct Repeats
    {
        int count = 0;
        double last = 0, told = 0;
    };
    static State<std::map<std::string, Repeats>> s_known;
    if (!MainThread::IsCurrent())
        return false;
    if (s_known.stored().size() > c_maxKnown)
        s_known.stored().clear();
    Repeats& one = s_known.stored()[message];
    const double now = Clock::realTime();
    if (std::abs(now - std::exchange(one.last, now)) > 1)
        one.count = 0;
    if (++one.count > c_few && now < one.told + 1)
        return true;
    one.told = now;
    return false;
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
    if (!IsOneOfMany(error.what()))
        Write(Level::Exception, error.what());
}

void SetCallbackErrorHandler(std::function<void(const std::exception&)> handler)
{
    CallbackErrors() = std::move(handler);
}

void ReportCallbackError(const std::exception& error)
{
    if (!CallbackErrors())
        Log::Exception(error);
    else if (!IsOneOfMany(error.what()))
        CallbackErrors()(error);
}
