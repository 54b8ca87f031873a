#pragma once

#include "engine/io/Text.h"
#include "engine/objects/State.h"
#include "engine/objects/Type.h"

namespace Network
{

/// The network settings, which scripts may change, and the log of what happens to messages.
class NetworkDefine
{
public:
    REGISTERED_VALUE(NetworkDefine)

    static inline State<std::int32_t> RecvBufferSize =
        65536; ///< of the socket; of connections made from now on
    static inline State<std::int32_t> SendBufferSize = 8192; ///< of the socket and of the ring before it
    static inline State<std::int32_t> HeartbeatTimeout =
        30; ///< seconds of silence, taken over when the manager is made
    static inline State<std::int32_t> NetworkReceiverDelay = 0; ///< for the scripts alone
    static inline State<bool> testlog =
        false; ///< the message log is written while this and `isDebug` are set
    static inline State<std::string> logsPath =
        "logs/networkMessage.log";             ///< below the folder of downloaded content
    static inline State<bool> isDebug = false; ///< set at the start in a development build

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
