#include "client/core/XLogger.h"

#include "engine/device/CrashReports.h"
#include "engine/io/Files.h"
#include "engine/io/Threads.h"
#include "engine/lua/LuaVarargs.h"
#include "engine/objects/AtStart.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/objects/ScriptLine.h"

REGISTER_ENUM(XLogger::DebugLevel)
{
    c.Value("DEBUG", XLogger::DebugLevel::DEBUG);
    c.Value("INFO", XLogger::DebugLevel::INFO);
    c.Value("WARNING", XLogger::DebugLevel::WARNING);
    c.Value("ERROR", XLogger::DebugLevel::ERROR);
    c.Value("NOLOG", XLogger::DebugLevel::NOLOG);
}

namespace
{
using Write = void (*)(const TextArg&);

bool s_isScripts = false; ///< a script writes the line itself; main thread only

void WriteForScript(Write write, const std::string& text)
{
    s_isScripts = true;
    write(text);
    s_isScripts = false;
}

template <Write write>
void WriteValue(const LuaValue& value)
{
    WriteForScript(write, ToText(value));
}

/// The line of the script that has asked for what a warning or an error is about, unless the text names it.
std::string ScriptPlace(XLogger::DebugLevel level, const std::string& text)
{
    if (level < XLogger::DebugLevel::WARNING || !MainThread::IsCurrent() || s_isScripts || !ScriptLine::find)
        return {};
    std::string place = ScriptLine::find();
    place = place.substr(0, place.rfind(": "));
    return text.find(place) == std::string::npos ? place : std::string();
}

template <XLogger::DebugLevel level, Write write>
void WriteFormat(std::string_view format, const LuaVarargs& rest)
{
    if (XLogger::s_DebugLevel > level)
        return;
    std::vector<std::string> texts;
    for (const LuaValue& value : rest.values)
        texts.push_back(ToText(value));
    std::vector<TextArg> values(texts.begin(), texts.end());
    for (std::size_t i = 0; i < values.size(); ++i) // numbers take forms
        if (rest.values[i].isInteger())
            values[i] = rest.values[i].As<std::int64_t>();
        else if (rest.values[i].isNumber())
            values[i] = rest.values[i].As<double>();
    WriteForScript(write, FormatList(format, values));
}
} // namespace

REGISTER(XLogger)
{
    using Level = XLogger::DebugLevel;
    c.Static<&XLogger::s_MainThreadId>("s_MainThreadId");
    c.Static<&XLogger::s_DebugLevel>("s_DebugLevel");
    c.Operation<&XLogger::GetLoggerHead>("GetLoggerHead");
    c.Operation<&WriteValue<&XLogger::DEBUG>>("DEBUG");
    c.Operation<&WriteValue<&XLogger::INFO>>("INFO");
    c.Operation<&WriteValue<&XLogger::WARNING>>("WARNING");
    c.Operation<&WriteValue<&XLogger::ERROR>>("ERROR");
    c.Operation<&WriteFormat<Level::DEBUG, &XLogger::DEBUG>>("DEBUG_Format");
    c.Operation<&WriteFormat<Level::INFO, &XLogger::INFO>>("INFO_Format");
    c.Operation<&WriteFormat<Level::WARNING, &XLogger::WARNING>>("WARNING_Format");
    c.Operation<&WriteFormat<Level::ERROR, &XLogger::ERROR>>("ERROR_Format");
    c.Operation<&XLogger::RecordLog>("RecordLog", {"LOG "});
    c.Operation<&XLogger::ClearRecordLog>("ClearRecordLog");
    c.Operation<&XLogger::ReportException>("ReportException");
}

static const AtStart s_joinsLog = []
{
    SetCallbackErrorHandler([](const std::exception& error) { XLogger::ERROR(error.what()); });
    ScriptLine::warn = [](const std::string& message) { XLogger::WARNING(message); };
    Log::SetExceptionHead([] { return XLogger::GetLoggerHead("ERROR "); });
};

std::string XLogger::GetLoggerHead(std::string_view tag)
{
    if (Threads::Number() == s_MainThreadId)
        s_FrameCount = static_cast<std::int32_t>(Clock::frameCount());
    return Format("[{0:yyyy-MM-dd HH:mm:ss fff} 〈{1}〉] {2}", Clock::wallTime(), s_FrameCount.load(), tag);
}

void XLogger::Write(DebugLevel level, const TextArg& s)
{
    if (!Writes(level))
        return;
    constexpr std::string_view c_tags[] = {"DEBUG ", "INFO ", "WARNING ", "ERROR "};
    constexpr Log::Level c_severity[] = {Log::Level::Info, Log::Level::Info, Log::Level::Warning,
                                         Log::Level::Error};
    int index = static_cast<int>(level);
    const std::string text = ToText(s);
    Log::Write(c_severity[index], GetLoggerHead(c_tags[index]) + text, ScriptPlace(level, text));
}

void XLogger::RecordLog(const std::string& filePath, std::string_view content, std::string_view tag)
{
    std::string line = content.empty() ? std::string() : GetLoggerHead(tag).append(content);
    Result<void> written = Files::CreateFoldersFor(filePath);
    if (written)
        written = Files::AppendLine(filePath, line);
    if (!written)
        Log::Warning("XLogger::RecordLog() " + written.error());
}

void XLogger::ClearRecordLog(const std::string& filePath)
{
    if (Files::Exists(filePath))
        if (Result<void> written = Files::Write(filePath, {}); !written)
            Log::Warning("XLogger::ClearRecordLog() " + written.error());
}

void XLogger::ReportException(const std::string& name, const std::string& message,
                              const std::string& stackTrace)
{
    INFO_Format("异常上报：ReportException name:{0} message:{1} stackTrace:{2}", name, message, stackTrace);
    CrashReports::ReportException(name, message, stackTrace);
}
