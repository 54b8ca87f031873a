#pragma once

#include "engine/io/Text.h"
#include "engine/objects/State.h"
#include "engine/objects/Type.h"

/// The client's levelled log. Each line has a head with the local time and the frame. Any thread may write.
class XLogger
{
public:
    enum class DebugLevel : std::int32_t
    {
        DEBUG = 0,
        INFO = 1,
        WARNING = 2,
        ERROR = 3,
        NOLOG = 4
    };

    REGISTERED_VALUE(XLogger)

    /// The main thread's number, set early in the launch; lines written before show frame 0.
    static inline State<std::int32_t> s_MainThreadId = 0;
    static inline State<DebugLevel> s_DebugLevel = DebugLevel::DEBUG; ///< the lowest that is written

    static std::string GetLoggerHead(std::string_view tag);

    static void DEBUG(const TextArg& s) { Write(DebugLevel::DEBUG, s); }
    static void INFO(const TextArg& s) { Write(DebugLevel::INFO, s); }
    static void WARNING(const TextArg& s) { Write(DebugLevel::WARNING, s); }
    static void ERROR(const TextArg& s) { Write(DebugLevel::ERROR, s); }

    /// The text is put together only when its level is written.
    template <class... Values>
    static void DEBUG_Format(std::string_view format, const Values&... s)
    {
        if (Writes(DebugLevel::DEBUG))
            DEBUG(Format(format, s...));
    }
    template <class... Values>
    static void INFO_Format(std::string_view format, const Values&... s)
    {
        if (Writes(DebugLevel::INFO))
            INFO(Format(format, s...));
    }
    template <class... Values>
    static void WARNING_Format(std::string_view format, const Values&... s)
    {
        if (Writes(DebugLevel::WARNING))
            WARNING(Format(format, s...));
    }
    template <class... Values>
    static void ERROR_Format(std::string_view format, const Values&... s)
    {
        if (Writes(DebugLevel::ERROR))
            ERROR(Format(format, s...));
    }

    /// Appends a line to a file of its own, whatever the level. Empty content gives an empty line.
    static void RecordLog(const std::string& filePath, std::string_view content,
                          std::string_view tag = "LOG ");
    static void ClearRecordLog(const std::string& filePath);

    static void ReportException(const std::string& name, const std::string& message,
                                const std::string& stackTrace);

private:
    static bool Writes(DebugLevel level) { return s_DebugLevel <= level; }
    static void Write(DebugLevel level, const TextArg& s);

    static inline State<std::atomic<std::int32_t>> s_FrameCount;
};

ENUMERATION(XLogger::DebugLevel)
