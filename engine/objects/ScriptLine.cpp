/*
 * Puts the line of the running script before a message and passes it to the error callback, the
 * warn hook or the log. With no script running, or off the main thread, FindLine yields an empty
 * text; ReportMisspelt and Warn then return false, while Report logs the bare message.
 */
#include "engine/objects/ScriptLine.h"

#include "engine/io/Threads.h"
#include "engine/objects/Action.h"
#include "engine/objects/Log.h"
#include "engine/objects/State.h"

#include <set>

static std::string FindLine()
{
    return ScriptLine::find && MainThread::IsCurrent() ? ScriptLine::find() : std::string();
}

bool ScriptLine::ReportMisspelt(std::string_view message)
{
    const std::string line = FindLine();
    if (line.empty())
        return false;
    ReportCallbackError(std::runtime_error(trace(line + std::string(message))));
    return true;
}

void ScriptLine::Report(const std::string& message)
{
    if (!ReportMisspelt(message))
        Log::Error(message);
}

bool ScriptLine::Warn(std::string_view message)
{
    constexpr std::size_t c_maxKnown = 1000;
    static State<std::set<std::string>> s_known;
    std::string text = FindLine();
    if (text.empty())
        return false;
    text += message;
    // Emptied at 1000 texts to bound the memory, after which known ones warn once more.
    if (s_known.stored().size() == c_maxKnown)
        s_known.stored().clear();
    if (s_known.stored().insert(text).second)
        warn ? warn(text) : Log::Warning(text);
    return true;
}
