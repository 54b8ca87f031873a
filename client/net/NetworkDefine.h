#pragma once

#include "engine/io/Text.h"
#include "engine/objects/Type.h"

namespace Network
{

/// The network settings, which scripts may change, and the log of what happens to messages.
class NetworkDefine
{
public:
    REGISTERED_VALUE(NetworkDefine)

    static std::int32_t RecvBufferSize;       ///< of the socket; of connections made from now on
    static std::int32_t SendBufferSize;       ///< of the socket and of the ring before it
    static std::int32_t HeartbeatTimeout;     ///< seconds of silence, taken over when the manager is made
    static std::int32_t NetworkReceiverDelay; ///< for the scripts alone
    static bool testlog;                      ///< the message log is written while this and `isDebug` are set
    static std::string logsPath;              ///< below the folder of downloaded content
    static bool isDebug;                      ///< set at the start in a development build

    /// As at program start.
    static void Reset();

    static bool writesLog() { return testlog && isDebug; }
    static void WriteLog(std::string_view text);
    /// {0} is the time, the values follow.
    template <class... Values>
    static void WriteLogFormat(std::string_view format, const Values&... values)
    {
        if (writesLog())
            WriteLog(Format(format, TimeText(), values...));
    }
    static void ClearLog();

private:
    static std::string TimeText();
    static std::string LogFile();
};

} // namespace Network
