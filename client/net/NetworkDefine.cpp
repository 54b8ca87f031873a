/*
 * Registers the network settings by name and passes message log lines to XLogger, for a file whose
 * path is built from the settings.
 */
#include "client/net/NetworkDefine.h"

#include "client/core/AssetDefine.h"
#include "client/core/XLogger.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

REGISTER(Network::NetworkDefine)
{
    c.Static<&NetworkDefine::RecvBufferSize>("RecvBufferSize");
    c.Static<&NetworkDefine::SendBufferSize>("SendBufferSize");
    c.Static<&NetworkDefine::HeartbeatTimeout>("HeartbeatTimeout");
    c.Static<&NetworkDefine::NetworkReceiverDelay>("NetworkReceiverDelay");
    c.Static<&NetworkDefine::testlog>("testlog");
    c.Static<&NetworkDefine::logsPath>("logsPath");
    c.Static<&NetworkDefine::isDebug>("isDebug");
}

namespace Network
{

std::string NetworkDefine::TimeText()
{
    return ToText(Clock::wallTime(), "yyyy-MM-dd HH:mm:ss fff ");
}

std::string NetworkDefine::LogFile()
{
    // Built at each call, so a changed logsPath applies from the next line. No separator is added
    // between the two parts.
    return AssetManagement::AssetDefine::ExternalSDCardsPath() + logsPath;
}

void NetworkDefine::WriteLog(std::string_view text)
{
    // Checked here too, since WriteLog is also called directly.
    if (writesLog())
        XLogger::RecordLog(LogFile(), text);
}

void NetworkDefine::ClearLog()
{
    // Clears whatever the two log flags say.
    XLogger::ClearRecordLog(LogFile());
}

} // namespace Network
