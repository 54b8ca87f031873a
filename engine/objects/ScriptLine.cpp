#include "engine/objects/ScriptLine.h"

#include "engine/io/Threads.h"
#include "engine/objects/Action.h"

bool ScriptLine::ReportMisspelt(std::string_view message)
{
    const std::string line = find && MainThread::IsCurrent() ? find() : std::string();
    if (line.empty())
        return false;
    ReportCallbackError(std::runtime_error(trace(line + std::string(message))));
    return true;
}
