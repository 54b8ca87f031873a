#include "engine/objects/ScriptLine.h"

#include "engine/io/Threads.h"
#include "engine/objects/Action.h"

std::string ScriptLine::Running()
{
    return find && MainThread::IsCurrent() ? find() : std::string();
}

void ScriptLine::ReportMisspelt(std::string_view message)
{
    if (const std::string line = Running(); !line.empty())
        ReportCallbackError(std::runtime_error(line + std::string(message)));
}
