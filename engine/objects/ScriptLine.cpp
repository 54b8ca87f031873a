#include "engine/objects/ScriptLine.h"

#include "engine/io/Threads.h"
#include "engine/objects/Action.h"
#include "engine/objects/Log.h"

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
    const std::string line = FindLine();
    if (!line.empty())
        Log::Warning(line + std::string(message));
    return !line.empty();
}
